#include "app/core/start/ProjectContext.h"

#include "app/core/config/ClientsManager.h"
#include "app/core/config/ConfigsManager.h"
#include "app/core/events/EventsManager.h"
#include "app/core/session/SessionModel.h"
#include "app/core/start/Services.h"
#include "app/core/waits/Waits.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/ui/screens/ScreenManager.h"
#include "runtime/assets/Bundles.h"

namespace App {

namespace {

// This order is fixed. A service may rely on what those before it did in their Initialize, and on nothing of those
// after it. A new one needs no place here: it starts after all of these.
constexpr std::string_view StartOrder[] = {
    // the scene's
    "CamerasManager", "EventSystemManager", "FloatingBalanceManager", "GlobalDimmerManager",
    // services
    "CrashReportService", "ResponseService", "RequestService", "FacebookService", "AnalyticsService",
    "StartupValidationService", "AppReviewService", "PreventMachineExitService", "PermissionsManager",
    // managers
    "TestToolManager", "ScreenManager", "PopupEventsManager", "ToastManager", "MainAudioManager", "BIManager",
    "LoadingManager", "SlotMachineManager", "MachineDownloadManager", "MachineLockManager", "PlayerProfileManager",
    "LoginCallbacksManager", "ImageDownloadManager", "FacebookAuthManager", "BonusManager", "AddressablesManager",
    "AssetsCacheManager", "ThemesManager", "CrmManager", "AdsManager", "ConnectionManager", "LobbyManager",
    "RoyalChestsManager", "PopupManager", "ConfigsManager", "LobbyIconsDownloadingManager", "LoginManager",
    "GameManager", "ProvidersManager", "RecoveryManager", "StateManager", "TutorialsManager", "ChallengesManager",
    // what the server says of the player
    "MachineDataManager", "PromoBoxDataManager", "DailySpinDataManager", "HourlyBonusDataManager",
    "UserSettingsDataManager", "SessionSettingsDataManager", "ClientConfigDataManager", "BalanceManager",
    "BetsDataManager", "StoreDataManager", "DailyRushDataManager", "ChaserBonusDataManager", "LotteryDataManager",
    // features
    "UnderMaintenanceManager", "MiniGamesManager", "WOTManager", "LogsCollectorManager", "DiroManager",
    "ScratchMiniGameManager", "LobbySectionsManager", "LeaderboardsManager", "InboxManager", "InboxActionStarter",
    // the connection
    "AppleSignInService", "SmartfoxBI", "SmartFoxServerConnection", "ServerEnvironmentInfo", "SmartFoxLoginHandler",
    // purchases
    "MobilePurchaseManager", "PurchaseProductFetcher", "PurchaseEvents", "PurchaseRecovery", "PurchaseLogger",
    "PurchaseBI", "PurchaseUIHelper",
    // what listens to all of them
    "SmartfoxToClientParser", "ParseGetPopupsCommand", "TutorialDownloaderOnLoading"};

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

    InstallConfigs(hosts);
    InstallModels();
    BindServices(ServiceGroup::Responses, _services);
    BindServices(ServiceGroup::App, _services, StartOrder);
    _services.Start();
    WatchStart();
}

void ProjectContext::InstallConfigs(const HostsConfig& hosts) {
    _services.Bind<HostsConfig>(hosts);
    _services.Bind<ScreensConfig>(); // the bundles fill it
    _services.BindInstance(LoadConfig<ServerConfig>("Configs/ServerConfig"));
    _services.BindInstance(LoadConfig<AudioConfig>("Configs/AudioConfig"));
    _services.BindInstance(LoadConfig<LoadingConfig>("Configs/LoadingConfig"));
    _services.Bind<ClientsManager>(hosts, *LoadConfig<ClientsConfig>("Configs/Clients Config"))
        .As<IClientsManager>()
        .AtStart();
}

void ProjectContext::InstallModels() {
    _services.BindInstance(EventsManager::Instance());
    _services.Bind<SmartfoxConnectionState>();
    _services.Bind<SessionModel>().AtStart();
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
