#include "engine/core/result/GameState.h"

#include "runtime/data/JsonFields.h"

namespace KVR::SlotEngine::Client::SDF {

JSON_FIELDS(GameState,
            JSON_KEYS(GameState, collection_counts, jackpots, main_sticky_rounds, locked_bet, main_sticky_symbols,
                      main_stuck_symbols, fs_stuck_symbols, flags, upcoming_spin_reelstrips))
JSON_FIELDS(UpdatePacket, JSON_KEYS(UpdatePacket, server_version, game_state, collection_events, jackpot_events))

bool GameState::HasStuckSymbols() const {
    constexpr char none = '.';
    return main_stuck_symbols && std::any_of(main_stuck_symbols->begin(), main_stuck_symbols->end(),
                                             [](auto& reel) { return reel.find_first_not_of(none) != reel.npos; });
}

std::string GameState::Write() const {
    return ToJson(*this, JsonMembers::All).View().Write();
}

}
