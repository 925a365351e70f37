// The tabs and their panels, built anew where the server's lobbies have changed.
#pragma once

#include "app/lobby/categories/CategoriesConfig.h"
#include "app/lobby/categories/CategoryTab.h"

namespace App {

class CategoriesView : public Component {
public:
    void Init(const std::vector<LobbyData>& lobbies);
    CategoryPanel* FirstPanel() const; // none before Init
    CategoryPanel* ActivePanel() const;

    // One category answers: the one that is shown if it has the machine, otherwise the first that does.
    void OpenMachine(int64_t id);
    void ScrollToMachine(int64_t id);

private:
    void SetTabsActive(bool active);
    CategoryTab& TabFor(const std::string& name, std::vector<Ref<CategoryTab>>& former); // one of these, or new
    CategoryTab& MakeTab(const std::string& name);
    void Dress(CategoryTab& tab, const LobbyData& lobby);
    CategoryPanel& PanelFor(CategoryTab& tab, const LobbyData& lobby);
    void SelectOneWithMachines();
    CategoryTab* TabWith(int64_t machine) const;

    Injected<Container> _diContainer;
    Injected<CategoriesConfig> _config;

    Ref<SceneObject> _tabsObject, _tabPrefab, _panelPrefab, _tabContainer, _panelContainer;
    Ref<ToggleGroup> _tabsToggleGroup;
    std::vector<Ref<CategoryTab>> _tabs;
};

}
