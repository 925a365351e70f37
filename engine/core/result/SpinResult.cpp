#include "engine/core/result/SpinResult.h"

#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"

#include <set>

namespace KVR::SlotEngine::Client::SDF {

JSON_FIELDS(SubGame,
            JSON_KEYS(SubGame, game_mode, prize_count, transferred_symbols, choices, reelstrip_set,
                      is_infinity_free_spins, is_free_spin, end_symbols_infinity_free_spins, total_bet,
                      reelstrip_weight_overrides, force, test_spin_name, near_miss_rate, sticky_symbols,
                      last_sticky_round),
            Optional("event", &SubGame::api_event))
JSON_FIELDS(SubGameChoice, JSON_KEYS(SubGameChoice, sub_games))
JSON_FIELDS(BonusTracker, JSON_KEYS(BonusTracker, bonusPrize, totalRounds, roundsPlayed, respinsTotalRounds,
                                    respinsRoundsPlayed, coinsEarned))
// The last ones are never sent by the server: they belong to results that were stored while they were played.
JSON_FIELDS(SpinResult, JSON_KEYS(SpinResult, game_state, game_results, sub_games, total_coins_won, line_bet, total_bet,
                                  nextGameResultIndex, currentGameResult, additionalData, FreeSpinsOnHoldTracker,
                                  InfiniteFreeSpinsSubgameObject))

namespace {

// The kinds of bonuses.
namespace Kind {
constexpr std::string_view FreeSpins = "freespins", Wheel = "wheel", Pickem = "pickem", Choices = "choices",
                           Respins = "respins", Jackpot = "jackpot";
}

// Numbers of the server never wrap around.
template <class T>
T Sum(T a, T b) {
    T sum;
    if (!__builtin_add_overflow(a, b, &sum)) return sum;
    return b < 0 ? std::numeric_limits<T>::min() : std::numeric_limits<T>::max();
}
int Difference(int a, int b) {
    return int(
        std::clamp(int64_t(a) - b, int64_t(std::numeric_limits<int>::min()), int64_t(std::numeric_limits<int>::max())));
}

SubGame ReadSubGame(const Json& json) {
    return FromJson<SubGame>(json);
}

bool IsFreeSpins(const Json& subGame) {
    return ReadSubGame(subGame).game_mode.find("freespin") != std::string::npos;
}

}

// --- one bonus

BonusTracker::BonusTracker(std::shared_ptr<BonusPrize> prize)
    : bonusPrize(std::move(prize)), totalRounds(bonusPrize->game_type == Kind::Pickem ? 1 : bonusPrize->rounds) {}

bool BonusTracker::RetriggerBonus(const BonusPrize& newPrize) {
    if (bonusPrize->game_name != newPrize.game_name) return false;
    if (bonusPrize->game_type != Kind::Pickem) totalRounds = Sum(totalRounds, newPrize.rounds);
    bonusPrize->rounds = Sum(bonusPrize->rounds, newPrize.rounds);
    bonusPrize->retrigger_rounds = newPrize.rounds;
    return true;
}

// --- the games

std::shared_ptr<SpinResult> SpinResult::Read(std::string_view json) {
    auto result = std::make_shared<SpinResult>();
    ReadJson(*result, JsonDocument(json));
    return result;
}

void SpinResult::AfterRead() {
    std::erase(game_results, nullptr);
    LimitCoins(total_coins_won);
    for (auto& subGame : sub_games)
        ReadSubGame(subGame); // one that cannot be read rejects the spin now, not while it is played
    nextGameResultIndex = std::clamp(nextGameResultIndex, 0, int(game_results.size()));
    _isInfiniteFreeSpins = InfiniteFreeSpinsSubgameObject.has_value();
    if (FreeSpinsOnHoldTracker && !FreeSpinsOnHoldTracker->bonusPrize) FreeSpinsOnHoldTracker = nullptr;
}

std::shared_ptr<GameResult> SpinResult::ProcessGameResult() {
    currentGameResult = game_results.at(std::size_t(nextGameResultIndex));
    currentGameResult->spinResult = weak_from_this();
    currentGameResult->resultIndex = nextGameResultIndex;
    ContinueInfiniteFreeSpins();
    MergeAndUpdateBonusTracker();
    ++nextGameResultIndex;
    return currentGameResult;
}

void SpinResult::SkipToEnd() {
    std::shared_ptr<GameResult> endedBonus;
    std::set<std::shared_ptr<BonusTracker>> ended;
    while (HasNextGameResult()) {
        ProcessGameResult();
        if (_processedBonus) endedBonus = currentGameResult;
        ended.insert(_lastBonusTrackers.begin(), _lastBonusTrackers.end());
    }
    CloseBonuses();
    // Free spins that have ended on the way get no summary: the last one tells of them too.
    for (auto& last : _lastBonusTrackers)
        ended.erase(last);
    for (auto& bonus : ended) {
        BonusTracker& last = *_lastBonusTrackers.back();
        if (bonus->bonusPrize->game_type != Kind::FreeSpins || last.bonusPrize->game_type != Kind::FreeSpins) continue;
        last.coinsEarned += bonus->coinsEarned;
        last.totalRounds = Sum(last.totalRounds, bonus->totalRounds);
    }
    if (_processedBonus || !endedBonus) return;
    currentGameResult = endedBonus;
    _processedBonus = true;
}

std::shared_ptr<GameResult> SpinResult::GetMainGameResult() {
    if (game_results.empty()) return nullptr;
    auto& main = game_results.front();
    if (main->spinResult.expired()) main->spinResult = weak_from_this();
    return main;
}

bool SpinResult::TakeAnsweredSubGame(const SpinResult& answer) {
    if (sub_games.empty() && !InfiniteFreeSpinsSubgameObject) return false;
    if (!sub_games.empty()) {
        if (ReadSubGame(sub_games.front()).is_infinity_free_spins) InfiniteFreeSpinsSubgameObject = sub_games.front();
        sub_games.pop_front();
    }
    if (std::ranges::any_of(answer.game_results, [](auto& game) { return game->is_end_infinity_free_spins; }))
        InfiniteFreeSpinsSubgameObject.reset();
    _isInfiniteFreeSpins |= InfiniteFreeSpinsSubgameObject.has_value();
    MergeSubGames(answer);
    return true;
}

void SpinResult::ContinueInfiniteFreeSpins() {
    auto& prizes = currentGameResult->bonus_prizes;
    if (std::any_of(prizes.begin(), prizes.end(), [](auto& prize) { return prize->is_infinity_free_spins; })) {
        _isInfiniteFreeSpins = true;
        auto subGame = std::find_if(sub_games.begin(), sub_games.end(),
                                    [](auto& json) { return ReadSubGame(json).is_infinity_free_spins; });
        if (subGame != sub_games.end())
            InfiniteFreeSpinsSubgameObject = *subGame;
        else if (currentGameResult == game_results.back()) // otherwise the whole round is here already
            Log::Error("Free spins without end were won, but the result has no game to play them with");
    }
    if (currentGameResult->is_end_infinity_free_spins) return;
    if (InfiniteFreeSpinsSubgameObject && std::size_t(nextGameResultIndex) >= sub_games.size())
        sub_games.push_back(*InfiniteFreeSpinsSubgameObject);
}

NextGameData SpinResult::GetNextGameData() const {
    if (HasNextGameResult()) {
        auto& next = *game_results[std::size_t(nextGameResultIndex)];
        return {.gameMode = next.game_mode_name,
                .apiEvent = next.api_event,
                .prizeCount = next.total_picks,
                .transferredSymbols = next.transferred_symbols,
                .choices = {},
                .respinIndex = next.respin_index,
                .respinCount = Difference(next.respin_count, next.respins_awarded),
                .reelStripSet = next.reelstrip_set.value_or(0)};
    }
    if (sub_games.empty()) {
        Log::Error("ERROR: PlayNextGame Couldn't find game type from game mode, defaulting to main slot and hoping for "
                   "the best");
        return {};
    }
    auto next = ReadSubGame(sub_games.front());
    // After the first game of a bonus the symbols come from the game before.
    bool isFirst = nextGameResultIndex < 2 || game_results.empty();
    return {.gameMode = next.game_mode,
            .apiEvent = next.api_event,
            .prizeCount = next.prize_count.value_or(0),
            .transferredSymbols = isFirst ? next.transferred_symbols : game_results.back()->transferred_symbols,
            .choices = next.choices,
            .respinIndex = 0,
            .respinCount = 0,
            .reelStripSet = next.reelstrip_set.value_or(0)};
}

std::string SpinResult::GetNextGameMode() const {
    if (HasNextGameResult()) return game_results[std::size_t(nextGameResultIndex)]->game_mode_name;
    return sub_games.empty() ? "" : ReadSubGame(sub_games.front()).game_mode;
}

std::string SpinResult::GetCurrentGameMode() const {
    return currentGameResult ? currentGameResult->game_mode_name : "";
}

std::set<std::string> SpinResult::GetAllGameModes() const {
    std::set<std::string> modes;
    for (auto& game : game_results)
        modes.insert(game->game_mode_name);
    for (auto& json : sub_games) {
        const auto subGame = ReadSubGame(json);
        if (subGame.choices.empty()) modes.insert(subGame.game_mode);
        for (auto& choice : subGame.choices)
            for (auto& chosen : choice.sub_games)
                modes.insert(chosen.game_mode);
    }
    return modes;
}

int SpinResult::GetFinalMultiplier() const {
    return currentGameResult ? int(currentGameResult->final_multiplier) : 1;
}

int SpinResult::GetRoundsWon(std::string_view gameType) const {
    int rounds = 0;
    if (currentGameResult)
        for (auto& prize : currentGameResult->bonus_prizes)
            if (prize->game_type == gameType) rounds = Sum(rounds, prize->rounds);
    return rounds;
}

// --- sub games and choices

void SpinResult::MergeSubGames(const SpinResult& other) {
    std::deque<Json> merged, freeSpins;
    for (auto& subGame : other.sub_games)
        (IsFreeSpins(subGame) ? freeSpins : merged).push_back(subGame);
    merged.insert(merged.end(), sub_games.begin(), sub_games.end());
    merged.insert(merged.end(), freeSpins.begin(), freeSpins.end());
    sub_games = std::move(merged);
}

void SpinResult::ApplySubGameChoice(const SubGameChoice& choice) {
    std::deque<Json> chosen;
    for (auto& subGame : choice.sub_games)
        chosen.push_back(ToJson(subGame, JsonMembers::All));
    sub_games.insert(sub_games.begin(), chosen.begin(), chosen.end());
}

void SpinResult::ApplyBonusChoice(int bonusChoiceIndex) {
    if (!currentGameResult) return;
    auto& prizes = currentGameResult->bonus_prizes;
    auto choice =
        std::find_if(prizes.begin(), prizes.end(), [](auto& prize) { return prize->game_type == Kind::Choices; });
    if (choice == prizes.end()) return;
    auto& options = (*choice)->choices;
    if (bonusChoiceIndex < 0 || std::size_t(bonusChoiceIndex) >= options.size()) return;
    auto chosen =
        std::make_shared<BonusPrize>(options[std::size_t(bonusChoiceIndex)].bonus_prize.value_or(BonusPrize()));
    chosen->is_infinity_free_spins = false;
    chosen->end_symbols_infinity_free_spins.clear();
    *choice = chosen;
    // The rest of the game was counted when it was processed.
    if (!RetriggersOpenBonus(*chosen)) OpenBonus(chosen);
    CloseFinishedBonuses();
}

// --- bonuses

void SpinResult::MergeAndUpdateBonusTracker() {
    if (!currentGameResult) return;
    // A wheel's game comes here again for each further spin, which takes place in the same bonus and wins nothing new.
    bool isFurtherSpin = _countedGame == currentGameResult;
    if (!isFurtherSpin) {
        _countedGame = currentGameResult;
        _countedBonus = GetBonusTracker();
    }
    if (_countedBonus) CountRound(*_countedBonus);
    if (!isFurtherSpin) TakePrizes();
    CloseFinishedBonuses();
}

void SpinResult::TakePrizes() {
    _processedBonus = false;
    for (auto& tracker : _bonusTrackers)
        tracker->ResetRetrigger();

    auto& prizes = currentGameResult->bonus_prizes;
    bool isFirstUsed = !prizes.empty() && RetriggersOpenBonus(*prizes.front());
    if (int awarded = currentGameResult->respins_awarded; awarded > 0 && !_bonusTrackers.empty()) {
        auto& tracker = *_bonusTrackers.back();
        tracker.respinsTotalRounds = Sum(tracker.respinsTotalRounds, awarded);
        tracker.bonusPrize->rounds = Sum(tracker.bonusPrize->rounds, awarded);
        if (!prizes.empty() && prizes.front()->game_type == Kind::Respins) isFirstUsed = true;
    }
    for (std::size_t i = isFirstUsed; i < prizes.size(); ++i)
        OpenBonus(prizes[i]);
}

void SpinResult::CountRound(BonusTracker& tracker) {
    auto& game = *currentGameResult;
    auto& prize = *tracker.bonusPrize;
    ++(tracker.respinsRoundsPlayed < tracker.respinsTotalRounds ? tracker.respinsRoundsPlayed : tracker.roundsPlayed);
    // A wheel's game is counted for each of its spins, with the coins of all.
    int64_t before = prize.game_type == Kind::Wheel ? 0 : tracker.coinsEarned;
    tracker.coinsEarned = Sum(before, game.coins_won.value_or(0));
    if (prize.is_infinity_free_spins && !game.is_end_infinity_free_spins) {
        prize.rounds = Sum(prize.rounds, 1);
        tracker.totalRounds = Sum(tracker.totalRounds, 1);
    }
}

bool SpinResult::RetriggersOpenBonus(const BonusPrize& prize) {
    return !_bonusTrackers.empty() && prize.game_type != Kind::Choices && _bonusTrackers.back()->RetriggerBonus(prize);
}

void SpinResult::OpenBonus(const std::shared_ptr<BonusPrize>& prize) {
    if (prize->game_type == Kind::Choices || prize->game_type == Kind::Jackpot || prize->game_name.empty()) return;
    auto opened = std::make_shared<BonusTracker>(prize);
    if (_bonusTrackers.empty()) return _bonusTrackers.push_back(opened);
    auto top = _bonusTrackers.back();
    bool isSameKind = top->bonusPrize->game_type == prize->game_type;
    if (isSameKind && prize->game_type == Kind::FreeSpins && top->bonusPrize->game_name != prize->game_name)
        FreeSpinsOnHoldTracker = top;
    // A pick'em game is played to its end before the next one.
    bool waits = isSameKind && prize->game_type == Kind::Pickem;
    _bonusTrackers.insert(_bonusTrackers.end() - waits, opened);
}

void SpinResult::CloseFinishedBonuses() {
    while (!_bonusTrackers.empty() && _bonusTrackers.back()->IsFinished())
        CloseInnermostBonus();
}

void SpinResult::CloseBonuses() {
    while (!_bonusTrackers.empty())
        CloseInnermostBonus();
}

void SpinResult::CloseInnermostBonus() {
    if (!_processedBonus) _lastBonusTrackers.clear();
    _lastBonusTrackers.push_back(_bonusTrackers.back());
    _bonusTrackers.pop_back();
    _processedBonus = true;
}

std::shared_ptr<BonusTracker> SpinResult::GetBonusTracker() const {
    return _bonusTrackers.empty() ? nullptr : _bonusTrackers.back();
}

std::shared_ptr<BonusPrize> SpinResult::GetActiveFreeSpinsBonusPrize() const {
    auto tracker = GetBonusTracker();
    return tracker && tracker->bonusPrize->game_type == Kind::FreeSpins ? tracker->bonusPrize : nullptr;
}

std::shared_ptr<BonusPrize> SpinResult::MaybeWonFreeSpinsBonusPrize() const {
    auto tracker = GetBonusTracker();
    return tracker && tracker->totalRounds > 0 && tracker->roundsPlayed == 0 ? GetActiveFreeSpinsBonusPrize() : nullptr;
}

std::shared_ptr<BonusPrize> SpinResult::ProcessedBonus() const {
    return _processedBonus ? _lastBonusTrackers.front()->bonusPrize : nullptr;
}

void SpinResult::ClearLastBonus() {
    if (_lastBonusTrackers.empty()) return;
    if (_lastBonusTrackers.front()->bonusPrize->is_infinity_free_spins) {
        InfiniteFreeSpinsSubgameObject.reset();
        _isInfiniteFreeSpins = false;
    }
    _lastBonusTrackers.erase(_lastBonusTrackers.begin());
    if (_lastBonusTrackers.empty()) _processedBonus = false;
}

int64_t SpinResult::GetBonusCoinsEarned() const {
    return _lastBonusTrackers.empty() ? 0 : _lastBonusTrackers.front()->coinsEarned;
}

int SpinResult::GetBonusRoundsPlayed() const {
    if (_lastBonusTrackers.empty()) return 0;
    auto& tracker = *_lastBonusTrackers.front();
    return Sum(tracker.totalRounds, tracker.respinsRoundsPlayed);
}

int SpinResult::GetMultiplierPlayed() const {
    return _lastBonusTrackers.empty() ? 0 : _lastBonusTrackers.front()->bonusPrize->multiplier.value_or(0);
}

}
