/*
 * Moves a reel through its spin by a state machine. Spin lifts it and leads from STARTING to
 * SPINNING, Update then scrolls it and swaps symbols cell by cell, and StopSpin or TerminateSpin
 * turns to STOPPING, where the results come in. From there tweens take over in BOUNCING or
 * SLOWING, until OnReelCompleted puts everything back in place, locks the reel and reports it
 * stopped. The steps share endReelPos, which sinks by one cell for each symbol swapped, and the
 * queue of results, which must be filled before the reel is told to stop.
 */
#include "engine/reels/ClassicReel.h"

#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/Slot.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "engine/reels/symbols/SymbolPoolManager.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(ClassicReel, Reel, durationOfAcceleration, rollupDuration, rollupDistance, decelerationStartingDisplacement,
       bounceCycles, bounceDistanceAbove, bounceDistanceBelow, bounceDurationBelow, bounceDurationRollBack,
       bounceDurationRollForward, easeStyleRollUp, bounceEaseStyleBelow, bounceEaseStyleRollBack,
       bounceEaseStyleRollForward, bounceEaseStyleBelowCycle, decelerationEaseStyle, slowDownPercentage)

namespace {

const std::vector<std::string> AnticipationAnimations{"anticipation"};

// A value that the definition doesn't give leaves the default in place. The unit divides, so 250
// milliseconds become 0.25 seconds.
template <class T, class U>
void Take(T& value, const std::optional<U>& given, float unit = 1) {
    if (given) value = T(float(*given) / unit);
}

}

void ClassicReel::Initialize(int id, const SDF::SlotGameDefinition& definition, SymbolPoolManager& pool) {
    Reel::Initialize(id, definition, pool);
    constexpr float Milliseconds = 1000;
    if (auto& bounce = definition.reel_endbounce_info) {
        Take(decelerationStartingDisplacement, bounce->deceleration_starting_displacement);
        Take(bounceCycles, bounce->bounce_cycles);
        Take(bounceDistanceAbove, bounce->bounce_distance_above);
        Take(bounceDistanceBelow, bounce->bounce_distance_below);
        Take(bounceDurationBelow, bounce->bounce_duration_below, Milliseconds);
        Take(bounceDurationRollBack, bounce->bounce_duration_roll_back, Milliseconds);
        Take(bounceDurationRollForward, bounce->bounce_duration_roll_forward, Milliseconds);
    }
    if (auto& start = definition.reel_start_rollback_info) {
        Take(rollupDistance, start->rollup_distance);
        Take(rollupDuration, start->rollup_duration, Milliseconds);
        Take(durationOfAcceleration, start->duration_of_acceleration, Milliseconds);
    }
    // A slam or an anticipation changes fSpinSpeed; this is the normal speed that OnReelCompleted
    // returns to.
    fPreviousSpeed = fSpinSpeed;
}

void ClassicReel::SetDisplayReelStrips(DisplayStrip strip, bool isRespins) {
    Reel::SetDisplayReelStrips(std::move(strip), isRespins);
    if (isRespins) UpdateReelForRespin();
}

void ClassicReel::UpdateReelForRespin() {
    if (Object().ChildCount() == 0 || displayStrip.IsEmpty()) return;
    // The first child is the one above the window, so the exchange isn't seen. The new symbol
    // takes its position before the old one is returned.
    auto& old = Object().Child(0);
    auto& symbol = MakeSymbol(displayStrip.Next());
    symbol.SetPosition(old.Position());
    ScaleSymbol(symbol, *symbolPoolManager, spinMode, cell);
    symbol.SetAsFirstSibling();
    ReturnSymbol(old);
    sortingOrderManager.ZOrderReel();
}

void ClassicReel::CleanUp() {
    slamming = anticipated = _isRollingUp = false;
    Reel::CleanUp();
}

void ClassicReel::OnSetTurboSpeed(float speed) {
    Reel::OnSetTurboSpeed(speed);
    // A running tween keeps the length it was given at its start; a new speed only decides whether
    // it is held.
    _movement.SetPaused(turboSpeed.IsHeld());
}

// --- movement

void ClassicReel::SetHeight(float height) {
    Vec3 position = Object().Position();
    Object().SetPosition({position.x, height, position.z});
}

