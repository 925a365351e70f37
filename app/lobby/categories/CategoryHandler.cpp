/*
 * Fills a category's strip and carries a tap on a tile through to the game. OnSeMachineClick
 * records the tap and fetches the machine if it must, OnClickToGame waits until the way is free,
 * and Open starts the game or leaves that to the opening popup. Time may pass between these steps,
 * so the tile is held by a Ref and checked again before it is used. Init has to come first, since
 * all access to the tiles goes through _panel.
 */
#include "app/lobby/categories/CategoryHandler.h"

#include "app/core/waits/Waits.h"
#include "app/lobby/machines/LobbyMachineOpeningAnimationPopup.h"

namespace App {

namespace {

constexpr std::string_view OpeningPopup = "LobbyMachineOpeningAnimationPopup";

}

void CategoryHandler::Init(CategoryPanel& panel, const LobbyData& data) {
    _panel = &panel;
    panel.SeMachinesContainer->Init(data, Bound(*this, &CategoryHandler::OnSeMachineClick));
    // Comes after the strip is built, because InitLotteryMachines walks over its tiles.
    _lotteryController->IsLotteryActive.Subscribe(*this, &CategoryHandler::InitLotteryMachines);
    // Whatever game starts, and on whichever road, the player no longer waits for a tile's.
    _loadingManager->OnShowAsked.Subscribe(*this, [this] {
        _machineDownloadManager->AbortSingleRequestLaunch();
        _opening.Stop();
    });
}

SEMachineItem* CategoryHandler::FirstMachine() const {
    return Tiles().empty() ? nullptr : Tiles().front().Get();
}

SEMachineItem* CategoryHandler::FindMachine(int64_t id) const {
    for (const auto& tile : Tiles())
        if (tile->Data()->Id == id) return tile.Get();
    return nullptr;
}

// Hides every tile's pool first; those of lottery machines come back with the first reward other
// than 0. When the lottery is off, pools stays empty, and the new subscription takes the old one's
// place without touching a panel.
void CategoryHandler::InitLotteryMachines(bool active) {
    std::vector<Ref<LotteryRewardPoolPanel>> pools;
    for (const auto& tile : Tiles()) {
        const auto& pool = tile->Components().LotteryRewardPoolPanel;
        pool->SetActive(false);
        if (active && IsLotteryMachine(*tile->Data())) pools.push_back(pool);
    }
    _lotteryPool = _lotteryController->CurrentReward.WhereNotEquals(0).Subscribe(*this, [pools](int64_t coins) {
        for (const auto& pool : pools) {
            // The list outlives the moment it was made in, and a tile may have been destroyed
            // since.
            if (!pool) continue;
            pool->SetValue(coins);
            pool->SetActive(true);
        }
    });
}

// The lottery's names are matched with ClientName, letter case included. Before any lottery data
// has come, no machine matches.
bool CategoryHandler::IsLotteryMachine(const MachineData& machine) const {
    const auto& lottery = _lotteryDataManager->LotteryData.Value();
    return lottery && std::any_of(lottery->Machines.begin(), lottery->Machines.end(),
                                  [&](const auto& one) { return one.Name == machine.ClientName; });
}

void CategoryHandler::OnSeMachineClick(SEMachineItem& tile) {
    const MachineData& machine = *tile.Data();
    if (machine.IsComingSoon()) return;
    _assetsCacheManager->CacheAssetUsage(machine.ClientName, CachedAssetType::Bundle);
    _biManager->SendBIEvent("lobby.openmachine." + machine.ClientName, {}, {},
                            IBIManager::TriggerType::TRIGGER_TYPE_USER, false);
    // Three kinds go straight on: a machine already downloaded, the first machine, and a
    // provider's. The rest continue from the download's callback.
    if (_machineDownloadManager->IsDownloadComplete(machine.ClientName) || tile.IsFirstMachine() ||
        machine.IsProviderMachine())
        return OnClickToGame(tile);

    const auto open = Bound(*this, [this, tile = Ref(&tile)] {
        if (tile) OnClickToGame(*tile);
    });
    _machineDownloadManager->StartDownloading(machine.ClientName, nullptr, open);
}

void CategoryHandler::OnClickToGame(SEMachineItem& tile) {
    if (_popupManager->IsProcessingPopup(OpeningPopup)) return; // a second tap
    // A wait for another tile ends here, so of two tiles tapped in a row only the second opens.
    _opening.Stop();
    // The tap may have closed the menu, or the tutorial that has led to the tile.
    _opening = WhenFree(
        *this, tile.Data()->ClientName,
        [this] {
            return _covers->Topmost({CoverKind::Menu, CoverKind::Tutorial});
        },
        [this, tile = Ref(&tile)] {
            if (tile) Open(*tile);
        });
}

void CategoryHandler::Open(SEMachineItem& tile) {
    // Being in this very machine ends the matter; being in a different one does not.
    if (_slotMachineManager->IsInMachine().Value() && _slotMachineManager->ActiveMachineId().Value() == tile.Data()->Id)
        return;
    _machineDownloadManager->AbortSingleRequestLaunch();
    _audioManager->PlayOneShot(_lobbyConfig->MachineClick);
    _loadingManager->PreloadSlotLoadingBg(tile.Data()->ClientName);

    // It outlives this handler when a new login builds the category anew.
    const auto startGame = [&providers = *_providersManager, &machines = *_slotMachineManager, machine = tile.Data()] {
        machine->IsProviderMachine() ? providers.OpenLiveDealerGame(machine) : machines.StartMachine(machine);
    };
    // With an animation, the popup calls startGame itself once its foreground hides the lobby.
    if (!tile.HasOpeningAnimation()) return startGame();
    auto settings = std::make_shared<LobbyMachineOpeningAnimationPopup::Settings>();
    settings->HideOtherPopups = true;
    settings->Tile = &tile;
    settings->StartGame = startGame;
    _popupManager->ShowPopup(OpeningPopup, std::move(settings));
}

}
