// A category's strip: a column for each of the server's, some of them in sections, and a last tile that promises more.
#pragma once

#include "app/lobby/sections/LobbySectionsConfig.h"
#include "app/net/models/LobbyData.h"
#include "runtime/core/Component.h"

namespace App {

class SEMachineItem;

class SEMachinesContainer : public Component {
public:
    void Init(const LobbyData& data, std::function<void(SEMachineItem&)> onItemClick); // anew; icons come later
    void ClearExisting();
    const std::vector<Ref<SEMachineItem>>& Items() const { return _items; } // column by column, from the top

private:
    void MakeColumns(const LobbyData& data);
    const ZoneLoginResponse_Section* SectionAt(const LobbyData& data, int column) const;
    void MakeColumn(SceneObject& parent, std::span<const MachinePtr> machines);

    Ref<SceneObject> _itemsContainerPrefab, _bigItemPrefab, _sectionPrefab, _comingSoonPrefab;
    Asset<LobbySectionsConfig> _sectionsConfig;
    std::vector<Ref<SEMachineItem>> _items;
};

}
