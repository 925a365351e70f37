/*
 * Readies a reel from its mode's definition, exchanges its symbols with the pool and times the
 * sounds and animations of a landing. Setup takes two steps because the second one records and
 * scales the child symbols, which must be added in between. Children are read by index as rows, so
 * code that swaps a symbol also has to restore its sibling index. A landing is a group of routines
 * kept in one list, which the next landing or CleanUp stops together.
 */
#include "engine/reels/Reel.h"

#include "engine/core/loading/SlotManager.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "engine/reels/symbols/SymbolPoolManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(Reel, Component, fSpinSpeed, fSlamSpeed, zsortOrder)

namespace {

constexpr float Thousandths = 1000; // speeds, and milliseconds

// A list with an entry a reel; its first entry stands for those it lacks.
std::optional<float> EntryOf(const std::vector<int>& list, int reel) {
    // An empty list gives nothing, so callers keep their own fallback. With {4000, 3500}, reel 1
    // gets 3.5 and reel 2 gets 4.
    if (list.empty()) return {};
    return float(std::size_t(reel) < list.size() ? list[std::size_t(reel)] : list[0]) / Thousandths;
}

}

// The game id is looked up from the root object, so the component must already hang in its game's
// tree.
SignalHub& GameHubOf(const Component& component) {
    return SignalManager::Get().GetSignalHub(SlotManager::GetGameId(component.Object().Root()));
}

// --- strips

DisplayStrip DisplayStrip::Shuffled(std::string_view strip) {
    // The order is only reversed, not mixed: "ABC" becomes C, B, A, and chance picks just the
    // starting point. An empty strip skips the draw, whose range would end at -1.
    DisplayStrip result;
    for (std::size_t i = strip.size(); i-- > 0;)
        result._ids.emplace_back(1, strip[i]);
    if (!strip.empty()) result._next = std::size_t(Random::Shared().Whole(0, int64_t(strip.size()) - 1));
    return result;
}

const std::string& DisplayStrip::Next() {
    // On an empty strip at() throws here, before the modulo below could divide by zero.
    auto& id = _ids.at(_next);
    _next = (_next + 1) % _ids.size();
    return id;
}

void DisplayStrip::Replace(const OrderedMap<std::string, std::string>& newIds) {
    // Each entry is looked up once, so a map of A to B and B to A swaps the two instead of
    // chaining. The reading position stays where it was.
    for (auto& id : _ids)
        if (auto found = newIds.find(id); found != newIds.end()) id = found->second;
}

// --- set up

void Reel::Awake() {
    signalHub = &GameHubOf(*this);
    signalHub->AddListener<Project::Slot::ZOrderReel>(*this, [this] { zOrderReelRefresh = true; });
    SignalHub::Global().AddListener<Project::UI::SetTurboSpeedSignal>(*this, &Reel::OnSetTurboSpeed);
}

void Reel::Initialize(int id, const SDF::SlotGameDefinition& definition, SymbolPoolManager& pool) {
    reelId = id;
    symbolPoolManager = &pool;
    InitializeHighlightOptions(definition.highlight_options ? &*definition.highlight_options : nullptr);
    // A reel id beyond the list of heights leaves reelHeight as it was.
    if (individualReels)
        reelHeight = 1;
    else if (std::size_t(id) < definition.reel_symbol_heights.size())
        reelHeight = definition.reel_symbol_heights[std::size_t(id)];
    if (!definition.turbo_options.empty()) turboSpeed.Set(definition.turbo_options[0]);
    zsortOrder = definition.zsort_order.value_or(zsortOrder);

    auto* spinSpeeds = &definition.reel_spin_speeds;
    auto* slamSpeeds = &definition.reel_slam_speeds;
    // The two lists are replaced independently: a mode that gives only spin speeds for its cells
    // still takes their slam speeds from the general list.
    if (auto& options = definition.individual_reel_options; individualReels && options) {
        if (!options->reel_spin_speeds.empty()) spinSpeeds = &options->reel_spin_speeds;
        if (!options->reel_slam_speeds.empty()) slamSpeeds = &options->reel_slam_speeds;
    }
    fSpinSpeed = fSpinSpeedDefault = EntryOf(*spinSpeeds, id).value_or(fSpinSpeed);
    fSlamSpeed = EntryOf(*slamSpeeds, id).value_or(fSlamSpeed);
    // Without autospin options, or with an empty list there, autospin runs at the normal speed, so
    // SetAutoSpinning has a usable value in either case.
    fSpinSpeedAS = fSpinSpeed;
    if (auto& autoSpin = definition.autospin_experience)
        fSpinSpeedAS = EntryOf(autoSpin->reel_spin_speeds, id).value_or(fSpinSpeed);
    reelEndSoundOffset = float(definition.reel_end_sound_offset) / Thousandths;
}

