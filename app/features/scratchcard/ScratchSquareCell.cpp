/*
 * Follows how much of a cell's cover has been scratched and turns it into particles, events and
 * the final reveal. The model subscribes to the surface in Start, and OnProgress compares each
 * value with the one before. It reaches the view with Get, so both components belong on the same
 * object. Past the threshold it first stops following and then lets the view fade the rest, so
 * that the fade is not taken for more scratching.
 */
#include "app/features/scratchcard/ScratchSquareCell.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "runtime/draw/Camera.h"
#include "runtime/input/Input.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(ScratchSquareCellView, Component, EraseProgress, _symbols, _symbolAnimation, _scratchParticles,
       _scratchEmissionRate)
OPTIONAL_REFERENCES(ScratchSquareCellView, _symbolAnimation)
EXPOSE(ScratchSquareCellModel, Component, eraseProgress)

namespace {

constexpr float HeardProgress = 0.005f, RevealTime = 1.5f;

}

void ScratchSquareCellView::SetSymbol(int number) {
    // The upper bound is compared as signed numbers. A cell without a symbol picture ends here
    // too, whatever the number.
    if (!_symbolAnimation || number < 0 || number >= std::ssize(_symbols))
        return Log::Error("Exception: Symbol no. '{}' does not exist.", number);
    _symbolAnimation->Get<Image>()->SetSprite(_symbols[number]);
}

void ScratchSquareCellView::MoveScratchParticles() {
    const Vec2 finger = Camera::MainView().ScreenToWorld(Input::PointerPosition());
    _scratchParticles->Object().SetPosition({finger.x, finger.y});
    _scratchParticles->Emit(_scratchEmissionRate);
}

void ScratchSquareCellView::Reveal(float seconds) {
    // Ends a fade that is still running on this surface, so that two of them do not pull at the
    // same value.
    Tween::StopAll(*EraseProgress);
    Tween::Fade(*EraseProgress, 0, seconds).OnComplete([this] { EraseProgress->Fill(); });
}

void ScratchSquareCellModel::Start() {
    eraseProgress->Progress().Subscribe(_following, [this](float progress) { OnProgress(progress); });
}

bool ScratchSquareCellModel::IsFullyScratched() const {
    const bool erases = eraseProgress->Mode() == ScratchMode::Erase;
    // With a threshold of 0.2, a surface in Erase mode counts as done from 0.8 on, while in
    // another mode 0.2 is enough.
    return eraseProgress->Progress().Value() >= (erases ? 1 - DeltaPercentToRevealCover : DeltaPercentToRevealCover);
}

void ScratchSquareCellModel::OnProgress(float progress) {
    EventsManager& events = EventsManager::Instance();
    const float before = std::exchange(lastEraseProgress, progress);
    if (progress <= 0) return;
    if (before == 0) events.Publish(NotificationNames::c_OnScratchCardCellScratchStart);
    Log::Info("Erase progress: {}", progress);
    // Measures one step, not the sum of several: from 0.10 to 0.11 is heard, from 0.10 to 0.104 is
    // not, and a falling value is silent.
    if (progress - before > HeardProgress) {
        Get<ScratchSquareCellView>()->MoveScratchParticles();
        events.Publish(NotificationNames::c_OnScratchCardPlayScratchedSound);
    }
    if (!IsFullyScratched()) return;
    StopFollowing();
    Get<ScratchSquareCellView>()->Reveal(RevealTime);
    events.Publish(NotificationNames::c_OnScratchCardCellFullyScratched);
}

}
