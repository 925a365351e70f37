/*
 * Turns a rectangle of visible symbols into pick locations, gives them their before, after and
 * missed pictures, and keeps them on the reels when the scale changes. Awake asks for the grid
 * manager whose cells set the sizes. TakeLocations removes the old board, settles _reelsMode and
 * then has MakeLocation build the cells; the mode must come first, because cell size and scale
 * style are looked up by it. _locationsOnSymbols pairs a location with its symbol, for FollowReels
 * to lay it again and for the next TakeLocations to destroy it.
 */
#include "engine/hud/pickem/PickemOverlayMidgroundElements.h"

#include "engine/core/signals/DeviceManager.h"
#include "engine/core/signals/Slot.h"
#include "engine/reels/Reel.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/core/Log.h"
#include "runtime/input/Collider.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

using Overlay = PickemOverlayMidgroundElements;

EXPOSE(PickemOverlayMidgroundElements, PickemMatchGameMidgroundElementsBase, overlapyRowColPickemDimensions,
       reelRowColStartingPos, prizeScaleStyle, beforePickPrefab, afterPickPrefab, missedPickPrefab)
OPTIONAL_REFERENCES(PickemOverlayMidgroundElements, beforePickPrefab, afterPickPrefab, missedPickPrefab)

namespace {

constexpr float LocationSize = 2; // in its own units, whatever the cell measures: its labels grow with the reels

// A missing entry and a negative one both read as 0, so a short list gives an empty board or a
// start at the first cell, not an index out of range.
int At(const std::vector<int>& pair, std::size_t index) {
    return index < pair.size() ? std::max(pair[index], 0) : 0;
}

}

void Overlay::Awake() {
    PickemMatchGameMidgroundElementsBase::Awake();
    auto& game = GameHubOf(*this);
    // If nobody answers, gridManager stays unset and Cell falls back to a fixed size.
    game.Dispatch<Project::Slot::GetGridManagerSignal>([this](GridManager& found) { gridManager = &found; });
    game.AddListener<Project::DeviceManager::UpdatedScaleSignal>(*this, &Overlay::FollowReels);
}

void Overlay::TakeLocations() {
    for (auto& [location, symbol] : std::exchange(_locationsOnSymbols, {}))
        if (location) location->DestroyNow();
    // This also restarts the numbering, which goes by the size of the list.
    pickemMatchButtons.clear();

    // A second level lies on the reels that the first one lay on.
    std::vector<Ref<Reel>> reels;
    // When the previous mode has no reels, main is asked instead. If that has none either, the
    // column loop below does not run.
    GameHubOf(*this).Dispatch<Project::Slot::GetReelsSignal>(previousMode, reels);
    _reelsMode = reels.empty() ? "main" : previousMode;
    if (reels.empty()) GameHubOf(*this).Dispatch<Project::Slot::GetReelsSignal>(_reelsMode, reels);

    int rows = At(overlapyRowColPickemDimensions, 0), firstRow = At(reelRowColStartingPos, 0);
    int columns = At(overlapyRowColPickemDimensions, 1), firstReel = At(reelRowColStartingPos, 1);
    // Columns past the last reel are dropped: with 5 reels, a start at 3 and 4 columns, min(4, 5 -
    // 3) leaves reels 3 and 4. The size becomes an int first, since an unsigned difference would
    // wrap when the start lies past the end.
    for (int column = 0; column < std::min(columns, int(reels.size()) - firstReel); ++column) {
        auto symbols = reels[std::size_t(firstReel + column)]->GetVisibleSymbols();
        for (int row = 0; row < std::min(rows, int(symbols.size()) - firstRow); ++row)
            MakeLocation(std::to_string(pickemMatchButtons.size() + 1), *symbols[std::size_t(firstRow + row)]);
    }
}

void Overlay::MakeLocation(const std::string& name, SceneObject& symbol) {
    auto& object = SceneObject::Create(name, &Object());
    // This comes before the pictures: they become children of the location and are measured in
    // world units, so its scale must be settled.
    LayOn(object, symbol);
    _locationsOnSymbols.emplace_back(&object, &symbol);
    auto& location = object.Add<PickemMatchButton>();
    AddLocation(location);

    auto make = [&](const Ref<SceneObject>& prefab, const char* state) {
        return CreatePickStateObjectFromPrefab(symbol, prefab, location, state);
    };
    // A prefab set for two states gives one object that serves both. Two unset prefabs do not
    // count as the same; make returns null for them.
    auto isAlso = [](const Ref<SceneObject>& prefab, const Ref<SceneObject>& other) {
        return prefab && prefab == other;
    };
    location.beforePick = beforePickPrefab ? make(beforePickPrefab, "BeforePick")
                                           : CreatePickStateFromSymbol(symbol, location, "BeforePick");
    location.afterPick =
        isAlso(afterPickPrefab, beforePickPrefab) ? location.beforePick.Get() : make(afterPickPrefab, "AfterPick");
    location.missedPick = isAlso(missedPickPrefab, beforePickPrefab)  ? location.beforePick.Get()
                          : isAlso(missedPickPrefab, afterPickPrefab) ? location.afterPick.Get()
                                                                      : make(missedPickPrefab, "MissedPick");

    auto* cover = location.beforePick ? location.beforePick->GetInChildren<Drawable>(true) : nullptr;
    // Without a cover to measure, the touch area is one cell.
    Vec2 size = cover ? cover->WorldBounds().Size() : Cell();
    Vec3 scale = object.LossyScale();
    // The bounds are in world units, the collider in local ones: a cover 3 wide under a world
    // scale of 1.5 needs a width of 2.
    object.Add<BoxCollider>().SetSize({size.x / scale.x, size.y / scale.y});
    location.Cover();
}

