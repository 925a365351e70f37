/*
 * Joins the server's answers for an interrupted round into the first of them, so that play can go
 * on from there. RecoverSpin reads all the texts, repeats the player's choice if there was one,
 * then appends the games of the answered sub games and rebuilds the bonus trackers up to the last
 * answer. The steps change the results in place through shared pointers, so each one sees what the
 * one before it did.
 */
#include "engine/core/requests/SpinRecovery.h"

#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"

namespace KVR::SlotEngine::Client {

namespace {

using Results = std::vector<std::shared_ptr<SDF::SpinResult>>; // of the spin, then of its sub games

// One unreadable text gives up the whole round. An empty list is no error here; RecoverSpin turns
// it away.
std::optional<Results> Read(const RecoveryData& data) {
    Results results;
    try {
        for (auto& text : data.recoveryRawData)
            results.push_back(SDF::SpinResult::Read(text));
    } catch (const JsonError& error) {
        Log::Error("Can't recover data, error in spin results {}", error.what());
        return std::nullopt;
    }
    return results;
}

std::shared_ptr<SDF::BonusPrize> FindPrize(const SDF::SpinResult& result, std::string_view name) {
    if (result.game_results.empty()) {
        Log::Error("Can't recover data, error in spin results: no games");
        return nullptr;
    }
    // Only the first game of a result is searched. The name may match either field, so that
    // "choices" finds a prize by its type.
    for (auto& prize : result.game_results.front()->bonus_prizes)
        if (prize->game_name == name || prize->game_type == name) return prize;
    return nullptr;
}

struct Source {
    std::shared_ptr<SDF::SpinResult> result;
    std::shared_ptr<SDF::BonusPrize> prize;
};
// The latest result before the last one that won the bonus.
std::optional<Source> FindSource(const Results& results, std::string_view name) {
    // Needs at least one result, or rbegin() + 1 would pass the end. Of three results the third is
    // skipped, then the second and the first are tried.
    for (auto result = results.rbegin() + 1; result != results.rend(); ++result)
        if (auto prize = FindPrize(**result, name)) return Source{*result, prize};
    Log::Error("Couldnt recover game, couldnt find a game that won the bonus");
    return std::nullopt;
}

// Does again what the player chose.
bool RecoverChoice(const Results& results, int choice) {
    auto source = FindSource(results, "choices");
    if (!source) return false;
    auto& [result, prize] = *source;
    auto index = std::size_t(choice - 1);
    auto offer = result->sub_games.empty() ? SDF::SubGame() : FromJson<SDF::SubGame>(result->sub_games.front());
    // The player's choice counts from 1, so 1 means index 0. Both lists are checked before
    // anything is changed.
    if (index >= offer.choices.size() || index >= prize->choices.size()) {
        Log::Error("Couldnt recover choice game");
        return false;
    }
    result->sub_games.pop_front();
    result->ApplySubGameChoice(offer.choices[index]);
    // A choice without a bonus leaves the prize with an empty name and type.
    auto chosen = prize->choices[index].bonus_prize.value_or(SDF::BonusPrize());
    prize->game_name = chosen.game_name;
    prize->game_type = chosen.game_type;
    prize->multiplier = chosen.multiplier;
    prize->rounds = chosen.rounds;
    prize->choices.clear();
    return true;
}

// Brings the games that were played together in the first result.
bool RecoverSubGames(const Results& results) {
    auto& first = *results.front();
    auto& lastGames = results.back()->game_results;
    if (lastGames.empty() || !FindSource(results, lastGames.front()->game_mode_name)) return false;
    auto lastAnswer = first.game_results.empty() ? 0 : first.game_results.size() - 1;
    for (std::size_t i = 1; i < results.size() && first.TakeAnsweredSubGame(*results[i]); ++i) {
        auto& played = *results[i];
        if (!played.game_results.empty()) {
            // The index of the first game of the latest answer. If the first result has 1 game and
            // two sub games bring 2 and 3, it goes from 0 to 1 to 3: games 0 to 2 are merged
            // below, and 3 to 5 are played again.
            lastAnswer = first.game_results.size();
            first.game_results.insert(first.game_results.end(), played.game_results.begin(), played.game_results.end());
            first.total_coins_won += played.total_coins_won;
        }
    }
    if (first.game_results.empty()) return false;
    first.nextGameResultIndex = int(lastAnswer); // its games are played again
    for (int i = 0; i < first.nextGameResultIndex; ++i) {
        first.currentGameResult = first.game_results[std::size_t(i)];
        first.MergeAndUpdateBonusTracker();
    }
    if (auto open = first.GetBonusTracker()) open->ResetRetrigger();
    return true;
}

}

std::shared_ptr<SDF::SpinResult> RecoverSpin(const RecoveryData& data) {
    auto results = Read(data);
    if (!results || results->empty()) return nullptr;
    auto& first = results->front();
    if (results->size() == 1) {
        first->currentGameResult = nullptr;
        first->nextGameResultIndex = 0;
        return first;
    }
    // The choice comes first, because it gives the prize the name by which RecoverSubGames looks
    // for the source of the last game.
    if (data.choiceSelectedIndex >= 1 && !RecoverChoice(*results, data.choiceSelectedIndex)) return nullptr;
    if (!RecoverSubGames(*results)) return nullptr;
    first->game_state = results->back()->game_state;
    return first;
}

}
