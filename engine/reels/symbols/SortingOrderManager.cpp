/*
 * Gives a reel's symbols their drawing order by walking the reel's children and counting up, with
 * a band added for symbols that are being animated. Initialize must come first, as without a root
 * the other reel methods return at once. Bands are stored on the symbols and reach the renderers
 * with the next ZOrderReel.
 */
#include "engine/reels/symbols/SortingOrderManager.h"

#include "engine/reels/symbols/SymbolHelper.h"
#include "engine/reels/symbols/SymbolPoolManager.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

using SortingData = SortingOrderManager::SortingData;
EXPOSE(SortingData, Component)

void SortingOrderManager::Initialize(SceneObject& reel, SymbolPoolManager& pool, SDF::ZSortOrder order,
                                     const std::string& mode, std::optional<int> individualOrder) {
    root = &reel;
    symbolPoolManager = &pool;
    zsortOrder = order;
    spinMode = mode;
    if (individualOrder) individualSortingOrder = individualOrder;
    // Shared by all reels and never lowered, so GetMaxOrder holds for the largest reel so far.
    maxChildCount = std::max(maxChildCount, reel.ChildCount());
}

void SortingOrderManager::SetSymbolSortingOrder(SceneObject& symbol, int order) {
    constexpr int OrdersOfASymbol = 3; // itself, its value, its dimming layer
    // Follows the chain of tagged symbols: order 7 gives the first one 7, 8 and 9, and the one
    // over it 10, 11 and 12. An object without a helper ends the chain.
    for (SceneObject* object = &symbol; object; order += OrdersOfASymbol) {
        auto* helper = object->Get<SymbolHelper>();
        if (!helper) return;
        if (auto* renderer = helper->SymbolRenderer()) renderer->SetOrder(order);
        if (auto* value = helper->ValueRenderer()) value->SetOrder(order + 1);
        if (auto* dimming = helper->DimmingRenderer()) dimming->SetOrder(order + 2);
        object = helper->taggedSymbol.Get();
    }
}

void SortingOrderManager::ZOrderReel() {
    if (!root) return;
    auto symbols = root->Children();
    int last = 0;
    bool lastWasOversized = false;
    for (std::size_t i = 0; i < symbols.size(); ++i) {
        bool upwards = zsortOrder == SDF::ZSortOrder::TOP_TO_BOTTOM;
        // Whoever is visited later gets the higher order, so walking from the last child puts the
        // first one on top.
        auto& symbol = *symbols[upwards ? symbols.size() - 1 - i : i];
        if (individualSortingOrder) {
            SetSymbolSortingOrder(symbol, *individualSortingOrder);
            continue;
        }
        auto* helper = symbol.Get<SymbolHelper>();
        // A symbol that draws nothing leaves the running order as it was for the next one.
        if (!helper || !helper->SymbolRenderer()) {
            SetSymbolSortingOrder(symbol, 0);
            continue;
        }
        // A symbol after an oversized one steps back below it.
        bool isOversized = symbolPoolManager->GetIsOversizedSymbol(spinMode, symbol.Name());
        // Normal, oversized, normal, normal get 1, 2, 1, 2; two oversized ones in a row still
        // count up.
        last += isOversized || !lastWasOversized ? 1 : -1;
        lastWasOversized = isOversized;
        auto* data = symbol.Get<SortingData>();
        // Multiplying by the number of symbols keeps bands apart, since the running order can't
        // exceed that number: with 5 symbols, ANIMATING_SYMBOL adds 500.
        int order = last + (data ? data->sortingOrderId * int(symbols.size()) : 0);
        SetSymbolSortingOrder(symbol, order);
        if (data && data->mirrorSortingOrder) SetSymbolSortingOrder(*data->mirrorSortingOrder, order);
    }
}

void SortingOrderManager::ResetSortingOrder() {
    if (!root) return;
    for (auto* symbol : root->Children())
        SetSymbolSortingOrder(*symbol, 0);
}

void SortingOrderManager::SetPreferentialSortingOrder(SceneObject& symbol, SortingOrderId id) {
    auto& data = symbol.GetOrAdd<SortingData>();
    data.sortingOrderId = id;
    // The mirror carries the band itself too, so a reel that orders it lifts it as well.
    if (data.mirrorSortingOrder) data.mirrorSortingOrder->GetOrAdd<SortingData>().sortingOrderId = id;
}

}
