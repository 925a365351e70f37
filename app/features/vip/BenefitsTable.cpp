/*
 * Fills the table of tier benefits and turns its pages. The table's controller writes the model's
 * texts into one column for each tier and marks the player's own. The swipe controller takes a
 * page from a tier, a button or a swipe; all three end in TurnTo, which sets the target that
 * Update then glides to. While a drag lasts, Update leaves the scroll view alone.
 */
#include "app/features/vip/BenefitsTable.h"

#include "runtime/core/Clock.h"
#include "runtime/data/JsonFields.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace App {

JSON_FIELDS(TierBenefitsData,
            JSON_KEYS(TierBenefitsData, Bronze, Silver, Gold, Platinum, Emerald, Diamond, BlackDiamond))
JSON_FIELDS(VIPBenefitsModel::Rows, JSON_KEYS(VIPBenefitsModel::Rows, CoinPackages, LevelUpBonus, WheelOfTavrens,
                                              HourlySpin, VipPoints, StoreBonus))
JSON_FIELDS(VIPBenefitsModel, JSON_KEYS(VIPBenefitsModel, TierBenefits))
EXPOSE(BenefitsTableController, Component, Bronze, Silver, Gold, Platinum, Emerald, Diamond, BlackDiamond,
       selectedTierColumns, selectedTierHeaders, scrollView)
EXPOSE(BenefitsSwipeController, Component, pageXPos, pageBtns, scrollView, smoothing, CheckPages, MoveNextPage,
       MovePreviousPage)

namespace {

constexpr float ShortestSwipe = 100; // pixels

// Keeps a table's heads in line with its cells, after those have moved.
class ScrollCopyPosition : public Component {
    void LateUpdate() override {
        const Vec3 own = Object().Position(), other = copyFrom->Position();
        const Vec3 copied{X ? other.x : own.x, Y ? other.y : own.y, own.z};
        if (copied != own) Object().SetPosition(copied);
    }

    Ref<SceneObject> copyFrom;
    bool X = false, Y = false;
};

}

EXPOSE(ScrollCopyPosition, Component, copyFrom, X, Y)

void BenefitsTableController::Init(const VIPBenefitsModel& model) {
    const auto& all = model.TierBenefits;
    // The order is that of the texts within each column: the third text gets WheelOfTavrens. A
    // column needs at least six of them.
    const TierBenefitsData* rows[] = {&all.CoinPackages, &all.LevelUpBonus, &all.WheelOfTavrens,
                                      &all.HourlySpin,   &all.VipPoints,    &all.StoreBonus};
    auto fill = [&](SceneObject& column, std::string TierBenefitsData::*tier) {
        const auto cells = column.GetAllInChildren<Text>();
        for (std::size_t row = 0; row < std::size(rows); ++row)
            cells.at(row)->SetText(rows[row]->*tier);
    };
    fill(*Bronze, &TierBenefitsData::Bronze);
    fill(*Silver, &TierBenefitsData::Silver);
    fill(*Gold, &TierBenefitsData::Gold);
    fill(*Platinum, &TierBenefitsData::Platinum);
    fill(*Emerald, &TierBenefitsData::Emerald);
    fill(*Diamond, &TierBenefitsData::Diamond);
    fill(*BlackDiamond, &TierBenefitsData::BlackDiamond);

    const auto& tier = _playerProfileManager->TierInfo.Value();
    // Counting starts at 1 in both lists: with a CurrentTier of 3 the third entry lights up.
    // Without tier info all are switched off.
    for (auto* highlights : {&selectedTierColumns, &selectedTierHeaders})
        for (int64_t number = 1; auto& highlight : *highlights)
            highlight->SetActive(tier && tier->CurrentTier == number++);
}

void BenefitsSwipeController::Init(int64_t tier) {
    currentTier = tier;
    // Centres the player's tier where it can: tier 4 gives page 2, while tiers 1 and 2 give page
    // 0, and 6 and 7 give page 4. A tier outside 1 to 7 keeps the page.
    TurnTo(tier >= 1 && tier <= 7 ? std::clamp(int(tier) - 2, 0, LastPage) : currentPage);
}

void BenefitsSwipeController::TurnTo(int page) {
    currentPage = page;
    isDrag = false;
    SetPageButton(page);
}

void BenefitsSwipeController::SetPageButton(int page) {
    // Three buttons stand for five pages: 0 has the first, 4 the last, and 1 to 3 share the middle
    // one.
    pageBtns.at(page <= 0 ? 0 : page >= LastPage ? 2 : 1)->SetOnQuietly(true);
}

void BenefitsSwipeController::CheckPages() {
    const int pages[] = {0, MiddlePage(), LastPage};
    for (std::size_t i = 0; i < std::size(pages); ++i)
        if (pageBtns.at(i)->IsOn()) return TurnTo(pages[i]);
}

void BenefitsSwipeController::Update() {
    if (isDrag) return;
    const Vec2 now = scrollView->ContentPosition();
    const float way = pageXPos.at(std::size_t(currentPage)) - now.x;
    // Each frame covers a share of the way that is left: 0.02 seconds at a smoothing of 5 gives a
    // tenth, so 10 of 100. A long frame is clamped to the whole way and does not overshoot.
    if (std::abs(way) > 0.01f)
        scrollView->SetContentPosition({now.x + way * Clamp01(Time::Delta() * smoothing), now.y});
}

void BenefitsSwipeController::OnDragBegin(const PointerEvent& event) {
    isDrag = true;
    _startX = event.pressPosition.x;
    // Held still until OnDrag has seen which way the pointer goes.
    scrollView->SetVertical(false);
}

void BenefitsSwipeController::OnDrag(const PointerEvent& event) {
    draggingY = std::abs(event.delta.y) > std::abs(event.delta.x);
    scrollView->SetVertical(draggingY);
}

void BenefitsSwipeController::OnDragEnd(const PointerEvent& event) {
    // A vertical drag scrolls the rows and must not turn the page.
    if (draggingY) return;
    if (_startX - event.position.x > ShortestSwipe)
        MoveNextPage();
    else
        MovePreviousPage();
}

}
