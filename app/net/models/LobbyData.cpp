/*
 * Reads machines, sections and lobbies from JSON, and builds from a machine's names the keys of
 * its pictures and animation. Whether it has a provider's id decides the naming: our own machines
 * use the client name as it is, the others a lower-case name led by the provider.
 */
#include "app/net/models/LobbyData.h"

#include "app/core/texts/LetterCase.h"
#include "runtime/data/JsonFields.h"

namespace App {

// clientName and provider end up inside asset keys, so their spelling matters.
JSON_FIELDS(MachineData, Optional("id", &MachineData::Id),
            Optional("providerMachineId", &MachineData::ProviderMachineId),
            Optional("clientName", &MachineData::ClientName),
            Optional("bigSymbolMachine", &MachineData::IsBigSymbolMachine), Optional("level", &MachineData::Level),
            Optional("type", &MachineData::Type), Optional("provider", &MachineData::Provider),
            Optional("main_bg", &MachineData::MainBg), Optional("fs_bg", &MachineData::FsBg))

JSON_FIELDS(ZoneLoginResponse_Section, Optional("id", &ZoneLoginResponse_Section::Id),
            Optional("theme", &ZoneLoginResponse_Section::Theme),
            Optional("tile_start_position", &ZoneLoginResponse_Section::TileStart),
            Optional("tiles_count", &ZoneLoginResponse_Section::TileLength))

JSON_FIELDS(LobbyData, Optional("name", &LobbyData::Name), Optional("icon", &LobbyData::Icon),
            Optional("selectedIcon", &LobbyData::SelectedIcon), Optional("tiles_config", &LobbyData::Tiles),
            Optional("sections", &LobbyData::Sections), Optional("favorites_machines", &LobbyData::FavoriteMachines))

std::string MachineData::ProviderMachineNameWithoutSymbols() const {
    std::string name = LowerCase(ClientName);
    // "Bar's Gold-2" becomes "barsgold2". Other characters, such as dots, stay.
    std::erase_if(name, [](char c) { return std::string_view(" !'+:-_`").find(c) != std::string_view::npos; });
    return name;
}

std::string MachineData::IconAddressablesPath() const {
    // Provider machines have no big still picture here: they get the small one even when the flag
    // is set.
    if (IsNotProviderMachine() && IsBigSymbolMachine) return "BigMachineIcons[" + ClientName + "]";
    return SmallIconAddressablesPath();
}

std::string MachineData::SmallIconAddressablesPath() const {
    if (IsNotProviderMachine()) return "velmoraicons/" + ClientName;
    // Provider "Foo" with "Bar's Gold" gives "fooicons/foo_barsgold".
    return LowerCase(Provider) + "icons/" + IconAnimationName();
}

std::string MachineData::AnimatedIconPath() const {
    // The flag alone picks the folder, for provider machines too, so SetSmallIcon changes this
    // path as well.
    return (IsBigSymbolMachine ? "UnityBigMachineIcons/" : "UnityMachineIcons/") + IconAnimationName() +
           "/unityanimation.prefab";
}

std::string MachineData::IconAnimationName() const {
    if (IsNotProviderMachine()) return ClientName;
    return LowerCase(Provider) + "_" + ProviderMachineNameWithoutSymbols();
}

}
