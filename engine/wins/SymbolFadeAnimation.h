// Fades symbols in and out, for those that have no animation of their own. Symbols without a picture do nothing.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/core/Math.h"
#include "runtime/core/Tween.h"

#include <map>

namespace Runtime {
class Drawable;
}

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class SymbolFadeAnimation : public Component {
public:
    void SetFadeDuration(unsigned milliseconds) { duration = milliseconds; }

    void PrepareFadeInAnimation(SceneObject& symbol); // it cannot be seen until it fades in
    void StartFadeInAnimation(SceneObject& symbol, std::function<void()> whenFinished);
    void StartFadeOutAnimation(SceneObject& symbol, std::function<void()> whenFinished);
    void ResetAnimation(SceneObject& symbol); // the colour it had
    void StopFadeAnimation();                 // where they are, without the callbacks

private:
    void Fade(Drawable& renderer, Color color, std::function<void()> whenFinished);

    unsigned duration = 1000;
    std::map<Ref<SceneObject>, Color> originalColorsDict;
    std::vector<TweenHandle> tweeners;
};

}