// When there is nothing to move, the next step runs inside this call, so a whole bounce can finish
// before MoveTo returns. Callers must therefore set their state first and do nothing after it.
void ClassicReel::MoveTo(float height, float seconds, Ease ease, void (ClassicReel::*then)()) {
    if (seconds <= 0 || height == Height()) {
        SetHeight(height);
        return (this->*then)();
    }
    _movement = Tween::MoveY(Object(), height, turboSpeed.Seconds(seconds)).SetEase(ease).OwnedBy(*this);
    _movement.OnComplete([this, then] { (this->*then)(); });
    _movement.SetPaused(turboSpeed.IsHeld());
}

void ClassicReel::Spin() {
    // The state remains STARTING during the jump, so the flag is what keeps a second call from
    // starting the jump again.
    if (reelState != STARTING || _isRollingUp) return;
    curAccelerationTime = 0;
    // Measured before the jump, so the reel must first come back down. From height 0 with cells of
    // 100 and a jump of 0.8 it rises to 80, and the first new symbol comes in once it is below
    // -100.
    endReelPos = Height() - cell.y;
    if (rollupDistance <= 0) {
        reelState = SPINNING;
        return;
    }
    _isRollingUp = true;
    _movement = Tween::MoveY(Object(), Height() + cell.y * rollupDistance, turboSpeed.Seconds(rollupDuration))
                    .SetEase(easeStyleRollUp)
                    .OwnedBy(*this)
                    .OnComplete([this] {
                        _isRollingUp = false;
                        reelState = SPINNING;
                    });
    _movement.SetPaused(turboSpeed.IsHeld());
}

void ClassicReel::Update() {
    switch (float seconds = Time::Delta(); reelState) {
    case SPINNING:
    case ANTICIPATING:
        Scroll(seconds);
        break;
    case STOPPING:
        Stop(seconds);
        break;
    case BOUNCING:
        // Here a tween moves the reel; this just brings in the results whose cells it has passed.
        totalSpinTime += seconds;
        LandResults();
        break;
    default:
        break;
    }
    if (std::exchange(zOrderReelRefresh, false)) sortingOrderManager.ZOrderReel();
}

void ClassicReel::LateUpdate() {
    constexpr float LeastSpeed = 6;
    // Speed comes from the change in height, so scrolling and tweens count alike. The lower bound
    // on the frame time avoids a division by zero.
    float height = Height(), speed = (height - std::exchange(_lastHeight, height)) / std::max(Time::Delta(), 1e-4f);
    bool isFast = reelState != IDLE && reelState != LOCKED && std::abs(speed) > LeastSpeed;
    // A reel that has just become slow gets one more pass with speed 0 to clear the smear, and
    // after that its symbols are left alone.
    if (!isFast && !_isSmeared) return;
    _isSmeared = isFast;
    for (auto* symbol : Object().Children())
        Smear(*symbol, isFast ? speed : 0);
}

void ClassicReel::Scroll(float seconds) {
    totalSpinTime += seconds;
    float step = turboSpeed.Of(fSpinSpeed) * seconds;
    // The speed grows in a straight line: 0.25 seconds into an acceleration of 1 second, a step
    // has a quarter of its full length. A duration of 0 skips this and the division.
    if (curAccelerationTime < durationOfAcceleration) {
        curAccelerationTime += seconds;
        step *= curAccelerationTime / durationOfAcceleration;
    }
    SetHeight(Height() - step);

    // After a long frame, cells whose symbols nobody would see are skipped.
    float cellsPassed = std::ceil((endReelPos - Height()) / cell.y);
    // With 6 symbols and cells of 100, a reel 950 past endReelPos has 10 cells to make up. The top
    // symbol moves up by 5 of them and endReelPos down by as many, so the loop adds 5 symbols
    // above it and the stack has no gap. The strip doesn't advance for the skipped cells.
    if (float skipped = cellsPassed - float(symbolCount) + 1; skipped > 0) {
        auto& top = Object().Child(0);
        top.SetPosition(top.Position() + Vec3{0, cell.y * skipped});
        endReelPos -= cell.y * skipped;
    }
    bool hasMoved = false;
    for (; endReelPos > Height(); endReelPos -= cell.y, hasMoved = true) {
        RemoveLowest();
        // One symbol goes and one comes even when the strip is empty, so the number of children
        // stays the same.
        PlaceOnTop(MakeSymbol(displayStrip.IsEmpty() ? "" : displayStrip.Next()));
    }
    if (hasMoved) sortingOrderManager.ZOrderReel();
}

