/*
 * Turns the expansions, explosions and random wilds of a game result into timed events and runs
 * them frame by frame. OnStartExpandingReels reads the visible cells and lays out the events,
 * expansions first, then explosions, then random wilds, each step passing on the time at which the
 * next may begin. ProgressAnimations starts what is due, and the Begin and Replace methods put
 * animations over the reels and exchange symbols through the pool. A set start time means a
 * running time line and goes with one registered wait, so whatever clears it also unregisters the
 * wait. Finished animations stay until OnCleanUp destroys them.
 */
#include "engine/reels/mechanics/ExpandingReelManager.h"

#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/DeviceManager.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(ExpandingReelManager, Component)

namespace {

// In the order of Kind, since Initialize uses the same index for the name and for the animations
// loaded under it.
constexpr const char* KindNames[] = {"Expanding", "Exploding", "RandomWild"};
const Box NoBox = Box::FromSize({}, {});
constexpr auto RandomWildSpreadAudioName = "RandomWildSpread";

// 1500 gives 1.5. The fallback, already in seconds, counts only when there is no value: a given 0
// stays 0.
float SecondsOf(std::optional<int> milliseconds, float otherwise = 0) {
    return milliseconds ? float(*milliseconds) / 1000 : otherwise;
}

Skeleton* SkeletonOf(const SceneObject& object) {
    return object.GetInChildren<Skeleton>(true);
}

}

// An end offset decides by the clock alone. Without one the event lasts while track 0 of its
// skeleton runs, so an event that shows nothing is over as soon as it has started.
bool ExpandingReelManager::ParallelAnimation::IsPlaying(float elapsed) const {
    if (endOffset) return elapsed < *endOffset;
    auto* skeleton = spineAnimation ? SkeletonOf(*spineAnimation) : nullptr;
    auto* playing = skeleton ? skeleton->Current(0) : nullptr;
    return playing && playing->Time() < playing->Duration();
}

// Puts track 0 on its last moment, where IsPlaying no longer counts it as running.
void ExpandingReelManager::ParallelAnimation::JumpToEnd() const {
    auto* skeleton = spineAnimation ? SkeletonOf(*spineAnimation) : nullptr;
    if (auto* playing = skeleton ? skeleton->Current(0) : nullptr) playing->SetTime(playing->Duration());
}

void ExpandingReelManager::Awake() {
    gridManager = Get<GridManager>();
    symbolPoolManager = Get<SymbolPoolManager>();
    signalHub = &GameHubOf(*this);
    using This = ExpandingReelManager;
    signalHub->AddListener<Project::Slot::SetReelDataSignal>(
        *this, [this](const std::vector<Ref<Reel>>& stopped) { reels = stopped; });
    signalHub->AddListener<Project::Slot::GameResultSignal>(
        *this, [this](const GameResultPtr& result) { gameResult = result; });
    signalHub->AddListener<Project::Slot::DisplayPreWinsStage2Signal>(*this, &This::OnStartExpandingReels);
    signalHub->AddListener<Project::Slot::StopDisplayingPreWins2Signal>(*this, &This::OnStopExpandingReels);
    signalHub->AddListener<Project::Slot::SpinAllReelsSignal>(*this, &This::OnCleanUp);
    signalHub->AddListener<Project::DeviceManager::UpdatedScaleSignal>(*this, &This::OnUpdatedDevice);
    SignalHub::Global().AddListener<Project::UI::LevelExitedSignal>(*this, &This::OnCleanUp);
    // The reels are dropped as well, so that a later start does not read cells from reels that
    // were cleaned up.
    SignalHub::Global().AddListener<Project::UI::ReelCleanUpSignal>(*this, [this] {
        OnCleanUp();
        reels.clear();
    });
}

Routine ExpandingReelManager::Initialize(Machine machine) {
    for (std::size_t kind = 0; kind < Kinds; ++kind)
        co_await _animations[kind].Load(machine, KindNames[kind]);
}

// --- the time line

