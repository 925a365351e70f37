#include "app/features/indicators/RailFlyout.h"

#include "app/ui/widgets/Place.h"
#include "runtime/core/Clock.h"
#include "runtime/templates/Expose.h"
#include "runtime/ui/CanvasGroup.h"

#include <algorithm>
#include <cmath>

namespace App {

using namespace Runtime;

// A part of the rail that makes room for another: it fades, and lets touches through.
// An object that animates a CanvasGroup of its own names that one first.
class RailPart : public CanvasGroup {
protected:
    void OnEnable() override {
        CanvasGroup::OnEnable();
        _alpha = 1;
    }
    void LateUpdate() override {
        _blocksTouches = !IsCovered();
        _alpha = Clamp01(_alpha + (_blocksTouches ? 1 : -1) * Time::Delta() / FadeSeconds);
    }
    bool LiesAcross(const Component& other) const { return other.Object().WorldRect().Overlaps(Object().WorldRect()); }

private:
    virtual bool IsCovered() const = 0;

    static constexpr float FadeSeconds = 0.12f;
};

// What comes out of an indicator. Of two that would lie across each other, whichever features' they are, only the one
// that came later is seen.
class RailFlyout : public RailPart {
public:
    bool IsCovered() const override;
    static const std::vector<Ref<RailFlyout>>& Out() { return _out; }

private:
    void OnEnable() override {
        RailPart::OnEnable();
        _out.push_back(this);
    }
    void OnDisable() override {
        RailPart::OnDisable();
        std::erase(_out, this);
    }

    static inline std::vector<Ref<RailFlyout>> _out; // the latest last
    bool _staysOnTop = false;                        // for one that waits for an answer
};
EXPOSE(RailFlyout, CanvasGroup, _staysOnTop)

bool RailFlyout::IsCovered() const {
    if (_staysOnTop) return false;
    bool isLater = false;
    for (const auto& other : _out)
        if (other == this)
            isLater = true;
        else if (other && (isLater || other->_staysOnTop) && LiesAcross(*other))
            return true;
    return false;
}

// An indicator, which is away while what came out of its neighbour takes its room.
class RailDial : public RailPart {
    bool IsCovered() const override {
        return std::ranges::any_of(RailFlyout::Out(), [this](const Ref<RailFlyout>& flyout) {
            return flyout && !flyout->Object().IsChildOf(Object()) && LiesAcross(*flyout) && !flyout->IsCovered();
        });
    }
};
EXPOSE(RailDial, CanvasGroup)

// The picture of a dial, out of sight while a flyout beside it lies over the dial. A tap there still reaches it.
class RailFace : public RailPart {
    void LateUpdate() override {
        RailPart::LateUpdate();
        _blocksTouches = true;
    }
    bool IsCovered() const override {
        const SceneObject& dial = *Object().Parent();
        return std::ranges::any_of(RailFlyout::Out(), [&](const Ref<RailFlyout>& flyout) {
            return flyout && flyout->Object().IsChildOf(dial) && !flyout->IsCovered() &&
                   flyout->Object().WorldRect().Overlaps(dial.WorldRect());
        });
    }
};
EXPOSE(RailFace, CanvasGroup)

// Around what comes out of a dial. A full rail shrinks its dials, but nothing that is to be read: that grows from the
// edge of the screen. It stays there also when its dial moves in a carousel.
class RailFlyouts : public Component {
    void Awake() override {
        _home = Object().AnchoredPosition();
        _rail = Object().GetInParents<Place>();
    }
    void LateUpdate() override {
        if (!_rail) return;
        const SceneObject& rail = _rail->Object();
        const Affine toParent = Object().Parent()->ToLocal();
        const float edge = toParent.Apply(rail.Position()).x;
        const float middle = toParent.Apply(rail.WorldRect().Center()).x;
        const float growth = 1 / rail.LocalScale().y;
        Object().SetLocalScale({std::copysign(growth, Object().LocalScale().x), growth, 1}); // it may be mirrored
        Object().SetAnchoredPosition({edge + (middle + _home.x - edge) * growth, _home.y * growth});
    }

    Vec2 _home;
    Ref<Place> _rail; // none where the indicator stands by itself
};
EXPOSE(RailFlyouts, Component)

bool IsAnyFlyoutOut() {
    return std::ranges::any_of(RailFlyout::Out(), [](const Ref<RailFlyout>& flyout) { return bool(flyout); });
}

}
