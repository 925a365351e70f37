// The lobby's row of feature buttons. Bound in the lobby's scene.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Property.h"

namespace App {

class BottomHudView;

// Where in the scene the row is made.
class BottomHudViewContainer : public Component {};

struct IBottomHudController {
    App::BottomHudView* View() const { return BottomHudView.Value().Get(); }

    Property<Ref<App::BottomHudView>> BottomHudView; // none until the first one is loaded
};

}
