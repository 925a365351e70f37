// The machine's paytable: a panel with its pages, a row of dots and arrows. It also hands the pages to whoever shows
// them in another way.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/hud/HudButtons.h"
#include "engine/hud/PaytablePages.h"

namespace KVR::SlotEngine::Client {

// On the machine's template "PaytablePopupModel".
class PaytablePopupModel : public Component {
public:
    std::vector<Asset<Sprite>> pages;
    Asset<Sprite> panel, dot, dotEmpty, button, buttonPressed, leftArrow, leftArrowPressed, rightArrow,
        rightArrowPressed;
};

class PaytableManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;

private:
    void MakeDots();
    void ActivatePanel();
    void DeactivatePanel();
    void ShowPage(int index); // counts around
    void ShowDot(int index, const Asset<Sprite>& sprite);

    Asset<Template> paytablePopupModelPrefab;
    Ref<PaytablePopupModel> paytablePopupModel;
    std::vector<Asset<Sprite>> pageSprites;
    PaytablePages openPages;
    Asset<Sprite> dotFocused, dotUnfocused;
    std::vector<Ref<SpriteRenderer>> dots;
    int pageIndex = 0;

    Ref<SceneObject> dotsRoot, payTablePanel, dotPrefab;
    Ref<SpriteRenderer> pageRenderer;
    Ref<PaytableArrowLeftButton> arrowLeftButton;
    Ref<PaytableArrowRightButton> arrowRightButton;
    Ref<ClosePaytableButton> closePaytableButton;
    float dotOffset = 0.7f;
};

}
