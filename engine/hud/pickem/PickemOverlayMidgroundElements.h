// A pick'em board that lies on the reels: each cell of a rectangle becomes a location, numbered down each column. Its
// cover is a template, or a copy of the symbol there.
#pragma once

#include "engine/hud/pickem/PickemMatchGameMidgroundElements.h"
#include "engine/reels/GridManager.h"

namespace KVR::SlotEngine::Client {

class PickemOverlayMidgroundElements : public PickemMatchGameMidgroundElementsBase {
protected:
    void Awake() override;
    void TakeLocations() override;
    void FitPrize(PickemMatchButton& location, bool isMissed) override;
    void ShowMissedWithoutPrize(PickemMatchButton&) override {} // it keeps its cover

private:
    void MakeLocation(const std::string& name, SceneObject& symbol);
    void FollowReels();
    void LayOn(SceneObject& location, const SceneObject& symbol) const;
    SceneObject* CreatePickStateObjectFromPrefab(const SceneObject& symbol, const Ref<SceneObject>& prefab,
                                                 PickemMatchButton& location, const char* stateName);
    static SceneObject* CreatePickStateFromSymbol(const SceneObject& symbol, PickemMatchButton& location,
                                                  const char* stateName);
    void ScalePickObject(Drawable* renderer, SDF::ScaleStyle style) const;
    Vec2 Cell() const;

    std::vector<int> overlapyRowColPickemDimensions{0, 0};      // rows, columns
    std::vector<int> reelRowColStartingPos{0, 0};               // first row and reel, from 0
    SDF::ScaleStyle prizeScaleStyle = SDF::ScaleStyle::UNIFORM; // NONE: that of the symbol below
    Ref<SceneObject> beforePickPrefab, afterPickPrefab, missedPickPrefab;

    Ref<GridManager> gridManager;
    std::string _reelsMode = "main";
    std::vector<std::pair<Ref<SceneObject>, Ref<SceneObject>>> _locationsOnSymbols;
};

}