void ExpandingReelManager::OnStartExpandingReels() {
    // A second start signal while the time line runs is ignored. Without frame data there is
    // neither a definition nor a cell size, on which all that follows depends.
    if (!gameResult || parallelAnimationsStartTime || !gridManager->GetFrameData(ShownMode())) return;
    SignalManager::Get().RegisterWaitOnTask<Project::Slot::DisplayPreWinsStage2Signal>();
    // Removes what the previous time line left on screen. The start time is empty here, so this
    // does not take back the wait registered just above.
    OnCleanUp();
    // The events hold references into this result. Keeping it here keeps them valid even if
    // another result arrives and replaces gameResult.
    _played = gameResult;
    symbolObjects.clear(); // only now: mystery symbols have changed the cells since the reels stopped
    for (auto& reel : reels)
        symbolObjects.push_back(reel->GetVisibleSymbols());
    auto& definition = Definition();
    float time = AddExpansions(definition, 0);
    time = AddExplosions(definition, time);
    AddRandomWilds(definition, time);
    parallelAnimationsStartTime = Time::Now();
    // Events at offset 0 start in this same frame. With no events at all, this call finds
    // everything finished and gives up the wait at once.
    ProgressAnimations(false);
}

void ExpandingReelManager::OnStopExpandingReels() {
    // Fast forward still starts each event that has not started, so the grid ends up with the same
    // replacements as after a full run.
    if (parallelAnimationsStartTime) ProgressAnimations(true);
}

void ExpandingReelManager::Update() {
    if (parallelAnimationsStartTime) ProgressAnimations(false);
}

// One pass over the time line. Events are handled in the order they were added, which matters when
// several fall due together: an animation begins before the symbols below it change, and a random
// wild group begins before its first cell is announced.
void ExpandingReelManager::ProgressAnimations(bool fastForward) {
    auto elapsed = float(Time::Now() - *parallelAnimationsStartTime + Time::Rounding);
    bool finished = true;
    for (auto& event : parallelAnimations) {
        // The notification has its own offset and flag because it may come well before the start.
        // Its default offset is 0, so an event without a notify function is simply marked in the
        // first pass.
        if (!event.notified && (fastForward || elapsed >= event.notificationOffset)) {
            event.notified = true;
            if (event.notify) event.notify(fastForward);
        }
        if (!event.started) {
            // A pending event keeps the line unfinished, even when nothing is playing at the
            // moment.
            if (!fastForward && elapsed < event.startOffset) {
                finished = false;
                continue;
            }
            // Set before the call, so that a start that fails is not tried again in the next
            // frame.
            event.started = true;
            // A wild that cannot be shown must not hold the spin.
            Guarded(this, "a wild", [&] { event.start(fastForward); });
        }
        if (fastForward)
            event.JumpToEnd();
        else if (event.IsPlaying(elapsed))
            finished = false;
    }
    auto& global = SignalHub::Global();
    // The names gathered in this pass go out in one signal. As they form a set, ten cells
    // announced in the same frame ask for the spread sound once. The exchange leaves the set empty
    // for the next pass.
    if (!soundSymbolPath.empty())
        global.Dispatch<Project::Audio::ExpandingReelSoundSignal>(std::exchange(soundSymbolPath, {}));
    if (!finished) {
        // Sent again in each pass that leaves something unfinished.
        global.Dispatch<Project::UI::DisableSpinButtonSignal>();
        return;
    }
    // Only the clock stops here. The events and their last pictures remain, so OnUpdatedDevice can
    // still fit them until the next clean-up.
    parallelAnimationsStartTime.reset();
    SignalManager::Get().UnRegisterWaitOnTask<Project::Slot::DisplayPreWinsStage2Signal>();
}

// Serves at the next spin, on leaving the level and before a new time line. The wait is taken back
// only if the line was still running, because ProgressAnimations has already done so for one that
// finished.
void ExpandingReelManager::OnCleanUp() {
    for (auto& event : parallelAnimations)
        if (event.spineAnimation) event.spineAnimation->Destroy();
    parallelAnimations.clear();
    if (std::exchange(parallelAnimationsStartTime, {}))
        SignalManager::Get().UnRegisterWaitOnTask<Project::Slot::DisplayPreWinsStage2Signal>();
}

