// The cells over which a symbol roams, and the ways between them.
#pragma once

#include "engine/core/definition/SymbolData.h"

#include <array>

namespace KVR::SlotEngine::Client {

using CellPositions = std::vector<std::vector<Vec3>>; // of the visible cells in the world, a list a reel

class RoamingGrid {
public:
    enum AnimationDirection { LEFT, RIGHT, UP, DOWN };
    struct SymbolNode {
        int x = 0, y = 0; // reel and row, from 1
        Vec3 position;
        bool openPosition = true;                      // the walk may come here
        std::array<const SymbolNode*, 4> neighbours{}; // by direction; none at an edge
    };

    // The symbol's weights say which reels and rows are open.
    RoamingGrid(const CellPositions& positions, const SDF::SymbolData& symbol);
    RoamingGrid(const RoamingGrid&) = delete;
    void Move(const CellPositions& positions);

    const SymbolNode* At(int x, int y) const;       // none outside
    const SymbolNode* Nearest(Vec3 position) const; // none in an empty grid
    const SymbolNode* FirstOpen() const;

    // Where a walk goes next; the same cell when there is no way on.
    static const SymbolNode& CalculateNextHorizontalLocation(const SymbolNode& from);
    static const SymbolNode& CalculateNextVerticalLocation(const SymbolNode& from);
    static const SymbolNode& CalculateRandomAdjacentLocation(const SymbolNode& from);
    // One of the shortest, closed cells included: from the first step to the end.
    static std::vector<const SymbolNode*> ShortestPath(const SymbolNode& from, const SymbolNode& to);

private:
    void Link();

    std::vector<std::vector<SymbolNode>> symbolNodes;
};

}
