// What the manager needs of a tutorial's component.
#pragma once

#include "app/features/tutorials/TutorialsResponse.h"
#include "runtime/core/Component.h"

namespace App {

class TutorialBase : public Component {
public:
    virtual TutorialFeatureId ID() const = 0;
    // `overlay` is the copy of the view "TutorialsView". It may be called again: only the first call counts.
    virtual void Init(SceneObject& overlay, const TutorialServerData& data) = 0;

    bool IsWaitingForBonusCollection = false;
};

}
