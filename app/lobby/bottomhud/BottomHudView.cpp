/*
 * Spaces the buttons of the bar and slides it out of sight and back. Showing or hiding a button
 * through SetButtonActive recounts both groups. Start records the resting position, so it has to
 * run before either move.
 */
#include "app/lobby/bottomhud/BottomHudView.h"

namespace App {

EXPOSE(BottomHudView, LobbyViewBehavior, LiveDealerComingSoonObject, Container, DailyRushButton, DailyWheelButton,
       BlastButton, LotteryButton, VipButton, TournamentsButton, SlotsButton, LiveDealerButton, _leftLayoutGroup,
       _rightLayoutGroup, _twoOrLessButtonSpacing, _threeOrMoreButtonSpacing)

namespace {

constexpr float MoveTime = 0.2f, OutOfSight = 150; // icons stand higher than the row

}

void BottomHudView::Start() {
    _startPosition = Container->AnchoredPosition();
    Respace();
}

void BottomHudView::SetButtonActive(BottomHudButton& button, bool active) {
    button.SetActive(active);
    Respace();
}

void BottomHudView::SetTournamentsActive() {
    // The tournaments button takes the place of the VIP one.
    SetButtonActive(*TournamentsButton, true);
    SetButtonActive(*VipButton, false);
}

void BottomHudView::Respace() {
    for (auto& group : {_leftLayoutGroup, _rightLayoutGroup}) {
        const auto buttons = group->Object().Children();
        // Only active children count: two get the first spacing, three the second.
        const auto shown = std::count_if(buttons.begin(), buttons.end(), std::mem_fn(&SceneObject::IsActive));
        group->SetSpacing(shown < 3 ? _twoOrLessButtonSpacing : _threeOrMoreButtonSpacing);
    }
}

void BottomHudView::MoveOut(std::function<void()> onComplete) {
    // Measured from the resting position, so a call in mid-move ends at the same place. A height
    // of 200 gives a target 350 below it.
    const Vec2 below = _startPosition - Vec2{0, Container->Size().y + OutOfSight};
    Tween::MoveAnchored(*Container, below, MoveTime).OnComplete(std::move(onComplete));
}

void BottomHudView::MoveIn(std::function<void()> onComplete) {
    Tween::MoveAnchored(*Container, _startPosition, MoveTime).OnComplete(std::move(onComplete));
}

}
