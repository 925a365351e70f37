/*
 * Rebuilds a strip of lobby columns from the server's data. One iterator runs through the tiles,
 * and loose columns and sections both draw from it, so an entry used inside a section is not shown
 * again outside. Each machine tile made is also kept in _items, and clicks are wired from that
 * list once all the columns stand.
 */
#include "app/lobby/tiles/SEMachinesContainer.h"

#include "app/lobby/sections/SEMachineSection.h"
#include "app/lobby/tiles/SEMachineItem.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(SEMachinesContainer, Component, _itemsContainerPrefab, _bigItemPrefab, _sectionPrefab, _comingSoonPrefab,
       _sectionsConfig)

namespace {

constexpr int64_t LongestSection = 100; // columns; a wrong number from the server must not stall the game

}

void SEMachinesContainer::Init(const LobbyData& data, std::function<void(SEMachineItem&)> onItemClick) {
    ClearExisting();
    MakeColumns(data);
    if (onItemClick)
        for (const auto& item : _items)
            item->OnClick.Subscribe(*item, [&tile = *item, onItemClick] { onItemClick(tile); });
    Instantiate(*_comingSoonPrefab, Object());
}

void SEMachinesContainer::ClearExisting() {
    _items.clear();
    for (SceneObject* child : Object().Children())
        child->Destroy();
}

void SEMachinesContainer::MakeColumns(const LobbyData& data) {
    auto column = data.Tiles.begin();
    // Past the end it gives an empty span. With 3 columns left and a section of 5, the last two
    // calls only log an error in MakeColumn.
    const auto next = [&] { return column == data.Tiles.end() ? std::span<const MachinePtr>() : column++->second; };
    while (column != data.Tiles.end()) {
        const ZoneLoginResponse_Section* run = SectionAt(data, column->first);
        if (!run) {
            MakeColumn(Object(), next());
            continue;
        }
        auto& section = *Instantiate(*_sectionPrefab, Object()).Get<SEMachineSection>();
        section.LoadTheme(run->Theme);
        // SectionAt vouches for a length above zero, so each pass of the outer loop uses up at
        // least one column. A length of 250 puts 100 columns in the section, and the walk goes on
        // from the next one.
        for (int64_t i = 0; i < std::min(run->TileLength, LongestSection); ++i)
            MakeColumn(*section.ItemsContainer, next());
    }
}

// None also where the one that starts there is empty, or of an unknown theme.
const ZoneLoginResponse_Section* SEMachinesContainer::SectionAt(const LobbyData& data, int column) const {
    // TileStart counts from one and the keys from zero: a start of 4 belongs to key 3. The first
    // section with that start decides.
    for (const auto& section : data.Sections)
        if (section.TileStart == int64_t(column) + 1)
            return section.TileLength > 0 && _sectionsConfig->HasTheme(section.Theme) ? &section : nullptr;
    return nullptr;
}

void SEMachinesContainer::MakeColumn(SceneObject& parent, std::span<const MachinePtr> machines) {
    if (machines.empty() || !machines.front()) return Log::Error("Empty column in lobby");
    // A big machine fills its column alone, whatever follows it in the list.
    if (machines.front()->IsBigSymbolMachine) {
        _items.push_back(Instantiate(*_bigItemPrefab, parent).Get<SEMachineItem>());
        return _items.back()->Init(machines.front());
    }
    auto& column = *Instantiate(*_itemsContainerPrefab, parent).Get<SEMachineItemsContainer>();
    _items.push_back(&column.Init(machines.front()));
    // The size is checked because with a single machine front and back are the same, and it would
    // be shown twice.
    if (machines.size() > 1 && machines.back()) _items.push_back(&column.Init(machines.back()));
}

}