Vec2 Overlay::Cell() const {
    auto* frameData = gridManager ? gridManager->GetFrameData(_reelsMode) : nullptr;
    return frameData ? frameData->Cell() : Vec2{LocationSize, LocationSize};
}

void Overlay::LayOn(SceneObject& location, const SceneObject& symbol) const {
    location.SetPosition(symbol.Position());
    // The smaller side of the cell decides. Our own scale is divided out because the location is
    // our child: a cell of 3 by 2.4 and an own scale of 0.5 give 2.4 / 2 / 0.5 = 2.4, which is 1.2
    // in the world.
    location.SetLocalScale(std::min(Cell().x, Cell().y) / LocationSize / Object().LossyScale().x);
}

void Overlay::FollowReels() {
    if (!IsActiveAndEnabled()) return;
    // The pictures are children of the location and follow it. Either object of a pair may be gone
    // by now.
    for (auto& [location, symbol] : _locationsOnSymbols)
        if (location && symbol) LayOn(*location, *symbol);
}

// --- pictures

SceneObject* Overlay::CreatePickStateObjectFromPrefab(const SceneObject& symbol, const Ref<SceneObject>& prefab,
                                                      PickemMatchButton& location, const char* stateName) {
    if (!prefab) return nullptr;
    auto& state = Instantiate(*prefab, location.Object());
    state.SetName(stateName);
    state.SetLocalPosition({});
    // NONE takes the style that the pool manager has for this symbol. Without a pool manager it
    // stays NONE, which ScalePickObject treats as NONUNIFORM.
    bool isSymbols = prizeScaleStyle == SDF::ScaleStyle::NONE && symbolPoolManager;
    // Kept on the location, so that FitPrize later scales the prize by the same style.
    location.scaleStyle = isSymbols ? symbolPoolManager->GetScaleStyle(_reelsMode, symbol.Name()) : prizeScaleStyle;
    ScalePickObject(state.GetInChildren<Drawable>(true), location.scaleStyle);
    return &state;
}

SceneObject* Overlay::CreatePickStateFromSymbol(const SceneObject& symbol, PickemMatchButton& location,
                                                const char* stateName) {
    auto* helper = symbol.Get<SymbolHelper>();
    auto* renderer = helper ? helper->SymbolRenderer() : nullptr;
    if (!renderer) {
        Log::Error("Couldn't get symbol's {}, failed to create overlay pickem", helper ? "renderer" : "SymbolHelper");
        return nullptr;
    }
    auto& copy = Instantiate(*renderer);
    auto& state = copy.Object();
    copy.SetMaskMode(MaskMode::None);
    // One above the symbol, so that the copy covers it.
    copy.SetOrder(renderer->Order() + 1);
    if (auto* skeleton = state.Get<Skeleton>()) {
        skeleton->ClearAll();
        skeleton->Advance(0);
    }
    state.SetName(stateName);
    // The world scale is used because the copy is taken without the symbol's parents, whose scales
    // the local one leaves out.
    state.SetLocalScale(renderer->Object().LossyScale());
    state.SetParent(&location.Object());
    state.SetLocalPosition({});
    return &state;
}

void Overlay::FitPrize(PickemMatchButton& location, bool isMissed) {
    if (auto* prize = location.Prize())
        ScalePickObject(prize->GetInChildren<Drawable>(true), location.scaleStyle);
    else
        Log::Error("Couldn't scale {}prize, missing Renderer in Prize or BeforePick", isMissed ? "missed " : "");
}

void Overlay::ScalePickObject(Drawable* renderer, SDF::ScaleStyle style) const {
    if (!renderer) return Log::Error("Renderer couldn't be found");
    Vec2 size = renderer->WorldBounds().Size();
    // A side of zero has no ratio to the cell, so the object keeps its scale.
    if (size.x <= 0 || size.y <= 0)
        return Log::Info("PickemMatchGameMidgroundElements:ScalePrize() Symbols appear to be missing Renderer, can't "
                         "scale properly");
    Vec2 factor =
        Reel::FittingScale(style == SDF::ScaleStyle::NONE ? SDF::ScaleStyle::NONUNIFORM : style, size, Cell());
    // The size was measured with the present scale included, so the factor multiplies it: 1.5 on a
    // scale of 0.8 gives 1.2.
    Vec3 scale = renderer->Object().LocalScale();
    renderer->Object().SetLocalScale({factor.x * scale.x, factor.y * scale.y, 1});
}

}
