/*
 * Builds the reels of each game mode, fits them to the mode's frame and swaps between two sets of
 * them: one reel for each column, and one for each cell. Initialize discards the old grid,
 * prepares the pool and the controllers, and has InstantiateGrid measure, fill and place each
 * mode. The outcome is kept by mode in spinModeToFrameData, where the signal handlers look it up.
 * Where cells spin on their own, they take over the columns' symbols before a spin and hand them
 * back after it. Symbols are the children of their reel, ordered from top to bottom, and belong to
 * the pool.
 */
#include "engine/reels/GridManager.h"

#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/DeviceManager.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/UI.h"
#include "engine/reels/ClassicReel.h"
#include "engine/reels/CollapsingReel.h"
#include "engine/reels/SpinModeManager.h"
#include "engine/reels/stage/BackgroundData.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/core/Log.h"
#include "runtime/draw/SpriteMask.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(GridManager, Component)

namespace {

constexpr std::string_view MaskSortingLayer = "Symbol Middle";
constexpr auto ClassicContainer = "ClassicReelContainer", CollapsingContainer = "CollapsingReelContainer";
constexpr int OrdersOfACell = 3; // what the symbols of a cell's reel use

std::string ValueTextOf(const SceneObject& symbol) {
    return symbol.Get<SymbolHelper>()->ValueText();
}

// A symbol without a dimming renderer counts as not dimmed.
bool IsDimmed(const SceneObject& symbol) {
    auto* layer = symbol.Get<SymbolHelper>()->DimmingRenderer();
    return layer && layer->Object().IsActive();
}

const SDF::HighlightOptions* HighlightOptionsOf(const SDF::SlotGameDefinition& definition) {
    return definition.highlight_options ? &*definition.highlight_options : nullptr;
}

}

void GridManager::Awake() {
    signalHub = &GameHubOf(*this);
    signalHub->AddListener<Project::Slot::EnableIndividualReelsSignal>(*this, &GridManager::OnEnableIndividualReels);
    signalHub->AddListener<Project::Slot::PrepareReelsForSpinningSignal>(*this,
                                                                         &GridManager::OnPrepareReelsForSpinning);
    signalHub->AddListener<Project::Slot::AllReelsStoppedSignal>(*this, &GridManager::OnAllReelsStopped);
    signalHub->AddListener<Project::Slot::GetGridManagerSignal>(
        *this, [this](const std::function<void(GridManager&)>& answer) { answer(*this); });
    signalHub->AddListener<Project::Slot::SetHighlightOptionsSignal>(*this, &GridManager::OnSetHighlightOptions);
    auto& global = SignalHub::Global();
    global.AddListener<Project::DeviceManager::UpdatedScaleSignal>(*this, &GridManager::OnUpdateDeviceScale);
    global.AddListener<Project::SDF::BetChangedSignal>(*this, &GridManager::OnBetChanged);
    global.AddListener<Project::API::GetReelsCount>(
        *this, [this](const std::string& mode, const std::function<void(int)>& answer) {
            // Counts columns, not cells. A mode that was not built gives 0; unlike GetFrameData,
            // this does not fall back to main.
            auto found = spinModeToFrameData.find(mode);
            if (answer) answer(found == spinModeToFrameData.end() ? 0 : int(found->second.reels.size()));
        });
}

// A mode without a grid of its own gets the data of main. The answer is null as long as main is
// not built either, and the pointer ends with the grid, since DiscardGrid clears the map.
const GridManager::FrameData* GridManager::GetFrameData(const std::string& mode) const {
    auto found = spinModeToFrameData.find(mode);
    if (found == spinModeToFrameData.end()) found = spinModeToFrameData.find("main");
    return found == spinModeToFrameData.end() ? nullptr : &found->second;
}

void GridManager::OnBetChanged(int64_t bet) {
    // A bet that arrives before Initialize has found the pool is dropped; Initialize then sets the
    // first bet option of main, or 0 if there is none.
    if (symbolPoolManager) symbolPoolManager->SetCurrentBet(bet);
}

