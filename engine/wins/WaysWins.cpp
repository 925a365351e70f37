/*
 * Finds winning ways by a depth-first search over the reels. TraceWays starts a chain at marked
 * cells of the first reel, and Tracer::Extend lengthens it reel by reel, asking PayingSymbol what
 * the next symbol has to match. A chain that cannot go on is stored.
 */
#include "engine/wins/WaysWins.h"

#include "engine/reels/symbols/SymbolPoolManager.h"

namespace KVR::SlotEngine::Client {

namespace {

constexpr char None = '.', Scatter = 'S';

// All levels of the recursion share the one chain in `way`, so each push needs its pop. The
// references are valid only during TraceWays.
struct Tracer {
    using Way = std::vector<Ref<SceneObject>>;
    const SymbolGrid& symbols;
    const std::vector<std::string>& marks;
    const SymbolPoolManager& pool;
    const std::string& mode;
    Way way;
    std::vector<Way> ways;

    void Extend(std::size_t reel) {
        bool isLonger = false;
        auto* paying = reel < symbols.size() ? PayingSymbol(way, pool, mode) : nullptr;
        for (std::size_t row = 0; paying && row < symbols[reel].size(); ++row) {
            auto& symbol = symbols[reel][row];
            if (MarkAt(marks, reel, row) == None || !symbol) continue;
            if (!pool.IsMatchingSymbol(mode, paying->Name(), symbol->Name())) continue;
            isLonger = true;
            way.push_back(symbol);
            Extend(reel + 1);
            way.pop_back();
        }
        // Only chains of full length are kept, not their beginnings. One, two and two matches on
        // three reels give 1 * 2 * 2 = 4 ways.
        if (!isLonger) ways.push_back(way);
    }
};

}

char MarkAt(const std::vector<std::string>& marks, std::size_t reel, std::size_t row) {
    return reel < marks.size() && row < marks[reel].size() ? marks[reel][row] : None;
}

bool HasMarks(const std::vector<std::string>& marks) {
    return std::any_of(marks.begin(), marks.end(),
                       [](auto& reel) { return reel.find_first_not_of(None) != std::string::npos; });
}

SceneObject* PayingSymbol(const std::vector<Ref<SceneObject>>& symbols, const SymbolPoolManager& pool,
                          const std::string& mode) {
    // Wild, wild, king gives the king; two wilds give the second. Null entries are skipped, and
    // without a symbol the result is null.
    SceneObject* last = nullptr;
    for (auto& symbol : symbols) {
        if (!symbol) continue;
        last = symbol.Get();
        if (!pool.IsWild(mode, last->Name())) break;
    }
    return last;
}

std::vector<std::vector<Ref<SceneObject>>> TraceWays(const SymbolGrid& symbols, const std::vector<std::string>& marks,
                                                     const SymbolPoolManager& pool, const std::string& mode) {
    Tracer tracer{symbols, marks, pool, mode, {}, {}};
    if (symbols.empty()) return {};
    for (std::size_t row = 0; row < symbols.front().size(); ++row) {
        char mark = MarkAt(marks, 0, row);
        // A scatter mark starts no way.
        if (mark == None || mark == Scatter || !symbols.front()[row]) continue;
        tracer.way = {symbols.front()[row]};
        tracer.Extend(1);
    }
    // The move is needed: a member of a local object would otherwise be copied on return.
    return std::move(tracer.ways);
}

}
