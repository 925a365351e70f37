/*
 * Keeps the values of a roll in fields that AnimateTo sets and the Roll routine reads each frame,
 * until Stop writes the target.
 */
#include "app/ui/widgets/NumberAnimator.h"

#include "app/core/texts/NumberExtensions.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

using namespace NumberExtensions;

EXPOSE(NumberAnimator, Component, textMesh, Stop)
OPTIONAL_REFERENCES(NumberAnimator, textMesh)

Text* NumberAnimator::GetTextComponent() {
    if (!textMesh) textMesh = Get<Text>();
    return textMesh.Get();
}

void NumberAnimator::AnimateTo(double start, double target, bool animate, float seconds, float pause,
                               bool addDollarSign, bool newStyle, float monoSpace) {
    _startValue = start;
    _targetValue = target;
    _totalTime = seconds;
    _passedTime = 0;
    _pause = pause;
    _addDollarSign = addDollarSign;
    _monoSpace = monoSpace;
    GetTextComponent();
    if (!animate || !textMesh->IsActiveAndEnabled()) {
        _rolling.Stop();
        textMesh->SetText(FormatWithCommas(target));
    } else if (!IsAnimating()) {
        // A running roll gets no second routine: it picks up the new values from the fields, with
        // the passed time back at 0.
        _rolling = StartRoutine(Roll(newStyle));
    }
}

Routine NumberAnimator::Roll(bool newStyle) {
    // Chosen by the target, so that all steps of the roll share one format.
    const auto option = NumberExtensions::GetFormattingOption(_targetValue);
    while (textMesh) {
        _passedTime += Time::Delta();
        // Tested before the division, so a duration of 0 ends at once at the target. Otherwise,
        // from 100 to 200 in 2 seconds, half a second gives 125.
        if (_passedTime >= _totalTime) co_return Stop();
        const double value = std::lerp(_startValue, _targetValue, double(_passedTime / _totalTime));
        const std::string amount = (_addDollarSign ? "$" : "") + FormatWithCommas(value, option);
        textMesh->SetText(newStyle ? amount : MonoSpaced(amount));
        if (_pause > 0) co_await RealSeconds(_pause);
        co_await NextFrame();
    }
    Log::Error("TextMesh for number animator gone null");
}

void NumberAnimator::Stop() {
    _rolling.Stop();
    if (GetTextComponent()) textMesh->SetText(MonoSpaced(FormatWithCommas(_targetValue)));
}

std::string NumberAnimator::MonoSpaced(const std::string& text) const {
    // A width of 0 or less leaves the text as it is.
    return _monoSpace > 0 ? fmt::format("<mspace={}>{}</mspace>", _monoSpace, text) : text;
}

}
