/*
 * Turns the win signals of a game into symbol animations, sounds and oversized symbols. A request
 * loads its mode's paylines and style, collects the winning symbols into groups, and hands the
 * groups to two animators, one for plain symbols and one for skeletons. When both have finished,
 * or when there is nothing to animate, AnimateSymbolCompleteSignal goes out. Big symbols have to
 * be shown before a win is animated, because the grouping looks up which cells they cover. Big
 * symbols and pattern animations are borrowed from the pool and handed back on stop or at the next
 * spin.
 */
#include "engine/wins/AnimateManager.h"

#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/Slot.h"
#include "engine/reels/GridManager.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "engine/reels/symbols/SymbolPoolManager.h"
#include "engine/wins/BigWinSpineAnimator.h"
#include "engine/wins/GridWinAnimation.h"
#include "engine/wins/SymbolScaleAnimation.h"
#include "engine/wins/SymbolSpineAnimation.h"
#include "engine/wins/WaysWins.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(AnimateManager, Component, displayType)

using Style = SymbolAnimationDisplayStyle;
using SortingData = SortingOrderManager::SortingData;

namespace {

const std::vector<std::string> WinAnimations{"animation", "winning"};

bool IsSkeletal(const SceneObject& symbol) {
    return symbol.GetInChildren<Skeleton>(true);
}

// Keeps the first place of a symbol and drops repeats and empty references. Cells that share one
// big symbol thus end up as a single entry in their group.
void AddOnce(std::vector<Ref<SceneObject>>& symbols, const Ref<SceneObject>& symbol) {
    if (symbol && std::find(symbols.begin(), symbols.end(), symbol) == symbols.end()) symbols.push_back(symbol);
}

// Walks the grid reel by reel, then down the rows, so the symbols found are in reel order. Marks
// hold one string per reel with one character per row: with {"S..", "..S"} and the mark 'S', the
// result is symbols[0][0] and symbols[1][2].
template <class F> // whether the cell belongs to it, by its mark
std::vector<Ref<SceneObject>> Marked(const SymbolGrid& symbols, const std::vector<std::string>& marks, F belongs) {
    std::vector<Ref<SceneObject>> found;
    for (std::size_t reel = 0; reel < symbols.size(); ++reel)
        for (std::size_t row = 0; row < symbols[reel].size(); ++row)
            if (belongs(MarkAt(marks, reel, row))) AddOnce(found, symbols[reel][row]);
    return found;
}

std::vector<Ref<SceneObject>> Marked(const SymbolGrid& symbols, const std::vector<std::string>& marks, char mark) {
    return Marked(symbols, marks, [mark](char other) { return other == mark; });
}

}

