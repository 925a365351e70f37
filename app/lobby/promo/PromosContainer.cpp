/*
 * Turns the promo data into boxes, one for each position, and rebuilds them all whenever new data
 * comes. Each box gets its own pages, and its taps go to the click handler together with the box
 * itself, which serves as owner for whatever the handler waits for.
 */
#include "app/lobby/promo/PromosContainer.h"

#include "app/lobby/promo/IPromoClickHandler.h"
#include "app/net/data/PromoBoxDataManager.h"

namespace App {

EXPOSE(PromosContainer, Component, _promoBoxPrefab)

void PromosContainer::Start() {
    _promoBoxDataManager->PromoBoxData.Subscribe(*this, [this](const PromoBoxes& data) {
        Init(data, [this](PromoBoxContainer& box, const PromoBoxData& page) { _promoClickHandler->Handle(box, page); });
    });
}

void PromosContainer::Init(const PromoBoxes& data, OnItemClick onItemClick) {
    // Old boxes go at once, so they do not stand beside the new ones.
    for (PromoBoxContainer* box : Boxes())
        box->Object().DestroyNow();
    Object().SetActive(!data.empty());
    for (std::size_t position = 1; position <= data.size(); ++position) {
        // Keys are positions written as text, counted from 1. Looking them up by number keeps "10"
        // after "2", whatever order the map has.
        const auto pages = data.find(std::to_string(position));
        if (pages == data.end()) continue;
        PromoBoxContainer& box = Instantiate(*_promoBoxPrefab, {.parent = &Object(), .container = &*_diContainer});
        box.Object().SetName(fmt::format("Box{}", position));
        // Owned by the box, so the subscription that refers to it does not outlast it.
        if (onItemClick)
            box.OnClick.Subscribe(box, [&box, onItemClick](const PromoBoxData& page) { onItemClick(box, page); });
        box.Init(pages->second);
    }
}

void PromosContainer::ScaleContainers(float value, float duration, const std::function<void()>& onComplete) {
    const auto boxes = Boxes();
    // With no duration only the last box gets onComplete, so it is handed over once; otherwise
    // each box gets it. Without boxes it is not called.
    const bool isAtOnce = duration <= 0;
    for (PromoBoxContainer* box : boxes)
        box->Scale(value, duration, isAtOnce && box != boxes.back() ? nullptr : onComplete);
}

void PromosContainer::FadeContainers(float value, float duration, const std::function<void()>& onComplete) {
    // Each box receives onComplete, so it has to cope with being called once per box.
    for (PromoBoxContainer* box : Boxes())
        box->Fade(value, duration, onComplete);
}

}
