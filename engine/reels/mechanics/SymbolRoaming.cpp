/*
 * Moves a symbol from cell to cell in tweened legs and brings it to its final cell on time.
 * StartRoamingAnimation builds the grid and WalkOn then chains leg after leg, each completed one
 * starting the next. EndAnimation needs that grid; it sets endingSymbolNode, which marks the
 * symbol as on its way, and has PlanReturn time the last leg. Every way of arriving ends in
 * OnRoamingComplete, which clears the state and then runs the callback. The node pointers point
 * into _grid.
 */
#include "engine/reels/mechanics/SymbolRoaming.h"

#include "engine/core/api/Engine.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SymbolRoaming, Component)

namespace {

constexpr std::string_view RoamingAnimationName = "roaming";
constexpr int RoamingAnimationTrackIndex = 5;
constexpr float UsualSpeed = 10, UsualStopTime = 1; // world units a second; seconds

}

const SDF::SymbolData& SymbolRoaming::Data() const {
    return *Get<SymbolHelper>()->symbolData;
}

float SymbolRoaming::Speed() const {
    // The data holds thousandths: 2500 gives 2.5 world units a second, and zero or less gives the
    // usual 10.
    return Data().roam_speed > 0 ? float(Data().roam_speed) / 1000 : UsualSpeed;
}

// --- the walk

void SymbolRoaming::StartRoamingAnimation(const CellPositions& positions) {
    // This comes before the new grid, since endingSymbolNode and the return path may still point
    // into the old one.
    CancelRoamingAnimation();
    _grid.emplace(positions, Data());
    currentSymbolNode = _grid->Nearest(Object().Position());
    if (!currentSymbolNode) throw std::logic_error("a symbol cannot roam over a grid without cells");
    // A symbol on a closed cell jumps to the first open one; if no cell is open, it starts where
    // it is.
    if (auto* open = currentSymbolNode->openPosition ? nullptr : _grid->FirstOpen()) {
        currentSymbolNode = open;
        Object().SetPosition(open->position);
    }
    WalkOn();
    PlayRoamingAnimation();
}

void SymbolRoaming::WalkOn() {
    auto type = Data().roaming_type;
    auto& from = *currentSymbolNode;
    auto& next = type == SDF::RoamingType::HORIZONTAL ? RoamingGrid::CalculateNextHorizontalLocation(from)
                 : type == SDF::RoamingType::VERTICAL ? RoamingGrid::CalculateNextVerticalLocation(from)
                                                      : RoamingGrid::CalculateRandomAdjacentLocation(from);
    Vec3 way = next.position - Object().Position();
    // A leg runs along one axis, and a change of column tells which. At 10 units a second, a cell
    // 3 units away takes 0.3 seconds.
    MoveTo(next, std::abs(next.x != from.x ? way.x : way.y) / Speed(), &SymbolRoaming::WalkOn);
}

void SymbolRoaming::MoveTo(const SymbolNode& node, float seconds, void (SymbolRoaming::*then)()) {
    // The target becomes the current node as the leg begins, not when it ends, so the next step
    // and any path are reckoned from there.
    currentSymbolNode = &node;
    roamingTime = seconds;
    _leg.Stop();
    _leg = Tween::Move(Object(), node.position, seconds).SetEase(Ease::Linear).OwnedBy(*this);
    _leg.OnComplete([this, then] { (this->*then)(); });
}

float SymbolRoaming::SecondsTo(const SymbolNode& node) const {
    Vec3 way = node.position - Object().Position();
    // The two axes are added up, which equals the length of a leg along a row or column.
    return (std::abs(way.x) + std::abs(way.y)) / Speed();
}

void SymbolRoaming::UpdateRoamingPositions(const CellPositions& positions) {
    if (!_grid) return;
    // The nodes have to survive this move, as the pointers to them are used right after it. A
    // symbol that is returning then jumps to its end and completes, while a walking one starts its
    // leg afresh towards the moved cell.
    _grid->Move(positions);
    if (IsOnItsWay())
        MoveToFinalLocation();
    else if (_leg.IsRunning())
        MoveTo(*currentSymbolNode, SecondsTo(*currentSymbolNode), &SymbolRoaming::WalkOn);
}

void SymbolRoaming::PlayRoamingAnimation() {
    auto* skeleton = Get<SymbolHelper>()->SymbolSkeleton();
    if (!skeleton) return;
    for (auto& animation : skeleton->Data()->animations) {
        if (animation.clip->name.find(RoamingAnimationName) == std::string::npos) continue;
        skeleton->SetEnabled(true);
        skeleton->Play(RoamingAnimationTrackIndex, animation.clip->name, true);
        return;
    }
}

