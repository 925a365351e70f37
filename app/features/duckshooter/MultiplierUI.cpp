// The game's multiplier, of which a copy flies onto each prize that was won.
#include "app/features/duckshooter/DuckShooterEvents.h"
#include "app/features/duckshooter/DuckShooterSettings.h"
#include "runtime/core/Tween.h"
#include "runtime/data/Format.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace App {

using namespace GlobalMultiplierEvens;

class MultiplierText : public Component {
public:
    // A value of 3 is shown as "x3".
    void SetText(double value) { _multiplierText->SetText("x" + FormatNumber(value)); }
    void FadeText(float seconds) { Tween::Fade(*_multiplierText, 0, seconds); }

private:
    Ref<Text> _multiplierText;
};

class MultiplierUI : public Component {
    void Awake() override {
        EventsManager::Instance().Subscribe(OnInitMultiplier, *this, &MultiplierUI::Init);
        EventsManager::Instance().Subscribe(OnMoveMultiplayer, *this, &MultiplierUI::MoveMultiplier);
    }
    void Init(const InitMultiplierValue& multiplier) {
        _multiplierValue = multiplier.MultiplierValue;
        // A multiplier of 1 or less changes nothing, so its text is removed. Prizes use the same
        // bound: they wait for a copy only when the multiplier is above 1.
        if (_multiplierValue <= 1) return Object().Destroy();
        _textObject->SetText(_multiplierValue);
    }
    // Runs once for each won prize. The original text stays where it is, and a new copy makes each
    // flight.
    void MoveMultiplier(const InitMultiplierPosition& prize) {
        const MultiplierSettings& settings = *_multiplierSettings;
        MultiplierText& copy = CreateTextMultiplier();
        // Aims beside the prize, not at it: a prize at x 3 with a distance of 0.5 is reached at
        // 3.5.
        const Vec3 end{prize.TargetPosition.x + settings.horizontalDistanse, prize.TargetPosition.y, 0};
        Tween::Move(copy.Object(), end, settings.moveDuration)
            .SetDelay(settings.moveDelay)
            .OnStart(StartMoveMultiplier)
            .OnComplete(Bound(*this, [this, &copy] { InvokeOnMultiplierMoved(copy); }));
    }
    MultiplierText& CreateTextMultiplier() { return Instantiate(*_textObject, {_parent.Get()}); }
    // Needs nothing from the component, so it is static and can be handed to the tween as a plain
    // function.
    static void StartMoveMultiplier() {
        EventsManager::Instance().Publish(GlobalSoundEvents::OnMultiplierFliesToRewardSound);
    }
    // The copy starts to fade at the moment the prizes are told to count up, so the two overlap.
    void InvokeOnMultiplierMoved(MultiplierText& copy) {
        copy.FadeText(_multiplierSettings->fadeDuration);
        EventsManager::Instance().Publish(OnMultiplierMoved, {_multiplierValue});
    }

    Ref<SceneObject> _parent; // of the copies
    Ref<MultiplierText> _textObject;
    Asset<MultiplierSettings> _multiplierSettings;

    // Kept as a number because the text holds just its formatted form, and each landing sends the
    // value on.
    double _multiplierValue = 0;
};

EXPOSE(MultiplierText, Component, _multiplierText)
EXPOSE(MultiplierUI, Component, _parent, _textObject, _multiplierSettings)

}
