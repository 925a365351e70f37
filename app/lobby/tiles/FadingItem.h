// What stands in a strip of machines: it can fade, and what it shows can shrink. Without a duration, both are at once.
#pragma once

#include "app/Runtime.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

class FadingItem : public Component {
public:
    virtual void Fade(float alpha, float duration, std::function<void()> onComplete = nullptr);
    void Scale(float scale, float duration, std::function<void()> onComplete = nullptr);

protected:
    Ref<CanvasGroup> _canvasGroup;
    Ref<SceneObject> _contentObject;
};

// Closes every strip, and is the face of a tile that has no picture.
class ComingSoonItem : public FadingItem {};

}
