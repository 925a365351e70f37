// Where symbols win on consecutive reels, wherever they lie: the ways, traced from the cells that the server marked.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client {

class SymbolPoolManager;

// A character of the marks that came for a cell; "." for cells without one.
char MarkAt(const std::vector<std::string>& marks, std::size_t reel, std::size_t row);
bool HasMarks(const std::vector<std::string>& marks);

// Of symbols that win together the one that they stand for: the first that is no wild, or else the last one.
SceneObject* PayingSymbol(const std::vector<Ref<SceneObject>>& symbols, const SymbolPoolManager& pool,
                          const std::string& mode);

// Every chain of matching symbols that starts on the first reel, a symbol a reel.
std::vector<std::vector<Ref<SceneObject>>> TraceWays(const SymbolGrid& symbols, const std::vector<std::string>& marks,
                                                     const SymbolPoolManager& pool, const std::string& mode);

}