// Needs at least one child, since the new symbol's place is measured from the current top one.
// During an anticipation it also joins the synchronized animation, which it missed when that
// began.
void ClassicReel::PlaceOnTop(SceneObject& symbol) {
    auto& top = Object().Child(0);
    symbol.SetPosition(top.Position() + Vec3{0, cell.y});
    ScaleSymbol(symbol, *symbolPoolManager, spinMode, cell);
    symbol.SetAsFirstSibling();
    if (anticipated) SyncAnticipation(symbol);
}

void ClassicReel::RemoveLowest() {
    auto& lowest = Object().Child(Object().ChildCount() - 1);
    // The symbol leaves the synchronized animation before it goes back to the pool, where it no
    // longer belongs to this reel.
    if (anticipated) signalHub->Dispatch<Project::Slot::RemoveSyncAnimationSignal>(reelId, lowest);
    ReturnSymbol(lowest);
}

// --- landing

void ClassicReel::StopSpin() {
    if (reelState != SPINNING && reelState != ANTICIPATING) return;
    // The estimate counts the results still to land, so they must have been set by now.
    CalculateReelStopTime();
    reelState = STOPPING;
}

// Each result comes in when the reel has passed its cell, or at once: no reel rests before it shows its whole result.
void ClassicReel::LandResults(bool all) {
    if (resultSymbols.empty() || (!all && Height() > endReelPos)) return;
    while (!resultSymbols.empty() && (all || Height() <= endReelPos)) {
        RemoveLowest();
        LandResult();
        // The last result leaves endReelPos where it is, at the height where the reel will rest.
        // Three results from -100 land at -100, -200 and -300, and it stays at -300.
        if (!resultSymbols.empty()) endReelPos -= cell.y;
    }
    sortingOrderManager.ZOrderReel();
}

void ClassicReel::LandResult() {
    auto result = std::move(resultSymbols.front());
    resultSymbols.pop_front();
    PlaceOnTop(MakeResultSymbol(result.id, result.value, true));
}

void ClassicReel::Stop(float seconds) {
    totalSpinTime += seconds;
    SetHeight(Height() - turboSpeed.Of(fSpinSpeed) * seconds);
    LandResults();
    int left = int(resultSymbols.size());
    // Full speed goes on until few enough results are left for the landing movement to bring in.
    if (left > decelerationStartingDisplacement) return;

    // Gives the same height however many results are left: three with endReelPos at -100, or one
    // with it at -300, both lead to -300.
    bounceStartPos = endReelPos - cell.y * float(std::max(left - 1, 0));
    SetHeight(std::max(Height(), bounceStartPos - cell.y * bounceDistanceBelow)); // a long frame may lead further
    SignalHub::Global().Dispatch<Project::Audio::AnticipationSoundSignal>(false, reelId);
    if (bounceDistanceAbove > 0 || bounceDistanceBelow > 0)
        BounceDown(left);
    else if (decelerationStartingDisplacement > 0)
        SlowDown(left);
    else
        OnReelCompleted();
}

void ClassicReel::BounceDown(int resultsLeft) {
    reelState = BOUNCING;
    currentCyclesLeft = bounceCycles;
    float duration = bounceDurationBelow;
    // Results that are left lengthen the way, and the time grows with it to keep the pace. With
    // one left and 0.5 cells below, the reel falls 1.5 cells instead of 0.5, so 0.125 seconds
    // become 0.375.
    if (resultsLeft > 0 && bounceDistanceBelow > 0) duration *= 1 + float(resultsLeft) / bounceDistanceBelow;
    MoveTo(bounceStartPos - cell.y * bounceDistanceBelow, duration, bounceEaseStyleBelow, &ClassicReel::BounceUp);
}

void ClassicReel::BounceUp() {
    // The tween may end before Update has seen the last cell pass, so whatever is left lands now.
    LandResults(true);
    // Each cycle is smaller than the one before. With two cycles, 0.5 cells below and 0.2 above,
    // the first goes from -0.5 to 0.2 and the second from -0.25 to 0.1. Zero cycles give a share
    // of 0, which also avoids the division.
    float share = bounceCycles > 0 ? float(currentCyclesLeft) / float(bounceCycles) : 0;
    float rise = (bounceDistanceBelow + bounceDistanceAbove) * cell.y * share;
    MoveTo(Height() + rise, bounceDurationRollBack * share, bounceEaseStyleRollBack, &ClassicReel::BounceBack);
}

