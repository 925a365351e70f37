// A tutorial and its steps. The progress is stored as a step begins, so one that was interrupted does not come again.
#pragma once

#include "app/features/tutorials/TutorialBase.h"
#include "app/features/tutorials/TutorialsView.h"
#include "app/ui/coins/PendingCoins.h"
#include "runtime/templates/Event.h"

namespace App {

class Tutorial;

// With Tap a step watches for a release over the overlay; with None it takes a call to Finish or
// Skip from elsewhere to go on.
NAMED_ENUM(TutorialStepFinishAction, None, Tap)

struct TutorialMoveObjectData {
    Ref<SceneObject> Object;
    // If set, the child at ChildIndex is moved and Object itself stays.
    bool MoveChildAtIndex = false;
    int ChildIndex = 0;
    bool Copy = false;
};

// Tutorial keeps the order: it subscribes to OnFinish and OnSkip, calls Init, and calls CleanUp
// before another step begins.
class TutorialStep : public BaseView {
public:
    void Init(TutorialsView& view, Tutorial& tutorial, const TutorialServerData& data);
    virtual void Process();
    // Goes on at once, without _onFinishAction or the finish delay.
    virtual void Skip() { OnSkip.Execute(); }
    virtual void Finish();
    void CleanUp();

    Command<> OnFinish, OnSkip;

protected:
    void Start() override { InitFinishAction(); }
    void OnDisable() override { _whileShown.EndOwned(); }
    void InitFinishAction();

    Ref<TutorialsView> _view;
    Ref<Tutorial> _tutorial;
    TutorialServerData _serverData;
    bool _isFinishing = false;
    // Holds the delays and the wait for a tap, so that none of them fires after the step is
    // disabled or cleaned up.
    Owner _whileShown;
    Injected<ITutorialsManager> _tutorialsManager;

private:
    std::vector<TutorialMoveObjectData> _objectsToMove;
    TutorialStepFinishAction _finishAction = TutorialStepFinishAction::None;
    bool _hasDimmer = false;
    float _startDelay = 0, _finishDelay = 0; // seconds
    Event<> _onFinishAction;
};

struct TutorialRepository {
    int Step = 0; // the next one
    bool IsFinished = false;
};

class Tutorial : public BaseViewWithRepository<TutorialRepository, TutorialBase> {
public:
    TutorialFeatureId ID() const override { return _id; }
    void Init(SceneObject& overlay, const TutorialServerData& data) override;
    void Process();
    void CleanUp();

    PendingCoins Bonus; // from the server's answer until the step that waits for it lets it fly

protected:
    // Tutorials that share an id have keys of their own as long as their objects' names differ;
    // renaming the object changes the key.
    std::string RepoKey() const override { return std::string(EnumName(_id)) + Object().Name(); }
    void OnEnable() override;
    void OnDisable() override { _whileEnabled.EndOwned(); }

private:
    void LoadProgress();
    void Begin();
    void OnBonusCollected();
    void StartNextStep();
    void Complete(bool sendSkip, float delay);

    TutorialFeatureId _id = TutorialFeatureId::blast;
    std::vector<Ref<TutorialStep>> _steps;
    Vec2 _referenceResolution = Canvas::DefaultReference;
    bool _destroyOnFinish = false, _skipOnFinish = false;
    Ref<SceneObject> _mainObjectToDestroy; // none: its own
    float _delayToMarkAsCompleted = 0;

    Injected<ITutorialsManager> _tutorialsManager;
    Injected<FloatingBalanceManager> _floatingBalance;
    Ref<TutorialsView> _view;
    Ref<TutorialStep> _currentStep;
    TutorialServerData _serverData;
    // Process does nothing until Begin has set the first; the second lets one completion through
    // and allows CleanUp to destroy.
    bool _isInitialized = false, _isCompleted = false;
    // _duringStep holds the subscriptions to the current step and ends before the next one starts.
    Owner _whileEnabled, _duringStep;
};

}