// --- building

Routine GridManager::Initialize(Machine machine) {
    reelControllerManager = machine.slot->GetInChildren<ReelControllerManager>(true);
    symbolPoolManager = machine.slot->GetInChildren<SymbolPoolManager>(true);
    auto* spinModes = machine.slot->GetInChildren<SpinModeManager>(true);
    if (!reelControllerManager || !symbolPoolManager || !spinModes)
        throw std::runtime_error("the machine lacks what its grid needs");
    auto definition = machine.sdf->root;
    auto main = definition->Definition<SDF::SlotGameDefinition>("main");
    OnBetChanged(main && !main->bet_options.empty() ? main->bet_options.front() : 0);
    // Needs both managers from above: one to clean up the controllers, the other to take the old
    // symbols back.
    DiscardGrid();

    // The pool comes first, because the controllers are handed it and InstantiateGrid fills the
    // reels from it.
    co_await symbolPoolManager->CreatePool(definition, machine.assetPath, spinModes->SpinModeToReelFrames());
    co_await reelControllerManager->Initialize(definition, symbolPoolManager, this);
    auto& assets = AddressablesManager::Instance();
    auto containerKey = [&](const char* name) { return fmt::format("{}/Prefabs/{}.prefab", machine.assetPath, name); };
    // The two containers are optional, as MakeReel can build a bare one in their place. The mask
    // has no such substitute, so its absence ends the setup.
    classicReelContainer = co_await assets.FindAddressable<Template>(containerKey(ClassicContainer));
    collapsingReelContainer = co_await assets.FindAddressable<Template>(containerKey(CollapsingContainer));
    symbolMask = co_await assets.FindAddressable<Template>("Prefabs/SymbolMask.prefab");
    if (!symbolMask) throw std::runtime_error("Prefabs/SymbolMask is missing");

    for (auto& [mode, gameMode] : definition->game_modes) {
        auto slot = definition->Definition<SDF::SlotGameDefinition>(mode);
        // A mode without a slot definition is skipped, while a failed build ends the loop and
        // leaves the modes after it without a grid.
        if (slot && !InstantiateGrid(mode, slot)) break;
    }
}

void GridManager::DiscardGrid() {
    reelControllerManager->CleanUp();
    for (auto& [mode, data] : spinModeToFrameData)
        for (auto* reels : {&data.reels, &data.individualReels})
            for (auto& reel : *reels) {
                if (!reel) continue;
                // The symbols go back to the pool before their container is destroyed, or they
                // would be destroyed with it. The loop ends because each return takes the symbol
                // out of the reel.
                while (reel->Object().ChildCount() > 0)
                    symbolPoolManager->ReturnSymbolObject(reel->Object().Child(reel->Object().ChildCount() - 1));
                reel->Object().Parent()->DestroyNow();
            }
    spinModeToFrameData.clear();
    SignalHub::Global().Dispatch<Project::UI::ReelCleanUpSignal>();
}

