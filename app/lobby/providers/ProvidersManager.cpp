/*
 * Runs a visit to a provider's game and books the balances the server pushes meanwhile. Open picks
 * the view's entry, raises the loading view and instantiates the view behind it; each way out
 * passes through DestroyObject. _viewLoadingData marks the visit: it is filled from Open until
 * DestroyObject, and the other methods test it. Pushes change the player's balance at once, after
 * the entry's delay, or, for a slot's win, when the round stops running.
 */
#include "app/lobby/providers/ProvidersManager.h"

#include "app/core/start/Services.h"
#include "app/core/texts/LetterCase.h"
#include "runtime/assets/Config.h"

namespace App {

REGISTER_SERVICE(App, ProvidersManager, IProvidersManager, ProvidersManager)

struct ProvidersConfig {
    std::vector<ProviderViewLoadingData> LoadingDataArray;

    // The first entry that lists the name wins. It is returned as a copy, so it does not depend on
    // the config staying loaded.
    std::optional<ProviderViewLoadingData> Serving(const std::string& provider) const {
        for (const auto& entry : LoadingDataArray)
            if (std::count(entry.Providers.begin(), entry.Providers.end(), provider)) return entry;
        return {};
    }
};
JSON_FIELDS(ProviderViewLoadingData,
            JSON_KEYS(ProviderViewLoadingData, ViewReference, Providers, IsLiveGame, BalanceUpdatingDelay))
JSON_FIELDS(ProvidersConfig, JSON_KEYS(ProvidersConfig, LoadingDataArray))

}

template <>
struct Runtime::AssetType<App::ProvidersConfig> : Runtime::ConfigAsset<App::ProvidersConfig> {};

