/*
 * Shows a provider's page in a web view and turns what the page says into events of the round.
 * Init keeps the address and waits for the web view; Load then subscribes to its messages, lets
 * the subclass add its script and loads the page last. The script posts event names over the
 * bridge, OnMessage gives them to ProviderEventsHandler, and that sets the manager's state.
 * Failures leave through Broken.
 */
#include "app/lobby/providers/ProviderView.h"

#include "app/net/data/SessionSettingsDataManager.h"

namespace App {

namespace {

// The view is hidden by being moved away, not by being deactivated, since its page has to load and
// report before the game is opened.
constexpr Vec2 OutOfSight{10000, 10000};

// Only the opened game is listened to: its own page, or a frame directly in it, of its own origin.
constexpr std::string_view ScriptTools = R"(
    const origin = new URL(address).origin;
    if (!window.bridge || location.origin !== origin) return;
    const post = (name, more) => bridge.postMessage({type: 'Tavrens_Game_Provider_' + name, ...more});
    const listen = handle => addEventListener('message', event => {
        if (event.data && event.origin === origin && event.source?.parent === window) handle(event.data, event);
    });
    const remember = event => { window.tavrenMessenger = event.source; window.tavrenOrigin = event.origin; };
)";

}

void ProviderView::Awake() {
    SetVisible(false);
    // Skip(1) passes over the value held at subscribing, so that this line does not itself undo
    // the hiding above.
    if (WebView::IsNative2D) _visibilityHandler->Visible.Skip(1).Subscribe(*this, &ProviderView::SetVisible);
    _canvasWebViewPrefab->Terminated.Subscribe(*this, [this](const std::string& reason) {
        Log::Info("The web content process was terminated. Reason: {}", reason);
        Broken.OnNext(reason);
    });
    _slotMachineManager->ForceMuteAudio().Subscribe(*this, [this] { UpdateSound(); });
    for (auto* isOn : {&_userSettingsDataManager->EffectsEnabled, &_userSettingsDataManager->MusicEnabled})
        isOn->Subscribe(*this, [this] { UpdateSound(); });
}

// Sound follows visibility, so each change of place has to settle the muting again.
void ProviderView::SetVisible(bool isVisible) {
    _isVisible = isVisible;
    WebViewTransform().SetAnchoredPosition(isVisible ? Vec2{} : OutOfSight);
    UpdateSound();
}

// The page itself knows which of its sounds are music, and hears of the switches from its own server.
void ProviderView::UpdateSound() {
    const bool isWanted =
        _userSettingsDataManager->EffectsEnabled.Value() || _userSettingsDataManager->MusicEnabled.Value();
    // Any one reason mutes the whole page. With music on and effects off a visible page is heard;
    // with both off, or while silence is held, it is not.
    _canvasWebViewPrefab->SetMuted(!_isVisible || !isWanted || _slotMachineManager->IsSilenceHeld());
}

void ProviderView::Init(std::string url, std::function<void()> onLoaded) {
    _url = std::move(url);
    // Subscribed before the load starts, and kept afterwards, so a reload runs both callbacks
    // again. A failed load only reports Broken.
    _canvasWebViewPrefab->LoadProgressChanged.Subscribe(*this, [this, onLoaded](WebView::Progress progress) {
        if (progress == WebView::Progress::Failed) Broken.OnNext("its page does not load");
        if (progress != WebView::Progress::Finished) return;
        OnPageLoaded();
        onLoaded();
    });
    // The web view may not be ready yet; Load runs once, when it is.
    _canvasWebViewPrefab->IsInitialized.FirstEquals(true).Subscribe(*this, [this] { Load(); });
}

void ProviderView::Load() {
    Log::Info("Webview loaded");
    _canvasWebViewPrefab->MessageEmitted.Subscribe(*this, [this](const std::string& text) { OnMessage(text); });
    // Scripts have to be added before LoadUrl, or the first page would load without them.
    OnWebViewLoaded();
    _canvasWebViewPrefab->LoadUrl(_url);
}

// Wraps tools and script in one function that is called with the address: (address => {tools
// script})("..."). The function gives the early return in ScriptTools something to leave, so on
// another origin the rest does not run. The address goes in as a JSON string, which escapes its
// quotes. Braces inside the scripts need no doubling, as fmt does not parse its arguments. _url
// has to be set by then.
void ProviderView::AddScript(std::string_view script) {
    _canvasWebViewPrefab->AddPageLoadScript(
        fmt::format("(address => {{{}{}}})({});", ScriptTools, script, Json::Of(_url).View().Write()));
}

void ProviderView::OnMessage(const std::string& text) {
    const bool isEvent = _eventsHandler->Handle(text);
    Log::Info("ProviderJS: {}{}", isEvent ? "Event message received: " : "Post message received: ", text);
}

