// What every tier brings, three tiers a page.
#pragma once

#include "app/features/profile/IPlayerProfileManager.h"
#include "runtime/streams/Container.h"
#include "runtime/ui/ScrollView.h"
#include "runtime/ui/Toggle.h"

namespace App {

struct TierBenefitsData {
    std::string Bronze, Silver, Gold, Platinum, Emerald, Diamond, BlackDiamond;
};

struct VIPBenefitsModel {
    struct Rows {
        TierBenefitsData CoinPackages, LevelUpBonus, WheelOfTavrens, HourlySpin, VipPoints, StoreBonus;
    };
    Rows TierBenefits;
};

class BenefitsTableController : public Component {
public:
    void Init(const VIPBenefitsModel& model);

private:
    void OnEnable() override { scrollView->SetVerticalPosition(1); }

    Injected<IPlayerProfileManager> _playerProfileManager;

    Ref<SceneObject> Bronze, Silver, Gold, Platinum, Emerald, Diamond, BlackDiamond; // each holds a text for each row
    std::vector<Ref<SceneObject>> selectedTierColumns, selectedTierHeaders;
    Ref<ScrollView> scrollView;
};

// Beside the table's scroll view. Of its five pages a player meets three: the first, the last, and that of their tier.
class BenefitsSwipeController : public Component, public DragHandler {
public:
    void Init(int64_t tier);
    void SetPageButton(int page);
    void MoveNextPage() { TurnTo(currentPage == 0 ? MiddlePage() : LastPage); }
    void MovePreviousPage() { TurnTo(currentPage == LastPage ? MiddlePage() : 0); }
    void CheckPages();

    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;

private:
    static constexpr int LastPage = 4;

    void Update() override;
    int MiddlePage() const { return currentTier == 3 ? 1 : currentTier == 4 ? 2 : 3; }
    void TurnTo(int page);

    std::vector<float> pageXPos;
    std::vector<Ref<Toggle>> pageBtns;
    Ref<ScrollView> scrollView;
    float smoothing = 5;

    int currentPage = 0;
    int64_t currentTier = 0;
    bool isDrag = false, draggingY = false;
    float _startX = 0;
};

}