void Reel::InitializeIndividualReel(int id, const SDF::SlotGameDefinition& definition, SymbolPoolManager& pool) {
    // Must be set before Initialize, which reads it for the height, the speeds and the choice of
    // highlight list.
    individualReels = true;
    Initialize(id, definition, pool);
}

void Reel::InitializeHighlightOptions(const SDF::HighlightOptions* options) {
    if (!options) return;
    auto& reels = individualReels ? options->reel_list_individual : options->reel_list;
    // The lists count reels from 1, so reelId 0 is found as 1. Without a list the reel dims; with
    // one that lacks it, it does not.
    dimmingEnabled = !reels || std::find(reels->begin(), reels->end(), reelId + 1) != reels->end();
}

void Reel::InitializeReelsSpinMode(const std::string& mode, Vec2 cellSize, const DisplayStrip* strip,
                                   std::optional<int> individualSortingOrder) {
    spinMode = mode;
    cell = cellSize;
    if (strip) displayStrip = *strip;
    sortingOrderManager.Initialize(Object(), *symbolPoolManager, zsortOrder, mode, individualSortingOrder);
    // Count and heights are taken from the children present now; symbols added later are not in
    // childPositions.
    symbolCount = Object().ChildCount();
    childPositions.clear();
    for (auto* symbol : Object().Children()) {
        childPositions.push_back(symbol->Position().y);
        if (dimmingEnabled) symbol->Get<SymbolHelper>()->ShowDimmingLayer();
        ScaleSymbol(*symbol, *symbolPoolManager, mode, cell);
    }
    sortingOrderManager.ZOrderReel();
}

// --- a spin

void Reel::SetDisplayReelStrips(DisplayStrip strip, bool) {
    displayStrip = std::move(strip);
}

void Reel::SetSpinResults(ResultSymbols symbols) {
    resultSymbols = std::move(symbols);
    // Set even when the list is empty, so having results is told apart from having symbols left to
    // land.
    hasSpinResults = true;
}

void Reel::SetAutoSpinning(bool isAutoSpinning) {
    // fPreviousSpeed changes too, so that a temporary speed gives way to the new speed and not to
    // the one before the switch.
    fSpinSpeed = fPreviousSpeed = isAutoSpinning ? fSpinSpeedAS : fSpinSpeedDefault;
}

void Reel::CleanUp() {
    Tween::StopAll(Object());
    reelState = IDLE;
    hasSpinResults = false;
    // An end action still waiting in one of these routines is dropped, not called early.
    for (auto& routine : _landing)
        routine.Stop();
    _landing.clear();
}

SceneObject& Reel::MakeSymbol(const std::string& id, const std::string& value, bool mayDim) {
    bool dims = mayDim && dimmingEnabled;
    // An empty id goes straight to a random symbol. The exception comes only when the pool has no
    // random one either.
    auto* symbol = id.empty() ? nullptr : symbolPoolManager->GetSymbolObject(spinMode, id, dims, value);
    if (!symbol) symbol = symbolPoolManager->GetRandomSymbol(spinMode, dims);
    if (!symbol) throw std::runtime_error("the mode " + spinMode + " has no symbols");
    symbol->SetParent(&Object(), false);
    // Symbols made while the reel is disabled stay hidden until DisableReel(false) shows them.
    symbol->SetActive(!reelDisabled);
    return *symbol;
}

SceneObject& Reel::MakeResultSymbol(const std::string& id, const std::string& value, bool mayDim) {
    // An empty id is a plain request for a random symbol and gives no warning.
    if (!id.empty() && !symbolPoolManager->GetSymbolData(spinMode, id))
        Log::Warning("ERROR: Ran out of reelSymbolResultIds, Will randomly generate a symbol to keep things moving. "
                     "This can happen because you requested a symbol that hasn't been added to the sdf: {} in {}",
                     id, spinMode);
    return MakeSymbol(id, value, mayDim);
}

void Reel::ReturnSymbol(SceneObject& symbol) {
    symbolPoolManager->ReturnSymbolObject(symbol);
}

