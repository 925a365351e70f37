#include "app/core/start/ProjectContext.h"

#include "app/core/platform/AnalyticsService.h"
#include "app/core/platform/AppReviewService.h"
#include "app/core/config/ClientsManager.h"
#include "app/core/config/ConfigsManager.h"
#include "app/core/log/CrashReportService.h"
#include "app/core/events/EventsManager.h"
#include "app/core/start/GameManager.h"
#include "app/core/log/LogsCollectorManager.h"
#include "app/core/platform/PermissionsManager.h"
#include "app/core/session/SessionModel.h"
#include "app/features/crm/ICrmManager.h"
#include "app/features/ftue/IFtueManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/login/ILoginManager.h"
#include "app/net/accounts/FacebookService.h"
#include "app/net/connection/LoginCallbacksManager.h"
#include "app/net/connection/ServerEnvironmentInfo.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/connection/UnderMaintenanceManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/data/ClientConfigDataManager.h"
#include "app/net/data/HourlyBonusDataManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/PromoBoxDataManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/data/SocialDataManager.h"
#include "app/net/data/StoreDataManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/net/requests/RequestService.h"
#include "app/net/responses/ResponseService.h"
#include "app/net/responses/SmartfoxToClientParser.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/popups/PopupManager.h"
#include "app/ui/screens/ScreenManager.h"

namespace App {

namespace {

// Without its file, a configuration has its defaults; the log names the file.
template <class T>
Asset<T> LoadConfig(std::string_view key) {
    Asset<T> config = Assets::LoadNow<T>(key);
    return config ? config : std::make_shared<T>();
}

// What the player would be shown by managers that are still to be built. Their bindings replace these.
struct NothingToShow final : ILoadingManager, ISlotMachineManager, ILobbyManager, IBIManager {
    void DisplayCrownLoading(std::string_view) override {}
    void RemoveCrownLoading(std::string_view) override {}
    const Property<bool>& IsInMachine() const override { return isInMachine; }
    Command<>& CloseMachine() override { return closeMachine; }
    void PrepareAndGoToLobby(bool) override { Log::Info("There is no lobby to show yet"); }
    void SendBIEvent(std::string_view, std::string_view, std::string_view, TriggerType, bool) override {}

