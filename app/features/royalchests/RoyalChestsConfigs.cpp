/*
 * Binds the designers' settings to JSON keys and holds the two lookups that take more than reading
 * a field: the text for a remaining time and the prefab setting for a chest. Both work on the
 * values of their own config and change nothing in it.
 */
#include "app/features/royalchests/RoyalChestsConfigs.h"

namespace App {

// A new setting has to be added to these lists as well, or JSON can't replace its default.
JSON_FIELDS(RoyalChestsGeneralConfig,
            JSON_KEYS(RoyalChestsGeneralConfig, TotalSlots, ShowTrayFullMessageSeconds, TrayFullMessageText,
                      TimeLeftHoursFormat, TimeLeftMinutesFormat, TimeLeftHoursPostfix, TimeLeftMinutesPostfix,
                      ActivateNormalFontColor, ActivateDisabledFontColor, ActivateNormalFontOutlineMaterial,
                      ActivateDisabledFontOutlineMaterial, TrayScale, WinPopupScale, OpenPopupScale),
            JSON_KEYS(RoyalChestsGeneralConfig, MachineTrayAddressableLabel, SecondsAutoAccept, SecondsRequestRepeat,
                      SkipMaxRetries))
JSON_FIELDS(RoyalChestsAnimationConfig,
            JSON_KEYS(RoyalChestsAnimationConfig, ActivateButtonToTimerAnimationTriggerName,
                      TimerToCollectButtonAnimationTriggerName, InactiveClickAnimationTriggerName,
                      IdleNoAnimationTriggerName, IdleAnimationTriggerName, HasIdleAnimationBoolName,
                      ActivateButtonAppearsAnimationTriggerName, MachineTrayPopUpAnimationTriggerName,
                      MachineTrayPopDownAnimationTriggerName, AnimatorCycleOffsetFloatName,
                      SecondsForUiTransitionAnimation, SecondsDurationPopMachineTrayAnimation, SecondsFloatingCoins,
                      SecondsBalanceUpdate),
            JSON_KEYS(RoyalChestsAnimationConfig, SecondsBalanceDeactivate, SecondsBalanceTint,
                      SkipCloseWinPopupAnimationTriggerName, AcceptCloseWinPopupAnimationTriggerName,
                      SecondsTillIdleGlowAnimationOnWinPopup, SecondsToCloseWinPopupAcceptAnimation,
                      SecondsToCloseWinPopupSkipAnimation, OpenChestAnimationTriggerName,
                      CollectButtonChestPopupAnimationTriggerName, WinBannerOpenChestPopupAnimationTriggerName,
                      CloseOpenChestPopupAnimationTriggerName, SecondsTillCoinExplosionOnOpenPopup,
                      SecondsToCloseOpenChestPopup, SecondsOfCoinExplosionOpenChestPopup),
            JSON_KEYS(RoyalChestsAnimationConfig, SecondsBetweenCoinExplosionAndCountOpenChestPopup,
                      SecondsTillChestAppearsOnWinPopup, SecondsTillButtonsAppearOnWinPopup,
                      SecondsToDisableMachineTrayView, SecondsTillChestAppearsOnOpenPopup))
JSON_FIELDS(RoyalChestsSoundConfig,
            JSON_KEYS(RoyalChestsSoundConfig, UIChangeSound, WinChestPopupSound, OpenChestPopupSound, AcceptSound,
                      SkipSound, ElectricityOut, ToasterIn, ToasterOut))
JSON_FIELDS(RoyalChestPrefabTypeSetting,
            JSON_KEYS(RoyalChestPrefabTypeSetting, Type, Theme, ChestAddressableName, SilhouetteImage))
JSON_FIELDS(RoyalChestsTypeConfig, JSON_KEYS(RoyalChestsTypeConfig, DefaultSilhouette, Settings))

// Whole days count as hours.
std::string RoyalChestsGeneralConfig::GetFormattedTime(int64_t seconds) const {
    // Divisions cut off the rest: 93784 seconds give 26 hours and 3 minutes, while 59 seconds give
    // 0 and 0, which the default formats show as "0m".
    const int64_t hours = seconds / 3600, minutes = seconds / 60 % 60;
    // One full hour switches the format: by default 3599 seconds become "59m" and 3600 become
    // "1h".
    std::string text = hours ? TimeLeftHoursFormat : TimeLeftMinutesFormat;
    // Each mark is replaced once at most, and a format may lack either. With "%h:%m", 5400 seconds
    // become "1:30" before the postfix and 3900 become "1:5", as minutes are not padded.
    for (auto [mark, value] : {std::pair{"%h", hours}, std::pair{"%m", minutes}})
        if (const auto at = text.find(mark); at != std::string::npos) text.replace(at, 2, std::to_string(value));
    return text + (hours ? TimeLeftHoursPostfix : TimeLeftMinutesPostfix);
}

const RoyalChestPrefabTypeSetting* RoyalChestsTypeConfig::GetPrefabSetting(RoyalChestType type,
                                                                           const std::string& theme) const {
    // An empty theme accepts the first setting of the type, whatever its theme.
    auto found = std::find_if(Settings.begin(), Settings.end(), [&](auto& setting) {
        return setting.Type == type && (theme.empty() || setting.Theme == theme);
    });
    // A theme without a setting falls back to the first one of the type, so the order of Settings
    // decides which look is used.
    if (found == Settings.end())
        found = std::find_if(Settings.begin(), Settings.end(), [&](auto& setting) { return setting.Type == type; });
    const bool exists = found != Settings.end();
    // The iterator may be read only if it is not the end, so each use of it here asks for exists
    // first.
    Log::Info("Royal Chests: for type {} & theme {}, found chest setting {} ({}, {})", int(type), theme, exists,
              exists ? found->ChestAddressableName : "", exists ? found->Theme : "");
    // Points into Settings, so it holds only while that vector is left unchanged.
    return exists ? &*found : nullptr;
}

}