// By default the page is not told; a kind whose page needs the balance overrides this.
void ProviderView::UpdateBalance(double balance) {
    Log::Info("Balance updated: {}", balance);
}

// --- the kinds of providers

class SlotsView : public ProviderView {};
class EvolutionView : public ProviderView {};

class BoomingView : public SlotsView {
    // This kind adds no script, so the finished load itself supplies the state that lets the game
    // open and offers be made.
    void OnPageLoaded() override { _providersManager->MachineState.Set(ProviderMachineState::Idle); }

    Injected<IProvidersManager> _providersManager;
};

class NetentView : public EvolutionView {
    void OnWebViewLoaded() override {
        // Loading and loaded both lead to Idle, so whichever comes first lets the game open. The
        // comma keeps remember and post under the same if.
        AddScript(R"(
            listen((data, event) => {
                if (data.event === 'EVO:APPLICATION_LOAD_STARTED') remember(event), post('LoadingStarted');
                if (data.type === 'GAME_LOADED') post('GameStarted');
                if (data.type === 'GAME_STATE_BETS_CLOSED') post('BetClosed');
                if (data.type === 'GAME_STATE_BETS_OPENED') post('BetOpened');
            });)");
    }
};

class EzugiView : public EvolutionView {
    void OnWebViewLoaded() override {
        AddScript(R"(
            listen(data => {
                if (data.event === 'auth_success') post('LoadingStarted');
                if (data.event === 'game.start') post('GameStarted');
                if (data.event === 'round.place_your_bets') post('BetOpened');
                if (data.event === 'round.no_more_bets') post('BetClosed');
                if (data.event === 'round.game_result') post('Results');
                if (data.event === 'player.left.table') post('LeftTheGame', {player: String(data.player)});
            });)");
    }

    // The table names who has left by their session's token, which goes neither into a page nor into the log.
    void OnMessage(const std::string& text) override {
        // Texts without a player go the usual way. One that names a player is dropped unless it
        // holds this session's token, and then just the bare event name is passed on.
        const Json message = Json::Parse(text);
        if (!message["player"].Exists()) return ProviderView::OnMessage(text);
        const std::string& token = _sessionSettingsDataManager->AuthToken.Value();
        // An empty token would be found in every text and make anybody's leaving close this
        // player's game, hence the first check.
        if (!token.empty() && message["player"].Text().find(token) != std::string::npos)
            ProviderView::OnMessage(std::string(ProviderEvents::LeftTheGame));
    }

    Injected<ISessionSettingsDataManager> _sessionSettingsDataManager;
};

// These pages speak JSON as text, in both directions. Outward, text that does not parse is
// ignored, and status is false unless the message is a status change. Inward, UpdateBalance posts
// to the bridge and the script sends the balance on to the frame last remembered; before any is
// remembered, nothing is sent.
class OddsWorksView : public ProviderView {
    void OnWebViewLoaded() override {
        AddScript(R"(
            listen((text, event) => {
                let data;
                try { data = JSON.parse(text) ?? {}; } catch { return; }
                const status = data.msgId === 'rg2xcGameStatusChange' && data.status;
                if (status === 'gameInitialize') remember(event), post('LoadingStarted');
                if (data.msgId === 'rg2xcLaunchGameDone') remember(event), post('GameStarted');
                if (status === 'gameOpenPlay') remember(event), post('BetClosed');
                if (status === 'gameSettlePlay') post('BetOpened');
                if (data.msgId === 'rg2xcMusicStatusChange') post(data.status ? 'MusicOn' : 'MusicOff');
                if (data.msgId === 'rg2xcSoundEffectsStatusChange') post(data.status ? 'SoundOn' : 'SoundOff');
            });
            bridge.onmessage = text => {
                const {type, balance} = JSON.parse(text);
                if (type !== 'update_balance_internal') return;
                window.tavrenMessenger?.postMessage(JSON.stringify({msgId: 'xc2rgBalanceUpdated', balance}),
                                                    window.tavrenOrigin);
            };)");
    }

    void UpdateBalance(double balance) override {
        ProviderView::UpdateBalance(balance);
        // The doubled braces are fmt's escapes: 1500.5 gives {"type": "update_balance_internal",
        // "balance": 1500.5}, which the frame receives as xc2rgBalanceUpdated.
        _canvasWebViewPrefab->PostMessage(
            fmt::format(R"({{"type": "update_balance_internal", "balance": {}}})", balance));
    }
};

EXPOSE(ProviderView, BaseView, _canvasWebViewPrefab)
EXPOSE(SlotsView, ProviderView)
EXPOSE(EvolutionView, ProviderView)
EXPOSE(BoomingView, SlotsView)
EXPOSE(NetentView, EvolutionView)
EXPOSE(EzugiView, EvolutionView)
EXPOSE(OddsWorksView, ProviderView)

}