void ExpandingReelManager::OnUpdatedDevice() {
    // The area is worked out anew from the current positions, since a change of scale may have
    // moved the cells. The object is checked first because fit refers to it directly.
    for (auto& event : parallelAnimations)
        if (event.fit && event.spineAnimation) event.fit();
}

// --- expansions

float ExpandingReelManager::AddExpansions(const SDF::SlotGameDefinition& definition, float time) {
    auto& expansions = gameResult->expansions;
    // Reels expand from the lowest number up, and several expansions of one reel keep their order.
    // Sorting must come before the loop, whose events keep references to the elements.
    std::stable_sort(expansions.begin(), expansions.end(), [](auto& a, auto& b) { return a.reel < b.reel; });
    for (auto& expansion : expansions) {
        float duration = _animations[Expanding].DurationOf(expansion.animation, expansion.clip);
        // The event is captured by its index, not by reference: later push_backs may move the
        // vector's elements.
        auto index = parallelAnimations.size();
        parallelAnimations.push_back({.startOffset = time, .start = [this, &expansion, index](bool) {
                                          BeginReelExpansion(parallelAnimations[index], expansion);
                                      }});
        // The symbols change after the intro, or at the end of the animation when no intro length
        // is given.
        if (expansion.fill_with_symbols)
            parallelAnimations.push_back(
                {.startOffset = time + SecondsOf(definition.expanding_wilds_intro_length, duration),
                 .start = [this, &expansion](bool) { ReplaceSymbolsForExpansion(expansion); }});
        // Sequential is the default when nothing is said. With two expansions and a wilds_duration
        // of 2000, they start at 0 and 2 and the explosions at 4. When not sequential, time stays
        // as it was and all start together.
        if (definition.sequential_wilds.value_or(true)) time += SecondsOf(definition.wilds_duration, duration);
    }
    return time;
}

void ExpandingReelManager::BeginReelExpansion(ParallelAnimation& event, const SDF::Expansion& expansion) {
    // Reels are numbered from 1 in the result. at() throws for a number out of range, and the
    // exception goes up into the guarded start in ProgressAnimations.
    auto& reel = *reels.at(std::size_t(expansion.reel - 1));
    Box triggering = NoBox;
    // The position is used as a child index as it stands, without subtracting 1. If it is missing
    // or past the last child, the signal carries an empty box.
    if (expansion.triggering_position && *expansion.triggering_position < reel.Object().ChildCount())
        triggering = Box::Around(reel.Object().Child(*expansion.triggering_position).Position().XY(), CellSize());
    // Goes out before the animation is looked at, so the app hears of expansions that have none.
    SignalHub::Global().Dispatch<Project::API::ExpandingWildSignal>(reel.Window(), triggering);
    if (expansion.animation.empty()) return;
    Show(event, Expanding, expansion.animation, expansion.clip, *reel.Object().Parent(),
         [shown = Ref<Reel>(&reel)] { return shown->Window(); });
    // Asks for a sound only if Show found the animation. "Wild" with clip "intro" gives
    // "Wild_intro".
    if (event.spineAnimation) soundSymbolPath.insert(expansion.animation + "_" + expansion.clip);
}

void ExpandingReelManager::ReplaceSymbolsForExpansion(const SDF::Expansion& expansion) {
    int reel = expansion.reel - 1;
    for (auto& replacement : expansion.symbol_replacements) {
        // The return value is not needed: a cell that already shows the symbol must still be
        // raised with the rest of the reel.
        ReplaceSymbol(reel, replacement.y - 1, replacement);
        if (auto* symbol = SymbolAt(reel, replacement.y - 1))
            SortingOrderManager::SetPreferentialSortingOrder(*symbol, SortingOrderManager::EXPANDING_REEL_SYMBOL);
    }
    // Sent once, after all cells have their new sorting order.
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
    soundSymbolPath.insert(symbolPoolManager->GetPath(ShownMode(), expansion.added_symbol) + "_expanding");
}

// --- explosions

