// On a stage's root: sets a game up, starts it, and ends it once it is collected.
#pragma once

#include "app/features/duckshooter/PickUpControllers.h"
#include "app/features/duckshooter/PrizeTextCreators.h"
#include "runtime/text/Text.h"

namespace App {

class TemplateInitiator : public Component {
public:
    void SetMiniGameData(const MiniGameData& data); // throws std::invalid_argument for a game that could never end

private:
    void Awake() override;

    void CheckPlayable(const MiniGameData& data) const;
    void ChoosePickUpController(int64_t picksNumber);
    void InitPickUpController(const MiniGameData& data);
    void SendStartGameMessages();
    void ShowShots(int shots);
    void OnSelectTarget();
    void OnPauseCompletion(bool pause) { _canShowOutro = !pause; }
    void InvokeGameEnding() { StartRoutine(OnCompleteRewardCoroutine()); }
    Routine OnCompleteRewardCoroutine();

    float _delayBeforeCompletingGame = 10;
    Ref<Text> _shotsText;
    Ref<SceneObject> _hint; // until the first pick

    Ref<PrizeTextInitiator> _prizeTextController;
    std::shared_ptr<BasePickUpController> _pickUpController;
    int _shots = 0;
    bool _canShowOutro = false;
};

}
