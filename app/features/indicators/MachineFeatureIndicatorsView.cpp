#include "app/features/blast/IBlastManager.h"
#include "app/features/indicators/FeatureMachineIndicator.h"
#include "app/features/lottery/ILotteryController.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

// Around the indicator that the blast or the lottery offers to a rail: it is there while the feature runs, and cannot
// be tapped while the machine plays.
class MachineFeatureIndicatorsView : public Component {
    void Start() override;
    void UpdateBlocker();

    Injected<IBlastManager> _blastManager;
    Injected<ILotteryController> _lotteryController;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<SlotEngineController> _slotEngineController;

    // Each feature sets its own.
    Ref<FeatureMachineIndicator> _blastIndicator;
    Ref<SceneObject> _lotteryMachineViewsController;
    Ref<CanvasGroup> canvasGroup;
    Ref<Image> _inputBlocker;
};

EXPOSE(MachineFeatureIndicatorsView, Component, _blastIndicator, _lotteryMachineViewsController, canvasGroup,
       _inputBlocker)
OPTIONAL_REFERENCES(MachineFeatureIndicatorsView, _blastIndicator, _lotteryMachineViewsController)

void MachineFeatureIndicatorsView::Start() {
    if (_blastIndicator)
        _blastManager->IsActiveInSlotMachine.Subscribe(*this, [this](bool on) { _blastIndicator->SetActive(on); });
    if (_lotteryMachineViewsController)
        _slotMachineManager->IsInMachine().WhereEquals(true).Subscribe(
            *this, [this] { _lotteryMachineViewsController->SetActive(_lotteryController->IsLotteryActive.Value()); });
    _slotMachineManager->HideUI().Subscribe(*this, [this](bool hidden) {
        canvasGroup->SetAlpha(hidden ? 0 : 1);
        canvasGroup->SetInteractable(!hidden);
    });
    _slotMachineManager->IsGamePlaying().Merge(_slotEngineController->IsAutoSpin).Subscribe(*this, [this] {
        UpdateBlocker();
    });
}

void MachineFeatureIndicatorsView::UpdateBlocker() {
    if (!_slotEngineController) return; // it ends first when the app is closed in a spin
    _inputBlocker->SetRaycastTarget(_slotMachineManager->IsGamePlaying().Value() ||
                                    _slotEngineController->IsAutoSpin.Value());
}

}