// False when no further mode can be built.
bool GridManager::InstantiateGrid(const std::string& mode, const std::shared_ptr<SDF::SlotGameDefinition>& definition) {
    auto& frames = Get<SpinModeManager>()->SpinModeToReelFrames();
    auto frame = frames.find(mode);
    // Place reads the world bounds of this renderer, so a frame without one cannot hold a grid.
    if (frame == frames.end() || !frame->second.reelFrame->Get<SpriteRenderer>()) return false;
    auto& heights = definition->reel_symbol_heights;
    if (heights.empty() || int(heights.size()) < definition->number_of_reels) {
        Log::Error("The mode {} does not say how high its reels are", mode);
        return false;
    }
    FrameData data{.gd = definition, .reelFramePair = frame->second};
    data.maxReelHeight = *std::max_element(heights.begin(), heights.end());
    if (!Measure(mode, data)) {
        Log::Error("The reel frame of the mode {} needs a picture: the size of its symbols depends on it", mode);
        return false;
    }

    // This is a reference: the fallback is written into the definition itself, so
    // OnPrepareReelsForSpinning later hands out the same strips.
    auto& strips = definition->display_reelstrips;
    if (strips.empty()) strips = definition->math_reelstrips;
    for (int i = 0; i < definition->number_of_reels; ++i) {
        auto& reel = MakeReel(*definition);
        reel.Initialize(i, *definition, *symbolPoolManager);
        FillReel(mode, reel, std::size_t(i) < strips.size() ? std::string_view(strips[std::size_t(i)]) : "");
        reelControllerManager->AddReel(mode, reel);
        data.reels.push_back(&reel);
        data.masks.push_back(&MakeMask(reel));
    }
    // Comes after the loop because the cells copy the symbols that their columns already hold. A
    // conditional mode gets its cells here too, though it does not use them until it is told to.
    if (definition->individual_reels != SDF::IndividualReelsType::DISABLED) MakeIndividualReels(mode, data);
    Place(mode, data);
    if (data.useIndividualReels) EnableDimming(data, false);
    if (mode != "main")
        for (auto& reel : data.reels)
            reel->Object().Parent()->SetActive(false);
    // The local data is moved from and must not be used below. From here on GetFrameData finds
    // this mode itself instead of falling back to main.
    spinModeToFrameData[mode] = std::move(data);
    reelControllerManager->InitializeStickySymbolController(mode, mode == "main" && definition->permanent_wilds);
    return true;
}

// In a container of its own, which also holds its mask and what is shown over it.
Reel& GridManager::MakeReel(const SDF::SlotGameDefinition& definition) {
    if (definition.spin_experience == SDF::SpinExperience::COLLAPSING)
        return MakeReel<CollapsingReel>(collapsingReelContainer, CollapsingContainer);
    return MakeReel<ClassicReel>(classicReelContainer, ClassicContainer);
}

// Uses the machine's own container if it holds a reel of this kind, and otherwise builds a plain
// container with a reel in it. The rest of the class reaches the container as the parent of the
// reel to move, hide or destroy it, so the reel has to sit directly under it.
template <class Kind>
Reel& GridManager::MakeReel(const Asset<Template>& own, const char* name) {
    auto& parent = reelControllerManager->Object();
    if (own) {
        auto& container = Instantiate(*own, {&parent});
        container.SetActive(true);
        if (auto* reel = container.GetInChildren<Kind>(true)) return *reel;
        Log::Error("The machine's {} has no reel of its kind", name);
        container.DestroyNow();
    }
    return SceneObject::Create("Reel", &SceneObject::Create(name, &parent)).template Add<Kind>();
}

SceneObject& GridManager::MakeMask(const Reel& reel) {
    // The mask goes beside the reel, not under it, because every child of a reel is treated as a
    // symbol.
    return Instantiate(*symbolMask, {reel.Object().Parent()});
}

void GridManager::FillReel(const std::string& mode, Reel& reel, std::string_view stripText) {
    auto strip = DisplayStrip::Shuffled(stripText);
    for (int i = 0; i < reel.SymbolCount(); ++i) {
        SceneObject* symbol = nullptr;
        // An empty strip, or a symbol that the pool cannot give, leads to a random symbol. Only a
        // mode for which that fails too is an error.
        if (!strip.IsEmpty()) symbol = symbolPoolManager->GetSymbolObject(mode, strip.Next(), reel.IsDimmingEnabled());
        if (!symbol) symbol = symbolPoolManager->GetRandomSymbol(mode, reel.IsDimmingEnabled());
        if (!symbol) throw std::runtime_error("the mode " + mode + " has no symbols");
        symbol->SetParent(&reel.Object(), false);
        symbol->SetAsFirstSibling(); // the strip runs upwards
        symbol->SetActive(true);
    }
    // Set after the loop, when the strip has moved past the symbols just placed, so the reel
    // continues with the ones that follow.
    reel.SetReelSymbolDisplayIds(strip);
}

