/*
 * Brings the tabs and panels in line with the server's list of categories. Init sets the former
 * tabs aside, claims or makes one for each lobby it visits, gives it a panel, and destroys
 * whatever was left unclaimed. A panel gets a handler only if its lobby has tiles, so a null
 * handler marks an empty category both for the choice of a tab and for the searches by machine.
 * Calls that name a machine go through TabWith, which settles on one category before anything is
 * opened or scrolled.
 */
#include "app/lobby/categories/CategoriesView.h"

#include "app/lobby/categories/CategoryHandler.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(CategoriesView, Component, _tabsObject, _tabPrefab, _panelPrefab, _tabContainer, _panelContainer,
       _tabsToggleGroup)

namespace {

// Goes by address, so lobby must be an element of lobbies and not a copy. A single lobby counts as
// First.
CategoryTabPositionType PositionOf(const LobbyData& lobby, const std::vector<LobbyData>& lobbies) {
    if (&lobby == &lobbies.front()) return CategoryTabPositionType::First;
    return &lobby == &lobbies.back() ? CategoryTabPositionType::Last : CategoryTabPositionType::Middle;
}

// What makes two tiles the same. A change in any other field of a machine does not rebuild its
// panel.
auto Looks(const MachineData& machine) {
    return std::tuple(machine.Id, machine.Type, machine.Level, machine.IsBigSymbolMachine);
}

// Lays the columns end to end and compares in order: columns {A, B} and {C} match the tiles A, B,
// C, but not A, C, B. A null machine matches no tile, so a lobby that holds one gets a new panel
// every time.
bool ShowsMachinesOf(const LobbyData& lobby, const CategoryPanel& panel) {
    std::vector<MachinePtr> machines;
    for (const auto& [index, column] : lobby.Tiles)
        machines.insert(machines.end(), column.begin(), column.end());
    return std::ranges::equal(machines, panel.SeMachinesContainer->Items(), [](auto& machine, auto& tile) {
        return machine && Looks(*machine) == Looks(*tile->Data());
    });
}

}

void CategoriesView::Init(const std::vector<LobbyData>& lobbies) {
    const bool hasTabs = _config->Enabled && lobbies.size() > 1;
    SetTabsActive(hasTabs);
    // _tabs starts out empty and is filled again by TabFor; what stays in former has no lobby any
    // more.
    auto former = std::exchange(_tabs, {});
    for (const LobbyData& lobby : lobbies) {
        CategoryTab& tab = TabFor(lobby.Name, former);
        CategoryPanel& panel = PanelFor(tab, lobby);
        panel.PromosContainer->SetActive(&lobby == &lobbies.front());
        Dress(tab, lobby);
        tab.SetPositionType(PositionOf(lobby, lobbies));
        tab.SetDividerActive(&lobby != &lobbies.back());
        if (lobby.Tiles.empty()) {
            // Must follow Dress, which enables the toggle again through the tab's Init.
            tab.DisableToggle();
            continue;
        }
        // A kept panel still has its handler and tiles; only a new one is filled.
        if (!panel.Handler()) panel.Init(lobby, _diContainer->Make<CategoryHandler>());
        // Without tabs one filled panel is enough. Tabs of the lobbies after it stay in former and
        // go below.
        if (!hasTabs) break;
    }
    // A panel sits under another parent than its tab, so it has to be destroyed on its own.
    for (const auto& tab : former) {
        tab->Panel()->Object().DestroyNow();
        tab->Object().DestroyNow();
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
    // Takes the same way as a tap, download included. TabWith has just found the machine here, so
    // neither pointer is null.
    handler.OnSeMachineClick(*handler.FindMachine(id));
}

void CategoriesView::ScrollToMachine(int64_t id) {
    CategoryTab* tab = TabWith(id);
    if (!tab) return;
    // Switching the tab on shows its panel, which has to happen before the strip is scrolled.
    tab->SetOn(true);
    tab->Panel()->ScrollToMachine(*tab->Panel()->Handler()->FindMachine(id));
}

// Where there are none, the panels take their place.
void CategoriesView::SetTabsActive(bool active) {
    _tabsObject->SetActive(active);
    // With tabs 200 wide the panels start at 200, without them at 0; the other three edges stay
    // where they are.
    const float left = active ? _tabsObject->Size().x : 0;
    _panelContainer->SetOffsets({left, _panelContainer->OffsetMin().y}, _panelContainer->OffsetMax());
}

CategoryTab& CategoriesView::TabFor(const std::string& name, std::vector<Ref<CategoryTab>>& former) {
    const auto known = std::ranges::find(former, name, [](const auto& tab) { return tab->Id; });
    CategoryTab& tab = known == former.end() ? MakeTab(name) : **known;
    // Taken out of former, the tab escapes the clean-up at the end of Init, and a second lobby of
    // the same name gets a tab of its own.
    if (known != former.end()) former.erase(known);
    // Done for each tab in turn, this leaves them in the server's order, whether kept or new.
    tab.Object().SetAsLastSibling();
    _tabs.push_back(&tab);
    return tab;
}

CategoryTab& CategoriesView::MakeTab(const std::string& name) {
    CategoryTab& tab = *Instantiate(*_tabPrefab, *_tabContainer).Get<CategoryTab>();
    tab.Id = name;
    tab.Object().SetName(name + "Tab");
    tab.SetToggleGroup(*_tabsToggleGroup);
    tab.OnPointerDownAction = [this, &tab] {
        for (const auto& other : _tabs)
            if (other != &tab) other->HideTooltips();
    };
    return tab;
}

void CategoriesView::Dress(CategoryTab& tab, const LobbyData& lobby) {
    const CategoryData* data = _config->GetData(lobby.Name);
    // A category that the config doesn't know passes null sprites, which leave the icons as they
    // are.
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

void CategoriesView::SelectOneWithMachines() {
    const auto hasMachines = [](const Ref<CategoryTab>& tab) { return tab->Panel()->Handler() != nullptr; };
    // The player's choice survives an update as long as its category still has machines.
    if (std::any_of(_tabs.begin(), _tabs.end(), [&](auto& tab) { return tab->IsOn() && hasMachines(tab); })) return;
    if (auto first = std::find_if(_tabs.begin(), _tabs.end(), hasMachines); first != _tabs.end()) (*first)->SetOn(true);
}

CategoryTab* CategoriesView::TabWith(int64_t machine) const {
    CategoryTab* found = nullptr;
    for (const auto& tab : _tabs) {
        const CategoryHandler* handler = tab->Panel()->Handler();
        // The first match is kept unless a later one is on: with the machine in tabs 1 and 3, tab
        // 3 wins if it is on, otherwise tab 1.
        if (handler && handler->FindMachine(machine) && (!found || tab->IsOn())) found = tab.Get();
    }
    return found;
}

}