// The components are fetched before any listener is added, because the handlers use these pointers
// without checking them. Only the grid manager is merely looked up, not added, so it may be
// missing.
void AnimateManager::Awake() {
    auto& object = Object();
    symbolScaleAnimation = &object.GetOrAdd<SymbolScaleAnimation>();
    symbolSpineAnimation = &object.GetOrAdd<SymbolSpineAnimation>();
    bigWinSpineAnimator = &object.GetOrAdd<BigWinSpineAnimator>();
    gridManager = Get<GridManager>();
    symbolPoolManager = &object.GetOrAdd<SymbolPoolManager>();
    signalHub = &GameHubOf(*this);
    auto& hub = *signalHub;
    hub.AddListener<Project::Slot::WinningAnimationSignal>(*this, &AnimateManager::OnStartWinningAnimation);
    hub.AddListener<Project::Slot::WaysAnimationSignal>(*this, &AnimateManager::OnStartWaysAnimation);
    hub.AddListener<Project::Slot::CalculateWaysSerialLineWinsSignal>(*this,
                                                                      &AnimateManager::CalculateWaysSerialLineWins);
    hub.AddListener<Project::Slot::WinningPaylineAnimationSignal>(*this, &AnimateManager::OnWinningPaylineAnimation);
    hub.AddListener<Project::Slot::WinningScatterAnimationSignal>(*this, &AnimateManager::OnWinningScatterAnimation);
    // Changes the stored options of the mode, not the style in use. It takes effect when the next
    // request for that mode loads its options.
    hub.AddListener<Project::Slot::SetSymbolAnimationStyleSignal>(*this, [this](Style style, const std::string& mode) {
        if (auto* options = modeToAnimateOptionsDict.Find(mode)) options->displayType = style;
    });
    hub.AddListener<Project::Slot::BigSymbolAnimationSignal>(*this, &AnimateManager::OnShowBigSymbols);
    hub.AddListener<Project::Slot::GridWinAnimationSignal>(*this, &AnimateManager::OnGridWinAnimation);
    hub.AddListener<Project::Slot::BigWinAnimationSignal>(*this, &AnimateManager::OnBigWinAnimation);
    hub.AddListener<Project::Slot::StopBigWinAnimationSignal>(*this,
                                                              [this] { bigWinSpineAnimator->StopBigWinAnimation(); });
    hub.AddListener<Project::Slot::StopAnimationSignal>(*this, &AnimateManager::OnStopAnimation);
    // The disabled style lasts only until the next request for a known mode, which loads that
    // mode's own style over it.
    hub.AddListener<Project::Slot::ResetAnimationManagerSignal>(*this, [this] {
        displayType = Style::DISABLED;
        OnStopAnimation();
    });
    hub.AddListener<Project::Slot::DisplayWinsCompleteSignal>(*this, &AnimateManager::OnDisplayWinsComplete);
    hub.AddListener<Project::Slot::SpinAllReelsSignal>(*this, [this] {
        HideBigSymbols();
        HideGridWinAnimations();
    });
    ListenToReels();
}

// These signals go to the skeleton animator, which is also registered as the listener in place of
// this object.
void AnimateManager::ListenToReels() {
    auto& hub = *signalHub;
    auto& skeletons = *symbolSpineAnimation;
    hub.AddListener<Project::Slot::PlayAnimationOneShotSignal>(
        skeletons, [&skeletons](std::vector<Ref<SceneObject>> symbols, const std::vector<std::string>& names,
                                bool waits, bool disableMask) {
            // One-shot animations need a skeleton, so empty references and plain symbols are
            // dropped first. If none remain, the animator isn't called at all.
            std::erase_if(symbols, [](auto& symbol) { return !symbol || !IsSkeletal(*symbol); });
            if (!symbols.empty()) skeletons.PlayOneShot(std::move(symbols), names, waits, disableMask);
        });
    hub.AddListener<Project::Slot::StartSyncingAnimationsSignal>(skeletons,
                                                                 &SymbolSpineAnimation::StartSyncingAnimations);
    hub.AddListener<Project::Slot::StopSyncingAnimationsSignal>(skeletons,
                                                                &SymbolSpineAnimation::StopSyncingAnimations);
    hub.AddListener<Project::Slot::AddSyncAnimationSignal>(skeletons, &SymbolSpineAnimation::AddSyncAnimation);
    hub.AddListener<Project::Slot::RemoveSyncAnimationSignal>(skeletons, &SymbolSpineAnimation::RemoveSyncAnimation);
    hub.AddListener<Project::Slot::SetSyncAnimationSpeedSignal>(skeletons,
                                                                &SymbolSpineAnimation::SetSyncAnimationSpeed);
}

// Has to run before the first win request, since requests take their paylines and style from the
// options read here. The three animators are set up one after another.
Routine AnimateManager::Initialize(Machine machine) {
    modeToAnimateOptionsDict.Read(*machine.sdf->root, [this](const SDF::SlotGameDefinition& mode) {
        AnimateOptions options{mode.paylines};
        // A mode without celebration options takes the style exposed on this component. One with
        // options steps through its wins or shows them together as the flag says; if the flag is
        // not set, the default of AnimateOptions stays.
        if (!mode.win_celebration_options)
            options.displayType = displayType;
        else if (auto& stepThrough = mode.win_celebration_options->step_through_animationlines)
            options.displayType = *stepThrough ? Style::SERIAL : Style::PARALLEL;
        return options;
    });
    co_await symbolScaleAnimation->Initialize(machine);
    symbolSpineAnimation->Initialize(*machine.sdf);
    co_await bigWinSpineAnimator->Initialize(machine);
}

