// One game mode of a machine as the server plays it: what its definition says, and the steps that its mechanics take
// in every spin.
#pragma once

#include "server/slots/round/SlotResult.h"

#include <array>
#include <bitset>
#include <functional>

namespace Server::Slots {

class Play;
struct Spin;
using Step = std::function<void(Spin&)>;

// The steps of a spin run in this order, and within a stage as Mechanics.h lists them.
enum class Stage {
    Prepare, // before the reels land
    Cover,   // changes what they land on
    Change,  // changes symbols before the player's eyes
    Pay,
    Keep, // the spin counts: only now may it touch what lasts
    Count
};

struct Prize {
    char symbol = 0;
    int number = 0;
    int64_t pays = 0;
    JsonView keys;
};

class Mode {
public:
    // Throws when the keys contradict each other. The machine's global definitions outlive it.
    Mode(std::string name, std::string type, Json keys, JsonView global);
    Mode(const Mode&) = delete;

    const std::string name, type;
    const Json keys;             // its own and, for all that it does not name, those of "main"
    const JsonView math, global; // "math" holds what only the server reads
    std::vector<int> heights;
    std::vector<Grid> strips; // its own, then those of its "reelstrip_sets"
    int64_t betUnits = 1;     // a line bet is the bet divided by it
    int multiplier = 1;

    bool IsWild(char symbol) const { return _standsFor[std::size_t(symbol)].any(); }
    bool Matches(char shown, char symbol) const {
        return shown == symbol || _standsFor[std::size_t(shown)][std::size_t(symbol)];
    }
    bool IsOnReels(char symbol) const;
    JsonView SymbolKeys(char symbol) const { return keys["paytable"]["symbol_list"][std::string_view(&symbol, 1)]; }
    std::vector<Prize> Prizes(std::string_view winType) const; // those for most symbols first

    // Reading: each throws, naming the key, unless it finds what it is meant for.
    char Symbol(JsonView object, std::string_view key) const;
    std::string Symbols(JsonView object, std::string_view key) const;
    int Number(JsonView object, std::string_view key, int least, int most) const;
    std::vector<int> Weights(JsonView list, std::string_view key = "weight") const;
    [[noreturn]] void Refuse(std::string_view key, std::string_view why) const;

    // What the mechanics add.
    void Add(Stage stage, Step step) { steps[std::size_t(stage)].push_back(std::move(step)); }
    std::array<std::vector<Step>, std::size_t(Stage::Count)> steps;
    std::function<void(Play&, const BonusPrize&)> playBonus;                     // when a prize names this mode
    std::function<void(const MachineState&, int64_t, UpdatePacket&)> tellMeters; // at that bet

    // A kind of round that can be ordered, or a mode that this one awards, and what makes it likely in a spin that has
    // just landed.
    struct Rig {
        std::string name;
        Step step;
        bool leadsOn = true; // to further games or spins
    };
    void Offer(std::string kind, Step rig = {}) { kinds.push_back({std::move(kind), std::move(rig), name != "main"}); }
    void OfferBonus(std::string kind, Step rig) { kinds.push_back({std::move(kind), std::move(rig)}); }
    std::vector<Rig> kinds, awards;

private:
    void ReadReels();

    std::array<std::bitset<128>, 128> _standsFor;
};

// What a symbol pays for so many of it, in line bets.
class PayTable {
public:
    PayTable(const Mode& mode, std::string_view winType);
    int64_t Pays(char symbol, std::size_t number) const;
    const std::string& Symbols() const { return _symbols; }

private:
    std::array<std::vector<int64_t>, 128> _pays;
    std::string _symbols;
};

}