float ExpandingReelManager::AddExplosions(const SDF::SlotGameDefinition& definition, float time) {
    for (auto& explosion : gameResult->explosions) {
        float duration = _animations[Exploding].DurationOf(explosion.animation);
        auto index = parallelAnimations.size();
        // Two events for each explosion: the burst, then the exchange of symbols once the intro
        // has passed. The burst's event is found by index because the vector still grows.
        parallelAnimations.push_back({.startOffset = time, .start = [this, &explosion, index](bool) {
                                          BeginExplosionGroup(parallelAnimations[index], explosion);
                                      }});
        parallelAnimations.push_back(
            {.startOffset = time + SecondsOf(definition.exploding_wilds_intro_length, duration),
             .start = [this, &explosion](bool) { ReplaceSymbolsForExplosion(explosion); }});
        if (definition.sequential_wilds.value_or(true)) time += SecondsOf(definition.wilds_duration, duration);
    }
    return time;
}

void ExpandingReelManager::BeginExplosionGroup(ParallelAnimation& event, const SDF::Explosion& explosion) {
    // The burst is hung on the parent of the cell's reel, which is reached through the symbol.
    // Without a symbol in the cell there is nothing to hang it on.
    auto* target = SymbolAt(explosion.x - 1, explosion.y - 1);
    if (explosion.animation.empty() || !target) return;
    constexpr float CellsAcross = 3;
    Show(event, Exploding, explosion.animation, explosion.clip, *target->Parent()->Parent(), [this, &explosion] {
        Box cell = CellBox(explosion.x - 1, explosion.y - 1);
        // Three cells each way around the centre: a cell of 100 by 80 gives an area of 300 by 240.
        return Box::Around(cell.Center(), cell.Size() * CellsAcross);
    });
    if (!event.spineAnimation) return;
    event.spineAnimation->SetTag("InReelAnimation");
    soundSymbolPath.insert(explosion.animation + "_" + (explosion.clip.empty() ? "animation" : explosion.clip));
}

void ExpandingReelManager::ReplaceSymbolsForExplosion(const SDF::Explosion& explosion) {
    for (auto& replacement : explosion.symbol_replacements) {
        int reel = replacement.x - 1, row = replacement.y - 1;
        // Unlike in an expansion, a cell that needs no change keeps its sorting order and asks for
        // no sound. After a change, SymbolAt already returns the new symbol.
        if (!ReplaceSymbol(reel, row, replacement)) continue;
        SortingOrderManager::SetPreferentialSortingOrder(*SymbolAt(reel, row),
                                                         SortingOrderManager::EXPLODING_WILD_SYMBOL);
        soundSymbolPath.insert(symbolPoolManager->GetPath(ShownMode(), replacement.symbol) + "_exploding");
    }
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
}

// --- random wilds

void ExpandingReelManager::AddRandomWilds(const SDF::SlotGameDefinition& definition, float time) {
    bool isSerial = false;
    float revealDelay = SecondsOf(definition.random_wilds_group_intro_length);
    float interval = SecondsOf(definition.random_wilds_symbol_interval);
    // A style replaces both the delay and the interval of the definition, and it alone can make
    // the groups serial. Otherwise all groups begin at the same time.
    if (auto& style = definition.random_wilds_animation_style; style && !gameResult->randoms.empty()) {
        randomWildsAnimationStyle = *style;
        isSerial = style->animation_style == SDF::AnimationStyle::SERIAL;
        revealDelay = SecondsOf(style->reveal_delay);
        interval = SecondsOf(style->delay_between_reveals);
    }
    int group = 1;
    for (auto& wild : gameResult->randoms) {
        float end = AddRandomWild(wild, group++, time, revealDelay, interval);
        // A serial group waits until the last cell of the one before has had its interval.
        if (isSerial) time = end;
    }
}