void AnimateManager::LoadOptions(const std::string& mode) {
    auto* options = modeToAnimateOptionsDict.Find(mode);
    // An unknown mode leaves the paylines and style of the last loaded mode in place.
    if (!options) return;
    paylineSet = options->paylineSet;
    displayType = options->displayType;
}

// --- requests

void AnimateManager::OnStartWinningAnimation(const Params::WinningAnimationParams& win) {
    auto& mode = win.SpinMode;
    auto& symbols = win.SymbolObjects;
    LoadOptions(mode);
    if (displayType == Style::DISABLED || win.WinningSymbolLists.empty()) return Complete();

    // The order in which groups are added is the order in which they are passed to the animators:
    // paylines, scatters, patterns, filled reels, and last all cells marked 'L' as one group.
    Groups groups;
    AddPaylines(groups, win);
    for (auto& group : win.ScatterSymbolGroups)
        AddGroup(groups, Marked(symbols, group, 'S'), mode);
    for (std::size_t i = 0; i < win.GridPatternSymbolGroups.size(); ++i) {
        // Names and pattern groups match by index. A pattern with a name is played by
        // OnGridWinAnimation instead; one with an empty name, or beyond the end of the names, has
        // its symbols animated here.
        bool hasOwnAnimation = i < win.GridWinAnimations.size() && !win.GridWinAnimations[i].empty();
        if (!hasOwnAnimation) AddGroup(groups, Marked(symbols, win.GridPatternSymbolGroups[i], 'G'), mode, true);
    }
    for (auto& group : win.ReelsFilledSymbolGroups)
        AddGroup(groups, Marked(symbols, group, 'P'), mode);
    AddGroup(groups, Marked(symbols, win.WinningSymbolLists, 'L'), mode);

    // Groups shown together would sound together, so in parallel style sounds play only if a
    // single group has one. One payline alone is heard; two paylines in parallel are silent.
    bool areSoundsClear = displayType == Style::SERIAL || groups.sounds.size() == 1;
    if (win.PlaySymbolSounds && areSoundsClear) PlaySounds(groups);
    StartAnimators(groups, displayType);
}

void AnimateManager::OnWinningPaylineAnimation(const Params::WinningPaylineAnimationParams& win) {
    LoadOptions(win.SpinMode);
    if (displayType == Style::DISABLED || win.WinningSymbolLists.empty()) return Complete();
    Groups groups;
    AddPaylines(groups, win);
    if (displayType == Style::SERIAL) PlaySounds(groups);
    StartAnimators(groups, displayType);
}

void AnimateManager::OnWinningScatterAnimation(const SymbolGrid& symbols, const Params::SymbolGroups& scatters,
                                               const std::string& mode) {
    LoadOptions(mode);
    if (displayType == Style::DISABLED) return Complete();
    Groups groups;
    for (auto& group : scatters)
        AddGroup(groups, Marked(symbols, group, 'S'), mode);
    if (displayType == Style::SERIAL) PlaySounds(groups);
    StartAnimators(groups, displayType);
}

void AnimateManager::OnStartWaysAnimation(const SymbolGrid& symbols, const Marks& marks,
                                          const Params::SymbolGroups& scatters, const Params::SymbolGroups& patterns,
                                          const Params::SymbolGroups& filledReels, bool playSounds,
                                          const std::string& mode) {
    LoadOptions(mode);
    if (displayType == Style::DISABLED || !HasMarks(marks)) return Complete();

    Groups groups;
    if (displayType == Style::PARALLEL) {
        // All marked cells form one group without a sound, '.' being the mark of a cell that
        // doesn't win. Splitting them into ways would serve no purpose when they are shown at
        // once.
        AddSilentGroup(groups, Marked(symbols, marks, [](char mark) { return mark != '.'; }));
    } else {
        for (auto& way : TraceWays(symbols, marks, *symbolPoolManager, mode))
            AddGroup(groups, way, mode);
        for (auto& group : scatters)
            AddGroup(groups, Marked(symbols, group, 'S'), mode);
        for (auto& group : patterns)
            AddGroup(groups, Marked(symbols, group, 'G'), mode, true);
    }
    for (auto& group : filledReels)
        AddGroup(groups, Marked(symbols, group, 'P'), mode);
    if (playSounds) PlaySounds(groups);
    // Serial even for the parallel style: there the whole win is already a single group and so a
    // single step, and filled reels follow as steps of their own.
    StartAnimators(groups, Style::SERIAL);
}

