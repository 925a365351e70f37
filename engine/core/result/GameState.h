// What the server remembers of a player's machine between spins.
#pragma once

#include "engine/core/result/GameResult.h"

namespace KVR::SlotEngine::Client::SDF {

// Never changed once it is read: a worker may be writing it.
struct GameState {
    std::optional<OrderedMap<std::string, int>> collection_counts;
    std::optional<OrderedMap<std::string, int64_t>> jackpots;
    std::optional<int> main_sticky_rounds;
    std::optional<int64_t> locked_bet; // while a feature runs
    std::optional<std::string> main_sticky_symbols;
    std::optional<std::vector<std::string>> main_stuck_symbols; // a reel: a character a cell, "." for none
    std::optional<std::vector<std::string>> fs_stuck_symbols;
    std::optional<OrderedMap<std::string, int>> flags;
    std::optional<OrderedMap<std::string, std::vector<int>>> upcoming_spin_reelstrips;

    bool HasStuckSymbols() const; // of the main game
    bool HasFlags() const { return flags && !flags->empty(); }
    // As the server wants it back: all members, null where there is nothing.
    std::string Write() const;
};

// What comes when a machine is opened.
struct UpdatePacket {
    std::string server_version;
    std::shared_ptr<const GameState> game_state;
    std::vector<CollectionEvent> collection_events;
    std::vector<JackpotEvent> jackpot_events;
};

}
