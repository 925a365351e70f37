// A wheel whose wedges pay so many line bets.
#include "server/slots/Mechanics.h"

namespace Server::Slots {

// Each turn draws afresh, so a wedge can come up more than once. Wedges are told from 1, while the
// draw counts from 0.
void AddWheel(Mode& mode) {
    mode.playBonus = [&mode, weights = mode.Weights(mode.keys["prize_pool"])](Play& play, const BonusPrize& prize) {
        GameResult game{
            .type = mode.type, .game_mode_name = mode.name, .total_picks = prize.rounds, .final_multiplier = 1};
        for (int turn = 0; turn < prize.rounds; ++turn) {
            const std::size_t wedge = play.Draw(weights);
            game.prizes.push_back(int(wedge) + 1);
            // With a bet of 100 and 20 bet units, a wedge of 40 pays 40 * 100 / 20 = 200 coins.
            game.coins_won += game.coin_prizes.emplace_back(mode.keys["prize_pool"][wedge]["coin_pay"].Integer() *
                                                            play.bet / mode.betUnits);
        }
        play.Add(std::move(game));
    };
}

}