template <class F>
void GridManager::ForEachCell(const FrameData& data, F action) {
    // Cells are numbered down each column in turn: with columns of 3 and 4 rows, row 2 of the
    // second column is cell 5. The individual reels and their masks are stored in this order, so
    // every access by cell has to go through the same numbering.
    std::size_t cell = 0;
    for (std::size_t column = 0; column < data.reels.size(); ++column)
        for (int row = 0; row < data.Rows(column); ++row)
            action(cell++, column, row);
}

void GridManager::MakeIndividualReels(const std::string& mode, FrameData& data) {
    data.useIndividualReels = data.gd->individual_reels == SDF::IndividualReelsType::ENABLED;
    ForEachCell(data, [&](std::size_t cell, std::size_t column, int row) {
        auto& reel = MakeReel(*data.gd);
        reel.InitializeIndividualReel(int(cell), *data.gd, *symbolPoolManager);
        auto& source = *data.reels[column];
        // Child numbers of a column and a cell differ by the row. With one hidden symbol above and
        // below, the cell of row 2 takes children 2, 3 and 4 of the column, and its middle one,
        // child 3, is what the column shows in that row.
        for (int i = 0; i < reel.SymbolCount(); ++i) {
            auto& id = source.Object().Child(row + i).Name();
            auto* symbol = symbolPoolManager->GetSymbolObject(mode, id, reel.IsDimmingEnabled());
            if (!symbol) symbol = symbolPoolManager->GetRandomSymbol(mode, reel.IsDimmingEnabled());
            symbol->SetParent(&reel.Object(), false);
            symbol->SetActive(true);
        }
        auto strip = source.ReelSymbolDisplayIds();
        for (int i = 0; i < row && !strip.IsEmpty(); ++i) // or the cells of a column would all spin alike
            strip.Next();
        reel.SetReelSymbolDisplayIds(strip);
        data.individualReels.push_back(&reel);
        auto& mask = MakeMask(reel);
        // Each cell gets its own band of sorting orders, so that its mask does not act on its
        // neighbours. For cell 2 the band runs from 6 down to 3, and Place gives the reel of that
        // cell the order 4.
        int front = OrdersOfACell * int(cell);
        mask.GetInChildren<SpriteMask>(true)->SetRange(std::string(MaskSortingLayer), front, front - OrdersOfACell);
        data.individualReelsMasks.push_back(&mask);
        reel.Object().Parent()->SetActive(false);
    });
}

// --- layout

bool GridManager::Measure(const std::string& mode, FrameData& data) {
    auto& frames = data.reelFramePair;
    // The frame is fitted before it is measured, because the size of a cell follows from the
    // fitted picture. A frame of 10 by 6 with 5 reels of at most 3 rows gives cells of 2 by 2.
    FitIntoSafeArea(*frames.reelFrameOverlay, *frames.reelFrameOverlay,
                    BackgroundData::SafeAreasOf(Object().Root(), mode), frames.anchoredObjToDefaultParent);
    Vec2 size = PictureSize(*frames.reelFrame);
    if (size.x <= 0 || size.y <= 0 || data.gd->number_of_reels <= 0 || data.maxReelHeight <= 0) return false;
    data.fSymWidth = size.x / float(data.gd->number_of_reels);
    data.fSymHeight = size.y / float(data.maxReelHeight); // the highest reel fills the frame
    return true;
}