float ExpandingReelManager::AddRandomWild(SDF::RandomWild& wild, int group, float time, float revealDelay,
                                          float interval) {
    auto& cells = wild.symbol_replacements;
    // Cells turn row by row, and from left to right within a row. This has to happen before the
    // events below take references to them.
    std::stable_sort(cells.begin(), cells.end(),
                     [](auto& a, auto& b) { return std::pair(a.y, a.x) < std::pair(b.y, b.x); });
    auto index = parallelAnimations.size();
    parallelAnimations.push_back({.startOffset = time, .start = [this, &wild, group, index](bool fastForward) {
                                      BeginRandomWildGroup(parallelAnimations[index], wild, group, fastForward);
                                  }});
    float reveal = time + revealDelay;
    for (auto& cell : cells) {
        // The first cell is announced with the group, the others one interval ahead. With time 2,
        // delay 1, interval 0.5 and three cells, reveals come at 3, 3.5 and 4, announcements at 2,
        // 3 and 3.5, and the method returns 4.5.
        float announced = &cell == &cells.front() ? time : reveal - interval;
        parallelAnimations.push_back({.startOffset = reveal,
                                      .start = [this, &cell](bool) { BeginRandomWildSymbol(cell); },
                                      .notificationOffset = announced,
                                      .notify =
                                          [this, &cell, group, ahead = reveal - announced](bool fastForward) {
                                              // The app also gets the seconds left until the
                                              // reveal, 1 for the first cell of that example and
                                              // 0.5 for the others.
                                              SignalHub::Global().Dispatch<Project::API::RandomWildSymbolSignal>(
                                                  group, CellBox(cell.x - 1, cell.y - 1), ahead, fastForward);
                                              soundSymbolPath.insert(RandomWildSpreadAudioName);
                                          },
                                      .endOffset = reveal + interval});
        reveal += interval;
    }
    return reveal;
}

void ExpandingReelManager::BeginRandomWildGroup(ParallelAnimation& event, const SDF::RandomWild& wild, int group,
                                                bool fastForward) {
    auto* triggering = SymbolAt(wild.x - 1, wild.y - 1);
    Box area = NoBox;
    // The region names its first column, first row, last column and last row, from 1 and
    // inclusive. With cells of 100 by 100, {2, 1, 4, 3} starts one cell in from the corner and
    // measures 300 by 300. Any other number of values leaves the area empty.
    if (auto& region = wild.bounding_region; region.size() == 4) {
        auto& grid = *gridManager->GetFrameData(ShownMode());
        Vec2 cell = grid.Cell();
        // The frame's position is its centre, so half the grid's size is taken off to reach the
        // corner from which cells are counted.
        Vec2 corner = grid.reelFramePair.reelFrame->Position().XY() -
                      Vec2{cell.x * float(grid.reels.size()), cell.y * float(grid.maxReelHeight)} * 0.5f;
        area = Box::FromSize(corner + Vec2{cell.x * float(region[0] - 1), cell.y * float(region[1] - 1)},
                             {cell.x * float(region[2] - region[0] + 1), cell.y * float(region[3] - region[1] + 1)});
    }
    std::vector<Box> affected;
    // Stays in step with the replacements: a cell that does not exist adds an empty box instead of
    // being left out.
    for (auto& cell : wild.symbol_replacements)
        affected.push_back(CellBox(cell.x - 1, cell.y - 1));
    SignalHub::Global().Dispatch<Project::API::RandomWildGroupSignal>(
        group, area, CellBox(wild.x - 1, wild.y - 1), affected, &randomWildsAnimationStyle, fastForward);
    if (wild.animation.empty() || !triggering) return;
    Show(event, RandomWild, wild.animation, {}, *triggering->Parent()->Parent(),
         [this, &wild] { return CellBox(wild.x - 1, wild.y - 1); });
    if (!event.spineAnimation) return;
    event.spineAnimation->SetTag("InReelAnimation");
    soundSymbolPath.insert(wild.animation + "_animation");
}

void ExpandingReelManager::BeginRandomWildSymbol(const SDF::SymbolReplacement& replacement) {
    int reel = replacement.x - 1, row = replacement.y - 1;
    // A cell that already shows the wild plays no animation and makes no sound.
    if (!ReplaceSymbol(reel, row, replacement)) return;
    Ref<SceneObject> symbol = SymbolAt(reel, row);
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
    signalHub->Dispatch<Project::Slot::PlayAnimationOneShotSignal>(std::vector{symbol},
                                                                   std::vector<std::string>{"random"}, false, true);
    // The name is read from the symbol itself, because a random one may have taken the place of a
    // symbol without art.
    soundSymbolPath.insert(symbolPoolManager->GetPath(ShownMode(), symbol->Name()) + "_random");
}

