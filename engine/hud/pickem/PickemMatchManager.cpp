/*
 * Plays a decided game result back as a series of reveals. Initialize collects the pick'em modes
 * and then signals boards and labels to register; the initial data resets the counters, and the
 * result fixes the mode's data in _game, makes the spin wait and opens the board. An accepted tap
 * takes the next prize at once and reveals it in a routine of its own, so several can run side by
 * side. The last pick also starts EndGame, which waits for those reveals, shows what is left and
 * finally releases the spin. currentPick is the shared cursor into the result's lists.
 */
#include "engine/hud/pickem/PickemMatchManager.h"

#include "engine/core/api/Engine.h"
#include "engine/core/loading/LocalizationManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/loading/SlotManager.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/PickemMatch.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/Reel.h"
#include "engine/reels/symbols/SymbolPoolManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(PickemMatchManager, Component)

namespace {

constexpr std::string_view MorePicks = "picks", Multiplier = "multiplier", WinAll = "win_all";

// Accepts a null prize, so a pick whose prize is not in the pool can be asked about as well.
bool Is(const SDF::PrizePool* prize, std::string_view special) {
    return prize && prize->bonus_prize && prize->bonus_prize->game_type == special;
}

Routine Wait(int milliseconds) {
    if (milliseconds > 0) co_await Seconds(milliseconds / 1000.0);
}

}

void PickemMatchManager::Awake() {
    namespace Events = Project::PickemMatch;
    auto& game = GameHubOf(*this);
    game.AddListener<Events::RegisterMidgroundElementsSignal>(*this, &PickemMatchManager::RegisterMidgroundElements);
    game.AddListener<Events::RegisterOverlayElementsSignal>(*this, &PickemMatchManager::RegisterOverlayElements);
    game.AddListener<Events::SetInitDataSignal>(*this, &PickemMatchManager::OnSetInitData);
    game.AddListener<Events::GameResultSignal>(*this, &PickemMatchManager::OnGameResult);
    game.AddListener<Events::PrizeSelectedSignal>(*this, &PickemMatchManager::OnPrizeSelected);
    game.AddListener<Project::SpinModeManager::SetSpinModeSignal>(*this, &PickemMatchManager::OnSetSpinMode);
    SignalHub::Global().AddListener<Project::UI::LevelExitedSignal>(*this, &PickemMatchManager::OnCleanUp);
    SignalHub::Global().AddListener<Project::API::LevelExitedSignal>(*this, &PickemMatchManager::OnCleanUp);
}

Routine PickemMatchManager::Initialize(Machine machine) {
    // Order matters: running routines stop before the table they may depend on is emptied, and the
    // table is filled before the signal, because registration looks its mode up there.
    OnCleanUp();
    modeToPickemMatchDataDict.clear();
    auto& root = *machine.sdf->root;
    for (auto& [mode, gameMode] : root.game_modes)
        if (auto definition = root.Definition<SDF::MatchPickemGameDefinition>(mode))
            modeToPickemMatchDataDict[mode].definition = definition;
    GameHubOf(*this).Dispatch<Project::PickemMatch::PickemMatchManagerInitializedSignal>();
    co_return;
}

void PickemMatchManager::OnCleanUp() {
    StopRoutines();
    _takesPicks = false;
    // A stopped RevealNextPrize never reaches its decrement. Without this reset the next EndGame
    // would wait forever for the count to reach zero.
    _reveals = 0;
}

PickemMatchManager::PickemMatchData* PickemMatchManager::Data(const std::string& mode) {
    auto found = modeToPickemMatchDataDict.find(mode);
    return found == modeToPickemMatchDataDict.end() ? nullptr : &found->second;
}

void PickemMatchManager::RegisterMidgroundElements(const std::string& mode, Board& board) {
    auto* data = Data(mode);
    if (!data) return;
    data->midgroundElements = &board;
    board.Init(Get<SymbolPoolManager>());
    board.ResetSetCounters(data->definition->set_prize_table);
    board.SetAllPrizesClickable(false);
}

void PickemMatchManager::RegisterOverlayElements(const std::string& mode, PickemMatchGameOverlayElements& labels) {
    if (auto* data = Data(mode)) data->overlayElements = &labels;
}

