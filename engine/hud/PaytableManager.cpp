/*
 * Builds a machine's paytable from its model and turns its pages by signal. Initialize loads the
 * model, dresses the buttons and makes a dot for each page; later signals open, turn and close the
 * panel. ShowPage moves the lit dot at once, while openPages calls back for the picture when it is
 * ready. pageSprites outlives the closing of the panel, openPages holds its list just while it is
 * open.
 */
#include "engine/hud/PaytableManager.h"

#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/signals/API.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client {

EXPOSE(PaytablePopupModel, Component, pages, panel, dot, dotEmpty, button, buttonPressed, leftArrow, leftArrowPressed,
       rightArrow, rightArrowPressed)
EXPOSE(PaytableManager, Component, dotsRoot, payTablePanel, dotPrefab, pageRenderer, arrowLeftButton, arrowRightButton,
       closePaytableButton, dotOffset)

void PaytableManager::Awake() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::Paytable::ActivatePanelSignal>(*this, &PaytableManager::ActivatePanel);
    hub.AddListener<Project::Paytable::DeactivatePanelSignal>(*this, &PaytableManager::DeactivatePanel);
    hub.AddListener<Project::Paytable::ArrowLeftSignal>(*this, [this] { ShowPage(pageIndex - 1); });
    hub.AddListener<Project::Paytable::ArrowRightSignal>(*this, [this] { ShowPage(pageIndex + 1); });
    hub.AddListener<Project::API::GetPaytablePopupModelSignal>(*this, [this] {
        SignalHub::Global().Dispatch<Project::API::PaytablePopupModelSignal>(paytablePopupModel.Get());
    });
}

Routine PaytableManager::Initialize(Machine machine) {
    paytablePopupModel = nullptr;
    // The list is emptied before the objects go, so ShowDot finds no dot that is being destroyed.
    for (auto& dot : std::exchange(dots, {}))
        if (dot) dot->Object().Destroy();
    pageIndex = 0;
    paytablePopupModelPrefab = co_await AddressablesManager::Instance().FindAddressable<Template>(
        machine.assetPath + "/Prefabs/PaytablePopupModel.prefab");
    if (!paytablePopupModelPrefab) co_return;
    paytablePopupModel = paytablePopupModelPrefab->Root().Get<PaytablePopupModel>();
    if (!paytablePopupModel) co_return;
    auto& model = *paytablePopupModel;
    // SetSprites takes the pressed picture first, and takes neither if one of the two is missing.
    if (arrowLeftButton) arrowLeftButton->SetSprites(model.leftArrowPressed, model.leftArrow);
    if (arrowRightButton) arrowRightButton->SetSprites(model.rightArrowPressed, model.rightArrow);
    if (closePaytableButton) closePaytableButton->SetSprites(model.buttonPressed, model.button);
    pageSprites = model.pages;
    dotFocused = model.dot;
    dotUnfocused = model.dotEmpty;
    if (dotPrefab && dotFocused && dotUnfocused) MakeDots();
}

// The row has its middle at the template's place.
void PaytableManager::MakeDots() {
    int count = int(pageSprites.size());
    auto place = dotPrefab->Position();
    // Four pages at an offset of 0.7 shift the start by 0.7 * 3 / 2 = 1.05 to the left; the dots
    // then stand at -1.05, -0.35, 0.35 and 1.05.
    place.x -= dotOffset * float(count - 1) / 2;
    for (int i = 0; i < count; ++i, place.x += dotOffset) {
        auto& dot = Instantiate(*dotPrefab, {dotsRoot.Get(), &place});
        dot.SetLocalScale(dotPrefab->LocalScale());
        dot.SetActive(true);
        // Added even without a renderer, so that a dot's index stays that of its page.
        dots.push_back(dot.Get<SpriteRenderer>());
        ShowDot(i, i == 0 ? dotFocused : dotUnfocused);
    }
}

void PaytableManager::ActivatePanel() {
    // Must come before ShowPage, which asks openPages for a page. It gets a copy, so closing
    // leaves pageSprites whole.
    openPages.Open(pageSprites);
    if (payTablePanel) payTablePanel->SetActive(true);
    ShowPage(0);
}

void PaytableManager::DeactivatePanel() {
    if (payTablePanel) payTablePanel->SetActive(false);
    openPages.Close();
    // Sent last, when the panel is hidden: the slot menu comes back on it.
    SignalHub::Global().Dispatch<Project::Paytable::OnDeactivatedPanel>();
}

void PaytableManager::ShowPage(int index) {
    int count = int(pageSprites.size());
    if (count == 0) return;
    ShowDot(pageIndex, dotUnfocused);
    // With 5 pages, left from page 0 gives (-1 + 5) % 5 = 4, and right from page 4 gives (5 + 5) %
    // 5 = 0.
    pageIndex = (index + count) % count;
    openPages.TurnTo(std::size_t(pageIndex), *this, [this] {
        if (pageRenderer) pageRenderer->SetSprite(pageSprites[std::size_t(pageIndex)]);
    });
    ShowDot(pageIndex, dotFocused);
}

void PaytableManager::ShowDot(int index, const Asset<Sprite>& sprite) {
    // A negative index turns into a huge one and fails the same test as one past the end.
    if (std::size_t(index) < dots.size() && dots[std::size_t(index)]) dots[std::size_t(index)]->SetSprite(sprite);
}

}
