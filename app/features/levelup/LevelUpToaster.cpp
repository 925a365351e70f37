/*
 * Shows a new level on a panel: level, VIP and coins at once, the unlocked benefits a moment
 * later. SetLevelData comes first, as it stores the level and blanks what an earlier one left.
 * PlayIntro or Show then sets an animator trigger, and the animation itself calls ShowBenefits,
 * which reads the stored level. Show also starts the timer that reports completion, but hiding is
 * left to whoever calls Hide.
 */
#include "app/features/levelup/LevelUpToaster.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(LevelUpToaster, Component, _benefitIconsPanel1, _benefitIconsPanel2, _benefitsPanel, _iconsPanel1, _iconsPanel2,
       _animator, _levelText, _vipText, _coinsText, _sound, ShowBenefits)
ANIMATION_NEEDS(LevelUpToaster, "_animator", Trigger("intro"), Trigger("level_up_vip"), Trigger("hide"),
                Call("ShowBenefits"))

namespace {

constexpr double ShowSeconds = 2.1;
constexpr int IconsInPanel = 2;

}

// The level is copied because ShowBenefits needs it later, when the animation calls it. Until then
// the panels and every icon stay off, so that icons of the previous level can't appear among the
// new ones.
void LevelUpToaster::SetLevelData(const LevelData& level) {
    _levelData = level;
    for (auto& part : {_benefitsPanel, _iconsPanel1, _iconsPanel2})
        part->SetActive(false);
    for (auto* icons : {&_benefitIconsPanel1, &_benefitIconsPanel2})
        for (auto& icon : *icons)
            icon->SetActive(false);
    _levelText->SetText(std::to_string(level.Level));
    _vipText->SetText(std::to_string(level.Vip));
    // The parent is switched, not the text alone, so that whatever stands beside the number
    // disappears with a zero.
    _vipText->Object().Parent()->SetActive(level.Vip > 0);
    _coinsText->SetText(NumberExtensions::FormatWithCommas(level.Coins));
    _coinsText->Object().Parent()->SetActive(level.Coins > 0);
    Object().SetActive(true);
}

void LevelUpToaster::PlayIntro() {
    _animator->SetTrigger("intro");
    _audioManager->PlayOneShot(_sound);
}

// A call while the toaster is visible leaves the animation alone but restarts the wait with the
// new callback, and the earlier callback is dropped. Shown at 0 s and again at 1.5 s, it reports
// once, at 3.6 s.
void LevelUpToaster::Show(std::function<void()> onComplete) {
    if (!_isVisible) _animator->SetTrigger("level_up_vip");
    _completion.Stop();
    _completion = After(*this, ShowSeconds, std::move(onComplete));
    _isVisible = true;
}

void LevelUpToaster::Hide() {
    // The exchange reads and clears the flag in one step, so a second Hide sets no trigger that
    // could linger in the animator.
    if (!std::exchange(_isVisible, false)) return;
    _animator->SetTrigger("hide");
    _completion.Stop();
}

void LevelUpToaster::ShowBenefits() {
    const int total = _levelData.TotalBenefits();
    _benefitsPanel->SetActive(total > 0);
    _iconsPanel1->SetActive(total > 0);
    _iconsPanel2->SetActive(total > IconsInPanel);
    const bool benefits[] = {_levelData.Daily, _levelData.Hourly, _levelData.Scratch, _levelData.Store};
    int shown = 0;
    // The count of icons shown picks the panel, while the benefit's own index picks the icon. With
    // daily, scratch and store set, icons 0 and 2 light up in panel 1 and icon 3 in panel 2. Both
    // lists therefore need all four icons, in the order of the array above.
    for (std::size_t i = 0; i < std::size(benefits); ++i)
        if (benefits[i]) (shown++ < IconsInPanel ? _benefitIconsPanel1 : _benefitIconsPanel2).at(i)->SetActive(true);
}

}