void PickemMatchManager::OnSetSpinMode(const std::string& mode) {
    auto* data = Data(mode);
    if (data && data->midgroundElements) data->midgroundElements->SetAllPrizesClickable(false);
}

// --- a game begins

void PickemMatchManager::OnSetInitData(int initialPicks, int64_t initialMultiplier) {
    coinsWonThisRound = 0;
    // A multiplier below 2 counts as none: 1 becomes 0, while 3 stays 3.
    currentMultiplier = initialMultiplier >= 2 ? initialMultiplier : 0;
    winDivisor = 1;
    _opened.clear();
    setCounts.clear();
    nextSetPrizeIndex = 0;
    currentPick = 0;
    displayedPickCount = initialPicks;
    auto* data = Data(ShownMode());
    if (!data) return;
    // When the multiplier is applied at the end of the round, the running total leaves it out;
    // EndGame then asks for the total with multipliers.
    coinsWon = WonSoFar(data->definition->multiplier_usage_mode != SDF::PickEmMultiplierMode::RoundEnd);
    ShowCounters();
    if (!data->midgroundElements) return;
    data->midgroundElements->SetAllPrizesClickable(false);
    data->midgroundElements->ResetSetCounters(data->definition->set_prize_table);
}

void PickemMatchManager::OnGameResult(const GameResultPtr& result) {
    gameResult = result;
    if (result->prizes.empty() || result->coin_prizes.empty())
        return Log::Error("PickemMatchManager.OnGameResult Pickem/Match prizes in GameResult is null");
    auto* data = Data(ShownMode());
    if (!data) return;
    // A copy, so that registrations or mode changes during the game do not alter the one being
    // played.
    _game = *data;

    // Each pick needs both a prize and an amount, so the shorter list limits the picks: 4 prizes
    // and 6 amounts cut 5 picks to 4. The cut is written into the result, which HasPicksLeft and
    // EndGame read later.
    if (int given = int(std::min(result->prizes.size(), result->coin_prizes.size())); given < result->total_picks) {
        Log::Error("PickemMatchManager.OnGameResult Pickem/Match more picks:{} than prizes:{}", result->total_picks,
                   result->prizes.size());
        result->total_picks = given;
    }
    currentPick = 0;
    displayedPickCount = result->initial_picks;
    // With a final multiplier of 3, an amount of 300 is shown as 100 until the end. The lower
    // bound of 1 prevents a division by zero.
    if (_game.definition->multiplier_usage_mode == SDF::PickEmMultiplierMode::RoundEnd)
        winDivisor = std::max<int64_t>(result->final_multiplier, 1);
    ShowCounters();

    if (auto& board = _game.midgroundElements) {
        // Must be set before HasPicksLeft is asked below, which limits the picks by it.
        prizeLocationCount = board->GetPrizeLocationCount();
        // Paired with the UnRegisterWaitOnTask at the end of EndGame. That is why EndGame is also
        // started when there is nothing to pick.
        SignalManager::Get().RegisterWaitOnTask<Project::PickemMatch::GameResultSignal>();
        _takesPicks = HasPicksLeft();
        if (_takesPicks)
            board->StartPickem(_game.definition->set_prize_table);
        else
            StartRoutine(EndGame(false));
    } else {
        Log::Warning("Missing PickemManager asset, Miground Elements missing");
    }
    SignalHub::Global().Dispatch<Project::Audio::BackgroundMusicSignal>();
}

// --- picks. Those of quick taps are revealed side by side.

void PickemMatchManager::OnPrizeSelected(const std::string& location) {
    // Drops taps that come after the last pick and second taps on a location whose prize is still
    // being revealed.
    if (!_takesPicks || _opened.contains(location)) return;
    int number = gameResult->prizes[std::size_t(currentPick)];
    auto pick = TakePick(location, number);
    // The pick is used up even so; RevealPrize then returns without showing or adding anything.
    if (!pick.prize)
        Log::Error("PickemMatchManager.OnPrizeSelected Pickem/Match prizePool in SDF doesn't contain prizePoolIndex:{}",
                   int64_t(number) - 1);
    bool winsAll = Is(pick.prize, WinAll);
    // Evaluated after TakePick has moved the cursor, so it tells whether another tap may follow. A
    // win-all prize ends the tapping early, and EndGame opens the remaining picks.
    _takesPicks = HasPicksLeft() && !winsAll;
    bool isLast = !_takesPicks;
    StartRoutine(RevealNextPrize(std::move(pick)));
    if (isLast) StartRoutine(EndGame(winsAll));
}

