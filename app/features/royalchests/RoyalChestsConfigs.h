// What designers set of the royal chests: content/royalchests/data/Configs.
#pragma once

#include "app/core/config/Configs.h"
#include "app/net/models/SpinSessionResponse.h"

namespace App {

struct RoyalChestsGeneralConfig {
    std::string GetFormattedTime(int64_t seconds) const; // "3h", "45m"

    // Slots count from 0, so 4 allows SlotIndex 0 to 3. RoyalChestsManager keeps an empty place
    // for each slot without a chest and rejects answers outside the range.
    int TotalSlots = 4;
    // RoyalChestsTrayFullView hides its message again after this time.
    int ShowTrayFullMessageSeconds = 2;
    std::string TrayFullMessageText = "Your tray is full, claim your chests";
    // GetFormattedTime fills in the marks and puts the postfix behind the result. An hours format
    // without %m drops the minutes: by default 5400 seconds read "1h".
    std::string TimeLeftHoursFormat = "%h", TimeLeftMinutesFormat = "%m";
    std::string TimeLeftHoursPostfix = "h", TimeLeftMinutesPostfix = "m";
    Color ActivateNormalFontColor, ActivateDisabledFontColor;
    std::string ActivateNormalFontOutlineMaterial, ActivateDisabledFontOutlineMaterial; // text styles
    std::string MachineTrayAddressableLabel = "RoyalChestsMachineTrayCanvas";
    float TrayScale = 0.0965f, WinPopupScale = 0.28f, OpenPopupScale = 0.237f;
    float SecondsAutoAccept = 10, SecondsRequestRepeat = 2;
    int SkipMaxRetries = 5;
};

struct RoyalChestsAnimationConfig {
    // Counted from the same start as SecondsTillCoinExplosionOnOpenPopup: by default 1 + 2.5 = 3.5
    // seconds.
    float SecondsTillAfterCoinExplosionOnOpenPopup() const {
        return SecondsTillCoinExplosionOnOpenPopup + SecondsOfCoinExplosionOpenChestPopup;
    }
    // Adds the pause to the sum above, by default 3.5 + 0.3 = 3.8 seconds, so a longer explosion
    // also delays the count.
    float SecondsBeforeOpenChestCountAnimation() const {
        return SecondsTillAfterCoinExplosionOnOpenPopup() + SecondsBetweenCoinExplosionAndCountOpenChestPopup;
    }

    // The animator names here and below must match those in the animators letter by letter, odd
    // capitals included.
    std::string ActivateButtonToTimerAnimationTriggerName = "ActToTimer";
    std::string TimerToCollectButtonAnimationTriggerName = "TimerToCollect";
    std::string InactiveClickAnimationTriggerName = "chest_click";
    std::string IdleNoAnimationTriggerName = "IdleWithoutAnimations";
    std::string IdleAnimationTriggerName = "IdleWithAnimations";
    std::string HasIdleAnimationBoolName = "HasIdleAnimation";
    std::string ActivateButtonAppearsAnimationTriggerName = "ActIn";
    // Mind the direction: the tray goes up on "Out" and down on "In".
    std::string MachineTrayPopUpAnimationTriggerName = "Out";
    std::string MachineTrayPopDownAnimationTriggerName = "In";
    std::string AnimatorCycleOffsetFloatName = "cycle_offset";
    float SecondsForUiTransitionAnimation = 0.27f;
    // Handed to the tray view with each Pop; taps on the win area are ignored until the view
    // reports the end of the movement.
    float SecondsDurationPopMachineTrayAnimation = 0.25f;
    float SecondsFloatingCoins = 1;
    float SecondsBalanceUpdate = 0.7f;
    float SecondsBalanceDeactivate = 0.5f;
    float SecondsBalanceTint = 0.7f;
    std::string SkipCloseWinPopupAnimationTriggerName = "end";
    std::string AcceptCloseWinPopupAnimationTriggerName = "end_chestFLy";
    float SecondsTillChestAppearsOnWinPopup = 0.42f;
    float SecondsTillButtonsAppearOnWinPopup = 1.183f;
    float SecondsTillIdleGlowAnimationOnWinPopup = 0.83f;
    float SecondsToDisableMachineTrayView = 1.25f;
    float SecondsToCloseWinPopupAcceptAnimation = 2.7f;
    float SecondsToCloseWinPopupSkipAnimation = 1.5f;
    std::string OpenChestAnimationTriggerName = "chest_open";
    std::string CollectButtonChestPopupAnimationTriggerName = "CollectButton";
    std::string WinBannerOpenChestPopupAnimationTriggerName = "WInBanner";
    std::string CloseOpenChestPopupAnimationTriggerName = "End";
    float SecondsTillChestAppearsOnOpenPopup = 0.92f;
    float SecondsTillCoinExplosionOnOpenPopup = 1;
    float SecondsToCloseOpenChestPopup = 0.3f;
    float SecondsOfCoinExplosionOpenChestPopup = 2.5f;
    float SecondsBetweenCoinExplosionAndCountOpenChestPopup = 0.3f;
};

// No clip has a default here, unlike the times and names of the other configs.
struct RoyalChestsSoundConfig {
    Asset<SoundClip> UIChangeSound, WinChestPopupSound, OpenChestPopupSound, AcceptSound, SkipSound, ElectricityOut,
        ToasterIn, ToasterOut;
};

// One look of a chest. Several settings may share a Type and differ in Theme.
struct RoyalChestPrefabTypeSetting {
    RoyalChestType Type = RoyalChestType::None;
    std::string Theme, ChestAddressableName;
    Asset<Sprite> SilhouetteImage;
};

struct RoyalChestsTypeConfig {
    // Of that theme if there is one, else any of the type, else none.
    const RoyalChestPrefabTypeSetting* GetPrefabSetting(RoyalChestType type, const std::string& theme) const;

    Asset<Sprite> DefaultSilhouette;
    // The order matters, since GetPrefabSetting takes the first match.
    std::vector<RoyalChestPrefabTypeSetting> Settings;
};

}

// These specializations stand outside App because a template can only be specialized in a
// namespace that encloses it. Each must be seen before AssetType is first used for its config, as
// in the manager's LoadConfig.
template <>
struct Runtime::AssetType<App::RoyalChestsGeneralConfig> : ConfigAsset<App::RoyalChestsGeneralConfig> {};
template <>
struct Runtime::AssetType<App::RoyalChestsAnimationConfig> : ConfigAsset<App::RoyalChestsAnimationConfig> {};
template <>
struct Runtime::AssetType<App::RoyalChestsSoundConfig> : ConfigAsset<App::RoyalChestsSoundConfig> {};
template <>
struct Runtime::AssetType<App::RoyalChestsTypeConfig> : ConfigAsset<App::RoyalChestsTypeConfig> {};
