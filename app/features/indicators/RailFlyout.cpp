#include "runtime/core/Clock.h"
#include "runtime/templates/Expose.h"
#include "runtime/ui/CanvasGroup.h"

#include <algorithm>

namespace App {

using namespace Runtime;

// What comes out beside an indicator. It fades while one that came out later lies across it, whichever feature's it is.
// An object that animates a CanvasGroup of its own names that one first.
class RailFlyout : public CanvasGroup {
    void OnEnable() override {
        CanvasGroup::OnEnable();
        _alpha = 1;
        _out.push_back(this);
    }
    void OnDisable() override {
        CanvasGroup::OnDisable();
        std::erase(_out, this);
    }
    void LateUpdate() override;
    bool IsCovered() const;

    static constexpr float FadeSeconds = 0.12f;
    static inline std::vector<Ref<RailFlyout>> _out; // the latest last
    bool _staysOnTop = false;                        // for one that waits for an answer
};
EXPOSE(RailFlyout, CanvasGroup, _staysOnTop)

void RailFlyout::LateUpdate() {
    _blocksTouches = !IsCovered();
    _alpha = Clamp01(_alpha + (_blocksTouches ? 1 : -1) * Time::Delta() / FadeSeconds);
}

bool RailFlyout::IsCovered() const {
    if (_staysOnTop) return false;
    bool isLater = false;
    for (const auto& other : _out)
        if (other == this)
            isLater = true;
        else if (other && (isLater || other->_staysOnTop) && other->Object().WorldRect().Overlaps(Object().WorldRect()))
            return true;
    return false;
}

}
