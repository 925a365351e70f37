/*
 * Reveals the symbols that a result changes after the reels have stopped, and holds the spin
 * meanwhile. OnStartReveal has Prepare make a pair of symbols for each changed cell, then starts a
 * routine that animates the pairs together or in turn. The grid keeps its old symbols until
 * Complete, which swaps them and calls Release. A stop signal reaches Complete through
 * OnStopReveal, so an interrupted reveal ends with the same grid as a full one. The flag
 * _holdsSpin pairs the registered wait with its release.
 */
#include "engine/reels/mechanics/MysterySymbolManager.h"

#include "engine/core/api/Engine.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/UI.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "engine/wins/SymbolFadeAnimation.h"
#include "engine/wins/SymbolSpineAnimation.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(MysterySymbolManager, Component, sequentialReveal, delayedReveal, revealDuration, revealUseSpineDuration,
       horizontalReveal, revealSoundName)

namespace {

constexpr char Unchanged = '.', Tagged = 'T';

Skeleton* SkeletonOf(const SceneObject& symbol) {
    return symbol.Get<SymbolHelper>()->SymbolSkeleton();
}

}

void MysterySymbolManager::Awake() {
    symbolPoolManager = Get<SymbolPoolManager>();
    gridManager = Get<GridManager>();
    symbolFadeAnimation = &Object().GetOrAdd<SymbolFadeAnimation>();
    symbolSpineAnimation = &Object().GetOrAdd<SymbolSpineAnimation>();
    signalHub = &GameHubOf(*this);
    using This = MysterySymbolManager;
    signalHub->AddListener<Project::Slot::SetReelDataSignal>(
        *this, [this](const std::vector<Ref<Reel>>& stopped) { reels = stopped; });
    signalHub->AddListener<Project::Slot::GameResultSignal>(
        *this, [this](const GameResultPtr& result) { gameResult = result; });
    signalHub->AddListener<Project::Slot::DisplayPreWinsStage1Signal>(*this, &This::OnStartReveal);
    signalHub->AddListener<Project::Slot::StopDisplayingPreWinsSignal>(*this, &This::OnStopReveal);
    // A reveal still under way is completed before the reels spin, while its cells are still in
    // place.
    signalHub->AddListener<Project::Slot::PrepareReelsForSpinningSignal>(*this, [this] { OnStopReveal(); });
    signalHub->AddListener<Project::Slot::SpinAllReelsSignal>(*this, [this] { reels.clear(); });
    auto& global = SignalHub::Global();
    global.AddListener<Project::UI::LevelExitedSignal>(*this, &This::OnStopReveal);
    global.AddListener<Project::API::LevelExitedSignal>(*this, &This::OnStopReveal);
    global.AddListener<Project::UI::ReelCleanUpSignal>(*this, &This::Release); // its symbols went with the grid
}

// --- settings

Routine MysterySymbolManager::Initialize(Machine machine) {
    modeToRevealStyleDict.clear();
    for (auto& [mode, gameMode] : machine.sdf->root->game_modes) {
        auto slot = machine.sdf->root->Definition<SDF::SlotGameDefinition>(mode);
        SDF::TransformationOptions inherited;
        // A mode without options of its own takes those of "main" if that mode has been gone
        // through already, and otherwise the component's fields.
        if (auto main = modeToRevealStyleDict.find("main"); main != modeToRevealStyleDict.end())
            inherited = main->second;
        auto& options = slot && slot->transformation_options ? *slot->transformation_options : inherited;
        // After this each optional read through Style() has a value, which is why the rest of the
        // code dereferences them without a check.
        FillIn(options);
        modeToRevealStyleDict[mode] = options;
    }
    co_return;
}

void MysterySymbolManager::FillIn(SDF::TransformationOptions& options) const {
    options.sequential_reveal = options.sequential_reveal.value_or(sequentialReveal);
    options.delayed_reveal = options.delayed_reveal.value_or(delayedReveal);
    options.reveal_duration = options.reveal_duration.value_or(revealDuration);
    options.reveal_use_spine_duration = options.reveal_use_spine_duration.value_or(revealUseSpineDuration);
    options.horizontal_reveal = options.horizontal_reveal.value_or(horizontalReveal);
    if (options.reveal_sound.empty()) options.reveal_sound = revealSoundName;
}

const SDF::TransformationOptions& MysterySymbolManager::Style() const {
    // Throws for a mode that Initialize did not see.
    return modeToRevealStyleDict.at(ShownMode());
}

// --- the start

