// The lobbies that the server lays out: a lobby is a tab with columns of machine tiles.
#pragma once

#include "app/net/models/BaseResponse.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace App {

struct MachineData {
    int64_t Id = 0;
    std::string ProviderMachineId; // empty for our own machines
    std::string ClientName;        // in the names of its bundles, pictures and definition
    bool IsBigSymbolMachine = false;
    int64_t Level = 0; // unlocks it
    std::string Type;
    std::string Provider;
    std::string MainBg;
    std::string FsBg;

    bool IsProviderMachine() const { return !ProviderMachineId.empty(); }
    bool IsNotProviderMachine() const { return !IsProviderMachine(); }
    bool IsComingSoon() const { return Type == "coming_soon"; } // it has a tile, and no room yet
    std::string ProviderMachineNameWithoutSymbols() const;
    // Keys of the tile's pictures, and the name of its animation.
    std::string IconAddressablesPath() const;
    std::string SmallIconAddressablesPath() const;
    std::string AnimatedIconPath() const;
    std::string IconAnimationName() const;

    void SetSmallIcon() { IsBigSymbolMachine = false; }
};
using MachinePtr = std::shared_ptr<const MachineData>;

// A themed run of columns.
struct ZoneLoginResponse_Section {
    int64_t Id = 0;
    std::string Theme;
    int64_t TileStart = 0; // counted from 1
    int64_t TileLength = 0;
};

struct LobbyData {
    std::string Name;
    std::string Icon;
    std::string SelectedIcon;
    std::map<int, std::vector<MachinePtr>> Tiles; // columns by index, top to bottom
    std::vector<ZoneLoginResponse_Section> Sections;
    std::optional<std::vector<std::string>> FavoriteMachines; // client names
};

}
