/*
 * Turns the lobbies of a login answer into the published lobbies and a flat list of their
 * machines, which the lookups by id and name search. On the way SetLobbies fills the favorites
 * lobby with copies of machines from the other lobbies, or inserts an empty one where the server
 * sent none.
 */
#include "app/net/data/MachineDataManager.h"

#include "app/core/start/Services.h"
#include "app/core/texts/LetterCase.h"
#include "app/net/models/ZoneLoginResponse.h"

namespace App {

REGISTER_SERVICE(App, MachineDataManager, IMachineDataManager)

namespace {

constexpr std::string_view Favorites = "Favorites";
constexpr std::size_t FavoritesPlace = 2, MachinesInColumn = 2;

// A lobby that already has tiles is never taken for favorites, whatever its name, so FillFavorites
// starts from no columns.
bool IsFavorites(const LobbyData& lobby) {
    return lobby.Tiles.empty() && (lobby.FavoriteMachines || EqualsIgnoringCase(lobby.Name, Favorites));
}

std::vector<MachinePtr> MachinesOf(const std::vector<LobbyData>& lobbies) {
    std::vector<MachinePtr> machines;
    for (auto& lobby : lobbies)
        for (auto& [index, column] : lobby.Tiles)
            machines.insert(machines.end(), column.begin(), column.end());
    // Find dereferences each entry, so empty tiles must go.
    std::erase(machines, nullptr);
    return machines;
}

template <class T>
MachinePtr Find(const std::vector<MachinePtr>& machines, T MachineData::*member, const auto& value) {
    auto found =
        std::find_if(machines.begin(), machines.end(), [&](auto& machine) { return (*machine).*member == value; });
    return found == machines.end() ? nullptr : *found;
}

void FillFavorites(LobbyData& lobby, const std::vector<MachinePtr>& machines) {
    lobby.Name = Favorites;
    std::vector<MachinePtr>* column = nullptr;
    for (auto& name : lobby.FavoriteMachines.value_or(std::vector<std::string>())) {
        MachinePtr machine = Find(machines, &MachineData::ClientName, name);
        if (!machine) continue;
        // The number of columns so far is the key of the next: five known names fill columns 0, 1
        // and 2 with two, two and one. Unknown names leave no gap.
        if (!column || column->size() == MachinesInColumn) column = &lobby.Tiles[int(lobby.Tiles.size())];
        // A copy, since the small icon would otherwise show up on the same machine in its own
        // lobby.
        auto small = std::make_shared<MachineData>(*machine);
        small->SetSmallIcon();
        column->push_back(std::move(small));
    }
}

int64_t UnlockLevel(const MachinePtr& machine) {
    return machine ? machine->Level : 1;
}

}

void MachineDataManager::Initialize() {
    _loginResponses->OnReceived().Subscribe(*this,
                                            [this](const ZoneLoginResponse& login) { SetLobbies(login.Lobbies); });
}

void MachineDataManager::SetLobbies(std::vector<LobbyData> lobbies) {
    // Gathered before any favorites are filled, so that names are looked up among the tiles the
    // server sent.
    const auto machines = MachinesOf(lobbies);
    bool hasFavorites = false;
    for (auto& lobby : lobbies)
        if (IsFavorites(lobby)) {
            FillFavorites(lobby, machines);
            hasFavorites = true;
        }
    // More than one lobby is needed for the place to exist: with two, position 2 is the end of the
    // list. A lone lobby gets no favorites beside it.
    if (!hasFavorites && lobbies.size() > 1) {
        LobbyData favorites;
        favorites.Name = Favorites;
        lobbies.insert(lobbies.begin() + FavoritesPlace, std::move(favorites));
    }
    // Gathered again to include the favorites' copies, and set before the lobbies, so that whoever
    // reacts to those can already look up their machines.
    _lobbyMachines.Set(MachinesOf(lobbies));
    _lobbies.Set(std::move(lobbies));
}

MachinePtr MachineDataManager::FirstMachine() const {
    const auto& lobbies = _lobbies.Value();
    if (lobbies.empty()) return nullptr;
    auto column = lobbies.front().Tiles.find(0);
    return column == lobbies.front().Tiles.end() || column->second.empty() ? nullptr : column->second.front();
}

MachinePtr MachineDataManager::GetMachineData(int64_t id) const {
    return Find(_lobbyMachines.Value(), &MachineData::Id, id);
}
MachinePtr MachineDataManager::GetMachineData(std::string_view clientName) const {
    return Find(_lobbyMachines.Value(), &MachineData::ClientName, clientName);
}
int64_t MachineDataManager::GetUnlockLevel(int64_t id) const {
    return UnlockLevel(GetMachineData(id));
}
int64_t MachineDataManager::GetUnlockLevel(std::string_view clientName) const {
    return UnlockLevel(GetMachineData(clientName));
}

}
