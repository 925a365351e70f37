// How each part of the app binds its services. The installers call these in their order; each is defined in the
// Bindings.cpp of its own folder, so that a feature grows without touching a file outside it.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Container.h"

namespace App {

// --- for the life of the app: ProjectContext
void BindCamerasManager(Container& services);
void BindCovers(Container& services);
void BindEventSystemManager(Container& services);
void BindGlobalDimmerManager(Container& services);
void BindFloatingBalanceManager(Container& services);
void BindToastManager(Container& services);
void BindLoadingManager(Container& services);
void BindMainAudioManager(Container& services);
void BindImageDownloadManager(Container& services);
void BindAddressablesManager(Container& services);
void BindAssetsCacheManager(Container& services);
void BindThemesManager(Container& services);
void BindBIManager(Container& services);
void BindSmartfoxBI(Container& services);
void BindStartupValidationService(Container& services);
void BindLoginManager(Container& services);
void BindFacebookAuthManager(Container& services);
void BindAppleSignInService(Container& services);
void BindConnectionManager(Container& services);
void BindRecoveryManager(Container& services);
void BindPreventMachineExitService(Container& services);
void BindSlotMachineManager(Container& services);
void BindMachineDownloadManager(Container& services);
void BindMachineLockManager(Container& services);
void BindStateManager(Container& services);
void BindLobbyManager(Container& services);
void BindLobbyIconsDownloadingManager(Container& services);
void BindLobbySectionsManager(Container& services);
void BindProvidersManager(Container& services);
void BindTestToolManager(Container& services);
void BindPopupEventsManager(Container& services);
void BindCrmManager(Container& services);
void BindParseGetPopupsCommand(Container& services);
void BindPlayerProfileManager(Container& services);
void BindBonusManager(Container& services);
void BindAdsManager(Container& services);
void BindRoyalChestsManager(Container& services);
void BindTutorialsManager(Container& services);
void BindTutorialDownloaders(Container& services);
void BindFtueManager(Container& services);
void BindChallengesManager(Container& services);
void BindDailySpinDataManager(Container& services);
void BindDailyRushDataManager(Container& services);
void BindChaserBonusDataManager(Container& services);
void BindLotteryDataManager(Container& services);
void BindMiniGamesManager(Container& services);
void BindWOTManager(Container& services);
void BindDiroManager(Container& services);
void BindScratchMiniGameManager(Container& services);
void BindLeaderboardsManager(Container& services);
void BindInboxManager(Container& services);
void BindInboxActionStarter(Container& services);
void BindPurchasing(Container& services);

// --- for the life of the lobby's scene: its installers
void BindPromoClickHandler(Container& services);
void BindBottomHudController(Container& services);
void BindSlotMachineInterruptServices(Container& services);
void BindTutorialLoader(Container& services);
void BindBetService(Container& services);
void BindMachineUIController(Container& services);
void BindGoldRushController(Container& services);
void BindLotteryController(Container& services);
void BindBlastManager(Container& services);
void BindChallengesV2(Container& services);
void BindRoyalChestsControllers(Container& services);

// --- for one visit to a machine: the installer of its overlay
void BindLevelUpController(Container& services);

}
