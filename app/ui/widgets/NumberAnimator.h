// Rolls an amount in a text from one value to another.
#pragma once

#include "app/Runtime.h"
#include "runtime/text/Text.h"

namespace App {

class NumberAnimator : public Component {
public:
    // During a roll it starts anew from `start`. A hidden text shows the target at once. `pause` is real time between
    // two steps; the dollar sign stands only while it rolls; in the new style only the last text is mono-spaced.
    void AnimateTo(double start, double target, bool animate, float seconds = 1, float pause = 0,
                   bool addDollarSign = false, bool newStyle = false, float monoSpace = 0);
    void Stop(); // at the target
    bool IsAnimating() const { return _rolling.IsRunning(); }
    Text* GetTextComponent();

private:
    Routine Roll(bool newStyle);
    std::string MonoSpaced(const std::string& text) const;

    Ref<Text> textMesh; // none: its own object's
    double _startValue = 0, _targetValue = 0;
    float _totalTime = 0, _passedTime = 0, _pause = 0, _monoSpace = 0;
    bool _addDollarSign = false;
    RoutineHandle _rolling;
};

}