void Reel::Smear(SceneObject& symbol, float speed) const {
    constexpr float ExposureTime = 1.0f / 100, MostOfACell = 1.0f / 6;
    // The smear is the distance covered in a hundredth of a second, in either direction, up to a
    // sixth of the cell. In a cell 1.2 high, speed 4 gives 0.04 and anything from speed 20 up
    // gives 0.2.
    if (auto* renderer = symbol.Get<SymbolHelper>()->SymbolRenderer())
        renderer->SetSmear({0, std::min(std::abs(speed) * ExposureTime, cell.y * MostOfACell)});
}

std::vector<Ref<SceneObject>> Reel::GetVisibleSymbols() const {
    std::vector<Ref<SceneObject>> symbols;
    // With one hidden row above and a height of 3 this takes children 1 to 3. The result is
    // shorter when there are too few children.
    for (int i = Hidden().above; int(symbols.size()) < reelHeight && i < Object().ChildCount(); ++i)
        symbols.push_back(&Object().Child(i));
    return symbols;
}

// The parent stands in the row above it.
Box Reel::Window() const {
    float rows = float(reelHeight);
    // For 3 rows of height 1 the centre lies 2 below the parent, so the window runs from 0.5 to
    // 3.5 below it.
    return Box::Around(Object().Parent()->Position().XY() - Vec2{0, cell.y * (rows + 1) / 2}, {cell.x, cell.y * rows});
}

void Reel::ChangeDisplayedSymbols(std::string_view symbols) {
    // Without a hidden row above, child 0 is the first visible row, so the leading id has no
    // place: "XABC" then puts A in child 0.
    if (Hidden().above == 0 && !symbols.empty()) symbols.remove_prefix(1);
    for (std::size_t i = 0; i < symbols.size() && int(i) < Object().ChildCount(); ++i) {
        auto& old = Object().Child(int(i));
        // The replacement is fetched before the old symbol goes back, so the pool cannot hand out
        // the very object being replaced, and the old position can still be read.
        auto& symbol = MakeSymbol(std::string(1, symbols[i]));
        symbol.SetPosition(old.Position());
        ScaleSymbol(symbol, *symbolPoolManager, spinMode, cell);
        ReturnSymbol(old);
        symbol.SetSiblingIndex(int(i));
    }
    sortingOrderManager.ZOrderReel();
}

void Reel::DisableReel(bool disable) {
    reelDisabled = disable;
    for (auto* symbol : Object().Children())
        symbol->SetActive(!disable);
}

// --- the end of a spin

void Reel::StartEndOfReel(std::function<void()> endAction) {
    // The list is emptied first, so the routines of this landing go into a fresh one. An earlier
    // end action that has not run yet is lost.
    for (auto& routine : std::exchange(_landing, {}))
        routine.Stop();
    _landing.push_back(StartRoutine(PlayLandingSound()));
    _landing.push_back(StartRoutine(PlayLandingAnimations()));
    _landing.push_back(StartRoutine(EndOfReel(std::move(endAction))));
}

Routine Reel::EndOfReel(std::function<void()> endAction) {
    co_await turboSpeed.Wait(reelStopTimeEstimate + reelEndSoundOffset);
    // The bounce estimate is read only after the first wait, so a value set in the meantime still
    // counts.
    co_await turboSpeed.Wait(reelBounceTimeEstimate);
    if (endAction) endAction();
}

// One sound a reel: that of its most important landing symbol, or that of the reel.
Routine Reel::PlayLandingSound() {
    Log::Info("Reel: Landing: StartLandingSounds");
    co_await turboSpeed.Wait(reelStopTimeEstimate);
    co_await NextFrame();
    // Checked after the waits, so EnableReelEndSound takes effect right up to the landing.
    if (!endSoundEnabled) co_return;
    const SDF::SymbolData* loudest = nullptr;
    for (auto& symbol : GetVisibleSymbols()) {
        auto& data = symbol->Get<SymbolHelper>()->symbolData;
        if (!data || !data->landing_symbol_sound) continue;
        // The lowest number wins, and the upper symbol wins a tie: priorities 2, 1, 1 from the top
        // choose the second row.
        if (!loudest || data->landing_symbol_priority < loudest->landing_symbol_priority) loudest = data.get();
    }
    auto& hub = SignalHub::Global();
    if (loudest) {
        Log::Info("Reel: Landing: Starting landing sound for symbol {}", loudest->path);
        hub.Dispatch<Project::Audio::SymbolsLandingSoundSignal>(loudest->landing_symbol_path);
    } else {
        hub.Dispatch<Project::Audio::ReelEndSoundSignal>();
    }
}

