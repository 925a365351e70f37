#include "app/lobby/categories/CategoriesView.h"

#include "app/lobby/categories/CategoryHandler.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(CategoriesView, Component, _tabsObject, _tabPrefab, _panelPrefab, _tabContainer, _panelContainer,
       _tabsToggleGroup)

namespace {

CategoryTabPositionType PositionOf(const LobbyData& lobby, const std::vector<LobbyData>& lobbies) {
    if (&lobby == &lobbies.front()) return CategoryTabPositionType::First;
    return &lobby == &lobbies.back() ? CategoryTabPositionType::Last : CategoryTabPositionType::Middle;
}

bool ShowsMachinesOf(const LobbyData& lobby, const CategoryPanel& panel) {
    std::vector<MachinePtr> machines;
    for (const auto& [index, column] : lobby.Tiles)
        machines.insert(machines.end(), column.begin(), column.end());
    return std::ranges::equal(machines, panel.SeMachinesContainer->Items(), [](auto& machine, auto& tile) {
        return machine && machine->Id == tile->Data()->Id && machine->IsComingSoon() == tile->Data()->IsComingSoon();
    });
}

}

void CategoriesView::Init(const std::vector<LobbyData>& lobbies) {
    for (const LobbyData& lobby : lobbies) {
        CategoryTab& tab = TabFor(lobby.Name);
        CategoryPanel& panel = PanelFor(tab, lobby);
        panel.PromosContainer->SetActive(&tab == _tabs.front());
        Dress(tab, lobby);
        tab.SetPositionType(PositionOf(lobby, lobbies));
        tab.SetDividerActive(&lobby != &lobbies.back());
        if (lobby.Tiles.empty()) {
            tab.DisableToggle();
            continue;
        }
        if (!panel.Handler()) panel.Init(lobby, _diContainer->Make<CategoryHandler>());
        if (!_config->Enabled || lobbies.size() == 1) return ShowWithoutTabs(tab);
    }
    SelectOneWithMachines();
}

CategoryPanel* CategoriesView::FirstPanel() const {
    return _tabs.empty() ? nullptr : _tabs.front()->Panel();
}

CategoryPanel* CategoriesView::ActivePanel() const {
    for (const auto& tab : _tabs)
        if (tab->Panel()->Object().IsActive()) return tab->Panel();
    return nullptr;
}

void CategoriesView::OpenMachine(int64_t id) {
    const CategoryTab* tab = TabWith(id);
    if (!tab) return;
    CategoryHandler& handler = *tab->Panel()->Handler();
    handler.OnSeMachineClick(*handler.FindMachine(id));
}

void CategoriesView::ScrollToMachine(int64_t id) {
    CategoryTab* tab = TabWith(id);
    if (!tab) return;
    tab->SetOn(true);
    tab->Panel()->ScrollToMachine(*tab->Panel()->Handler()->FindMachine(id));
}

CategoryTab& CategoriesView::TabFor(const std::string& name) {
    for (const auto& tab : _tabs)
        if (tab->Id == name) return *tab;

    CategoryTab& tab = *Instantiate(*_tabPrefab, *_tabContainer).Get<CategoryTab>();
    tab.Id = name;
    tab.Object().SetName(name + "Tab");
    tab.SetToggleGroup(*_tabsToggleGroup);
    tab.OnPointerDownAction = [this, &tab] {
        for (const auto& other : _tabs)
            if (other != &tab) other->HideTooltips();
    };
    _tabs.push_back(&tab);
    return tab;
}

void CategoriesView::Dress(CategoryTab& tab, const LobbyData& lobby) {
    const CategoryData* data = _config->GetData(lobby.Name);
    if (_config->UseLocalTextures)
        tab.Init(lobby.Name, data ? data->Normal : nullptr, data ? data->Selected : nullptr);
    else
        tab.Init(lobby.Name, lobby.Icon, lobby.SelectedIcon);
    if (!data) return;
    tab.SetDisabled(data->Disabled);
    tab.InitNameTooltipText(data->TooltipText);
}

// One with the same machines as before is kept, with its place in the strip.
CategoryPanel& CategoriesView::PanelFor(CategoryTab& tab, const LobbyData& lobby) {
    if (CategoryPanel* old = tab.Panel()) {
        if (ShowsMachinesOf(lobby, *old)) return *old;
        old->Object().DestroyNow();
    }
    SceneObject& panel = Instantiate(*_panelPrefab, *_panelContainer);
    panel.SetName(lobby.Name + "Panel");
    tab.SetPanel(panel.Get<CategoryPanel>());
    return *tab.Panel();
}

void CategoriesView::ShowWithoutTabs(CategoryTab& tab) {
    _tabsObject->SetActive(false);
    _panelContainer->SetOffsets({0, _panelContainer->OffsetMin().y}, _panelContainer->OffsetMax());
    tab.SetOn(true);
    tab.Panel()->SetActive(true);
}

void CategoriesView::SelectOneWithMachines() {
    const auto hasMachines = [](const Ref<CategoryTab>& tab) { return tab->Panel()->Handler() != nullptr; };
    if (std::any_of(_tabs.begin(), _tabs.end(), [&](auto& tab) { return tab->IsOn() && hasMachines(tab); })) return;
    if (auto first = std::find_if(_tabs.begin(), _tabs.end(), hasMachines); first != _tabs.end()) (*first)->SetOn(true);
}

CategoryTab* CategoriesView::TabWith(int64_t machine) const {
    CategoryTab* found = nullptr;
    for (const auto& tab : _tabs) {
        const CategoryHandler* handler = tab->Panel()->Handler();
        if (handler && handler->FindMachine(machine) && (!found || tab->IsOn())) found = tab.Get();
    }
    return found;
}

}
