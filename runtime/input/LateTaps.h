// On what keeps taps from all that lies below it. When that goes, the next ones were meant for it and press nothing: in
// the place of the tap that has closed it, or, when it goes by itself, wherever an area lies that nobody sees.
#pragma once

#include "runtime/ui/Image.h"

namespace Runtime {

class LateTaps : public Component {
public:
    static void Expect(const SceneObject& gone); // for whoever knows better when that is

protected:
    void OnDisable() override { Expect(Object()); }
};

// That area.
class LateTapsArea : public Image {
public:
    LateTapsArea();
};

// On or around a button: no tap there is held back as a late one. If the button has a collider, a press on it also
// clicks when something has come over it meanwhile.
class EveryTapHandler {
public:
    virtual ~EveryTapHandler() = default;
    virtual bool HearsEveryTap() const = 0;
};

}
