/*
 * Opens machines by the player's level and by promo boxes. Changes of level, tier, promo boxes or
 * lobbies, as well as level-up and login answers, all lead to the same full pass over the data, so
 * no trigger has to know what it changed. Each machine that qualifies goes through UnlockMachine,
 * which alone writes the set and announces the news.
 */
#include "app/machine/access/MachineLockManager.h"

#include "app/core/start/Services.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/PromoBoxDataManager.h"

#include <charconv>

namespace App {

REGISTER_SERVICE(App, MachineLockManager, IMachineLockManager)

namespace {

constexpr int GoToMachine = 3; // what a promo box does

}

void MachineLockManager::Initialize() {
    auto refreshOn = [this](auto& changes) { changes.Subscribe(*this, &MachineLockManager::Refresh); };
    refreshOn(_levelUpResponses->OnReceived());
    refreshOn(_playerProfileManager->Level);
    refreshOn(_playerProfileManager->TierInfo);
    refreshOn(_promoBoxDataManager->PromoBoxData);
    refreshOn(_machineDataManager->LobbyMachines());
    refreshOn(_machineDataManager->Lobbies());
    // A frame later, when the player's level has been taken from the answer.
    _loginResponses->OnReceived().DelayFrames().Subscribe(*this, &MachineLockManager::Refresh);
}

void MachineLockManager::UnlockMachine(int64_t machineId) {
    // The insertion tells whether the id is new, so OnMachineUnlocked fires once per machine
    // although each pass comes by with the same ids again.
    if (_unlocked.insert(machineId).second) OnMachineUnlocked.Execute(machineId);
}

void MachineLockManager::Refresh() {
    // Without lobby machines nothing opens, not even by promo box. The subscription to
    // LobbyMachines brings another pass when they change.
    if (_machineDataManager->LobbyMachines().Value().empty()) return;
    UnlockByLevel();
    UnlockByPromo();
}

void MachineLockManager::UnlockByLevel() {
    // Places in a column may be empty, hence the null check. The bound is inclusive: at player
    // level 10 a machine of level 10 opens and one of level 11 does not.
    for (auto& lobby : _machineDataManager->Lobbies().Value())
        for (auto& [index, column] : lobby.Tiles)
            for (auto& machine : column)
                if (machine && machine->Level <= _playerProfileManager->Level.Value()) UnlockMachine(machine->Id);
}

void MachineLockManager::UnlockByPromo() {
    for (auto& [name, boxes] : _promoBoxDataManager->PromoBoxData.Value())
        for (auto& box : boxes) {
            int64_t id = 0;
            const char* end = box.ActionValue.data() + box.ActionValue.size();
            const auto read = std::from_chars(box.ActionValue.data(), end, id);
            // The whole text must be a number: "42" opens machine 42, while "42a" stops before the
            // end and is passed over.
            if (box.Action == GoToMachine && read.ec == std::errc() && read.ptr == end) UnlockMachine(id);
        }
}

}