PickemMatchManager::Pick PickemMatchManager::TakePick(const std::string& location, int prizeNumber) {
    // Cursor and opened location change before anything is awaited, so quick taps each get their
    // own index: the third tap takes index 2 and leaves currentPick at 3. A pick without details
    // counts as winning.
    auto index = std::size_t(currentPick++);
    auto& details = gameResult->prizes_pickem;
    _opened.insert(location);
    return {location, PrizeOf(prizeNumber), gameResult->coin_prizes[index],
            index >= details.size() || details[index].winning_prize};
}

Routine PickemMatchManager::RevealNextPrize(Pick pick) {
    // EndGame waits for this count to return to zero. The counters are refreshed right away
    // because the tap has already used up a pick.
    ++_reveals;
    ShowCounters();
    co_await RevealPrize(std::move(pick), false);
    --_reveals;
}

Routine PickemMatchManager::RevealPrize(Pick pick, bool isWinAll) {
    if (!pick.prize) co_return;
    auto& definition = *_game.definition;
    // Without spacing, the win-all prizes open together, and the sounds of the single prizes are
    // left out.
    bool allAtOnce = isWinAll && definition.win_all_reveal_spacing <= 0;
    if (!allAtOnce) SignalHub::Global().Dispatch<Project::Audio::PickemPrizeRevealedSoundSignal>();
    co_await _game.midgroundElements->ShowPickedPrize(
        pick.location, pick.prize->winning_image, pick.winning,
        isWinAll ? definition.win_all_reveal_fade_duration : definition.reveal_fade_duration, allAtOnce);
    ShowValue(pick);
    if (pick.prize->bonus_prize) ApplySpecial(*pick.prize->bonus_prize);
    // A negative amount only says that the prize has no value to show.
    int64_t shown = std::max<int64_t>(pick.amount, 0) / winDivisor + Award(*pick.prize, !allAtOnce);
    // With winDivisor 3, an amount of 300 and a completed set worth 600 add 100 + 200 = 300. This
    // happens after the reveal has been awaited, so the total does not give the prize away.
    coinsWon += shown;
    coinsWonThisRound += shown;
    ShowCounters();
}

void PickemMatchManager::ApplySpecial(const SDF::BonusPrize& special) {
    // Changes only the number on display; total_picks already limits the game. With 3 initial
    // picks and one taken, 2 more picks raise the display from 2 to 4.
    if (special.game_type == MorePicks) displayedPickCount += special.rounds;
    if (special.game_type == Multiplier) UpdateMultiplier(special.rounds, _game.definition->multiplier_combine_mode);
}

void PickemMatchManager::UpdateMultiplier(int64_t value, SDF::MultiplierMode mode) {
    switch (mode) {
    case SDF::MultiplierMode::Multiply:
        // Since 0 stands for no multiplier, it is raised to 1 first: 3 and then 2 give 3 and then
        // 6. Under Add the same values give 3 and 5, under Maximum 3 and 3.
        currentMultiplier = value * std::clamp<int64_t>(currentMultiplier, 1, std::numeric_limits<int>::max());
        break;
    case SDF::MultiplierMode::Add:
        currentMultiplier += value;
        break;
    case SDF::MultiplierMode::Maximum:
        currentMultiplier = std::max(currentMultiplier, value);
        break;
    }
}

void PickemMatchManager::ShowValue(const Pick& pick) {
    auto& labels = _game.overlayElements;
    if (!labels) return;
    // A picture takes precedence over a text, as it does for the missed prizes.
    if (!pick.prize->winning_text_image.empty())
        labels->ShowSpriteValuePrize(pick.location, pick.prize->winning_text_image);
    else if (auto text = GetLabelForPrize(*pick.prize, pick.amount))
        labels->ShowTextValuePrize(pick.location, *text);
}

