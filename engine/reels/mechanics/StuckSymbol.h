// On a symbol that stays in its cell over several spins: how it looks meanwhile. It lies outside the reels' masks,
// plays "stick" and then "stuck", and shows its child "StuckPlate", if it has one, which hides what passes below.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/core/Math.h"

#include <optional>

namespace Runtime {
class Font;
enum class MaskMode : int;
}

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class StuckSymbol : public Component {
public:
    static constexpr int Orders = 3; // that it takes in the drawing order: plate, symbol, value

    Ref<SceneObject> symbol;

    void Hold(const Font* valueFont); // none: the value keeps its own
    void Release();                   // it looks like any other again
    void FitPlate(Vec2 cell);
    void SetOrder(int lowest);
    // `toNextLoop`: of the symbols that are stuck already, which it falls in step with. Gives the seconds until its
    // first loop is over; none without a loop.
    std::optional<float> Animate(bool sticks, std::optional<float> toNextLoop);
    void LoopAgain(); // unless it is playing something

private:
    void SetMaskMode(MaskMode mode);

    Ref<SceneObject> _plate;
    std::string previousFontAsset;
};

}