void MysterySymbolManager::OnStartReveal() {
    // Completes a reveal that is still running, so that its pairs and its wait do not mix with the
    // new ones.
    OnStopReveal();
    if (!gameResult || !gameResult->post_spin_changes) return;
    auto& changed = gameResult->post_spin_changes->changed_symbols;
    if (changed.empty()) return;
    for (std::size_t reel = 0; reel < std::min(changed.size(), reels.size()); ++reel) {
        // Both loops stop at the shorter side, so a result with more reels or rows than the grid
        // does no harm.
        auto symbols = reels[reel]->GetVisibleSymbols();
        for (std::size_t row = 0; row < std::min(changed[reel].size(), symbols.size()); ++row)
            if (changed[reel][row] != Unchanged) mysterySymbolsSet.push_back(Prepare(*symbols[row], reel, row));
    }
    // The list was built reel by reel. The stable sort makes it go row by row, still from left to
    // right within a row, which shows when symbols are revealed in turn.
    if (*Style().horizontal_reveal) std::ranges::stable_sort(mysterySymbolsSet, {}, &MysterySymbol::row);

    auto& global = SignalHub::Global();
    if (!Style().reveal_sound.empty())
        global.Dispatch<Project::Audio::SymbolTransformationSoundSignal>(Style().reveal_sound);
    if (mysterySymbolsSet.empty()) return;
    // Set together with the wait. From here on Release must run to let the spin go on.
    _holdsSpin = true;
    SignalManager::Get().RegisterWaitOnTask<Project::Slot::DisplayPreWinsStage1Signal>();
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
    float seconds = RevealSeconds();
    // The fade takes milliseconds: 0.5 seconds become 500. It must be set before the routine
    // starts the first fade.
    symbolFadeAnimation->SetFadeDuration(unsigned(seconds * 1000));
    _reveal = StartRoutine(*Style().sequential_reveal ? RevealInTurn(seconds) : RevealAtOnce(seconds));
    global.Dispatch<Project::UI::DisableMainButtonSignal>();
}

// Makes the pair for one cell. For a replacement the old symbol is in front and vanishes to show
// the new one behind it. For a tag the old symbol stays behind and the new one fades in on top.
MysterySymbolManager::MysterySymbol MysterySymbolManager::Prepare(SceneObject& old, std::size_t reel, std::size_t row) {
    auto& changes = *gameResult->post_spin_changes;
    auto& tags = changes.tagged_symbols;
    std::string id(1, changes.changed_symbols[reel][row]);
    bool isTagging = reel < tags.size() && row < tags[reel].size() && tags[reel][row] == Tagged;

    auto& pool = *symbolPoolManager;
    auto* data = pool.GetSymbolData(ShownMode(), old.Name());
    auto* symbol = pool.GetSymbolObject(ShownMode(), id, false, gameResult->FinalValueOf(id, reel, row));
    if (!symbol) {
        Log::Warning("ERROR: Mystery Symbol: {} Doesn't exist. This can happen because you requested a symbol that "
                     "hasn't been added to the sdf",
                     id);
        symbol = pool.GetRandomSymbol(ShownMode());
        data = pool.GetSymbolData(ShownMode(), symbol->Name());
    }
    // Until it takes its place, a replacing symbol waits beside the reel, whose children are its cells.
    symbol->SetParent(isTagging ? &old : old.Parent()->Parent(), false);
    symbol->SetPosition(old.Position());
    Reel::ScaleSymbol(*symbol, pool, ShownMode(), gridManager->GetFrameData(ShownMode())->Cell());
    // With a delayed reveal the replacement stays hidden until its turn is over or Complete puts
    // it in place. A tag is active at once, since its fade-in starts from here.
    symbol->SetActive(isTagging || !*Style().delayed_reveal);

    bool isRandomWild = data && data->is_random_wild;
    auto& helper = *old.Get<SymbolHelper>();
    if (!isTagging) {
        constexpr int Behind = 2; // with its value
        // If the old symbol is drawn at 10, the new one gets 8.
        if (auto* renderer = helper.SymbolRenderer())
            SortingOrderManager::SetSymbolSortingOrder(*symbol, renderer->Order() - Behind);
        return {symbol, &old, isRandomWild, false, row};
    }
    // A tag from before goes back to the pool, as a symbol holds only one.
    if (auto before = std::exchange(helper.taggedSymbol, symbol)) pool.ReturnSymbolObject(*before);
    symbolFadeAnimation->PrepareFadeInAnimation(*symbol);
    return {&old, symbol, isRandomWild, true, row};
}

