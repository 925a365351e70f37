// Which symbols of a reel lie on top: in the running order of the reel, lifted by the band that whoever animates a
// symbol gives it.
#pragma once

#include "engine/core/definition/SlotGameDefinition.h"
#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

class SymbolHelper;
class SymbolPoolManager;

class SortingOrderManager {
public:
    enum SortingOrderId {
        REEL_SYMBOL = 0,
        ANIMATING_SYMBOL = 100,
        EXPANDING_REEL_SYMBOL = 200,
        EXPLODING_WILD_SYMBOL = 300,
        RANDOM_WILD_SYMBOL = 400,
        MAX = 500
    };
    // On every symbol object.
    class SortingData : public Component {
    public:
        SortingOrderId sortingOrderId = REEL_SYMBOL;
        Ref<SceneObject> mirrorSortingOrder; // another symbol that always gets the same
    };

    // The symbols are the reel's children, from the top. With an individual order all of them get that one: it lies in
    // the range of their cell's own mask. Once given, it stays.
    void Initialize(SceneObject& reel, SymbolPoolManager& pool, SDF::ZSortOrder order, const std::string& mode,
                    std::optional<int> individualOrder = {});
    void ZOrderReel();
    void ResetSortingOrder(); // all lie level

    // Shows after the reel's next ZOrderReel; the signal Slot::ZOrderReel asks all reels for it.
    static void SetPreferentialSortingOrder(SceneObject& symbol, SortingOrderId id);
    static int GetMaxOrder() { return maxChildCount * MAX + 1; } // above every band of every reel
    // With its value, its dimming layer and the symbols that lie over it.
    static void SetSymbolSortingOrder(SceneObject& symbol, int order);

private:
    static inline int maxChildCount = 0;

    Ref<SceneObject> root;
    Ref<SymbolPoolManager> symbolPoolManager;
    SDF::ZSortOrder zsortOrder = SDF::ZSortOrder::BOTTOM_TO_TOP;
    std::string spinMode;
    std::optional<int> individualSortingOrder;
};

}
