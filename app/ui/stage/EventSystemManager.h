// The app's one event system: it takes the place of any that a scene has brought.
#pragma once

#include "app/ui/stage/LastingView.h"
#include "runtime/input/EventSystem.h"

namespace App {

class EventSystemView : public Component {
    void Awake() override;

    Ref<EventSystem> _mainEventSystem;
};

class EventSystemManager : public IInitializable, public Owner {
public:
    void Initialize() override;

    LastingView<EventSystemView> View;
};

}