float MysterySymbolManager::RevealSeconds() const {
    float longest = 0;
    if (*Style().reveal_use_spine_duration)
        for (auto& symbol : mysterySymbolsSet)
            longest =
                std::max(longest, symbolSpineAnimation->GetAnimationDuration(SkeletonOf(*symbol.foregroundSymbol)));
    // The longest animation among the front symbols counts if asked for. When none has a length,
    // the duration from the settings applies, given in milliseconds.
    return longest > 0 ? longest : float(*Style().reveal_duration) / 1000;
}

// --- the reveal

Routine MysterySymbolManager::RevealAtOnce(float seconds) {
    float longest = 0;
    // All start in the same frame, and the longest decides when the cells are swapped.
    for (auto& symbol : mysterySymbolsSet)
        longest = std::max(longest, Animate(symbol, seconds));
    co_await Seconds(longest);
    Complete();
}

Routine MysterySymbolManager::RevealInTurn(float seconds) {
    // Goes through a copy, because the routine is suspended between symbols while the member list
    // can be cleared.
    for (auto& symbol : std::vector(mysterySymbolsSet)) {
        co_await Seconds(Animate(symbol, seconds));
        // Only what is visible changes here. The old symbol stays in its cell, hidden, until
        // Complete swaps the two.
        if (!symbol.isTagging) {
            symbol.backgroundSymbol->SetActive(true);
            symbol.foregroundSymbol->SetActive(false);
        }
        if (symbol.isRandomWild)
            SignalHub::Global().Dispatch<Project::API::RandomWildDisplayedSignal>(symbol.backgroundSymbol->Position());
    }
    // Release, called from there, stops this very routine, so this has to be its last step.
    Complete();
}

// Starts the animation of one pair and returns the seconds to wait for it. A front symbol with an
// animation of its own plays that and is then hidden. One without fades out, for the time set in
// OnStartReveal.
float MysterySymbolManager::Animate(const MysterySymbol& symbol, float fadeSeconds) {
    auto& shown = *symbol.foregroundSymbol;
    if (symbol.isTagging) {
        symbolFadeAnimation->StartFadeInAnimation(shown, [] {});
        return fadeSeconds;
    }
    if (float seconds = symbolSpineAnimation->GetAnimationDuration(SkeletonOf(shown)); seconds > 0) {
        symbolSpineAnimation->StartSpineAnimation(shown, Bound(shown, [&shown] { shown.SetActive(false); }));
        return seconds;
    }
    symbolFadeAnimation->StartFadeOutAnimation(shown, [] {});
    return fadeSeconds;
}

// --- the end

void MysterySymbolManager::OnStopReveal() {
    // Several signals lead here, and all but the first find nothing to do.
    if (!_holdsSpin) return;
    // Must come before Complete, which returns the animated symbols to the pool.
    symbolSpineAnimation->StopSpineAnimation();
    Complete();
}

void MysterySymbolManager::Complete() {
    symbolFadeAnimation->StopFadeAnimation();
    for (auto& symbol : mysterySymbolsSet) {
        // Either symbol may have been destroyed in the meantime; such a pair is skipped and the
        // others are still completed.
        if (!symbol.backgroundSymbol || !symbol.foregroundSymbol) continue;
        // Undoes the fade, so that a replaced symbol does not go back to the pool half transparent
        // and a tag stays fully visible.
        symbolFadeAnimation->ResetAnimation(*symbol.foregroundSymbol);
        if (!symbol.isTagging) Replace(*symbol.foregroundSymbol, *symbol.backgroundSymbol);
    }
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
    Release();
}

void MysterySymbolManager::Replace(SceneObject& old, SceneObject& symbol) {
    // Read before the old symbol leaves the reel and set again after it has gone, so that the
    // order of the cells is kept.
    int index = old.SiblingIndex();
    symbol.SetParent(old.Parent());
    symbol.SetPosition(old.Position());
    symbol.SetActive(true);
    Reel::ScaleSymbol(symbol, *symbolPoolManager, ShownMode(), gridManager->GetFrameData(ShownMode())->Cell());
    symbolPoolManager->ReturnSymbolObject(old);
    symbol.SetSiblingIndex(index);
}

// Ends the reveal without touching a symbol, which is why it can also serve directly when the grid
// has been cleaned up. The exchange makes sure that the wait is taken back once, however often
// this is called.
void MysterySymbolManager::Release() {
    _reveal.Stop();
    mysterySymbolsSet.clear();
    if (std::exchange(_holdsSpin, false))
        SignalManager::Get().UnRegisterWaitOnTask<Project::Slot::DisplayPreWinsStage1Signal>();
}

}
