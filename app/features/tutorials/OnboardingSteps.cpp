// How a new player is greeted: with a bonus, and a hand that leads to the first machine.
#include "app/core/texts/NumberExtensions.h"
#include "app/features/tutorials/Tutorial.h"
#include "app/features/wot/WOTManager.h"
#include "app/lobby/machines/ILobbyMachinesController.h"
#include "app/lobby/tiles/SEMachineItem.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace App {

class WelcomeBonusTutorialStep : public TutorialStep {
public:
    void Finish() override;

private:
    static constexpr double FlightDelay = 1; // seconds

    void OnEnable() override;
    void Start() override;
    void OnDisable() override;

    Ref<SceneObject> _coinsPoint;
    Ref<Text> _bonusText;
};
EXPOSE(WelcomeBonusTutorialStep, TutorialStep, _coinsPoint, _bonusText)

void WelcomeBonusTutorialStep::OnEnable() {
    _tutorial->IsWaitingForBonusCollection = true;
    _bonusText->SetText(NumberExtensions::FormatWithCommas(_serverData.Coins));
}

// On another device the tutorial begins anew, but its bonus has been paid.
void WelcomeBonusTutorialStep::Start() {
    _serverData.Coins > 0 ? InitFinishAction() : Skip();
}

void WelcomeBonusTutorialStep::OnDisable() {
    TutorialStep::OnDisable();
    if (!_tutorial) return;
    _tutorial->IsWaitingForBonusCollection = false;
    _tutorial->Bonus.Credit();
}

void WelcomeBonusTutorialStep::Finish() {
    if (_isFinishing) return;
    TutorialStep::Finish();
    _tutorialsManager->IsBonusCollected().FirstEquals(true).Subscribe(_whileShown, [this] {
        After(_whileShown, FlightDelay,
              [this] { _tutorial->Bonus.Fly(_coinsPoint->Position()).WithCoinsPanel().Show(); });
    });
}

class PlayTutorialStep : public TutorialStep {
public:
    void Process() override;

private:
    void Start() override;
    void LateUpdate() override;
    void PlaceSpeech(float machine);
    void LiftFirstMachine();
    void OnSkipClicked();

    Ref<Button> _skipButton;
    Ref<Button> _tileButton; // over the lifted face, whose own button has stayed below the dimmer
    Ref<SceneObject> _hand, _textBubble;
    Ref<SEMachineItem> _tile;
    Injected<ILobbyMachinesController> _machinesController;
    Injected<WOTManager> _wotManager;
};
EXPOSE(PlayTutorialStep, TutorialStep, _skipButton, _tileButton, _hand, _textBubble)

void PlayTutorialStep::Process() {
    TutorialStep::Process();
    LateUpdate();
}

void PlayTutorialStep::Start() {
    InitFinishAction();
    _skipButton->onClick.Add(*this, [this] { OnSkipClicked(); });
    _tileButton->onClick.Add(*this, [this] {
        if (_tile) _tile->Get<Button>()->Click();
    });
}

// The lobby may build its tiles late, or anew, and they move with the shape of the screen.
void PlayTutorialStep::LateUpdate() {
    if (!_tile) LiftFirstMachine();
    if (!_tile) return;
    _hand->SetPosition(_tile->TutorialPointerTransform->Position());
    const Box area = _tile->Object().WorldRect();
    PlaceSpeech(area.Center().x);
    _tileButton->Object().SetPosition(area.Center());
    _tileButton->Object().SetSize(area.Size() / Object().LossyScale().x);
}

// Right of the machine, or left of it where the screen ends too soon.
void PlayTutorialStep::PlaceSpeech(float machine) {
    Vec3 place = _tile->TutorialBubbleTransform->Position();
    const float width = _textBubble->WorldRect().Width();
    if (place.x + width > Object().WorldRect().max.x) place.x = 2 * machine - place.x - width;
    _textBubble->SetPosition(place);
}

void PlayTutorialStep::LiftFirstMachine() {
    _tile = _machinesController->FirstMachine();
    if (!_tile) return;
    _view->MoveCanvasObject(_tile->Object().Child(0));
    _tile->OnClick.Take(1).Subscribe(_whileShown, [this] {
        _wotManager->IsWaitingForEnteringMachine = true;
        Finish();
    });
}

void PlayTutorialStep::OnSkipClicked() {
    _wotManager->IsWaitingForEnteringMachine = true;
    _tutorialsManager->Skip();
    Skip();
}

}
