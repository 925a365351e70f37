// What the overlays of tutorials and of the first-time experience are built from.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Container.h"

namespace App {

class Covers;

// Takes the place of a lifted object's parent on an overlay, and follows that parent: the object stays where it was on
// every shape of the screen, and goes back unchanged. It ends with the parent, and takes the object along.
class StandIn : public Component {
public:
    static StandIn& Lift(SceneObject& object, SceneObject& container);
    void PutBack(); // under its parent, at its index; the stand-in ends

private:
    void LateUpdate() override;

    Ref<SceneObject> _object, _parent;
    int _siblingIndex = 0;
};

// Its canvas group is unseen and untouchable while a popup or a screen, which lie below it, wants an answer.
class GivesWay : public Component {
public:
    bool IsAway() const;

private:
    void LateUpdate() override;

    Injected<Covers> _covers;
};

class TutorialHand : public Component {
public:
    void Show(Vec3 position, float delay = 0);
    void Hide();

private:
    TimerHandle _pendingShow;
};

}
