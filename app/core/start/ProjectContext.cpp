#include "app/core/start/ProjectContext.h"

#include "app/core/config/ClientsManager.h"
#include "app/core/config/ConfigsManager.h"
#include "app/core/events/EventsManager.h"
#include "app/core/log/CrashReportService.h"
#include "app/core/log/LogsCollectorManager.h"
#include "app/core/platform/AnalyticsService.h"
#include "app/core/platform/AppReviewService.h"
#include "app/core/platform/PermissionsManager.h"
#include "app/core/session/SessionModel.h"
#include "app/core/start/Bindings.h"
#include "app/core/start/GameManager.h"
#include "app/core/waits/Waits.h"
#include "app/features/crm/ICrmManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/accounts/FacebookService.h"
#include "app/net/analytics/IBIManager.h"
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
#include "app/net/login/ILoginManager.h"
#include "app/net/requests/RequestService.h"
#include "app/net/responses/ResponseService.h"
#include "app/net/responses/SmartfoxToClientParser.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/popups/PopupManager.h"
#include "app/ui/screens/ScreenManager.h"
#include "runtime/assets/Bundles.h"

namespace App {

namespace {

// Without its file, a configuration has its defaults; the log names the file.
template <class T>
Asset<T> LoadConfig(std::string_view key) {
    Asset<T> config = Assets::LoadNow<T>(key);
    return config ? config : std::make_shared<T>();
}

}

ProjectContext::ProjectContext(HostsConfig hosts) {
    Bundles::AddShipped();
    Container::SetCurrent(&_services);

    BindCovers(_services);
    BindCamerasManager(_services);
    BindEventSystemManager(_services);
    BindFloatingBalanceManager(_services);
    BindGlobalDimmerManager(_services);
    InstallConfigs(hosts);
    InstallServices();
    InstallManagers(hosts);
    InstallDataManagers();
    InstallFeatureSpecificManagers();
    _services.BindInstance(EventsManager::Instance());
    BindAppleSignInService(_services);
    BindSmartfoxBI(_services);
    InstallConnection();
    BindPurchasing(_services);
    InstallModels();
    BindFtueManager(_services);
    BindParseGetPopupsCommand(_services);
    BindTutorialDownloaders(_services);

    _services.Start();
    WatchStart();
}

void ProjectContext::InstallConfigs(const HostsConfig& hosts) {
    _services.Bind<HostsConfig>(hosts);
    _services.Bind<ScreensConfig>(); // the bundles fill it
    _services.BindInstance(LoadConfig<ServerConfig>("Configs/ServerConfig"));
    _services.BindInstance(LoadConfig<AudioConfig>("Configs/AudioConfig"));
    _services.BindInstance(LoadConfig<LoadingConfig>("Configs/LoadingConfig"));
}

void ProjectContext::InstallServices() {
    _services.Bind<CrashReportService>();
    _services.Bind<ResponseService>().As<ResponseService, IInitializable>();
    _services.Bind<RequestService>().As<IRequestService, RequestService, IInitializable>();
    _services.Bind<FacebookService>().As<IFacebookService, IInitializable>();
    _services.Bind<AnalyticsService>().As<IInitializable>();
    BindStartupValidationService(_services);
    _services.Bind<AppReviewService>();
    BindPreventMachineExitService(_services);
    _services.Bind<PermissionsManager>().As<PermissionsManager, IInitializable>();
    BindResponseServices(_services);
}

void ProjectContext::InstallManagers(const HostsConfig& hosts) {
    _services.Bind<ClientsManager>(hosts, *LoadConfig<ClientsConfig>("Configs/Clients Config"))
        .As<IClientsManager>()
        .AtStart();
    BindTestToolManager(_services);
    _services.Bind<ScreenManager>().As<IScreenManager, IInitializable, IDisposable>();
    BindPopupEventsManager(_services);
    BindToastManager(_services);
    BindMainAudioManager(_services);
    BindBIManager(_services);
    BindLoadingManager(_services);
    BindSlotMachineManager(_services);
    BindMachineDownloadManager(_services);
    BindMachineLockManager(_services);
    BindPlayerProfileManager(_services);
    _services.Bind<LoginCallbacksManager>().As<IInitializable>();
    BindImageDownloadManager(_services);
    BindFacebookAuthManager(_services);
    BindBonusManager(_services);
    BindAddressablesManager(_services);
    BindAssetsCacheManager(_services);
    BindThemesManager(_services);
    BindCrmManager(_services);
    BindAdsManager(_services);
    BindConnectionManager(_services);
    BindLobbyManager(_services);
    BindRoyalChestsManager(_services);
    _services.Bind<PopupManager>()
        .As<IPopupManager, IActivePopup, IPopupVisibilityEvents, IPopupDimmer, IPopupsCamera, ILoadingPopups,
            IInitializable, IDisposable>();
    _services.Bind<ConfigsManager>().As<IConfigsManager, IInitializable>();
    BindLobbyIconsDownloadingManager(_services);
    BindLoginManager(_services);
    _services.Bind<GameManager>().As<IInitializable, IDisposable>();
    BindProvidersManager(_services);
    BindRecoveryManager(_services);
    BindStateManager(_services);
    BindTutorialsManager(_services);
    BindChallengesManager(_services);
}

void ProjectContext::InstallDataManagers() {
    _services.Bind<MachineDataManager>().As<IMachineDataManager, IInitializable>();
    _services.Bind<PromoBoxDataManager>().As<IPromoBoxDataManager, IInitializable>();
    BindDailySpinDataManager(_services);
    _services.Bind<HourlyBonusDataManager>().As<IHourlyBonusDataManager, IInitializable>();
    _services.Bind<UserSettingsDataManager>().As<IUserSettingsDataManager, IInitializable>();
    _services.Bind<SessionSettingsDataManager>().As<ISessionSettingsDataManager, IInitializable>();
    _services.Bind<ClientConfigDataManager>().As<IClientConfigDataManager, IInitializable>();
    _services.Bind<BalanceManager>().As<IBalanceManager, IInitializable>();
    _services.Bind<BetsDataManager>().As<IBetsDataManager, IInitializable>();
    _services.Bind<StoreDataManager>().As<IStoreDataManager, IInitializable>();
    BindDailyRushDataManager(_services);
    BindChaserBonusDataManager(_services);
    BindLotteryDataManager(_services);
    _services.Bind<SocialDataManager>().As<ISocialDataManager, IInitializable>();
}

void ProjectContext::InstallFeatureSpecificManagers() {
    _services.Bind<UnderMaintenanceManager>().As<IInitializable>();
    BindMiniGamesManager(_services);
    BindWOTManager(_services);
    _services.Bind<LogsCollectorManager>();
    BindDiroManager(_services);
    BindScratchMiniGameManager(_services);
    BindLobbySectionsManager(_services);
    BindLeaderboardsManager(_services);
    BindInboxManager(_services);
    BindInboxActionStarter(_services);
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

// So that the log says what a start waits for that takes long.
void ProjectContext::WatchStart() {
    const auto obstacle = [&clients = _services.Resolve<IClientsManager>(),
                           &configs = _services.Resolve<IConfigsManager>(),
                           &state = _services.Resolve<SmartfoxConnectionState>()]() -> std::string_view {
        if (!clients.IsReady.Value()) return "the configuration of its servers";
        if (!configs.IsReady.Value()) return "pictures and sounds of its configuration";
        if (!state.IsConnected()) return "the connection to the game server";
        return state.IsLoggedIn() ? "" : "the login";
    };
    StartRoutine(_watch, UntilFree("The start", obstacle));
}

}
