/*
 * Fills a popup with one level's numbers, benefit icons and unlocked machine, and holds its coins
 * until the player collects them. Collect runs as a chain of callbacks: coins, then VIP points,
 * then closing.
 */
#include "app/features/levelup/LevelUpPopup.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/ui/ViewSample.h"
#include "app/ui/coins/FloatingBalanceBuilder.h"
#include "runtime/templates/Expose.h"

namespace App {

using NumberExtensions::FormatWithCommas;

EXPOSE(LevelUpPopup, Popup, _levelText, _coinsText, _vipText, _benefitIconTemplate, _collectButton, _machineUnlock,
       Collect)

void LevelUpPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    const auto own = std::dynamic_pointer_cast<Settings>(settings);
    // Settings of another type leave the template's content as it is.
    if (!own) return;
    const LevelData& level = own->LevelData;
    // The coins are moved out, so one settings object can pay through one popup only.
    if (level.Coins > 0) _coins = std::move(own->Coins);
    _unlocked = _machineDataManager->GetMachineData(level.Machine);
    _levelText->SetText(std::to_string(level.Level));
    _coinsText->SetText(FormatWithCommas(level.Coins));
    _vipText->SetText(FormatWithCommas(level.Vip) + " VIP Points");
    for (const auto& game : own->MiniGames) {
        Image& icon = Instantiate(*_benefitIconTemplate, {_benefitIconTemplate->Object().Parent()});
        // Only the copy is switched on, so the template itself can stay hidden.
        icon.Object().SetActive(true);
        _imageDownloadManager->LoadImage(game.MinigameIconURL, &icon, [](const std::string&) {});
    }
}

void LevelUpPopup::OnEnable() {
    if (_unlocked) _machineUnlock->Init(_unlocked, false);
}

void LevelUpPopup::Collect() {
    // Keeps a second press from starting the chain again while the coins fly.
    _collectButton->SetInteractable(false);
    CollectCoins([this] { CollectVip([this] { Finish(); }); });
}

void LevelUpPopup::CollectCoins(std::function<void()> then) {
    _coins.Fly(_coinsText->Object().Position()).WithCoinsPanel().WithCallback(*this, std::move(then)).Show();
}

const ViewSample levelUpSample("LevelUpPopup", [](Container& services) {
    auto settings = std::make_shared<LevelUpPopup::Settings>();
    settings->LevelData = {.Level = 25, .Coins = 1'250'000, .Vip = 40, .Machine = "Wyrmhoard"};
    settings->MiniGames.emplace_back();
    services.Resolve<IPopupManager>().ShowPopup("LevelUpPopup", settings);
});

}