namespace App {

namespace {

constexpr const char* LiveDealer = "ezugi";

// The name is lowered before the search, so the config has to list its providers in lower case. An
// unknown one gets the entry that lists "fallback"; if there is none either, Open does nothing.
std::optional<ProviderViewLoadingData> FindView(const std::string& provider) {
    const auto config = Assets::LoadNow<ProvidersConfig>("Configs/ProvidersConfig");
    if (auto entry = config->Serving(LowerCase(provider))) return entry;
    Log::Error("(Developer Log) Provider not found, opening with fallback");
    auto fallback = config->Serving("fallback");
    if (!fallback) Log::Error("(Developer Log) No provider fallback configured");
    return fallback;
}

}

void ProvidersManager::Initialize() {
    // Any later change to another state ends the visit, even one that did not come through Close.
    _stateManager->GameCurrentState().Skip(1).Subscribe(*this, [this](GameState state) {
        if (state != GameState::ProviderMachine) DestroyObject();
    });
    // A machine that is asked for takes the table's place: an open one's as soon as the loading view hides it.
    _slotMachineManager->IsInMachine().WhereEquals(true).Subscribe(*this, [this] {
        if (!IsOpen.Value()) return DestroyObject();
        _loadingManager->Visible.FirstEquals(true).Subscribe(_whileVisiting, [this] { Close(); });
    });
    _connectionState->OnDisconnected.Subscribe(*this, [this](const std::string& reason) {
        if (EqualsIgnoringCase(reason, "idle")) Close();
    });
    _updatedProps->OnReceived().Subscribe(*this, &ProvidersManager::OnProviderUpdatedProp);
    _updatedBalances->OnReceived().Subscribe(*this, [this](const ProviderUpdateBalanceResponse& push) {
        if (EqualsIgnoringCase(push.Provider, SelectedProviderId)) UpdateBalance.Execute(push.Balance);
    });
    // A new round starts with its bet still to be taken.
    MachineState.WhereEquals(ProviderMachineState::Running).Subscribe(*this, [this] { _betReduced = false; });
    OnOpen.Subscribe(*this, [this] { IsOpen.Set(true); });
    OnClose.Subscribe(*this, [this] { IsOpen.Set(false); });
}

// --- opening and closing

void ProvidersManager::OpenLiveDealer() {
    Open(nullptr, LiveDealer);
}

void ProvidersManager::OpenLiveDealerGame(MachinePtr machine) {
    // The machine must not be null here; one without a provider is opened as a live dealer game.
    Open(machine, machine->Provider.empty() ? LiveDealer : machine->Provider);
}

void ProvidersManager::Open(MachinePtr machine, std::string provider) {
    const bool isMachineLoading = _slotMachineManager->ActiveMachineId().Value() &&
                                  !_slotMachineManager->HasMachineFullyFinishedLoading().Value();
    if (_viewLoadingData || isMachineLoading) return; // a second tap
    _viewLoadingData = FindView(provider);
    if (!_viewLoadingData) return;
    // The last visit's timer would otherwise clear the selection made just below.
    _forgetSelection.Stop();
    SelectedProviderData = std::move(machine);
    SelectedProviderId = std::move(provider);
    _loadingManager->ShowLoading(LoadingViewType::AllInLoading);
    _loadingManager->FillToMaxProgress(0.2f, 3);
    // Loading starts only once the loading view covers the screen. As _whileVisiting owns the
    // wait, closing earlier calls it off.
    _loadingManager->Visible.FirstEquals(true).Subscribe(_whileVisiting,
                                                         [this] { StartRoutine(_whileVisiting, LoadProvider()); });
}

Routine ProvidersManager::LoadProvider() {
    Asset<Template> view;
    try {
        view = co_await _addressablesManager->GetViewAsset(_viewLoadingData->ViewReference);
    } catch (const AsyncError& error) {
        GiveUp(error.what());
        co_return;
    }
    _providerObject = &Instantiate(*view);
}

void ProvidersManager::Close() {
    if (!_viewLoadingData) return;
    DestroyObject(); // while it loads the state is the lobby's still
    _stateManager->SetGameState(GameState::Lobby);
}

// Does nothing without a visit, so a second failure of the same one brings no second popup.
void ProvidersManager::GiveUp(std::string_view why) {
    if (!_viewLoadingData) return;
    Log::Warning("The provider's game is given up: {}", why);
    Close();
    _popupManager->ShowOops("This table is not available right now.\nPlease try again later.");
}

void ProvidersManager::DestroyObject() {
    // Emptied before anything else, because Close sets the lobby's state next and the subscription
    // to that state calls this method again; the second call returns at once.
    const auto entry = std::exchange(_viewLoadingData, std::nullopt);
    if (!entry) return;
    // Before the opening the loading view is this visit's own and has to go. Afterwards a visible
    // one belongs to the machine that comes next. It is asked before Destroy, as the controller's
    // Dispose resets IsOpen.
    if (!IsOpen.Value()) _loadingManager->HideLoading();
    if (_providerObject) _providerObject->Destroy();
    _addressablesManager->ReleaseViewAsset(entry->ViewReference);
    _forgetSelection = After(*this, 0, [this] {
        SelectedProviderData = nullptr;
        SelectedProviderId.clear();
    });
    // A push still waiting for its delay is booked now.
    ApplyDelayed();
    _whileVisiting.EndOwned();
}

// --- the server's pushes

// The first push of a round takes the bet. A later one is its win, which a slot has yet to show.
void ProvidersManager::OnProviderUpdatedProp(const ProviderUpdatedPropsResponse& push) {
    if (push.Bet > 0) Bet.Set(push.Bet);
    if (push.ChestWin && _viewLoadingData) // without a game it comes with the tray
        MachineState.FirstEquals(ProviderMachineState::Idle).Subscribe(_whileVisiting, [this, chest = push.ChestWin] {
            _royalChestsManager->OnWinChestResponse.Execute(chest);
        });

    const bool isRunning = MachineState.Value() == ProviderMachineState::Running;
    if (isRunning && _betReduced && _viewLoadingData && !_viewLoadingData->IsLiveGame) return Hold(push);
    // Without a held amount ApplyDelayed reckons from the server's balance again.
    if (isRunning) SetHeldAmount(0);
    // There is room for one delayed push, so an earlier one is booked before it is replaced.
    ApplyDelayed();
    _delayedUpdate = push;
    _betReduced = true;
    const float delay = _viewLoadingData ? _viewLoadingData->BalanceUpdatingDelay : 0;
    if (delay <= 0) return ApplyDelayed();
    _balanceUpdateDelay = After(*this, delay, [this] { ApplyDelayed(); });
}

// Keeps a slot's win back while the reels turn. From 1000, a first push of 900 books -100; a
// second of 1150 in the same round holds 250. When the state leaves Running the push goes through
// OnProviderUpdatedProp again, and the 250 are booked after the entry's delay.
void ProvidersManager::Hold(const ProviderUpdatedPropsResponse& push) {
    ApplyDelayed(); // or the bet would count twice
    SetHeldAmount(_balanceUpdatingAmount + ChangeBy(push));
    _balanceUpdateWaiting.EndOwned();
    // None counts too, and the events handler sets it when the view goes, so leaving in mid-round
    // still releases the win.
    MachineState.WhereNotEquals(ProviderMachineState::Running).First().Subscribe(_balanceUpdateWaiting, [this, push] {
        OnProviderUpdatedProp(push);
    });
}

// May be called at any time: without a waiting push it only stops the timer. The held amount is
// read first and cleared before the booking, so it is not both held and booked.
void ProvidersManager::ApplyDelayed() {
    _balanceUpdateDelay.Stop();
    const auto push = std::exchange(_delayedUpdate, std::nullopt);
    if (!push) return;
    const double amount = _balanceUpdatingAmount != 0 ? _balanceUpdatingAmount : ChangeBy(*push);
    SetHeldAmount(0);
    if (amount != 0) _balanceManager->ModifyBalance(amount, "ProvidersManager");
    // The push gives whole percents: 45 becomes 0.45.
    _playerProfileManager->XPPercentage.Set(float(push->Xp) / 100);
}

// The server's balance also holds the coins that are on their way to the player's.
double ProvidersManager::ChangeBy(const ProviderUpdatedPropsResponse& push) const {
    // With 1200 from the server, 1000 shown and 50 in flight, 150 remain to be booked.
    return push.Balance - _balanceManager->CurrentBalance().Value() - _balanceManager->CoinsInFlight();
}

// A profile that comes meanwhile leaves it out.
void ProvidersManager::SetHeldAmount(double amount) {
    _balanceUpdatingAmount = amount;
    _balanceManager->RegisterBalanceUpdate(*this, amount);
}

}
