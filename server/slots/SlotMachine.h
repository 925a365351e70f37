// A slot machine's rounds, played from its definition: the file that also tells the client what the machine looks like.
// docs/machines-server.md tells the keys that only the server reads, and the kinds of round.
#pragma once

#include "server/slots/round/Spin.h"

namespace Server::Slots {

class SlotMachine {
public:
    explicit SlotMachine(JsonView definition); // throws, naming the key, when rounds cannot be played from it
    SlotMachine(const SlotMachine&) = delete;

    Round Play(int64_t bet, Dice& dice, MachineState& state) const;
    // Plays until a round is of this kind; none when the machine knows no such round, or not at this bet or in this
    // state. "lose" and "win" are a single game, and a win pays at least `least` and less than `most` coins.
    std::optional<Round> PlayKind(std::string_view kind, int64_t bet, Dice& dice, MachineState& state,
                                  int64_t least = 1, int64_t most = INT64_MAX) const;
    std::vector<std::string> Kinds() const; // of its features

    UpdatePacket Describe(const MachineState& state, int64_t bet) const;

private:
    Round PlayRound(int64_t bet, Dice& dice, MachineState& state, const Wish* wish) const;
    void FindWishes();

    const Json _global;
    Modes _modes;
    OrderedMap<std::string, Wish> _wishes;
};

}