    Property<bool> isInMachine;
    Command<> closeMachine;
};

}

// Services that are still to be built stand in brackets, at their places in the order.
ProjectContext::ProjectContext(HostsConfig hosts) {
    Container::SetCurrent(&_services);

    // [CamerasManager, EventSystemManager, FloatingBalanceManager, GlobalDimmerManager]
    InstallConfigs(hosts);
    InstallServices();
    InstallManagers(hosts);
    InstallDataManagers();
    InstallFeatureSpecificManagers();
    _services.BindInstance(EventsManager::Instance());
    // [AppleSignInService, SmartfoxBI]
    InstallConnection();
    // [MobilePurchaseManager, PurchaseProductFetcher, PurchaseEvents, PurchaseRecovery, PurchaseLogger, PurchaseBI,
    //  PurchaseUIHelper]
    InstallModels();
    // [ParseGetPopupsCommand on the bus, TutorialDownloaderOnLoading]
    LeaveOutWhatIsToCome();

    _services.Start();
    WatchStart();
}

void ProjectContext::InstallConfigs(const HostsConfig& hosts) {
    _services.Bind<HostsConfig>(hosts);
    _services.BindInstance(LoadConfig<ScreensConfig>("Configs/ScreensConfig"));
    _services.BindInstance(LoadConfig<ServerConfig>("Configs/ServerConfig"));
    _services.BindInstance(LoadConfig<AudioConfig>("Configs/AudioConfig"));
    _services.BindInstance(LoadConfig<LoadingConfig>("Configs/LoadingConfig"));
}

void ProjectContext::InstallServices() {
    _services.Bind<CrashReportService>();
    _services.Bind<ResponseService>().As<IInitializable>();
    _services.Bind<RequestService>().As<IRequestService, RequestService, IInitializable>();
    _services.Bind<FacebookService>().As<IFacebookService, IInitializable>();
    _services.Bind<AnalyticsService>().As<IInitializable>();
    // [StartupValidationService]
    _services.Bind<AppReviewService>();
    // [PreventMachineExitService]
    _services.Bind<PermissionsManager>().As<PermissionsManager, IInitializable>();
    BindResponseServices(_services);
}

void ProjectContext::InstallManagers(const HostsConfig& hosts) {
    _services.Bind<ClientsManager>(hosts, *LoadConfig<ClientsConfig>("Configs/Clients Config"))
        .As<IClientsManager>()
        .AtStart();
    // [TestToolManager]
    _services.Bind<ScreenManager>().As<IScreenManager, IInitializable, IDisposable>();
    // [PopupEventsManager, ToastManager, MainAudioManager, BIManager, LoadingManager, SlotMachineManager,
    //  MachineDownloadManager, MachineLockManager, PlayerProfileManager]
    _services.Bind<LoginCallbacksManager>().As<IInitializable>();
    // [ImageDownloadManager, FacebookAuthManager, BonusManager, AddressablesManager, AssetsCacheManager, ThemesManager,
    //  CrmManager, AdsManager, ConnectionManager, LobbyManager, RoyalChestsManager]
    _services.Bind<PopupManager>()
        .As<IPopupManager, IActivePopup, IPopupVisibilityEvents, IPopupDimmer, IPopupsCamera, ILoadingPopups,
            IInitializable, IDisposable>();
    _services.Bind<ConfigsManager>().As<IConfigsManager, IInitializable>();
    // [LobbyIconsDownloadingManager, LoginManager]
    _services.Bind<GameManager>().As<IInitializable, IDisposable>();
    // [ProvidersManager, RecoveryManager, StateManager, TutorialsManager, ChallengesManager]
}

void ProjectContext::InstallDataManagers() {
    _services.Bind<MachineDataManager>().As<IMachineDataManager, IInitializable>();
    _services.Bind<PromoBoxDataManager>().As<IPromoBoxDataManager, IInitializable>();
    // [DailySpinDataManager]
    _services.Bind<HourlyBonusDataManager>().As<IHourlyBonusDataManager, IInitializable>();
    _services.Bind<UserSettingsDataManager>().As<IUserSettingsDataManager, IInitializable>();
    _services.Bind<SessionSettingsDataManager>().As<ISessionSettingsDataManager, IInitializable>();
    _services.Bind<ClientConfigDataManager>().As<IClientConfigDataManager, IInitializable>();
    _services.Bind<BalanceManager>().As<IBalanceManager, IInitializable>();
    _services.Bind<BetsDataManager>().As<IBetsDataManager, IInitializable>();
    _services.Bind<StoreDataManager>().As<IStoreDataManager, IInitializable>();
    // [DailyRushDataManager, ChaserBonusDataManager, LotteryDataManager]
    _services.Bind<SocialDataManager>().As<ISocialDataManager, IInitializable>();
}

void ProjectContext::InstallFeatureSpecificManagers() {
    _services.Bind<UnderMaintenanceManager>().As<IInitializable>();
    // [MiniGamesManager, WOTManager]
    _services.Bind<LogsCollectorManager>();
    // [DiroManager, ScratchMiniGameManager, LobbySectionsManager, LeaderboardsManager, InboxManager,
    //  InboxActionStarter]
}

void ProjectContext::InstallConnection() {
    _services.Bind<SmartFoxServerConnection>()
        .As<IServerConnection, SmartFoxServerConnection, IInitializable, IDisposable>();
    _services.Bind<ServerEnvironmentInfo>().As<ServerEnvironmentInfo, IInitializable>();
    _services.Bind<SmartfoxConnectionState>();
    _services.Bind<SmartFoxLoginHandler>();
}

void ProjectContext::InstallModels() {
    _services.Bind<SessionModel>().AtStart();
    _services.Bind<SmartfoxToClientParser>().As<SmartfoxToClientParser, IInitializable>();
    _services.Bind<SlotMachineModel>().AtStart();
}

void ProjectContext::LeaveOutWhatIsToCome() {
    _services.Bind<NothingToShow>().As<ILoadingManager, ISlotMachineManager, ILobbyManager, IBIManager>();
    // Who needs one of these finds none, and does without.
    _services.BindNone<ICrmManager, IFtueManager, IImageDownloadManager, ILoginManager>();
}

void ProjectContext::WatchStart() {
    auto& clients = _services.Resolve<IClientsManager>();
    _watch.WaitFor("the configuration of its servers", [&clients] { return clients.IsReady.Value(); });
    auto& configs = _services.Resolve<IConfigsManager>();
    _watch.WaitFor("pictures and sounds of its configuration", [&configs] { return configs.IsReady.Value(); });
    auto& state = _services.Resolve<SmartfoxConnectionState>();
    _watch.WaitFor("the connection to the game server", [&state] { return state.IsConnected(); });
    _watch.WaitFor("the login", [&state] { return state.IsLoggedIn(); });
}

}