void AnimateManager::CalculateWaysSerialLineWins(const SymbolGrid& symbols, const Marks& marks,
                                                 std::vector<std::string>& paths, const std::string& mode) {
    // Appends one path for each way, in the order of TraceWays, and keeps whatever the caller's
    // list already holds.
    for (auto& way : TraceWays(symbols, marks, *symbolPoolManager, mode))
        paths.push_back(symbolPoolManager->GetPath(mode, PayingSymbol(way, *symbolPoolManager, mode)->Name()));
}

// --- groups

template <class Win>
void AnimateManager::AddPaylines(Groups& groups, const Win& win) const {
    auto& symbols = win.SymbolObjects;
    auto& marks = win.WinningSymbolLists;
    auto& masks = win.PaylineWinningSymbols;
    for (int number : win.WinningLines) {
        // Payline numbers start at 1, so number 1 is paylineSet[0]. The warning prints the index
        // counted from 0.
        if (number < 1 || std::size_t(number) > paylineSet.size()) {
            Log::Warning("ERROR: bad payline index, couldn't look up payline with {}", number - 1);
            continue;
        }
        auto mask = masks.find(number);
        if (mask == masks.end()) continue;
        auto& nodes = paylineSet[std::size_t(number - 1)];
        Symbols line;
        // The mask has one character per node of the line, and '*' marks a winning one: "***.."
        // takes the first three nodes. The shorter of the two lengths sets the limit.
        for (std::size_t i = 0; i < std::min(nodes.size(), mask->second.size()); ++i) {
            // Reels and rows in the definition start at 1. A 0 becomes -1 and, as an unsigned
            // number, a huge value, which the range checks below reject.
            auto reel = std::size_t(nodes[i].reel_index - 1), row = std::size_t(nodes[i].offset - 1);
            // A mismatch with the marks is only logged, and the symbol can still be added. It is
            // the check against the symbols that guards the access to the grid.
            if (reel >= marks.size() || row >= marks[reel].size())
                Log::Error("Animate Manager: OnStartWinningAnimation  - Winning Symbols dont match symbolObjects");
            if (reel >= symbols.size() || row >= symbols[reel].size())
                Log::Error("Animate Manager: OnStartWinningAnimation - symbolObjects doesnt match payline data");
            else if (mask->second[i] == '*')
                AddOnce(line, symbols[reel][row]);
        }
        AddGroup(groups, line, win.SpinMode);
    }
}

void AnimateManager::AddGroup(Groups& groups, const Symbols& symbols, const std::string& mode, bool isGridWin) const {
    // Without symbols there is no paying symbol whose name could be looked up below.
    if (symbols.empty()) return;
    // Skeletons stand for their group first.
    auto inOrder = symbols;
    // Works on a copy, so only the choice of the sound is affected. Order is kept within both
    // halves: plain A, skeleton B, plain C, skeleton D becomes B, D, A, C.
    std::stable_partition(inOrder.begin(), inOrder.end(), [](auto& symbol) { return IsSkeletal(*symbol); });
    auto* paying = PayingSymbol(inOrder, *symbolPoolManager, mode);
    groups.sounds.push_back({symbolPoolManager->GetPath(mode, paying->Name()), isGridWin});
    AddSilentGroup(groups, symbols);
}