void GridManager::Place(const std::string& mode, FrameData& data) {
    Box frame = data.reelFramePair.reelFrame->Get<SpriteRenderer>()->WorldBounds();
    Vec2 cell = data.Cell();
    float top = 0; // of the row above the window
    std::vector<Vec2> places;
    for (std::size_t i = 0; i < data.reels.size(); ++i) {
        float rows = float(data.Rows(i));
        char anchor = i < data.gd->reel_anchors.size() ? data.gd->reel_anchors[i] : 'C';
        // For a frame from 0 to 6, cells 2 high and a reel of 2 rows, T gives 7, B gives 5 and C
        // gives 6. The rows then lie one and two cells lower: at 5 and 3, at 3 and 1, or at 4 and
        // 2. A reel without an anchor is centred.
        switch (std::toupper(anchor)) {
        case 'T':
            top = frame.max.y + cell.y / 2;
            break;
        case 'B':
            top = frame.min.y + cell.y * (rows + 0.5f);
            break;
        case 'C':
            top = frame.Center().y + cell.y * (rows + 1) / 2;
            break;
        default:
            break; // as high as the reel before
        }
        places.push_back({frame.min.x + cell.x * (float(i) + 0.5f), top});
        PlaceReel(mode, data, *data.reels[i], places.back(), *data.masks[i]);
    }
    if (data.individualReels.empty()) return;
    ForEachCell(data, [&](std::size_t i, std::size_t column, int row) {
        // A cell's reel starts as many cells below the top of its column as its row number says,
        // which puts its one visible row exactly on that row of the column.
        PlaceReel(mode, data, *data.individualReels[i], places[column] - Vec2{0, cell.y * float(row)},
                  *data.individualReelsMasks[i], OrdersOfACell * (int(i) - 1) + 1);
    });
}

void GridManager::PlaceReel(const std::string& mode, const FrameData& data, Reel& reel, Vec2 position,
                            SceneObject& mask, std::optional<int> individualOrder) {
    Vec2 cell = data.Cell();
    reel.Object().Parent()->SetPosition(position);
    reel.Object().SetLocalPosition({});
    for (int i = 0; i < reel.Object().ChildCount(); ++i)
        reel.Object().Child(i).SetPosition(position - Vec2{0, cell.y * float(i + 1 - reel.Hidden().above)});
    reel.InitializeReelsSpinMode(mode, cell, nullptr, individualOrder);

    // Back to its natural size before it is measured, or a second call would measure the scale set
    // by the first. A mask of 1 by 1 over 3 rows of 2 by 2 cells is scaled to 2 by 6.
    mask.SetLocalScale(1);
    Vec2 size = mask.GetInChildren<SpriteMask>(true)->WorldBounds().Size();
    mask.SetLocalScale({cell.x / size.x, cell.y * float(reel.ReelHeight()) / size.y, 1});
    // The middle of the window: for 3 rows this is two cells below the reel's position, on the
    // second row.
    mask.SetPosition(position - Vec2{0, cell.y * float(reel.ReelHeight() + 1) / 2});
}

void GridManager::OnUpdateDeviceScale() {
    for (auto& [mode, data] : spinModeToFrameData) {
        // A mode whose frame cannot be measured now keeps its present layout.
        if (!Measure(mode, data)) continue;
        Place(mode, data);
        reelControllerManager->UpdateStickySymbolController(mode);
    }
    // Passed on to the game's hub only after the modes are placed, so its listeners find the new
    // cell sizes.
    signalHub->Dispatch<Project::DeviceManager::UpdatedScaleSignal>();
}

// --- around a spin

void GridManager::OnPrepareReelsForSpinning(const std::string& mode, int reelStripSet, bool isRespins) {
    auto found = spinModeToFrameData.find(mode);
    if (found == spinModeToFrameData.end()) return;
    auto& [name, data] = *found;
    // The cells are registered with the controller manager before the strips below are handed to
    // it.
    if (data.useIndividualReels) ShowIndividualReels(mode, data);

    // Strip sets count from 1, and anything lower means the regular strips. A number beyond the
    // last set, or a set without display strips, leaves the strips as they are.
    if (reelStripSet < 1) {
        reelControllerManager->SetDisplayReelStrips(data.gd->display_reelstrips, 0, isRespins);
    } else if (reelStripSet <= int(data.gd->reelstrip_sets.size())) {
        auto& strips = data.gd->reelstrip_sets[std::size_t(reelStripSet - 1)].display_reelstrips;
        if (!strips.empty()) reelControllerManager->SetDisplayReelStrips(strips, reelStripSet, isRespins);
    }
}