Routine Reel::PlayLandingAnimations() {
    Log::Info("Reel: Landing: StartLandingAnimations");
    co_await turboSpeed.Wait(reelStopTimeEstimate);
    for (auto& symbol : GetVisibleSymbols()) {
        auto& data = symbol->Get<SymbolHelper>()->symbolData;
        // Each animation joins the landing list, so it can be stopped while still waiting out its
        // delay.
        if (data && data->is_landing_symbol_animation_on)
            _landing.push_back(StartRoutine(PlayLandingAnimation(symbol)));
    }
}

Routine Reel::PlayLandingAnimation(Ref<SceneObject> symbol) {
    auto data = symbol->Get<SymbolHelper>()->symbolData;
    const int delay = data->landing_symbol_animation_delta_time;
    // A delay of 250 waits a quarter of a second, without going through turboSpeed; a negative one
    // starts at once.
    if (delay >= 0) co_await Seconds(double(delay) / Thousandths);
    // The symbol may have gone during the delay.
    if (!symbol) co_return;
    Log::Info("Reel: Landing: Starting landing animation \"{}\" for symbol {} with delta {}",
              data->landing_symbol_animation_name, data->path, delay);
    signalHub->Dispatch<Project::Slot::PlayAnimationOneShotSignal>(
        std::vector{symbol}, std::vector{data->landing_symbol_animation_name}, true, false);
}

// --- the size of symbols

Vec2 Reel::FittingScale(SDF::ScaleStyle style, Vec2 size, Vec2 cell) {
    // Neither side of size may be zero; FitSymbol rules that out. A 2 by 1 symbol in a 1 by 1 cell
    // has a fit of 0.5 and 1: UNIFORM halves both sides, UNIFORMHEIGHT leaves it as it is, and
    // NONUNIFORM halves only the width.
    Vec2 fit{cell.x / size.x, cell.y / size.y};
    float least = std::min(fit.x, fit.y);
    switch (style) {
    case SDF::ScaleStyle::UNIFORM:
        return {least, least};
    case SDF::ScaleStyle::NONE:
        return {1, 1};
    case SDF::ScaleStyle::UNIFORMWIDTH:
        return {fit.x, fit.x};
    case SDF::ScaleStyle::UNIFORMHEIGHT:
        return {fit.y, fit.y};
    case SDF::ScaleStyle::NONUNIFORMWIDTH:
        return {fit.x, 1};
    case SDF::ScaleStyle::NONUNIFORMHEIGHT:
        return {1, fit.y};
    case SDF::ScaleStyle::NONUNIFORM:
        break;
    }
    return fit;
}

namespace {

// False when there is nothing to measure.
bool FitSymbol(SceneObject& symbol, SDF::ScaleStyle style, Vec3 unscaled, Vec2 area, std::string_view caller) {
    auto* helper = symbol.Get<SymbolHelper>();
    // NONE has a factor of 1, so the scale has to be put back to the unscaled one here; the other
    // styles build on the current scale.
    if (style == SDF::ScaleStyle::NONE) symbol.SetLocalScale(unscaled);
    Vec2 size = helper ? helper->RestingSize() : Vec2{};
    if (size.x <= 0 || size.y <= 0) {
        Log::Warning("{} Symbols appear to be missing Renderer, can't scale properly", caller);
        return false;
    }
    Vec2 factor = Reel::FittingScale(style, size, area);
    Vec3 scale = symbol.LocalScale();
    // The factor multiplies the present scale: 0.5 with a factor of 0.5 becomes 0.25. Depth is set
    // to 1 whatever it was.
    symbol.SetLocalScale({factor.x * scale.x, factor.y * scale.y, 1});
    return true;
}

}

void Reel::ScaleSymbol(SceneObject& symbol, const SymbolPoolManager& pool, const std::string& mode, Vec2 cell) {
    // The object's name serves as the symbol id in the pool's lookups, so renaming a symbol
    // changes how it is scaled.
    auto& id = symbol.Name();
    if (FitSymbol(symbol, pool.GetScaleStyle(mode, id), pool.GetDefaultScale(mode, id), cell, "Reel:ScaleSymbol()"))
        symbol.Get<SymbolHelper>()->ScaleDimmingLayer(cell);
}

void Reel::ScaleBigSymbol(SceneObject& symbol, const SymbolPoolManager& pool, const std::string& mode, Vec2 area) {
    // Under NONE a big symbol returns to scale 1, not to the pool's default, and its dimming layer
    // is left alone.
    FitSymbol(symbol, pool.GetScaleStyle(mode, symbol.Name()), {1, 1, 1}, area, "Reel:ScaleBigSymbol()");
}

}
