/*
 * Builds a graph of cells from their world positions and answers where a roaming symbol may go
 * from one of them. The constructor makes the nodes and links each to its neighbours by pointers;
 * Move later changes positions but neither links nor open cells. The functions that choose a way
 * are static and need just a node, since they follow those pointers. The next-location ones step
 * onto open cells alone, while ShortestPath crosses closed ones too.
 */
#include "engine/reels/mechanics/RoamingGrid.h"

#include "engine/core/RandomPicks.h"

#include <deque>
#include <map>

namespace KVR::SlotEngine::Client {

namespace {

using SymbolNode = RoamingGrid::SymbolNode;

constexpr float Tolerance = 0.001f; // world units

bool Approximately(float a, float b) {
    return std::abs(a - b) < Tolerance;
}

// An index past the end of the weights is open, so an empty list closes nothing. With weights {0,
// 1}, index 0 is closed and 1, 2 and beyond are open.
bool IsOpen(const std::vector<float>& weights, std::size_t index) {
    return index >= weights.size() || weights[index] >= 1;
}

// The upper one of two that are as near.
const SymbolNode* NearestInHeight(const std::vector<SymbolNode>& reel, const SymbolNode& to) {
    auto distance = [&](const SymbolNode& node) { return std::abs(node.position.y - to.position.y); };
    const SymbolNode* nearest = nullptr;
    // A later node must be nearer by more than the tolerance, so rounding cannot decide between
    // two equal distances.
    for (auto& node : reel)
        if (!nearest || distance(node) < distance(*nearest) - Tolerance) nearest = &node;
    return nearest;
}

const SymbolNode* OfEqualHeight(const std::vector<SymbolNode>& reel, const SymbolNode& to) {
    auto* nearest = NearestInHeight(reel, to);
    return nearest && Approximately(nearest->position.y, to.position.y) ? nearest : nullptr;
}

// Goes on until the next cell is closed or missing, so a closed cell also bars the open ones
// behind it. If the first step is barred, the result is the starting cell.
const SymbolNode& LastOpen(const SymbolNode& from, RoamingGrid::AnimationDirection direction) {
    auto* next = from.neighbours[direction];
    return next && next->openPosition ? LastOpen(*next, direction) : from;
}

// The second of two that are as far.
const SymbolNode& Farther(const SymbolNode& from, const SymbolNode& first, const SymbolNode& second,
                          float Vec3::*axis) {
    auto distance = [&](const SymbolNode& node) { return std::abs(node.position.*axis - from.position.*axis); };
    return distance(first) > distance(second) + Tolerance ? first : second;
}

}

RoamingGrid::RoamingGrid(const CellPositions& positions, const SDF::SymbolData& symbol) {
    for (std::size_t reel = 0; reel < positions.size(); ++reel) {
        auto& nodes = symbolNodes.emplace_back();
        for (std::size_t row = 0; row < positions[reel].size(); ++row)
            nodes.push_back({int(reel) + 1, int(row) + 1, positions[reel][row],
                             IsOpen(symbol.roaming_destination_reel_weights, reel) &&
                                 IsOpen(symbol.roaming_destination_row_weights, row)});
    }
    // Only after all nodes are in place, since adding to the vectors may move nodes that the
    // pointers aim at.
    Link();
}

// Where reels are half a cell apart in height, a cell's neighbour is the nearest one of the next reel.
void RoamingGrid::Link() {
    // The first two reels decide for the whole grid. The size check also keeps symbolNodes[1] from
    // being read where there is no second reel.
    bool isStaggered = symbolNodes.size() < 2 || std::ranges::none_of(symbolNodes[0], [this](auto& node) {
                           return OfEqualHeight(symbolNodes[1], node) != nullptr;
                       });
    // Links of a staggered grid need not lead back. With left cells at heights 0 and -1 and right
    // ones at 0.5 and -0.5, the cell at -0.5 leads left to 0, but 0 leads right to 0.5. In an even
    // grid, a cell without a partner at its height has no neighbour on that side.
    auto beside = isStaggered ? NearestInHeight : OfEqualHeight;
    for (std::size_t reel = 0; reel < symbolNodes.size(); ++reel)
        for (auto& node : symbolNodes[reel]) {
            if (reel > 0) node.neighbours[LEFT] = beside(symbolNodes[reel - 1], node);
            if (reel + 1 < symbolNodes.size()) node.neighbours[RIGHT] = beside(symbolNodes[reel + 1], node);
            node.neighbours[UP] = At(node.x, node.y - 1);
            node.neighbours[DOWN] = At(node.x, node.y + 1);
        }
}

void RoamingGrid::Move(const CellPositions& positions) {
    // Only the cells that both have are moved; others keep their positions.
    for (std::size_t reel = 0; reel < std::min(positions.size(), symbolNodes.size()); ++reel)
        for (std::size_t row = 0; row < std::min(positions[reel].size(), symbolNodes[reel].size()); ++row)
            symbolNodes[reel][row].position = positions[reel][row];
}

const SymbolNode* RoamingGrid::At(int x, int y) const {
    if (x < 1 || x > int(symbolNodes.size())) return nullptr;
    auto& reel = symbolNodes[std::size_t(x - 1)];
    return y < 1 || y > int(reel.size()) ? nullptr : &reel[std::size_t(y - 1)];
}

const SymbolNode* RoamingGrid::Nearest(Vec3 position) const {
    auto distance = [&](const SymbolNode& node) {
        return std::hypot(node.position.x - position.x, node.position.y - position.y);
    };
    const SymbolNode* nearest = nullptr;
    for (auto& reel : symbolNodes)
        for (auto& node : reel)
            if (!nearest || distance(node) < distance(*nearest)) nearest = &node;
    return nearest;
}

const SymbolNode* RoamingGrid::FirstOpen() const {
    for (auto& reel : symbolNodes)
        for (auto& node : reel)
            if (node.openPosition) return &node;
    return nullptr;
}

const SymbolNode& RoamingGrid::CalculateNextHorizontalLocation(const SymbolNode& from) {
    // In a row of five evenly spaced open cells, reel 2 leads to reel 5, three cells off against
    // one. From reel 3 both ends are as far, and the right one wins. With both sides barred, both
    // candidates are the starting cell.
    return Farther(from, LastOpen(from, LEFT), LastOpen(from, RIGHT), &Vec3::x);
}

const SymbolNode& RoamingGrid::CalculateNextVerticalLocation(const SymbolNode& from) {
    return Farther(from, LastOpen(from, UP), LastOpen(from, DOWN), &Vec3::y);
}

const SymbolNode& RoamingGrid::CalculateRandomAdjacentLocation(const SymbolNode& from) {
    std::vector<const SymbolNode*> open;
    for (auto* neighbour : from.neighbours)
        if (neighbour && neighbour->openPosition) open.push_back(neighbour);
    return *RandomElement(open).value_or(&from);
}

std::vector<const SymbolNode*> RoamingGrid::ShortestPath(const SymbolNode& from, const SymbolNode& to) {
    // A breadth-first search, in which cameFrom holds both the cells already seen and the way
    // back. It ends as soon as the goal has an entry.
    std::map<const SymbolNode*, const SymbolNode*> cameFrom{{&from, nullptr}};
    for (std::deque queue{&from}; !queue.empty() && !cameFrom.contains(&to); queue.pop_front()) {
        std::vector neighbours(queue.front()->neighbours.begin(), queue.front()->neighbours.end());
        // Varies which of several equally short paths is found, without making it longer.
        Random::Shared().Shuffle(neighbours);
        for (auto* neighbour : neighbours)
            if (neighbour && cameFrom.try_emplace(neighbour, queue.front()).second) queue.push_back(neighbour);
    }
    std::vector<const SymbolNode*> path;
    // Goes back from the goal and leaves out the start, so a path from a cell to itself is empty.
    // A goal that was not reached has no predecessor and makes up the path alone.
    for (auto* node = &to; node && node != &from; node = cameFrom[node])
        path.insert(path.begin(), node);
    return path;
}

}