void ClassicReel::BounceBack() {
    if (currentCyclesLeft < 2) {
        // Without a rise above the resting height there is nothing to roll back, and a duration of
        // 0 completes the reel at once.
        float duration = Height() > bounceStartPos ? bounceDurationRollForward : 0;
        return MoveTo(bounceStartPos, duration, bounceEaseStyleRollForward, &ClassicReel::OnReelCompleted);
    }
    --currentCyclesLeft;
    float share = float(currentCyclesLeft) / float(bounceCycles);
    MoveTo(bounceStartPos - share * cell.y * bounceDistanceBelow,
           share * (bounceDurationRollForward + bounceDurationBelow), bounceEaseStyleBelowCycle,
           &ClassicReel::BounceUp);
}

// Without a bounce the last results slide in.
void ClassicReel::SlowDown(int resultsLeft) {
    reelState = SLOWING;
    // Measured before the results are added. They are stacked on top without removing the lowest
    // symbols, so the reel has extra children until OnReelCompleted returns them.
    float distance = Height() - bounceStartPos;
    while (!resultSymbols.empty())
        LandResult();
    sortingOrderManager.ZOrderReel();
    // At the default slowDownPercentage of 0.25 the slide takes four times as long as the same
    // distance at spin speed.
    float duration = resultsLeft > 0 ? distance / (fSpinSpeed * slowDownPercentage) : 0;
    MoveTo(bounceStartPos, duration, decelerationEaseStyle, &ClassicReel::OnReelCompleted);
}

void ClassicReel::OnReelCompleted() {
    // A reel stopped without scrolling still has its whole result in the queue, and shows it here.
    LandResults(true);
    if (anticipated) {
        for (auto* symbol : Object().Children())
            signalHub->Dispatch<Project::Slot::RemoveSyncAnimationSignal>(reelId, *symbol);
        signalHub->Dispatch<Project::Slot::StopSyncingAnimationsSignal>(reelId);
        signalHub->Dispatch<Project::Slot::StopReelAnticipationAnimationSignal>(*this);
        FinishAnticipation();
    }
    while (Object().ChildCount() > symbolCount)
        ReturnSymbol(Object().Child(Object().ChildCount() - 1));
    Vec3 place = Object().LocalPosition();
    // The object returns to local height 0 first, since its symbols move with it; then each gets
    // its fixed place again. This takes back the whole distance of the spin, so heights don't grow
    // from one spin to the next.
    Object().SetLocalPosition({place.x, 0, place.z});
    for (int i = 0; i < symbolCount; ++i) {
        auto& symbol = Object().Child(i);
        Vec3 position = symbol.Position();
        symbol.SetPosition({position.x, childPositions[std::size_t(i)], position.z});
    }
    totalSpinTime = 0;
    anticipated = slamming = false;
    // Speed and state are restored before the signal goes out, so its listeners find the reel at
    // rest.
    fSpinSpeed = fPreviousSpeed;
    reelState = LOCKED;
    signalHub->Dispatch<Project::Slot::ReelStoppedSignal>(reelId);
}

// --- stopped by the player, or without a result

void ClassicReel::Slam(int resultCount) {
    if (reelState != SPINNING && reelState != ANTICIPATING && reelState != STOPPING) return; // it rests soon
    slamStopTime = EstimateReelEndTime(resultCount, fSlamSpeed);
    slamming = true;
    // An anticipating reel that would land later than at slam speed changes to that speed, and its
    // animation is hurried by the same ratio: 3 seconds against 1.5 makes it run at 2.
    bool keepsSpeed = anticipated && slamStopTime >= anticipationStopTime; // it is faster already
    if (!keepsSpeed) {
        if (anticipated)
            signalHub->Dispatch<Project::Slot::SetSyncAnimationSpeedSignal>(reelId,
                                                                            anticipationStopTime / slamStopTime);
        fSpinSpeed = fSlamSpeed;
    }
    // The speed may have changed, so an earlier estimate no longer holds.
    if (hasSpinResults) CalculateReelStopTime();
}

