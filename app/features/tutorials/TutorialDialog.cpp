// Who speaks in a tutorial's step, and the bubble that says it.
#include "app/Runtime.h"
#include "runtime/core/Tween.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace App {

// A marker without data or behaviour of its own.
class TutorialCharacter : public Component {};
EXPOSE(TutorialCharacter, Component)

class TutorialDialog : public Component {
private:
    static constexpr float ScaleSeconds = 0.25f;

    void OnEnable() override {
        if (_scaleAnimation) {
            Object().SetLocalScale(0);
            Tween::Scale(Object(), 1, ScaleSeconds);
        }
        if (_textRevealAnimation) StartRoutine(Reveal());
    }
    // A reveal cut off here starts again from no characters at the next enabling.
    void OnDisable() override { StopRoutines(); }

    Routine Reveal() {
        // With 8 characters and a speed of 3 the limits are 0, 3 and 6. A speed of 0 or less
        // counts as 1, or the loop would never end.
        for (int visible = 0; visible < _text->CharacterCount(); visible += std::max(_revealSpeed, 1)) {
            _text->SetVisibleCharacters(visible);
            co_await Frames(_revealInterval);
        }
        // The loop stops short of the full count, so the limit is lifted here.
        _text->SetVisibleCharacters(-1);
    }

    Ref<Text> _text;
    bool _scaleAnimation = false, _textRevealAnimation = false;
    int _revealInterval = 1, _revealSpeed = 3; // frames; characters each time
};
EXPOSE(TutorialDialog, Component, _text, _scaleAnimation, _textRevealAnimation, _revealInterval, _revealSpeed)

}
