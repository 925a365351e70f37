/*
 * Builds a machine's modes from its definition and plays rounds on them. The constructor completes
 * each mode's keys from the main mode, lets the mechanics add their steps, and then has FindWishes
 * work out which modes to rig for each kind of round; this must come last, as it reads the kinds
 * and awards that the mechanics registered. A normal round is PlayRound without a wish. PlayKind
 * repeats PlayRound with a wish until the outcome fits, and only then changes the caller's state.
 */
#include "server/slots/SlotMachine.h"

#include "server/slots/Mechanics.h"

#include <algorithm>
#include <deque>

namespace Server::Slots {

namespace {

constexpr std::string_view Main = "main";
constexpr int MostTries = 20'000; // for a round of some kind

void AddMechanics(Mode& mode) {
    if (mode.type == "wheel") return AddWheel(mode);
    if (mode.type == "pickem") return AddPickem(mode);
    if (mode.type != "slot") mode.Refuse("type", "nobody plays that");
    for (Mechanic* add : SlotMechanics)
        add(mode);
}

// A wish that does not lead on wants a single game with no flags enabled. For "win", least is
// included and most is not: with 100 and 500, a round of 100 coins passes and one of 500 fails.
bool Grants(const Round& round, const Wish& wish, int64_t least, int64_t most) {
    const auto games = round.Games();
    if (!wish.leadsOn && (games.size() > 1 || !games.front()->flags_enabled.empty())) return false;
    if (wish.kind == "lose") return round.Coins() == 0;
    if (wish.kind == "win") return round.Coins() >= least && round.Coins() < most;
    return std::ranges::any_of(games, [&](auto* game) { return std::ranges::count(game->kinds, wish.kind) > 0; });
}

}

SlotMachine::SlotMachine(JsonView definition) : _global(definition["global_definitions"]) {
    JsonView modes = definition["game_modes"];
    if (modes[Main]["type"].Text() != "slot") throw std::runtime_error("game_modes: there are no main reels");
    for (auto& [key, given] : modes.Entries()) {
        const std::string name(key);
        Json keys(given["game_definition"]);
        if (!keys.View().IsObject()) throw std::runtime_error(name + ": has no game_definition");
        keys.MergeMissing(modes[Main]["game_definition"]);
        // Mechanics capture a reference to the mode, so it is stored first and must stay where it
        // is afterwards.
        AddMechanics(
            _modes.try_emplace(name, name, std::string(given["type"].Text()), std::move(keys), _global).first->second);
    }
    FindWishes();
}

// Walks from the main game through the bonuses: a kind is wished for in the first mode that has it, and the spins on
// the way there are rigged to lead on.
void SlotMachine::FindWishes() {
    // For each mode reached so far, the rigs of the modes that lead to it. The walk is breadth
    // first, so this is a way with the fewest bonuses.
    std::map<std::string, Wish> ways{{std::string(Main), {}}};
    for (std::deque<const Mode*> open{&_modes.find(Main)->second}; !open.empty(); open.pop_front()) {
        const Mode& mode = *open.front();
        auto rigged = [&](const Mode::Rig& rig) {
            // If main awards a bonus and the bonus has the kind, the wish holds two rigs: main's
            // for the award and the bonus's for the kind.
            Wish wish{rig.name, ways[mode.name].rigs, rig.leadsOn};
            wish.rigs[mode.name] = rig.step;
            return wish;
        };
        for (const Mode::Rig& kind : mode.kinds)
            if (!_wishes.contains(kind.name)) _wishes[kind.name] = rigged(kind);
        for (const Mode::Rig& award : mode.awards) {
            auto awarded = _modes.find(award.name);
            if (awarded == _modes.end() || award.name == Main)
                mode.Refuse("game_name", "there is no bonus " + award.name);
            // A mode that already has a way is not queued again, which ends the walk when bonuses
            // award each other or themselves.
            if (ways.emplace(award.name, rigged(award)).second) open.push_back(&awarded->second);
        }
    }
}

Round SlotMachine::PlayRound(int64_t bet, Dice& dice, MachineState& state, const Wish* wish) const {
    Slots::Play play(_modes, bet, dice, state, wish);
    Run paid;
    play.PlayRun(_modes.find(Main)->second, paid);
    return play.Finish();
}

Round SlotMachine::Play(int64_t bet, Dice& dice, MachineState& state) const {
    return PlayRound(bet, dice, state, nullptr);
}

std::optional<Round> SlotMachine::PlayKind(std::string_view kind, int64_t bet, Dice& dice, MachineState& state,
                                           int64_t least, int64_t most) const {
    // Great wins are rare: reels that tend to show one symbol find them soon.
    static const Wish loss{"lose", {}}, win{"win", {{std::string(Main), FavourAny}}};
    auto known = _wishes.find(kind);
    const Wish* wish = kind == loss.kind        ? &loss
                       : kind == win.kind       ? &win
                       : known != _wishes.end() ? &known->second
                                                : nullptr;
    const int tries = state.told.locked_bet ? MostTries / 100 : MostTries; // little is possible while wilds are held
    for (int i = 0; wish && i < tries; ++i) {
        // Each try plays on a copy, so a failed one leaves the caller's state untouched; only the
        // dice move on.
        MachineState after = state;
        Round round = PlayRound(bet, dice, after, wish);
        if (!Grants(round, *wish, least, most)) continue;
        state = std::move(after);
        return round;
    }
    // An unknown kind gets here without a single try.
    return std::nullopt;
}

std::vector<std::string> SlotMachine::Kinds() const {
    std::vector<std::string> kinds;
    for (auto& [kind, wish] : _wishes)
        kinds.push_back(kind);
    return kinds;
}

UpdatePacket SlotMachine::Describe(const MachineState& state, int64_t bet) const {
    UpdatePacket packet{.game_state = state.told};
    TellJackpots(_global, state, packet.jackpot_events);
    if (auto& tellMeters = _modes.find(Main)->second.tellMeters) tellMeters(state, bet, packet);
    return packet;
}

}