void ClassicReel::SetResultsToLowestSymbol() {
    // The symbol about to leave at the bottom comes in again at the top as the only result, so the
    // reel can rest after one more landing.
    auto& lowest = Object().Child(Object().ChildCount() - 1);
    SetSpinResults({{lowest.Name(), lowest.Get<SymbolHelper>()->ValueText()}});
}

void ClassicReel::TerminateSpin() {
    SetResultsToLowestSymbol();
    CalculateReelStopTime();
    reelState = STOPPING;
}

void ClassicReel::SetResultsAndStopReel() {
    // Symbols queued without a result for this spin must not land.
    if (!hasSpinResults) resultSymbols.clear();
    OnReelCompleted();
}

float ClassicReel::EstimateReelEndTime(int resultCount, float speed) const {
    // Five cells of 100 at speed 2000 take 0.25 seconds before turbo speed is applied. The default
    // bounce adds 0.125 below, then 0.25 and 0.15 above, which makes 0.775.
    float seconds = turboSpeed.Seconds(cell.y * float(resultCount) / speed);
    if (bounceDistanceBelow > 0) seconds += bounceDurationBelow * float(bounceCycles);
    if (bounceDistanceAbove > 0) seconds += (bounceDurationRollBack + bounceDurationRollForward) * float(bounceCycles);
    return seconds;
}

void ClassicReel::CalculateReelStopTime() {
    float distance = std::abs(Height() - endReelPos) + cell.y * float(resultSymbols.size());
    reelStopTimeEstimate = turboSpeed.Seconds(distance / fSpinSpeed);
    // With no results to scroll, just the time of the bounce remains.
    reelBounceTimeEstimate = EstimateReelEndTime(0, fSpinSpeed);
    StartEndOfReel([this] { FinishAnticipation(); });
}

// --- anticipation

void ClassicReel::Anticipation(const SDF::AnticipationEffect& effect, int resultCount) {
    if (reelState == ANTICIPATING) return;
    auto speedup = std::size_t(reelId) < effect.speedups.size() ? effect.speedups[std::size_t(reelId)] : 1;
    // Taken from the normal speed, so a slam before it isn't multiplied. The reel keeps its
    // current speed if that is higher.
    float speed = fPreviousSpeed * float(speedup);
    anticipationStopTime = EstimateReelEndTime(resultCount, speed);
    if (speed > fSpinSpeed)
        fSpinSpeed = speed;
    else if (slamming && anticipationStopTime > slamStopTime)
        signalHub->Dispatch<Project::Slot::SetSyncAnimationSpeedSignal>(reelId, anticipationStopTime / slamStopTime);
    reelState = ANTICIPATING;

    auto& global = SignalHub::Global();
    global.Dispatch<Project::Audio::AnticipationSoundSignal>(true, reelId);
    Vec2 window{cell.x, cell.y * float(reelHeight)};
    Vec2 place = Object().Parent()->Position().XY();
    // The reel's parent lies at the hidden symbol above the window, so the window begins half a
    // cell lower. For three rows of 100 by 100 under a parent at 0, 0 it reaches from -50 down to
    // -350.
    global.Dispatch<Project::API::AnticipationSignal>(
        reelId, Box::FromSize(place - Vec2{cell.x / 2, cell.y / 2 + window.y}, window));
    signalHub->Dispatch<Project::Slot::StartSyncingAnimationsSignal>(reelId);
    signalHub->Dispatch<Project::Slot::StartReelAnticipationAnimationSignal>(*this, effect);
    for (auto* symbol : Object().Children())
        SyncAnticipation(*symbol);
    // From now on PlaceOnTop and RemoveLowest keep the synchronized animation up to date; the
    // symbols already here were added by the loop.
    anticipated = true;
    finishedAnticipation = false;
}

void ClassicReel::FinishAnticipation() {
    // Both the timed end of the reel and OnReelCompleted come here, and whichever is first sends
    // the signal.
    if (std::exchange(finishedAnticipation, true)) return;
    SignalHub::Global().Dispatch<Project::API::AnticipationCompleteSignal>(reelId);
}

void ClassicReel::SyncAnticipation(SceneObject& symbol) {
    signalHub->Dispatch<Project::Slot::AddSyncAnimationSignal>(reelId, symbol, AnticipationAnimations, true, false);
}

}
