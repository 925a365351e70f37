/*
 * Runs a tutorial as a chain of steps on the manager's overlay. OnEnable loads the progress and
 * asks the manager to play; the manager later calls Init, and from Begin on Process drives the
 * rest: it clears the step that was shown and starts the next. A step's OnFinish or OnSkip leads
 * back to Process, and so does a change of the reconnecting state. The stored Step and IsFinished
 * decide what comes next, so they are saved before a step is shown.
 */
#include "app/features/tutorials/Tutorial.h"

#include "app/ui/coins/FloatingBalanceManager.h"
#include "runtime/input/Input.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

JSON_FIELDS(TutorialMoveObjectData, JSON_KEYS(TutorialMoveObjectData, Object, MoveChildAtIndex, ChildIndex, Copy))
JSON_FIELDS(TutorialRepository, JSON_KEYS(TutorialRepository, Step, IsFinished))
EXPOSE(TutorialStep, Component, _objectsToMove, _finishAction, _hasDimmer, _startDelay, _finishDelay, _onFinishAction)
EXPOSE(Tutorial, Component, _id, _steps, _referenceResolution, _destroyOnFinish, _skipOnFinish, _mainObjectToDestroy,
       _delayToMarkAsCompleted)
OPTIONAL_REFERENCES(Tutorial, _mainObjectToDestroy)

void TutorialStep::Init(TutorialsView& view, Tutorial& tutorial, const TutorialServerData& data) {
    _view = &view;
    _tutorial = &tutorial;
    _serverData = data;
    if (_startDelay > 0)
        After(_whileShown, _startDelay, [this] { Process(); });
    else
        Process();
}

void TutorialStep::Process() {
    SetActive(true);
    _view->SetDimmerActive(_hasDimmer);
    for (auto& move : _objectsToMove)
        _view->MoveCanvasObject(move.MoveChildAtIndex ? move.Object->Child(move.ChildIndex) : *move.Object, move.Copy);
    _view->MoveCanvasObject(Object());
}

void TutorialStep::InitFinishAction() {
    if (_finishAction != TutorialStepFinishAction::Tap) return;
    When(
        _whileShown, [this] { return Input::WentUp() && _view->IsBelowPointer(); }, [this] { Finish(); });
}

void TutorialStep::Finish() {
    // A second tap during the finish delay ends here, so the action and OnFinish are not doubled;
    // CleanUp clears the flag.
    if (std::exchange(_isFinishing, true)) return;
    _onFinishAction.Invoke();
    After(_whileShown, _finishDelay, [this] { OnFinish.Execute(); });
}

void TutorialStep::CleanUp() {
    _whileShown.EndOwned(); // it may still wait to be shown
    _view->ReturnAllObjects();
    if (_hasDimmer) _view->SetDimmerActive(false);
    SetActive(false);
    _isFinishing = false;
}

void Tutorial::OnEnable() {
    if (_tutorialsManager->Check(_id)) {
        LoadProgress();
        if (_repository.IsFinished) return;
        _tutorialsManager->Play(*this);
    } else {
        _isCompleted = true;
        CleanUp();
    }
    // The present value is skipped, since only changes matter: true takes the shown step away,
    // false starts the next one.
    _tutorialsManager->IsReconnecting().Skip(1).Subscribe(_whileEnabled, [this] { Process(); });
}

void Tutorial::LoadProgress() {
    try {
        Load();
    } catch (const std::exception& error) {
        Log::Warning("The tutorial {} starts over: {}", RepoKey(), error.what());
    }
    // Guards the index in StartNextStep: with 3 steps a stored 3 or more counts as finished, and
    // so does any progress when there are no steps.
    if (_repository.Step < 0 || _repository.Step >= std::ssize(_steps)) _repository.IsFinished = true;
}

void Tutorial::Init(SceneObject& overlay, const TutorialServerData& data) {
    if (_view) return;
    _view = overlay.Get<TutorialsView>();
    _serverData = data;
    if (IsActiveAndEnabled()) return Begin();
    When(
        *this, [this] { return IsActiveAndEnabled(); }, [this] { Begin(); });
}

void Tutorial::Begin() {
    // Subscribed before the request goes out. Play has set the flag to false, so an earlier bonus
    // does not set this off.
    if (_serverData.Coins > 0)
        _tutorialsManager->IsBonusCollected().FirstEquals(true).Subscribe(*this, [this] { OnBonusCollected(); });
    _tutorialsManager->CollectBonus();
    _view->SetCanvasScalerReferenceResolution(_referenceResolution);
    _isInitialized = true;
    Process();
}

void Tutorial::OnBonusCollected() {
    Bonus = _floatingBalance->Expect(_serverData.Coins, "Welcome Bonus Tutorial");
    if (!IsWaitingForBonusCollection) Bonus.Credit();
}

void Tutorial::Process() {
    if (!_isInitialized) return;
    if (_repository.IsFinished) Complete(_skipOnFinish, 0); // its last step was interrupted
    CleanUp();
    if (!_repository.IsFinished && !_tutorialsManager->IsReconnecting().Value()) StartNextStep();
}

void Tutorial::CleanUp() {
    _duringStep.EndOwned();
    if (auto step = std::exchange(_currentStep, {})) step->CleanUp();
    if (_destroyOnFinish && _isCompleted) (_mainObjectToDestroy ? *_mainObjectToDestroy : Object()).Destroy();
}

void Tutorial::StartNextStep() {
    // With 3 steps, a Step of 2 plays the last one and becomes 3, so IsFinished is saved as true
    // while that step is still to be shown.
    _currentStep = _steps[std::size_t(_repository.Step++)];
    _repository.IsFinished = _repository.Step == std::ssize(_steps);
    Save();
    auto goOn = [this](bool sendSkip, float delay) {
        if (_repository.IsFinished) Complete(sendSkip, delay);
        Process();
    };
    // Subscribed before Init, which runs the step's Process at once when there is no start delay.
    _currentStep->OnFinish.Subscribe(_duringStep, [this, goOn] { goOn(_skipOnFinish, _delayToMarkAsCompleted); });
    _currentStep->OnSkip.Subscribe(_duringStep, [goOn] { goOn(false, 0); });
    _currentStep->Init(*_view, *this, _serverData);
}

void Tutorial::Complete(bool sendSkip, float delay) {
    // After the last step goOn calls this and then Process, which calls it again; only the first
    // call, with its own delay, reaches the manager.
    if (!std::exchange(_isCompleted, true)) _tutorialsManager->Complete(_id, sendSkip, delay);
}

}
