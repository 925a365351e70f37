// Lays out the reels of every slot mode in the mode's frame, whose picture is as large as the grid, and fills them with
// symbols. In some modes each cell spins by itself: then every column has a reel a cell as well, and the two change
// places around each spin, so that between spins the columns show the result.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/spin/ReelControllerManager.h"
#include "engine/reels/ReelFrames.h"
#include "engine/reels/symbols/SymbolPoolManager.h"

namespace KVR::SlotEngine::Client {

class GridManager : public Component, public MachinePart {
public:
    struct FrameData {
        std::shared_ptr<SDF::SlotGameDefinition> gd;
        ReelFramePair reelFramePair;
        float fSymWidth = 0, fSymHeight = 0; // of a cell, in world units
        int maxReelHeight = 0;
        std::vector<Ref<Reel>> reels; // columns, from the left
        std::vector<Ref<SceneObject>> masks;
        std::vector<Ref<Reel>> individualReels; // cells, column by column, from the top; may be empty
        std::vector<Ref<SceneObject>> individualReelsMasks;
        bool useIndividualReels = false; // the next spin runs on the cells

        Vec2 Cell() const { return {fSymWidth, fSymHeight}; }
        int Rows(std::size_t reel) const { return gd->reel_symbol_heights[reel]; }
    };

    Routine Initialize(Machine machine) override;
    // That of "main" for a mode without reels. None when there is no grid at all.
    const FrameData* GetFrameData(const std::string& mode) const;

    // A cell with a stuck symbol does not spin. For each reel, its stuck symbols by row.
    void SymbolsStuck(const std::string& mode, const std::vector<std::map<int, Ref<StuckSymbol>>>& stuckSymbols);
    void ClearStuckSymbols(const std::string& mode);

protected:
    void Awake() override;

private:
    void DiscardGrid();
    bool InstantiateGrid(const std::string& mode, const std::shared_ptr<SDF::SlotGameDefinition>& definition);
    Reel& MakeReel(const SDF::SlotGameDefinition& definition);
    template <class Kind>
    Reel& MakeReel(const Asset<Template>& own, const char* name);
    SceneObject& MakeMask(const Reel& reel);
    void FillReel(const std::string& mode, Reel& reel, std::string_view strip);
    void MakeIndividualReels(const std::string& mode, FrameData& data);

    bool Measure(const std::string& mode, FrameData& data);
    void Place(const std::string& mode, FrameData& data);
    void PlaceReel(const std::string& mode, const FrameData& data, Reel& reel, Vec2 position, SceneObject& mask,
                   std::optional<int> individualOrder = {});

    // Calls action(cell, column, row).
    template <class F>
    static void ForEachCell(const FrameData& data, F action);
    void ShowIndividualReels(const std::string& mode, FrameData& data);
    void ShowRegularReels(const std::string& mode, FrameData& data);
    void ShowReels(const std::string& mode, const FrameData& data, bool individual);
    void ShowSameSymbol(const std::string& mode, SceneObject& source, Reel& reel, int index);
    void ReplaceSymbol(const std::string& mode, SceneObject& old, bool isDimmed, const SceneObject& source);
    static void EnableDimming(FrameData& data, bool enable);

    void OnEnableIndividualReels(const std::string& mode, bool enable);
    void OnPrepareReelsForSpinning(const std::string& mode, int reelStripSet, bool isRespins);
    void OnAllReelsStopped(const std::string& mode);
    void OnSetHighlightOptions(const std::string& mode, const SDF::HighlightOptions* options);
    void OnUpdateDeviceScale();
    void OnBetChanged(int64_t bet);

    Ref<ReelControllerManager> reelControllerManager;
    Ref<SymbolPoolManager> symbolPoolManager;
    Asset<Template> classicReelContainer, collapsingReelContainer, symbolMask;
    std::map<std::string, FrameData> spinModeToFrameData;
    SignalHub* signalHub = nullptr;
};

}
