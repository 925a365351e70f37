// What a feature says to its indicator beside the machine, and hears from it. Who implements these is an Owner.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/draw/Sprite.h"
#include "runtime/streams/Command.h"

#include <optional>

namespace App {

NAMED_ENUM(IndicatorState, Idle, Tooltip, Disabled)

struct IIndicatorData {
    virtual ~IIndicatorData() = default;

    Command<> Update; // the feature fires it after every change

    bool IsActive = false;                       // the view is to be shown
    bool IsEnabled = false;                      // it is shown; the view writes this
    IndicatorState State = IndicatorState::Idle; // the view writes back where it settles
    Asset<Sprite> FeatureSprite;
    std::shared_ptr<Texture> FeatureTexture; // a downloaded icon, in the sprite's place
    int Timer = -1;                   // seconds; each new value above 0 starts a countdown, at whose end it is -1
    float Progress = 0;               // 0 to 1
    float TooltipShowingDuration = 0; // seconds
    bool ResetTooltipTimer = false;   // each update starts that time anew
    std::string TooltipText, CounterText, ButtonText = "Claim", BottomText;
    bool IsBonusIndicator = false;
    bool IsButtonActive = false, IsGrandPrize = false;
    bool IsNotificationBadgeActive = false, IsCounterBackgroundDisabled = false;
};

class IIndicatorEvents {
public:
    virtual ~IIndicatorEvents() = default;
    virtual void OnTimeIsUp() = 0;
    virtual void OnClick() = 0;
    virtual void OnEnable() = 0; // the view is shown
    virtual void OnDisable() = 0;
};

struct IIndicatorCommands {
    Command<float> Shake;                        // for as many seconds
    Command<> ForceIdle;                         // drops a tooltip at once
    std::optional<Command<>> InitializeManually; // makes the view, for an indicator that is bound after the start
};

struct IIndicatorTransform {
    virtual ~IIndicatorTransform() = default;

    Vec3 Position; // of the view in the world, after each update
};

}
