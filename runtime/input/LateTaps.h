// On what keeps taps from all that lies below it. When that goes, an area that nobody sees stays for a moment and takes
// the taps that were meant for what was there: all of them, or those near the tap that has closed it.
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

// A collider's, which every tap is for, whatever was there just now or comes below the finger.
class EveryTapHandler {
public:
    virtual ~EveryTapHandler() = default;
    virtual bool HearsEveryTap() const = 0;
};

}
