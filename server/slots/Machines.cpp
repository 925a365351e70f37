/*
 * Finds machines by tile id and keeps each one it finds in a map shared through the game, so that
 * a later lookup of the same id skips the tile search, the bundle check and the file. The
 * definition stays plain text until Slot() is first called.
 */
#include "server/slots/Machines.h"

#include "server/slots/SlotMachine.h"

#include <filesystem>

namespace Server {

namespace {

JsonView FindTile(Game& game, int64_t id) {
    for (auto& [index, lobby] : game.Facts("lobbies")["lobbies"].Entries())
        for (auto& [number, column] : lobby["tiles_config"].Entries())
            for (auto& [row, tile] : column.Entries())
                if (tile["id"].Integer() == id) return tile;
    return {};
}

std::string FileOf(const std::string& machine) {
    return "machines/" + machine + ".json";
}

// The name is a copy because it is lowered in place: bundles are looked for in lower case.
bool HasBundle(Game& game, std::string name) {
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return !game.settings.needsMachineBundles || std::filesystem::exists(game.settings.bundles + "/" + name);
}

}

const Slots::SlotMachine& Machine::Slot() const {
    if (!slot)
        slot = ReadFile(FileOf(name), [&] { return std::make_shared<Slots::SlotMachine>(JsonDocument(definition)); });
    return *slot;
}

const Machine* FindMachine(Game& game, int64_t id) {
    auto& machines = game.Shared<std::map<int64_t, Machine>>();
    if (auto known = machines.find(id); known != machines.end()) return &known->second;
    JsonView tile = FindTile(game, id);
    Machine machine{.id = id, .level = tile["level"].Integer(1), .name = std::string(tile["clientName"].Text())};
    // Failures are not remembered, so the next call for this id searches again.
    if (!tile.Exists() || !HasBundle(game, machine.name)) return nullptr;
    machine.definition = game.File(FileOf(machine.name));
    // A std::map does not move its nodes, so the pointer holds while further machines are added.
    return machine.definition.empty() ? nullptr : &machines.emplace(id, std::move(machine)).first->second;
}

}
