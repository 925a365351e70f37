// The player chooses one of several bonuses. All of them are played beforehand, each into an answer of its own.
#include "server/slots/Mechanics.h"

namespace Server::Slots {

void PlayChoice(Play& play, const BonusPrize& prize) {
    SubGame choice{.game_mode = "choices"};
    for (auto& [option] : prize.choices) {
        play.BeginAnswer();
        play.PlayBonus(option);
        const GameResult& first = play.round.later.back().game_results.front();
        choice.choices.push_back({{{.game_mode = option.game_name,
                                    .prize_count = first.initial_picks ? first.initial_picks : first.total_picks,
                                    .transferred_symbols = first.transferred_symbols}}});
    }
    play.round.first.sub_games = {std::move(choice)};
    play.round.isChoice = true;
}

}