void GridManager::OnAllReelsStopped(const std::string& mode) {
    auto found = spinModeToFrameData.find(mode);
    if (found != spinModeToFrameData.end() && found->second.useIndividualReels) ShowRegularReels(mode, found->second);
}

void GridManager::OnEnableIndividualReels(const std::string& mode, bool enable) {
    auto found = spinModeToFrameData.find(mode);
    if (found == spinModeToFrameData.end()) return;
    auto& data = found->second;
    // Only conditional modes can be switched. The flag alone does not swap the reels: that happens
    // when the next spin is prepared.
    if (data.gd->individual_reels != SDF::IndividualReelsType::CONDITIONAL) return;
    data.useIndividualReels = enable;
    EnableDimming(data, !enable);
}

void GridManager::ShowReels(const std::string& mode, const FrameData& data, bool individual) {
    // The controller manager is to know just the set that is shown, so it is emptied first and
    // then given the reels in column or cell order. Hiding the container hides the mask along with
    // the reel.
    reelControllerManager->ClearReels(mode);
    for (auto& reel : individual ? data.reels : data.individualReels)
        reel->Object().Parent()->SetActive(false);
    for (auto& reel : individual ? data.individualReels : data.reels) {
        reel->Object().Parent()->SetActive(true);
        reelControllerManager->AddReel(mode, *reel);
    }
    reelControllerManager->EnableIndividualReels(mode, individual);
}

// The cells take over what their columns show.
void GridManager::ShowIndividualReels(const std::string& mode, FrameData& data) {
    ForEachCell(data, [&](std::size_t cell, std::size_t column, int row) {
        for (int i = 0; i < data.individualReels[cell]->SymbolCount(); ++i)
            ShowSameSymbol(mode, data.reels[column]->Object().Child(row + i), *data.individualReels[cell], i);
    });
    // Both sets are put back on their places before the visible one changes, so the swap does not
    // shift the picture.
    Place(mode, data);
    ShowReels(mode, data, true);
    reelControllerManager->UpdateStickySymbolController(mode);
}

void GridManager::ShowRegularReels(const std::string& mode, FrameData& data) {
    ForEachCell(data, [&](std::size_t cell, std::size_t column, int row) {
        auto& source = *data.individualReels[cell];
        auto& reel = *data.reels[column];
        // The hidden symbols come from the first cell and the last.
        int own = source.Hidden().above;
        // With one hidden symbol at each end and 3 rows, row 0 fills children 0 and 1 of the
        // column, row 1 fills child 2, and row 2 fills children 3 and 4. A column of a single row
        // takes all symbols of its cell.
        int first = row == 0 ? 0 : own, last = row == data.Rows(column) - 1 ? source.SymbolCount() - 1 : own;
        for (int i = first; i <= last; ++i)
            ShowSameSymbol(mode, source.Object().Child(i), reel, row + i);
        // The first cell is the one whose strip was not moved ahead in MakeIndividualReels, so the
        // column continues with that one.
        if (row == 0) reel.SetReelSymbolDisplayIds(source.ReelSymbolDisplayIds());
    });
    Place(mode, data);
    ShowReels(mode, data, false);
}

// --- symbols

void GridManager::ShowSameSymbol(const std::string& mode, SceneObject& source, Reel& reel, int index) {
    auto* symbol = &reel.Object().Child(index);
    bool isDimmed = IsDimmed(source);
    // A symbol that already matches in name and value stays and only has its dimming adjusted,
    // which saves a trip through the pool.
    if (symbol->Name() != source.Name() || ValueTextOf(*symbol) != ValueTextOf(source)) {
        ReplaceSymbol(mode, *symbol, isDimmed, source);
        // Read again, because the old symbol may be back in the pool. If the pool had no match,
        // the old one still stands at this index.
        symbol = &reel.Object().Child(index);
    } else if (isDimmed) {
        symbol->Get<SymbolHelper>()->ShowDimmingLayer();
    } else {
        symbol->Get<SymbolHelper>()->HideDimmingLayer();
    }
    symbol->SetActive(source.IsActive());
}

