// How the parts of the duck shooter, which never call each other, play together.
#pragma once

#include "app/core/events/EventsManager.h"
#include "runtime/core/SceneObject.h"

namespace App {

// A declaration is enough here, as the events carry just a Ref to the target.
class BaseTargetController;

namespace CommonGameEvents {

// The prize as it is taken from the list at the pick, before a multiplier is applied.
struct ShootReward {
    double RewardValue = 0;
};
struct LoadedTheme {
    std::string ThemeId;
};

}

namespace GlobalMultiplierEvens {

// Shared by two events: the one that sets the multiplier up and the one that says a copy has
// landed.
struct InitMultiplierValue {
    double MultiplierValue = 0;
};
struct InitMultiplierPosition {
    // The prize's x and the height at which its text ends its rise, which it may not have reached
    // yet.
    Vec2 TargetPosition; // in the world
};

inline constexpr BusEvent<InitMultiplierValue> OnInitMultiplier{"OnInitMultiplier"};
// Each prize that waits for a multiplier publishes this once picking stops, and each publication
// makes one flying copy.
inline constexpr BusEvent<InitMultiplierPosition> OnMoveMultiplayer{"OnMoveMultiplayer"};
inline constexpr BusEvent<InitMultiplierValue> OnMultiplierMoved{"OnMultiplierMoved"};
inline constexpr BusEvent<> OnMultiplierCounter{"OnMultiplierCounter"}; // a prize starts to count up
inline constexpr BusEvent<> OnRewardMultiplied{"OnRewardMultiplied"};

}

namespace GlobalPrizeTextEvents {

// Has to stand before the second CommonGameEvents block, where OnRewardFloatToBalance uses it as
// its payload.
struct SetAwardStartPosition {
    Ref<SceneObject> FromPosition;
};
struct SetRewardType {
    std::string RewardType;
};

inline constexpr BusEvent<> OnMissedTextAppeared{"OnMissedTextAppeared"};
inline constexpr BusEvent<> OnRewardTextAppeared{"OnRewardTextAppeared"};
inline constexpr BusEvent<SetRewardType> OnSetRewardType{"OnSetRewardType"};

}

namespace CommonGameEvents {

inline constexpr BusEvent<> OnInitialGunMovementFinished{"DuckShooterOnInitialGunMovementFinished"};
// Sent when the water hits, not when the gun fires: the gun waits its impact delay first. The
// pick-up controllers count these.
inline constexpr BusEvent<> OnShoot{"DuckShooterOnShoot"};
// Sent after a hit that leaves picks over; the last hit sends OnStopSelectingTargets instead.
inline constexpr BusEvent<> OnContinuePicking{"DuckShooterContinuePicking"};
// The prize text sends itself as the start, and AwardSystemIniter passes that on as OnRewardGrant.
inline constexpr BusEvent<GlobalPrizeTextEvents::SetAwardStartPosition> OnRewardFloatToBalance{
    "DuckShooterOnRewardFloatToBalance"};
inline constexpr BusEvent<ShootReward> OnShotReward{"DuckShooterOnShotReward"};
inline constexpr BusEvent<Ref<SceneObject>> OnRewardGrant{"DuckShooterOnRewardGrant"}; // where the coins start
inline constexpr BusEvent<> OnComplete{"DuckShooterOnComplete"};
inline constexpr BusEvent<LoadedTheme> OnThemeLoaded{"DuckShooterOnThemeLoaded"};
inline constexpr BusEvent<bool> OnPauseCompletion{"DuckShooterOnPauseGameCompletion"}; // true holds the end back

}

namespace GlobalAnimationEvents {

inline constexpr BusEvent<> OnStartIntroAnimation{"OnStartIntroAnimation"};
inline constexpr BusEvent<> OnFinishFlagsIntroAnimation{"OnFinishFlagsIntroAnimation"};

}

namespace GlobalTargetEvents {

// The gun and the creator of won prizes both start from this event, independently of each other.
inline constexpr BusEvent<Ref<BaseTargetController>> OnSelectTarget{"OnSelectTarget"};
inline constexpr BusEvent<Ref<BaseTargetController>> OnStartDrownMissedTarget{"OnStartDrownMissedTarget"};
// The signal for won prizes to hand themselves over, or to call for the multiplier first.
inline constexpr BusEvent<> OnStopSelectingTargets{"OnStopSelectingTargets"};

}

namespace GlobalSoundEvents {

// The sound events carry no data and go out beside the game event of the same moment, as
// OnWaterHitTargetSound does just before OnShoot.
inline constexpr BusEvent<> OnGamePopUpSound{"OnGamePopUpSound"};
inline constexpr BusEvent<> OnStartGameBackgroundSound{"OnStartGameBackgroundSound"};
inline constexpr BusEvent<> OnMissedTextAppearedSound{"OnMissedTextAppearedSound"};
inline constexpr BusEvent<> OnRewardAppearedSound{"OnRewardAppearedSound"};
inline constexpr BusEvent<> OnSelectTargetSound{"OnSelectTargetSound"};
inline constexpr BusEvent<> OnStartDrownSound{"OnStartDrownSound"};
inline constexpr BusEvent<> OnShootSound{"OnShootSound"};
inline constexpr BusEvent<> OnWaterHitTargetSound{"OnWaterHitTargetSound"};
inline constexpr BusEvent<> OnRewardFlyingToBalanceSound{"OnRewardFlyingToBalanceSound"};
inline constexpr BusEvent<> OnGameCloseSound{"OnGameCloseSound"};
inline constexpr BusEvent<> OnMultiplierFliesToRewardSound{"OnMultiplierFliesToRewardSound"};
inline constexpr BusEvent<> OnAttentionSound{"OnAttentionSound"};

}

}