// A symbol that covers several cells stands for all of them.
void AnimateManager::AddSilentGroup(Groups& groups, const Symbols& symbols) const {
    if (symbols.empty()) return;
    Symbols skeletal, plain;
    for (auto& symbol : symbols) {
        auto covered = hiddenSymbolToBigSymbols.find(symbol);
        auto& shown = covered == hiddenSymbolToBigSymbols.end() ? symbol : covered->second;
        if (shown) AddOnce(IsSkeletal(*shown) ? skeletal : plain, shown);
    }
    // Both lists grow together, even by an empty entry, so that the same index means the same
    // group in both animators. Otherwise their serial steps would drift apart.
    groups.skeletal.push_back(std::move(skeletal));
    groups.plain.push_back(std::move(plain));
}

// --- animators

void AnimateManager::PlaySounds(const Groups& groups) {
    if (groups.sounds.empty()) return;
    // The longer of the two cycles sets the pace: with 1.5 and 2 seconds, the sounds get an
    // interval of 2.
    float interval = std::max(symbolScaleAnimation->GetTotalAnimationCycleDuration(),
                              symbolSpineAnimation->GetAnimationCycleDuration());
    SignalHub::Global().Dispatch<Project::Audio::SymbolSoundsSignal>(groups.sounds, interval);
}

void AnimateManager::StartAnimators(const Groups& groups, Style style) {
    // An empty list means that there are no groups at all, since a group without plain symbols
    // still has its entry here.
    if (groups.plain.empty()) return Complete();
    // Set before either animator starts, so that one which ends at once can't bring the count to
    // zero before the other has begun.
    _running = 2;
    // Each start takes a new request number. A callback left from an earlier start no longer
    // matches and can't count down, or complete, the current one.
    auto whenEnded = [this, request = ++_request] {
        if (request == _request && --_running == 0) Complete();
    };
    symbolScaleAnimation->StartScaleAnimation(groups.plain, style, whenEnded);
    symbolSpineAnimation->StartGroupSpineAnimation(groups.skeletal, style, WinAnimations, whenEnded);
}

void AnimateManager::StopAnimators() {
    // Comes first, so that callbacks made while the animators stop are ignored. Completion is then
    // reported by the caller, if at all.
    ++_request;
    SignalHub::Global().Dispatch<Project::Audio::StopSymbolSoundsSignal>();
    symbolScaleAnimation->StopScaleAnimation();
    symbolSpineAnimation->StopSpineAnimation();
    HideBigSymbols();
}

void AnimateManager::Complete() {
    signalHub->Dispatch<Project::Slot::AnimateSymbolCompleteSignal>();
}

void AnimateManager::OnStopAnimation() {
    StopAnimators();
    HideGridWinAnimations();
    Complete();
}

// Patterns go on until the next spin.
void AnimateManager::OnDisplayWinsComplete() {
    // Unlike OnStopAnimation, this sends no completion signal.
    displayType = Style::DISABLED;
    StopAnimators();
}

// --- symbols that cover several cells