// --- symbols

SceneObject* ExpandingReelManager::SymbolAt(int reel, int row) const {
    if (reel < 0 || std::size_t(reel) >= symbolObjects.size()) return nullptr;
    auto& column = symbolObjects[std::size_t(reel)];
    return row < 0 || std::size_t(row) >= column.size() ? nullptr : column[std::size_t(row)].Get();
}

Box ExpandingReelManager::CellBox(int reel, int row) const {
    auto* symbol = SymbolAt(reel, row);
    return symbol ? Box::Around(symbol->Position().XY(), CellSize()) : NoBox;
}

// Also false when there is no such cell. After true, the grid entry is the new symbol, which for a
// tag is the tag itself and not the symbol beneath it.
bool ExpandingReelManager::ReplaceSymbol(int reel, int row, const SDF::SymbolReplacement& replacement) {
    auto* old = SymbolAt(reel, row);
    if (!old || old->Name() == replacement.symbol) return false;
    symbolObjects[std::size_t(reel)][std::size_t(row)] =
        &ExchangeSymbol(*old, replacement.symbol, reel, row, replacement.tag);
    return true;
}

// Either puts a new symbol in the old one's place and returns the old one to the pool, or, with a
// tag, hangs the new symbol on the one in the cell. The result is the new symbol in both cases.
SceneObject& ExpandingReelManager::ExchangeSymbol(SceneObject& old, const std::string& symbolId, int reel, int row,
                                                  bool tag) {
    auto value = gameResult->FinalValueOf(symbolId, std::size_t(reel), std::size_t(row));
    SceneObject* base = &old;
    if (tag)
        if (auto id = gameResult->LandedSymbolAt(std::size_t(reel), std::size_t(row)); !id.empty() && old.Name() != id)
            base = &ExchangeSymbol(old, id, reel, row, false);

    auto* symbol = symbolPoolManager->GetSymbolObject(ShownMode(), symbolId, false, value);
    if (!symbol) {
        Log::Warning("ERROR: Expanding/Exploding Wild wants symbol {} that doesn't have art available.", symbolId);
        symbol = symbolPoolManager->GetRandomSymbol(ShownMode());
    }
    symbol->SetParent(base->Parent(), false);
    symbol->SetActive(true);
    symbol->SetPosition(base->Position());
    Reel::ScaleSymbol(*symbol, *symbolPoolManager, ShownMode(), CellSize());
    if (!tag) {
        // The index is read while the old symbol is still in the reel and applied once it has been
        // returned, so the new one takes over its place among the cells.
        int index = base->SiblingIndex();
        symbolPoolManager->ReturnSymbolObject(*base);
        symbol->SetSiblingIndex(index);
        return *symbol;
    }
    auto& below = *base->Get<SymbolHelper>();
    // A symbol carries one tag at most, so an earlier one goes back to the pool.
    if (auto before = std::exchange(below.taggedSymbol, symbol)) symbolPoolManager->ReturnSymbolObject(*before);
    symbol->SetParent(base);
    return *symbol;
}

// --- animations

void ExpandingReelManager::Show(ParallelAnimation& event, Kind kind, const std::string& name, const std::string& clip,
                                SceneObject& parent, std::function<Box()> area) {
    auto* prefab = _animations[kind].Find(name);
    // A missing animation leaves the event without an object. Callers test for that before they
    // set a tag or ask for a sound, and the event does not hold up the time line.
    if (!prefab) {
        constexpr const char* wanting[] = {"Expanding Reel", "Exploding Wild", "Random Wild"};
        Log::Warning("ERROR: {} requests animation '{}', which is missing in mode '{}'", wanting[kind], name,
                     ShownMode());
        return;
    }
    auto& animation = Instantiate(**prefab, {&parent});
    ReelAnimations::Play(animation, area(), clip, false);
    event.spineAnimation = &animation;
    // The area function is kept, not its result, so that the place can be worked out again later.
    // It is moved only after its last use above.
    event.fit = [&animation, area = std::move(area)] { ReelAnimations::FitInto(animation, area()); };
}

}
