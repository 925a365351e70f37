// On a stuck symbol that wanders over the grid while the reels spin. It walks from cell to cell in legs until it is
// told where the result wants it, and when; then it returns there in a straight line.
#pragma once

#include "engine/core/result/GameResult.h"
#include "engine/reels/mechanics/RoamingGrid.h"
#include "runtime/core/Component.h"
#include "runtime/core/Tween.h"

namespace KVR::SlotEngine::Client {

class SymbolRoaming : public Component {
public:
    using SymbolNode = RoamingGrid::SymbolNode;

    void StartRoamingAnimation(const CellPositions& positions);
    // It is in the move's new cell after `duration` seconds, or later where the symbol has a stop time. Gives that
    // cell; for one outside the grid, the cell that the symbol is at.
    const SymbolNode& EndAnimation(const SDF::RoamingSymbol& move, float duration, std::function<void()> whenThere);
    void MoveToFinalLocation();    // at once, when it is on its way there
    void CancelRoamingAnimation(); // without the callback
    void UpdateRoamingPositions(const CellPositions& positions);
    bool IsOnItsWay() const { return endingSymbolNode != nullptr; }

    // A return cell by cell, in place of the straight one: after EndAnimation, the first, then the second.
    void FindShortestPathToEndingLocation();
    void FollowPath();

private:
    const SDF::SymbolData& Data() const;
    float Speed() const;
    void WalkOn();
    void MoveTo(const SymbolNode& node, float seconds, void (SymbolRoaming::*then)());
    float SecondsTo(const SymbolNode& node) const;
    void PlanReturn(float duration);
    void OnSymbolReturn(float seconds);
    void OnRoamingComplete();
    void PlayRoamingAnimation();
    void Halt();

    std::optional<RoamingGrid> _grid;
    const SymbolNode* currentSymbolNode = nullptr; // where it is, or walks to
    const SymbolNode* endingSymbolNode = nullptr;
    std::vector<const SymbolNode*> orthogonalReturnPath;
    float roamingTime = 0; // seconds of the leg
    TweenHandle _leg;
    TimerHandle _returnTimer;
    Owner _stopPress;
    std::function<void()> OnRoamingCompleteCallback;
};

}