void AnimateManager::OnShowBigSymbols(const SymbolGrid& symbols, const std::vector<SDF::SymbolAnimation>& animations,
                                      const std::string& mode) {
    auto* frame = gridManager ? gridManager->GetFrameData(mode) : nullptr;
    auto symbolAt = [&](int reel, int row) -> SceneObject* {
        if (reel < 0 || row < 0 || std::size_t(reel) >= symbols.size()) return nullptr;
        auto& column = symbols[std::size_t(reel)];
        return std::size_t(row) < column.size() ? column[std::size_t(row)].Get() : nullptr;
    };
    for (auto& [firstReel, firstRow, width, height] : animations) {
        if (width <= 1 && height <= 1) continue;
        auto* topLeft = symbolAt(firstReel - 1, firstRow - 1);
        // Cells count from 1, and the last one is included, hence the 2. For reel 2, row 1, 3 wide
        // and 2 high, the corners are symbols[1][0] and symbols[3][1].
        auto* bottomRight = symbolAt(firstReel + width - 2, firstRow + height - 2);
        // Corners and frame are checked before anything is borrowed, so a failure here leaves no
        // symbol checked out of the pool.
        auto* big = topLeft && bottomRight && frame
                        ? symbolPoolManager->GetSymbolAtAspectRatio(mode, height, width, topLeft->Name())
                        : nullptr;
        if (!big) {
            Log::Error("There is no big symbol of {} x {} cells at reel {}, row {}", width, height, firstReel,
                       firstRow);
            continue;
        }
        big->SetActive(true);
        auto *own = big->Get<SymbolHelper>()->SymbolRenderer(),
             *covered = topLeft->Get<SymbolHelper>()->SymbolRenderer();
        if (own && covered) own->SetOrder(covered->Order());
        big->SetParent(topLeft->Parent()->Parent());
        const Vec3 from = topLeft->Position(), to = bottomRight->Position(), delta = (to - from) / 2;
        Log::Info("TopLeft: ({:.2f}, {:.2f}), BottomRight: ({:.2f}, {:.2f}), Delta: ({:.2f}, {:.2f})", from.x, from.y,
                  to.x, to.y, delta.x, delta.y);
        // The middle between the corner symbols: from (0, 0) to (4, -2), delta is (2, -1), and so
        // is the position.
        big->SetPosition(from + delta);
        // The target is the whole covered area: with cells of 100 by 80, a symbol 3 wide and 2
        // high is fitted to 300 by 160.
        if (own && own->WorldBounds().Width() > 0)
            Reel::ScaleBigSymbol(*big, *symbolPoolManager, mode, frame->Cell() * Vec2{float(width), float(height)});
        for (int reel = firstReel - 1; reel < firstReel - 1 + width; ++reel)
            for (int row = firstRow - 1; row < firstRow - 1 + height; ++row)
                if (auto* symbol = symbolAt(reel, row)) {
                    symbol->SetActive(false);
                    // AddSilentGroup reads this map to animate the big symbol in place of the
                    // hidden one, and HideBigSymbols to show the hidden one again.
                    hiddenSymbolToBigSymbols[symbol] = big;
                }
        topLeft->GetOrAdd<SortingData>().mirrorSortingOrder = big;
        big->GetOrAdd<SortingData>().mirrorSortingOrder = topLeft;
        bigSymbols.push_back(big);
    }
}

void AnimateManager::HideBigSymbols() {
    // The map is emptied before its entries are handled. Symbols may have been destroyed
    // meanwhile, so their references are checked.
    for (auto& [symbol, big] : std::exchange(hiddenSymbolToBigSymbols, {})) {
        if (!symbol) continue;
        symbol->SetActive(true);
        if (auto* data = symbol->Get<SortingData>()) data->mirrorSortingOrder = nullptr;
    }
    for (auto& big : std::exchange(bigSymbols, {})) {
        if (!big) continue;
        // The link is cut before the symbol goes back, or its next borrower would still be tied to
        // the order of the old cell.
        big->GetOrAdd<SortingData>().mirrorSortingOrder = nullptr;
        symbolPoolManager->ReturnSymbolObject(*big);
    }
}

// --- patterns and big wins

void AnimateManager::OnGridWinAnimation(const Params::GridWinAnimationParams& win) {
    for (auto& name : win.GridWinAnimations) {
        // An empty name stands for a pattern without its own animation, whose symbols are animated
        // with the other groups.
        auto* object = name.empty() ? nullptr : symbolPoolManager->GetGridWinAnimation(win.SpinMode, name);
        auto* animation = object ? object->Get<GridWinAnimation>() : nullptr;
        if (!animation) continue;
        animation->Play(win.SpinMode, gridManager);
        gridWinAnimations.push_back(animation);
    }
}

void AnimateManager::HideGridWinAnimations() {
    for (auto& animation : std::exchange(gridWinAnimations, {})) {
        if (!animation) continue;
        // Stopped before it is returned, as the pool may lend the object out again from then on.
        animation->Stop();
        symbolPoolManager->ReturnGridWinObject(animation->Object());
    }
}

void AnimateManager::OnBigWinAnimation(const SDF::BigWinAnimation* animation, const std::function<void()>& whenFinished,
                                       const std::string& mode) {
    // Without an animation the callback runs at once, so whoever waits for the end can go on. It
    // must therefore be callable.
    if (animation)
        bigWinSpineAnimator->BigWinAnimation(mode, *animation, whenFinished);
    else
        whenFinished();
}

}
