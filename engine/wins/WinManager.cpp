/*
 * Turns a game's result into a queue of celebrations and shows them one after another by signals
 * to whoever draws. Signals first deliver the reels and the result; DisplayWin() then makes the
 * spin wait, gathers the visible symbols and fills the queue together with the texts.
 * ProcessCelebration() starts the front entry and notes in winEvents what it waits for, and
 * Complete() strikes these off and starts the next entry once none is left. Loops go back to the
 * end of the queue, so they run until it is cleared. The spin is let go when the queue runs out or
 * an entry leaves nothing to wait for.
 */
#include "engine/wins/WinManager.h"

#include "engine/core/api/Engine.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/AutoSpin.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/Reel.h"
#include "engine/reels/mechanics/StuckSymbol.h"
#include "engine/wins/Params.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

#include <algorithm>

namespace KVR::SlotEngine::Client {

EXPOSE(WinManager, Component, showPaylines, showAnimations, showBigWinAnimations, winCelebrationOrderAS)

namespace {

using Style = SDF::WinCelebrationStyle;

// The position in these lists has no effect: Shows() only asks whether a style is in one, and the
// Queue methods fix the sequence.
const std::vector<Style> DefaultOrder{Style::PARALLEL, Style::BIGWIN, Style::SERIAL, Style::PARALLEL_LOOP,
                                      Style::SERIAL_LOOP};
const std::vector<Style> RespinOrder{Style::PARALLEL};

bool IsLoop(Style style) {
    return style == Style::PARALLEL_LOOP || style == Style::SERIAL_LOOP;
}

bool IsParallel(Style style) {
    return style == Style::PARALLEL || style == Style::PARALLEL_LOOP;
}

template <class T>
void Append(std::vector<T>& all, const std::vector<T>& more) {
    all.insert(all.end(), more.begin(), more.end());
}

}

void WinManager::Awake() {
    signalHub = &GameHubOf(*this);
    auto& game = *signalHub;
    game.AddListener<Project::Slot::SetReelDataSignal>(*this, &WinManager::OnSetReelData);
    game.AddListener<Project::Slot::GameResultSignal>(*this, &WinManager::OnGameResult);
    game.AddListener<Project::Slot::DisplayWinsSignal>(*this, [this] { DisplayWin(true); });
    game.AddListener<Project::Slot::DisplayMainGameNextWinsSignal>(*this, &WinManager::DisplayMainGamesNextWins);
    game.AddListener<Project::Slot::PaylinesCompleteSignal>(*this, [this] {
        SignalHub::Global().Dispatch<Project::UI::DisplayPerPaylineWinInfoSignal>(0);
        Complete(PAYLINES);
    });
    game.AddListener<Project::Slot::AnimateSymbolCompleteSignal>(*this, [this] { Complete(SYMBOLANIMATION); });
    game.AddListener<Project::Slot::StopDisplayingWinsSignal>(*this, &WinManager::OnStopDisplayingWins);
    game.AddListener<Project::Slot::PrepareForNextGameSignal>(*this, &WinManager::OnCleanUp);

    auto& global = SignalHub::Global();
    global.AddListener<Project::AutoSpin::AutoSpinningSignal>(*this, [this](bool isAutoSpinning) {
        // Kept in the stored options of the shown mode, not in current, so a change takes effect
        // when OnSetReelData() next copies them.
        if (auto* options = modeToCelebrationOptionsDict.Find(ShownMode())) options->isAutoSpinning = isAutoSpinning;
    });
    global.AddListener<Project::UI::ReelCleanUpSignal>(*this, &WinManager::OnCleanUp);
    global.AddListener<Project::UI::LevelExitedSignal>(*this, &WinManager::OnCleanUp);
    global.AddListener<Project::API::LevelExitedSignal>(*this, &WinManager::OnCleanUp);
}

Routine WinManager::Initialize(Machine machine) {
    auto& root = *machine.sdf->root;
    // One slot type serves the whole machine; if several modes define one, the last in the
    // iteration stands.
    for (auto& [mode, definition] : root.game_modes)
        if (auto slot = root.Definition<SDF::SlotGameDefinition>(mode)) slotType = slot->slot_type;
    modeToCelebrationOptionsDict.Read(root, [this](const SDF::SlotGameDefinition& mode) {
        // This asks whether the fields are present, not whether they are true: five_kind true and
        // six_kind true announce 5 and 6, while a lone five_kind of false announces an empty list.
        if (auto& own = mode.win_celebration_options; own && (own->five_kind || own->six_kind)) {
            std::vector<int> announced;
            if (own->five_kind.value_or(false)) announced.push_back(5);
            if (own->six_kind.value_or(false)) announced.push_back(6);
            SignalHub::Global().Dispatch<Project::API::OnXofAKindSignal>(announced);
        }
        return OptionsOf(mode);
    });
    co_return;
}

// The component's exposed fields are the defaults, and the mode's own options replace those they
// set. A mode without options keeps all the defaults, its auto-spin order included.
WinManager::CelebrationOptions WinManager::OptionsOf(const SDF::SlotGameDefinition& mode) const {
    CelebrationOptions options{showPaylines, showAnimations, showBigWinAnimations, DefaultOrder, winCelebrationOrderAS};
    auto& own = mode.win_celebration_options;
    if (!own) return options;
    Take(options.showPaylines, own->show_paylines);
    Take(options.showAnimations, own->show_animations);
    Take(options.showBigWinAnimations, own->show_bigwin_animations);
    Take(options.winCelebrationOrder, own->win_celebration_order);
    // Without an auto-spin experience, auto-spins use the order settled just above, not the
    // component's auto-spin default.
    options.winCelebrationOrderAS =
        mode.autospin_experience ? mode.autospin_experience->win_celebration_order : options.winCelebrationOrder;
    return options;
}

// --- what there is to show

void WinManager::OnSetReelData(const std::vector<Ref<Reel>>& stopped) {
    if (auto* options = modeToCelebrationOptionsDict.Find(ShownMode())) current = *options;
    reels = stopped;
}

void WinManager::OnGameResult(const GameResultPtr& result) {
    gameResult = result;
    auto& wins = result->win_results;
    // A negative index turns into a huge unsigned number, so -1 fails the range check just like
    // one past the end. Both give an empty result, which spares the code below a null check.
    auto index = std::size_t(result->currentWinResultIndex);
    currentWinResult = index < wins.size() ? wins[index] : std::make_shared<SDF::WinResult>();
}

void WinManager::DisplayMainGamesNextWins(const GameResultPtr& result, bool withTexts) {
    gameResult = result;
    auto& wins = result->win_results;
    if (wins.empty()) return;
    std::vector<Ref<Reel>> mainReels;
    signalHub->Dispatch<Project::Slot::GetReelsSignal>("main", mainReels);
    // A reference into the shared result, so the step lasts beyond this call. With three wins the
    // index goes from 0 to 1 to 2 and then stays at 2, showing the last again.
    int& index = result->currentWinResultIndex;
    index = std::min(index + 1, int(wins.size()) - 1);
    currentWinResult = wins[std::size_t(index)];
    OnSetReelData(mainReels);
    DisplayWin(withTexts);
}

void WinManager::DisplayWin(bool withTexts) {
    if (!gameResult) return;
    // Registered only if not already held, and ReleaseTask() clears the same flag, so each
    // registration is matched by one release even when wins are displayed again meanwhile.
    if (!std::exchange(_holdsSpin, true)) SignalManager::Get().RegisterWaitOnTask<Project::Slot::DisplayWinsSignal>();
    // Has to come before WinCelebrationFlow(), which needs the symbols to work out the wins of a
    // ways machine.
    FetchSymbolObjectsFromReels();
    if (symbolObjects.empty()) return ReleaseTask();

    if (!gameResult->symbol_animations.empty())
        signalHub->Dispatch<Project::Slot::BigSymbolAnimationSignal>(symbolObjects, gameResult->symbol_animations,
                                                                     ShownMode());
    Params::GridWinAnimationParams gridWins{ShownMode(), {}};
    for (auto& win : gameResult->win_results)
        Append(gridWins.GridWinAnimations, win->grid_win_animation_names);
    if (!gridWins.GridWinAnimations.empty()) signalHub->Dispatch<Project::Slot::GridWinAnimationSignal>(gridWins);

    WinCelebrationFlow();
    if (!withTexts) winTextDataQueue.clear(); // after a bonus its total stays on show
    ProcessCelebration();
}

void WinManager::FetchSymbolObjectsFromReels() {
    symbolObjects.clear();
    std::vector<std::map<int, Ref<StuckSymbol>>> stuckSymbols;
    signalHub->Dispatch<Project::Slot::GetStickySymbolsSignal>(ShownMode(), stuckSymbols);
    // No answer means that nothing is stuck, so each reel gets an empty map.
    if (stuckSymbols.empty()) stuckSymbols.resize(reels.size());
    if (stuckSymbols.size() != reels.size())
        Log::Error("Mismatch between sticky symbol size and reel size, must have mixed up individual reels with normal "
                   "reels");
    for (std::size_t i = 0; i < std::min(reels.size(), stuckSymbols.size()); ++i) {
        if (!reels[i]) continue;
        auto symbols = reels[i]->GetVisibleSymbols();
        // A stuck symbol stands in for the reel's own at its row. With three visible rows, 0 to 2
        // are replaced and -1 or 3 is ignored.
        for (auto& [row, stuck] : stuckSymbols[i])
            if (stuck && row >= 0 && std::size_t(row) < symbols.size()) symbols[std::size_t(row)] = stuck->symbol;
        symbolObjects.push_back(std::move(symbols));
    }
}

// --- the queue

void WinManager::WinCelebrationFlow() {
    celebrationQueue.clear();
    winTextDataQueue.clear();
    auto all = CombineWinResults();
    _isMultiWin = all->is_multi_win;
    // Without bonus prizes the whole game is celebrated in one go. With them, each call covers the
    // current win: either the bonus prize itself or a win that comes ahead of it.
    if (gameResult->bonus_prizes.empty())
        QueueWins(all);
    else if (currentWinResult->is_bonus_prize)
        QueueBonusWin(all);
    else
        QueueWinBeforeBonus(all);
}

// Builds a new result, so the game's own stays unchanged. Lines and symbols come from the game as
// a whole, while the groups and grid animations are collected from its single wins.
WinManager::WinResultPtr WinManager::CombineWinResults() {
    auto all = std::make_shared<SDF::WinResult>();
    all->reel_symbols = gameResult->reel_symbols;
    all->win_results = gameResult->win_results;
    all->bigwin_animation = gameResult->bigwin_animation;
    all->winning_paylines = gameResult->winning_paylines;
    all->winning_symbols = gameResult->winning_symbols;
    for (auto& win : gameResult->win_results) {
        Append(all->winning_scatter_groups, win->winning_scatter_groups);
        Append(all->winning_grid_pattern_groups, win->winning_grid_pattern_groups);
        Append(all->winning_reels_filled_groups, win->winning_reels_filled_groups);
        Append(all->grid_win_animation_names, win->grid_win_animation_names);
    }
    if (slotType == SDF::SlotType::WAYS) {
        // The listener fills the paths before Dispatch() returns, and the wins are calculated from
        // them.
        std::vector<std::string> paths;
        signalHub->Dispatch<Project::Slot::CalculateWaysSerialLineWinsSignal>(symbolObjects, all->winning_symbols,
                                                                              paths, ShownMode());
        all->CalculateWaysWins(paths);
    } else {
        all->CalculatePaylineWins();
    }
    return all;
}

// A respin, or a result that awards one, comes first and allows only PARALLEL, even during
// auto-spin. Next comes the auto-spin order if there is one, and then the normal order.
bool WinManager::Shows(Style style) const {
    bool isRespin = gameResult->respins_awarded >= 1 || gameResult->respin_index >= 1;
    auto& order = isRespin                                                  ? RespinOrder
                  : current.isAutoSpinning && current.winCelebrationOrderAS ? *current.winCelebrationOrderAS
                                                                            : current.winCelebrationOrder;
    return std::find(order.begin(), order.end(), style) != order.end();
}

void WinManager::TuneIfMultiWin(const SDF::WinResult& all) {
    if (all.is_multi_win) SignalHub::Global().Dispatch<Project::Audio::WinningTuneSoundSignal>();
}

// Several wins with DefaultOrder queue PARALLEL, BIGWIN, SERIAL, PARALLEL_LOOP and SERIAL_LOOP.
// With only PARALLEL_SERIAL and BIGWIN allowed, several wins give PARALLEL, BIGWIN, SERIAL, but a
// single win gives SERIAL, BIGWIN. The big win thus has three possible places, and hasBigWin lets
// it take just the first that applies.
void WinManager::QueueWins(const WinResultPtr& all) {
    auto text = TextOfGame();
    text.fsCount = FreeSpinsWon();
    winTextDataQueue.push_back(text);

    bool hasBigWin = false;
    auto addBigWin = [&] {
        if (hasBigWin || !Shows(Style::BIGWIN)) return;
        Add(Style::BIGWIN, all);
        hasBigWin = true;
    };
    if (Shows(Style::PARALLEL_SERIAL)) {
        TuneIfMultiWin(*all);
        if (all->is_multi_win) {
            Add(Style::PARALLEL, all);
            addBigWin();
        }
        Add(Style::SERIAL, all);
        addBigWin();
    }
    if (Shows(Style::PARALLEL)) {
        TuneIfMultiWin(*all);
        Add(Style::PARALLEL, all);
    }
    addBigWin();
    if (Shows(Style::SERIAL)) Add(Style::SERIAL, all);
    QueueLoops(all);
}

// The bonus itself is shown later, with its own win.
void WinManager::QueueWinBeforeBonus(const WinResultPtr& all) {
    // Stricter than QueueWins(): the big win needs an animation of its own, and the serial show
    // needs lines or a scatter. No text is queued, but the loops still run over the whole game.
    auto& win = *currentWinResult;
    if (Shows(Style::BIGWIN) && win.bigwin_animation) Add(Style::BIGWIN, currentWinResult);
    if (Shows(Style::SERIAL) && (!win.winning_paylines.empty() || win.is_scatter)) Add(Style::SERIAL, currentWinResult);
    QueueLoops(all);
}

void WinManager::QueueBonusWin(const WinResultPtr& all) {
    bool hasBigWin = false;
    // At index 0 the bonus is the first of the wins, so the game as a whole is queued ahead of it.
    // At a later index only the big win and the bonus's own show follow.
    if (gameResult->currentWinResultIndex == 0) {
        if ((Shows(Style::PARALLEL_SERIAL) && all->is_multi_win) || Shows(Style::PARALLEL)) {
            TuneIfMultiWin(*all);
            Add(Style::PARALLEL, all);
            winTextDataQueue.push_back(TextOfGame());
            hasBigWin = Shows(Style::BIGWIN);
            if (hasBigWin) Add(Style::BIGWIN, all);
        }
        if (Shows(Style::PARALLEL_SERIAL)) {
            for (auto& win : gameResult->win_results)
                Add(Style::SERIAL, win);
            // With several wins the text of the game was already queued with PARALLEL above.
            if (!all->is_multi_win) {
                auto text = TextOfGame();
                text.fsCount = FreeSpinsWon();
                text.winningPaylinesCount = int(gameResult->winning_paylines.size());
                winTextDataQueue.push_back(text);
            }
        }
    }
    if (!hasBigWin && Shows(Style::BIGWIN)) Add(Style::BIGWIN, all);
    auto& win = *currentWinResult;
    if ((win.winning_paylines.empty() && !win.is_scatter) || !Shows(Style::SERIAL)) return;
    Add(Style::SERIAL, currentWinResult);
    // With starting_coins 200 and coins_won 50, coinsWon is 50 but the message gets the sum, 250.
    winTextDataQueue.push_back({.fsCount = FreeSpinsWon(),
                                .coinsWon = win.coins_won,
                                .winningPaylinesCount = int(win.winning_paylines.size()),
                                .startingCoins = win.starting_coins,
                                .textCoinsWon = win.starting_coins + win.coins_won,
                                .textScatterCoinsWon = win.scatter_coins_won,
                                .textBonusCoinsWon = win.bonus_coins_won});
}

// Each loop returns to the end of the queue after its turn, so where both are allowed they
// alternate. A single win gets no parallel loop.
void WinManager::QueueLoops(const WinResultPtr& all) {
    if (Shows(Style::PARALLEL_LOOP) && all->is_multi_win) Add(Style::PARALLEL_LOOP, all);
    if (Shows(Style::SERIAL_LOOP)) Add(Style::SERIAL_LOOP, all);
}

WinManager::WinTextData WinManager::TextOfGame() const {
    return {.textCoinsWon = gameResult->coins_won.value_or(0),
            .textScatterCoinsWon = gameResult->scatter_coins_won.value_or(0),
            .textBonusCoinsWon = gameResult->bonus_coins_won.value_or(0)};
}

int WinManager::FreeSpinsWon() const {
    auto spin = gameResult->spinResult.lock();
    auto prize = spin ? spin->MaybeWonFreeSpinsBonusPrize() : nullptr;
    return prize ? prize->rounds : 0;
}

// --- the show. Whoever draws may be done within the signal that starts it, and then the next celebration begins inside
// this call: what is pending is noted before the signals.

void WinManager::ProcessCelebration() {
    if (celebrationQueue.empty()) return ReleaseTask();
    // Each celebration takes one text, whatever its style, until none is left. A single text
    // therefore goes out with the first, and the later ones send nothing new.
    if (!winTextDataQueue.empty()) {
        auto text = winTextDataQueue.front();
        winTextDataQueue.pop_front();
        SendText(text);
    }
    // Copied and removed before any signal, so that a celebration begun inside this call takes the
    // next entry, and the result stays alive while it is shown.
    auto [style, result] = celebrationQueue.front();
    celebrationQueue.pop_front();
    if (!result->winning_reels_filled_groups.empty())
        signalHub->Dispatch<Project::Slot::ReelsFilledSignal>(symbolObjects, result->winning_reels_filled_groups,
                                                              ShownMode());
    if (style != Style::BIGWIN) {
        ShowLinesAndSymbols(style, *result);
        // Put back only after its signals. Were it queued before them, a loop that is done at once
        // would start itself again inside Complete() without end.
        if (IsLoop(style)) Add(style, result);
    } else if (current.showBigWinAnimations) {
        winEvents.insert(BIGWINANIMATION);
        // The animation comes from the current win, not from the queued result; the listener gets
        // null if that win has none, and has to call back all the same for the queue to go on.
        auto& animation = currentWinResult->bigwin_animation;
        signalHub->Dispatch<Project::Slot::BigWinAnimationSignal>(
            animation ? &*animation : nullptr, Bound(*this, [this] { Complete(BIGWINANIMATION); }), ShownMode());
    }
    // Nothing pending means that no completion will come to let the spin go. If everything already
    // ended inside the signals, the release was made there and this one does nothing.
    if (winEvents.empty()) ReleaseTask();
}

void WinManager::SendText(const WinTextData& text) {
    auto& hub = SignalHub::Global();
    // Only the main game resets the total and sets its starting coins; for other modes this method
    // leaves the total as it is.
    bool isMainGame = ShownMode() == "main";
    if (isMainGame) hub.Dispatch<Project::UI::ResetTotalWinSignal>();
    hub.Dispatch<Project::UI::SetCoinsSignal>(text.coinsWon);
    hub.Dispatch<Project::UI::SetWinAmountSignal>(text.winningPaylinesCount);
    if (isMainGame) hub.Dispatch<Project::UI::SetTotalWinSignal>(text.startingCoins);
    hub.Dispatch<Project::UI::DisplayWinMessageSignal>(text.textCoinsWon, text.textScatterCoinsWon,
                                                       text.textBonusCoinsWon, text.fsCount);
}

void WinManager::ShowLinesAndSymbols(Style style, SDF::WinResult& result) {
    bool isParallel = IsParallel(style), hasPaylines = slotType == SDF::SlotType::PAYLINES;
    // Only the serial loop is silent; PARALLEL_LOOP repeats with its sounds.
    bool playSounds = style != Style::SERIAL_LOOP;
    signalHub->Dispatch<Project::Slot::SetLineStyleSignal>(
        isParallel ? LineDisplayStyle::PARALLEL : LineDisplayStyle::SERIAL, ShownMode());
    signalHub->Dispatch<Project::Slot::SetSymbolAnimationStyleSignal>(
        isParallel ? SymbolAnimationDisplayStyle::PARALLEL : SymbolAnimationDisplayStyle::SERIAL, ShownMode());

    bool showsLines = hasPaylines && current.showPaylines, showsSymbols = current.showAnimations;
    // Both are noted before either is started. If the lines are done within their own signal,
    // Complete() still finds SYMBOLANIMATION pending and does not move on before the symbols have
    // begun.
    if (showsLines) winEvents.insert(PAYLINES);
    if (showsSymbols) winEvents.insert(SYMBOLANIMATION);

    auto game = gameResult; // another one may come within these signals
    // The amounts are sent even when the lines themselves are not drawn.
    if (hasPaylines) SignalHub::Global().Dispatch<Project::UI::SetPaylineWinInfoSignal>(game->payline_win_amounts);
    if (showsLines)
        signalHub->Dispatch<Project::Slot::PaylinesSignal>(symbolObjects, result.winning_paylines,
                                                           game->payline_winning_symbols, ShownMode());
    if (!showsSymbols) return;
    if (hasPaylines)
        signalHub->Dispatch<Project::Slot::WinningAnimationSignal>(Params::WinningAnimationParams{
            symbolObjects, result.winning_symbols, result.winning_paylines, result.winning_scatter_groups,
            result.winning_grid_pattern_groups, result.winning_reels_filled_groups, result.grid_win_animation_names,
            game->payline_winning_symbols, playSounds, ShownMode(), _isMultiWin});
    else
        signalHub->Dispatch<Project::Slot::WaysAnimationSignal>(
            symbolObjects, result.winning_symbols, result.winning_scatter_groups, result.winning_grid_pattern_groups,
            result.winning_reels_filled_groups, playSounds, ShownMode());
}

// Lines and symbols run side by side, so the first to finish only strikes itself off and the last
// one moves on. Once the spin has been let go, a completion no longer starts another entry, even
// if some are queued.
void WinManager::Complete(WinDisplayType type) {
    winEvents.erase(type);
    if (!winEvents.empty()) return;
    if (_holdsSpin && !celebrationQueue.empty()) return ProcessCelebration();
    signalHub->Dispatch<Project::Slot::DisplayWinsCompleteSignal>();
    ReleaseTask();
}

void WinManager::ReleaseTask() {
    if (std::exchange(_holdsSpin, false)) SignalManager::Get().UnRegisterWaitOnTask<Project::Slot::DisplayWinsSignal>();
}

void WinManager::OnStopDisplayingWins() {
    // Emptied before the stop signals, because a completion they bring about would otherwise start
    // the next celebration.
    celebrationQueue.clear();
    winTextDataQueue.clear();
    // A copy, since Complete() erases from winEvents while these signals run.
    auto pending = winEvents;
    if (pending.contains(PAYLINES)) signalHub->Dispatch<Project::Slot::StopPaylinesSignal>();
    if (pending.contains(SYMBOLANIMATION)) signalHub->Dispatch<Project::Slot::StopAnimationSignal>();
    if (pending.contains(BIGWINANIMATION)) signalHub->Dispatch<Project::Slot::StopBigWinAnimationSignal>();
}

void WinManager::OnCleanUp() {
    // Stops the show while the symbols and reels are still held, and only then lets them go.
    OnStopDisplayingWins();
    symbolObjects.clear();
    reels.clear();
    signalHub->Dispatch<Project::Slot::ResetAnimationManagerSignal>();
}

}