int64_t PickemMatchManager::Award(const SDF::PrizePool& prize, bool withSound) {
    auto& table = _game.definition->set_prize_table;
    auto& setPrizes = gameResult->sets_coin_prizes;
    const SDF::PickemSet* completed = nullptr;
    int64_t coins = 0;
    for (auto& name : prize.sets) {
        auto set = table.find(name);
        if (set == table.end()) continue;
        _game.midgroundElements->IncrementSetCounter(name);
        // Equality makes a set pay once: with a count of 3, the third prize completes it and a
        // fourth does nothing more. Set amounts in the result are used up in the order of
        // completion, not looked up by name.
        if (++setCounts[name] != set->second.count) continue;
        completed = &set->second;
        if (nextSetPrizeIndex < setPrizes.size()) coins += setPrizes[nextSetPrizeIndex++] / winDivisor;
    }
    if (!withSound) return coins;

    auto& hub = SignalHub::Global();
    // A completed set is heard before the prize itself; if several complete at once, the last one
    // decides. The general tune covers a completed set without a sound and a prize that has
    // neither sound nor set. A prize that only advances a set and has no sound stays silent.
    if (completed && !completed->winning_sound.empty())
        hub.Dispatch<Project::Audio::PickemSetCompleteSoundSignal>(completed->winning_sound);
    else if (!completed && !prize.winning_sound.empty())
        hub.Dispatch<Project::Audio::PickemPrizeAwardedSoundSignal>(prize.winning_sound);
    else if (completed || prize.sets.empty())
        hub.Dispatch<Project::Audio::WinningTuneSoundSignal>();
    return coins;
}

// --- the end

Routine PickemMatchManager::EndGame(bool winsAll) {
    // The last tap can come while earlier prizes are still opening, and their amounts must be in
    // the totals before these are replaced below.
    while (_reveals > 0)
        co_await NextFrame();
    auto& definition = *_game.definition;
    _game.midgroundElements->SetAllPrizesClickable(false);
    co_await _game.midgroundElements->PlayWinAnimations();
    if (winsAll && HasPicksLeft()) co_await RevealAllPicks();
    // For example, 5 picks on 12 locations leave 7 to show as missed.
    bool hasMissed = gameResult->total_picks < prizeLocationCount;
    if (hasMissed) {
        co_await Wait(definition.losing_reveal_start);
        co_await RevealMissedPrizes();
    }

    int64_t won = gameResult->coins_won.value_or(0);
    auto& further = gameResult->bonus_prizes;
    bool wonAnotherPickem = !further.empty() && further.front()->game_type == "pickem";
    // If another pick'em follows, the sum of this round's single amounts is replaced by the
    // round's own result: a total of 500 with 200 from this round and a result of 210 becomes 510.
    // Otherwise the total of all rounds is taken, multipliers included.
    coinsWon = wonAnotherPickem ? coinsWon - coinsWonThisRound + won / winDivisor : WonSoFar(true);
    ShowCounters();
    auto& hub = SignalHub::Global();
    hub.Dispatch<Project::UI::SetCoinsSignal>(won);
    hub.Dispatch<Project::Audio::PickemCompleteSoundSignal>();
    hub.Dispatch<Project::Audio::FadeOutBackgroundMusicSignal>();
    if (hasMissed) co_await Wait(definition.losing_reveal_end);
    // Comes last, so that the spin goes on only after the missed prizes have been on display for
    // their time.
    SignalManager::Get().UnRegisterWaitOnTask<Project::PickemMatch::GameResultSignal>();
}

Routine PickemMatchManager::RevealAllPicks() {
    auto& definition = *_game.definition;
    co_await Wait(definition.win_all_reveal_start);
    while (HasPicksLeft()) {
        // Read before TakePick advances the cursor, so that the prize number and the amount belong
        // to the same pick.
        auto index = std::size_t(currentPick);
        auto& details = gameResult->prizes_pickem;
        // Not empty here as long as locations are named by number: HasPicksLeft holds the picks
        // below the number of locations, and each pick opens one.
        auto closed = UnopenedLocations();
        auto pick = TakePick(closed[std::size_t(Random::Shared().Whole(0, int64_t(closed.size()) - 1))],
                             index < details.size() ? details[index].prize_index : gameResult->prizes[index]);
        co_await RevealPrize(pick, true);
        if (HasPicksLeft()) co_await Wait(definition.win_all_reveal_spacing);
    }
    co_await Wait(definition.win_all_reveal_end);
}

