// The row of buttons along the lobby's lower edge. Its middle belongs to the chests or to the hourly bonus.
#pragma once

#include "app/lobby/bottomhud/BottomHudButton.h"
#include "app/lobby/scene/LobbyViewBehavior.h"
#include "runtime/ui/Layout.h"

namespace App {

class BottomHudView : public LobbyViewBehavior {
public:
    void SetButtonActive(BottomHudButton& button, bool active);
    void SetTournamentsActive(); // in the place of VIP
    void MoveOut(std::function<void()> onComplete);
    void MoveIn(std::function<void()> onComplete);

    Ref<SceneObject> LiveDealerComingSoonObject, Container;
    Ref<BottomHudButton> DailyRushButton, DailyWheelButton, BlastButton, LotteryButton, VipButton, TournamentsButton;
    Ref<BottomHudButton> SlotsButton, LiveDealerButton;

private:
    void Start() override;
    void Respace();

    Ref<HorizontalLayout> _leftLayoutGroup, _rightLayoutGroup;
    float _twoOrLessButtonSpacing = 0, _threeOrMoreButtonSpacing = 0;
    Vec2 _startPosition;
};

}