// By one that shows the same as the source, which may be the old one.
void GridManager::ReplaceSymbol(const std::string& mode, SceneObject& old, bool isDimmed, const SceneObject& source) {
    // The new symbol is fetched before the old one is returned, since the source, whose name and
    // value are read here, may be the old one. If the pool has none, the old one stays.
    auto* symbol = symbolPoolManager->GetSymbolObject(mode, source.Name(), isDimmed, ValueTextOf(source));
    if (!symbol) return;
    int index = old.SiblingIndex();
    symbol->SetParent(old.Parent(), false);
    symbol->SetActive(old.IsActive());
    symbol->SetPosition(old.Position());
    Reel::ScaleSymbol(*symbol, *symbolPoolManager, mode, GetFrameData(mode)->Cell());
    symbolPoolManager->ReturnSymbolObject(old);
    // The index is set only after the old symbol has left, or it would be off by one. When B of A,
    // B, C is replaced, index 1 puts the new symbol between A and C.
    symbol->SetSiblingIndex(index);
}

void GridManager::EnableDimming(FrameData& data, bool enable) {
    auto* options = HighlightOptionsOf(*data.gd);
    if (!options) return;
    for (auto& reel : data.reels) {
        // The list counts reels from 1 while reel ids start at 0, so the first reel is listed as
        // 1. Without a list, every column is meant.
        auto& listed = options->reel_list;
        if (!listed || std::find(listed->begin(), listed->end(), reel->ReelId() + 1) != listed->end())
            reel->EnableDimming(enable);
    }
}

void GridManager::OnSetHighlightOptions(const std::string& mode, const SDF::HighlightOptions* options) {
    auto found = spinModeToFrameData.find(mode);
    if (found == spinModeToFrameData.end()) return;
    auto& data = found->second;
    // Null brings back the options of the mode's own definition, which may be none.
    if (!options) options = HighlightOptionsOf(*data.gd);
    // The pool has to know the options before the loop below takes the replacements from it.
    symbolPoolManager->SetHighlightOptions(mode, options);
    for (auto& reel : data.useIndividualReels ? data.individualReels : data.reels) {
        reel->InitializeHighlightOptions(options);
        for (int i = 0; i < reel->Object().ChildCount(); ++i) {
            auto& symbol = reel->Object().Child(i);
            // Each symbol is swapped for a fresh one of the same name and value, so that it
            // follows the new options. ReplaceSymbol keeps the number and order of the children,
            // which lets the loop run by index.
            ReplaceSymbol(mode, symbol, reel->IsDimmingEnabled(), symbol);
        }
    }
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
}

// --- stuck symbols

void GridManager::SymbolsStuck(const std::string& mode,
                               const std::vector<std::map<int, Ref<StuckSymbol>>>& stuckSymbols) {
    auto found = spinModeToFrameData.find(mode);
    if (found == spinModeToFrameData.end() || !found->second.useIndividualReels) return;
    ForEachCell(found->second, [&](std::size_t cell, std::size_t column, int row) {
        // The outer list is indexed by column and the maps by row. A column beyond the list counts
        // as not stuck, and since every cell is set either way, cells that are no longer stuck are
        // enabled again.
        bool isStuck = column < stuckSymbols.size() && stuckSymbols[column].contains(row);
        found->second.individualReels[cell]->DisableReel(isStuck);
    });
}

void GridManager::ClearStuckSymbols(const std::string& mode) {
    auto found = spinModeToFrameData.find(mode);
    if (found == spinModeToFrameData.end()) return;
    // Covers both sets whichever is in use, so no reel stays disabled after a swap.
    for (auto* reels : {&found->second.individualReels, &found->second.reels})
        for (auto& reel : *reels)
            if (reel) reel->DisableReel(false);
}

}