// What follows the picks in the result lies under the other locations, in their order.
Routine PickemMatchManager::RevealMissedPrizes() {
    PickemMatchGameOverlayElements::ByLocation pictures, texts, sprites;
    auto index = std::size_t(currentPick);
    for (auto& location : UnopenedLocations()) {
        // Wraps around if there are more locations than prizes: after 3 picks, with 8 prizes and
        // 10 locations, the indices are 3 to 7, then 0 and 1. OnGameResult has turned away empty
        // lists, so the remainder is defined.
        auto* prize = PrizeOf(gameResult->prizes[index % gameResult->prizes.size()]);
        auto amount = gameResult->coin_prizes[index++ % gameResult->coin_prizes.size()];
        // The index has already moved on, so an unknown prize leaves its location out without
        // shifting those after it.
        if (!prize) continue;
        pictures[location] = prize->winning_image;
        if (!prize->winning_text_image.empty())
            sprites[location] = prize->winning_text_image;
        else if (auto text = GetLabelForPrize(*prize, amount))
            texts[location] = *text;
    }
    co_await _game.midgroundElements->ShowMissedPrizes(pictures, _game.definition->losing_reveal_fade_duration);
    if (_game.overlayElements) _game.overlayElements->ShowMissedValues(texts, sprites);
}

// --- what is where

int64_t PickemMatchManager::WonSoFar(bool withMultipliers) const {
    return SignalManager::Get().GetPickemAllRoundsWinAmount(SlotManager::GetGameId(Object().Root()), withMultipliers);
}

const SDF::PrizePool* PickemMatchManager::PrizeOf(int number) const {
    auto& pool = _game.definition->prize_pool;
    // Numbers start at 1: number 1 is pool entry 0, while 0, negative numbers and those beyond the
    // pool give null.
    return number >= 1 && std::size_t(number) <= pool.size() ? &pool[std::size_t(number - 1)] : nullptr;
}

bool PickemMatchManager::HasPicksLeft() const {
    // The board can be the tighter limit: 5 picks on 3 locations end after 3.
    return currentPick < std::min(gameResult->total_picks, prizeLocationCount);
}

std::vector<std::string> PickemMatchManager::UnopenedLocations() const {
    std::vector<std::string> closed;
    // Relies on the locations being named "1" up to their count. Counting keeps them in numeric
    // order, with 10 after 9, where sorting the names as text would put it before 2.
    for (int number = 1; number <= prizeLocationCount; ++number)
        if (auto name = std::to_string(number); !_opened.contains(name)) closed.push_back(name);
    return closed;
}

std::optional<std::string> PickemMatchManager::GetLabelForPrize(const SDF::PrizePool& prize, int64_t amount) const {
    auto& texts = LocalizationManager::Instance();
    // Special prizes come before the check of the amount, because they show their rounds even when
    // the amount is negative.
    if (Is(&prize, MorePicks)) return texts.GetLocalizedString("ADD_PICKS_AMOUNT", {prize.bonus_prize->rounds});
    if (Is(&prize, Multiplier)) return texts.GetLocalizedString("MULTIPLIER_TIMES", {prize.bonus_prize->rounds});
    if (amount < 0) return {};
    return texts.GetLocalizedString("GENERIC_NUMBER", {amount / winDivisor});
}

void PickemMatchManager::ShowCounters() const {
    auto show = [](TextLocationId location, int64_t value) {
        SignalHub::Global().Dispatch<Project::UI::SetGenericTextAmountSignal>(location, value);
    };
    // Taps can outrun the reveal that grants more picks: with 1 initial pick and a second tap
    // before the first prize has opened, 1 - 2 would show -1.
    show(TextLocationId::PICKEM_PICKSLEFT, std::max<int64_t>(displayedPickCount - currentPick, 0));
    show(TextLocationId::PICKEM_WINAMOUNT, coinsWon);
    show(TextLocationId::PICKEM_MULTIPLIER, currentMultiplier);
}

}