// --- the return

const SymbolRoaming::SymbolNode& SymbolRoaming::EndAnimation(const SDF::RoamingSymbol& move, float duration,
                                                             std::function<void()> whenThere) {
    OnRoamingCompleteCallback = std::move(whenThere);
    endingSymbolNode = _grid->At(move.new_x, move.new_y);
    if (!endingSymbolNode) {
        Log::Warning("Can't generate an end location for roaming symbol");
        endingSymbolNode = _grid->Nearest(Object().Position());
    }
    _stopPress.EndOwned();
    auto& engine = Engine::Get();
    bool lingers = Data().roaming_wilds_stop_state != SDF::RoamingStopType::WithSpinEnding && !engine.IsAutoSpin &&
                   !engine.IsStopPressedForTheTurn;
    if (lingers) {
        // The time that is due leaves out the extra stop time, so a press on stop takes that back.
        // With a duration of 2 seconds and a stop time of 2000, the return is planned for 4; a
        // press after 0.5 plans it anew for 1.5, and one after 3 brings the symbol there at once.
        engine.OnStopPressed.Subscribe(_stopPress, [this, due = Time::Now() + duration] {
            PlanReturn(float(std::max(due - Time::Now(), 0.0)));
            _stopPress.EndOwned();
        });
        duration += Data().roaming_wilds_stop_time > 0 ? Data().roaming_wilds_stop_time / 1000 : UsualStopTime;
    }
    PlanReturn(duration);
    return *endingSymbolNode;
}

// The walk goes on as long as it can: the return takes no longer than a leg.
void SymbolRoaming::PlanReturn(float duration) {
    _returnTimer.Stop();
    float remaining = roamingTime - (_leg.IsRunning() ? _leg.Elapsed() : 0);
    if (remaining >= duration) return OnSymbolReturn(duration);
    // The return does not begin before the present leg is over. With a leg of 0.5 seconds, 0.2 of
    // them left, and a duration of 2, it takes 0.5 and begins after 1.5. With a duration of 0.4 it
    // takes 0.2 and begins after 0.2.
    float roamingReturnTime = std::min(duration - remaining, roamingTime);
    _returnTimer =
        After(*this, duration - roamingReturnTime, [this, roamingReturnTime] { OnSymbolReturn(roamingReturnTime); });
}

void SymbolRoaming::OnSymbolReturn(float seconds) {
    MoveTo(*endingSymbolNode, seconds, &SymbolRoaming::OnRoamingComplete);
}

void SymbolRoaming::MoveToFinalLocation() {
    if (!IsOnItsWay()) return;
    currentSymbolNode = endingSymbolNode;
    Object().SetPosition(endingSymbolNode->position);
    OnRoamingComplete();
}

void SymbolRoaming::FindShortestPathToEndingLocation() {
    orthogonalReturnPath.clear();
    if (IsOnItsWay()) orthogonalReturnPath = RoamingGrid::ShortestPath(*currentSymbolNode, *endingSymbolNode);
}

void SymbolRoaming::FollowPath() {
    // This stops the straight return and its timer but keeps endingSymbolNode. Each call takes one
    // cell off the path, and the call that finds it empty completes the return.
    Halt();
    if (orthogonalReturnPath.empty()) return MoveToFinalLocation();
    auto& next = *orthogonalReturnPath.front();
    orthogonalReturnPath.erase(orthogonalReturnPath.begin());
    MoveTo(next, SecondsTo(next), &SymbolRoaming::FollowPath);
}

void SymbolRoaming::OnRoamingComplete() {
    // The callback is taken out first because the cancelling clears it, and it runs last so that
    // it may start a new walk.
    auto whenThere = std::exchange(OnRoamingCompleteCallback, {});
    CancelRoamingAnimation();
    if (whenThere) whenThere();
}

void SymbolRoaming::CancelRoamingAnimation() {
    Halt();
    endingSymbolNode = nullptr;
    orthogonalReturnPath.clear();
    OnRoamingCompleteCallback = nullptr;
    auto* skeleton = Get<SymbolHelper>()->SymbolSkeleton();
    if (auto* playing = skeleton ? skeleton->Current(RoamingAnimationTrackIndex) : nullptr) playing->SetLoop(false);
}

void SymbolRoaming::Halt() {
    _leg.Stop();
    _returnTimer.Stop();
    _stopPress.EndOwned();
}

}
