// A machine of five reels with five pay lines, whose results and wins a test shows without a server.
#pragma once

#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/UI.h"
#include "engine/wins/Params.h"
#include "tests/engine/reels/ReelMachine.h"

namespace Tests {

class WinMachine : public ReelMachine {
public:
    // `options`: members of win_celebration_options. `game`: others of the mode's definition.
    explicit WinMachine(WorldTest& test, std::string_view options = "", std::string_view game = "",
                        std::string_view modes = "{}");

    // The reels stop on these windows ("ABC DEF ..."), at once. `result`: members of the game result.
    void Land(std::string_view windows, const std::string& result, const std::string& mode = "main");
    void ShowWins() { hub.Dispatch<Client::Project::Slot::DisplayWinsSignal>(); }
    bool IsShowingWins() const { // their texts may take longer
        return manager.Barrier().IsOutstanding<Client::Project::Slot::DisplayWinsSignal>();
    }
    SceneObject& SymbolAt(int reel, int row) const { return *ReelAt(reel).GetVisibleSymbols().at(std::size_t(row)); }

    // What was heard since the last time it was asked: "complete, tune".
    template <class S>
    void Listen(SignalHub& on, const char* name) {
        on.AddListener<S>(_owner, [this, name] { Note(name); });
    }
    void Note(const std::string& what) { _heard += (_heard.empty() ? "" : ", ") + what; }
    std::string Heard() { return std::exchange(_heard, {}); }
    Owner& Listener() { return _owner; }

private:
    Owner _owner;
    std::string _heard;
};

// Pay line 1 is the middle row, 2 the upper, 3 the lower one, 4 a V and 5 its mirror. A winning line and its mask:
// Wins("1", "***..", 100)
struct WinningLine {
    int number;
    std::string mask;
    int64_t coins = 100;
};
std::string LineWins(const std::vector<WinningLine>& lines, std::string_view more = "");

}
