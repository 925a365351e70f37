/*
 * Ties a tab's look and its panel to its toggle. RefreshState shows the panel and the selected
 * look just while the toggle is on, and runs both when the toggle changes and when a panel is set.
 * A press shows one of two tooltips; the name's can also come by itself, through a routine that
 * starts whenever the tab is enabled and waits for a quiet lobby. Both ways meet in
 * ShowNameTooltip, whose flag lets it through once until the tab is disabled.
 */
#include "app/lobby/categories/CategoryTab.h"

#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(CategoryTab, Component, _selectedContainer, _dividerObject, _tooltip, _nameTooltip, _toggle, _selectedImage,
       _normalIcon, _selectedIcon, _titleTexts, _selectedPanelSprites)

namespace {

constexpr float DimmedAlpha = 0.6f;
constexpr double TooltipFirstWait = 1, TooltipLastWait = 0.3; // seconds, around so many quiet frames:
constexpr int TooltipQuietFrames = 50;

}

void CategoryTab::Init(std::string_view title, Asset<Sprite> normalIcon, Asset<Sprite> selectedIcon) {
    SetTitle(title);
    if (normalIcon) _normalIcon->SetSprite(std::move(normalIcon));
    if (selectedIcon) _selectedIcon->SetSprite(std::move(selectedIcon));
}

void CategoryTab::Init(std::string_view title, const std::string& normalIconUrl, const std::string& selectedIconUrl) {
    SetTitle(title);
    if (!normalIconUrl.empty()) _imageDownloadManager->LoadImage(normalIconUrl, _normalIcon);
    if (!selectedIconUrl.empty()) _imageDownloadManager->LoadImage(selectedIconUrl, _selectedIcon);
}

void CategoryTab::SetTitle(std::string_view title) {
    for (const auto& text : _titleTexts)
        text->SetText(title);
    // Undoes an earlier DisableToggle, so a kept tab can be chosen again once its category has
    // machines.
    _toggle->SetEnabled(true);
}

void CategoryTab::SetDisabled(bool disabled) {
    _disabled = disabled;
    _normalIcon->SetAlpha(disabled ? DimmedAlpha : 1);
}

void CategoryTab::SetPositionType(CategoryTabPositionType type) {
    // A position without a sprite leaves the image unchanged.
    if (auto sprite = _selectedPanelSprites.find(EnumName(type)); sprite != _selectedPanelSprites.end())
        _selectedImage->SetSprite(sprite->second);
}

void CategoryTab::SetPanel(CategoryPanel* panel) {
    _panel = panel;
    RefreshState();
}

void CategoryTab::SetToggleGroup(ToggleGroup& group) {
    _toggle->SetGroup(&group);
    _toggle->onValueChanged.Add(*this, [this](bool) { RefreshState(); }); // also while the lobby is hidden
}

void CategoryTab::OnDisable() {
    _autoTooltip.Stop();
    _nameTooltipShown = false;
}

void CategoryTab::RefreshState() {
    // The toggle may change before the tab has been given a panel.
    if (!_panel) return;
    _panel->SetActive(IsOn());
    _selectedContainer->SetActive(IsOn());
}

void CategoryTab::OnPointerDown(const PointerEvent&) {
    if (OnPointerDownAction) OnPointerDownAction();
    // An empty category that is also dimmed by the config shows its name; the other tooltip is
    // left for a toggle that is off without _disabled.
    if (_toggle->IsEnabled() || _disabled)
        ShowNameTooltip();
    else
        _tooltip->Toggle();
}

void CategoryTab::ShowNameTooltip() {
    // The text is tested first, so a tab without one doesn't use up its single showing.
    if (!_nameTooltip->HasText() || std::exchange(_nameTooltipShown, true)) return;
    _autoTooltip.Stop();
    _nameTooltip->Toggle();
}

void CategoryTab::HideTooltips() {
    _nameTooltip->Hide();
    _tooltip->Hide();
}

Routine CategoryTab::ShowNameTooltipWhenQuiet() {
    co_await Seconds(TooltipFirstWait);
    if (!IsOn()) co_return;
    // Quiet frames are added up and need not follow each other: a busy one adds 0 but doesn't
    // reset the count. With 10 busy frames in between, the loop takes 60.
    for (int quiet = 0; quiet < TooltipQuietFrames; quiet += IsLobbyQuiet())
        co_await NextFrame();
    co_await Seconds(TooltipLastWait);
    // Asked again, as the player may have gone to another tab during the wait.
    if (IsOn()) ShowNameTooltip();
}

bool CategoryTab::IsLobbyQuiet() const {
    const ICrmManager& crm = *_crmManager;
    return _covers->IsFree() && !crm.IsWaitingForResponse.Value() && !crm.IsPendingPopup() &&
           !crm.IsWaitingForAssets() && !_wotManager->IsWaitingToShowInCurrentState();
}

}
