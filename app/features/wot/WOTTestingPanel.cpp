// Opens the wheel's screen on a text that a tester picks or types, without a server: `./play --show WOTTestingPanel`.
#include "app/features/minigames/IMiniGamesManager.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/purchases/IPurchaseManager.h"
#include "app/features/purchases/PurchaseEvents.h"
#include "app/features/wot/WOTManager.h"
#include "app/features/wot/WOTResponses.h"
#include "app/features/wot/WOTScreen.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/login/ILoginManager.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/WOTDataResponseService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/images/ImageDownloadManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/input/Input.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Dropdown.h"
#include "runtime/ui/TextInput.h"

namespace App {

// It is not registered, so no message of the server reaches it.
struct MOCKED_WOTDataResponseService final : BaseResponseService<WOTDataResponse> {
    MOCKED_WOTDataResponseService() : BaseResponseService(std::string_view("WheelOfTavrensData")) {}
};

namespace {

// The app's own manager keeps the record of what was used; a second one would write over it.
struct UnrecordedAssetsCache final : IAssetsCacheManager {
    void CacheAssetUsage(std::string_view, CachedAssetType) override {}
    void RemoveAssetUsage(std::string_view) override {}
};

// Shows the screen by way of the app's real data service: the preset is read as if it were the
// server's message, and the usual path opens the screen. The panel below uses a container of its
// own instead.
const ViewSample sample("WOTScreen", [](Container& services) {
    auto& responses = services.Resolve<WOTDataResponseService>();
    Assets::Load<std::string>("wot/Day 3").Then(responses, [&responses](const Asset<std::string>& json) {
        responses.Deserialize(*json);
    });
});

}

// A preset fills the text input, PrepareAndOpenWheel reads that text into the mocked service, and
// the manager's DataApplied then opens the screen. The manager and the services live in the
// panel's own container, apart from the app's.
class WOTTestingPanel : public Component {
    void Start() override {
        // The visible part is a child, so that it can be hidden while this component stays active
        // and its Update goes on running.
        _testPanel = &Object().Child(0);
        BuildContainer();
        std::vector<std::string> names;
        for (auto& [name, json] : JsonPresets)
            names.push_back(name);
        TemplateDropdown->SetOptions(std::move(names));
        TemplateDropdown->onValueChanged.Add(*this, [this](int) { ShowPreset(); });
        // The first preset is put in by hand, since the callback above answers only to a change.
        // It comes after SetOptions because it looks up the selected text.
        ShowPreset();
    }

    void Update() override {
        if (Input::WentDown(Key::Escape) && _instantiatedScreen) _instantiatedScreen->Object().Destroy();
        // Asked on each frame, because the screen can also destroy itself through CloseWOT, which
        // does not tell the panel.
        _testPanel->SetActive(!_instantiatedScreen);
    }

    // The screen is a child of the canvas and not of this object, so it would otherwise stay
    // behind, and it was made with the container that goes away with this panel.
    void OnDestroy() override {
        if (_instantiatedScreen) _instantiatedScreen->Object().Destroy();
    }

    void BuildContainer() {
        // These are bound to nothing on purpose, so that WOTScreen finds them empty and takes its
        // paths without a server: a claim goes straight to OnClaimed, a purchase succeeds, and
        // CloseWOT destroys the object.
        _container.BindNone<IRequestService, IScreenManager, IMiniGamesManager, IBIManager, IPopupVisibilityEvents,
                            IBalanceManager, IAudioManager, ILoginManager, IStateManager, IPlayerProfileManager,
                            IPurchaseManager, PurchaseEvents, FloatingBalanceManager, WOTDataResponseService,
                            IResponseService<ZoneLoginResponse>>();
        _container.Bind<ImageDownloadManager>().As<IImageDownloadManager>();
        _container.Bind<UnrecordedAssetsCache>().As<IAssetsCacheManager>();
        _container.Bind<WOTManager>();
        // Bound under the interface too, so that whoever asks the container for wheel data gets
        // this service.
        _container.Bind<MOCKED_WOTDataResponseService>()
            .As<MOCKED_WOTDataResponseService, IResponseService<MOCKED_WOTDataResponseService::Model>>();
        // The collect service is found by the name under which WOTResponses.cpp registers it; a
        // new name there must be changed here as well.
        BindServices({"WOTCollectResponseService"}, _container);
        _container.Start();
        _container.Resolve<WOTManager>().DataApplied.Subscribe(*this, [this] { OpenScreen(); });
    }

    // The dropdown's options are the keys of this same map, so at() finds the one that is
    // selected.
    void ShowPreset() { JSONInput->SetValue(*JsonPresets.at(TemplateDropdown->SelectedText())); }

    // A text that does not fit is logged, and opens nothing.
    void PrepareAndOpenWheel() { _container.Resolve<MOCKED_WOTDataResponseService>().Deserialize(JSONInput->Value()); }

    void OpenScreen() {
        // One screen at a time: data applied while one is open changes the manager but opens no
        // second screen.
        if (_instantiatedScreen) return;
        SceneObject& canvas = Object().GetInParents<Canvas>()->Object();
        _instantiatedScreen = &Instantiate(*wotPrefab, {.parent = &canvas, .container = &_container});
        // Show holds a bare pointer to the screen across its waits, so it runs as the screen's own
        // routine and not as the panel's.
        _instantiatedScreen->StartRoutine(Show(_instantiatedScreen.Get()));
    }

    // Does the screen manager's part. The object is hidden while it loads, and InitScreen has to
    // come before the wait, because it fills the list of assets that the wait looks at.
    // ScreenDisplayed comes last, when the object is active, since it plays the entry sound and
    // may start the spin.
    static Routine Show(ScreenBase* screen) {
        screen->Object().SetActive(false);
        screen->InitScreen();
        co_await screen->LoadScreen();
        co_await Until([screen] { return screen->AssetAwaiter.AreAssetsReady(); });
        screen->Object().SetActive(true);
        screen->ScreenDisplayed();
    }

    Ref<WOTScreen> wotPrefab;
    OrderedMap<std::string, Asset<std::string>> JsonPresets; // by name
    Ref<TextInput> JSONInput;
    Ref<Dropdown> TemplateDropdown;

    Container _container;
    Ref<WOTScreen> _instantiatedScreen;
    Ref<SceneObject> _testPanel;
};
EXPOSE(WOTTestingPanel, Component, wotPrefab, JsonPresets, JSONInput, TemplateDropdown, PrepareAndOpenWheel)

}
