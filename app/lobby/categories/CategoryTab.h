// A category's tab: its title and icons, and two tooltips. Its panel is shown while it is on.
#pragma once

#include "app/features/crm/ICrmManager.h"
#include "app/features/wot/WOTManager.h"
#include "app/lobby/categories/CategoryPanel.h"
#include "app/lobby/categories/CategoryTabTooltip.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/stage/Covers.h"
#include "runtime/ui/Toggle.h"

namespace App {

// The names serve as keys into _selectedPanelSprites, so renaming one here means renaming its key
// there.
NAMED_ENUM(CategoryTabPositionType, Middle, First, Last)

class CategoryTab : public Component, public PressHandler {
public:
    // Either Init also enables the toggle. A null sprite or an empty address leaves that icon as
    // it was.
    void Init(std::string_view title, Asset<Sprite> normalIcon, Asset<Sprite> selectedIcon);
    void Init(std::string_view title, const std::string& normalIconUrl, const std::string& selectedIconUrl);
    void InitNameTooltipText(std::string_view text) { _nameTooltip->Init(text); }
    void InitMachinesTooltip(std::string_view text) { _tooltip->Init(text); }
    // Dims the normal icon and steers a press to the name's tooltip. The toggle is not touched.
    void SetDisabled(bool disabled);
    void SetPositionType(CategoryTabPositionType type);
    // Each call adds another listener to the toggle.
    void SetToggleGroup(ToggleGroup& group); // once
    void SetDividerActive(bool active) { _dividerObject->SetActive(active); }
    // To be called after Init, which would enable it again.
    void DisableToggle() { _toggle->SetEnabled(false); }
    void SetOn(bool on) { _toggle->SetOn(on); }
    bool IsOn() const { return _toggle->IsOn(); }

    // Null until SetPanel has been called.
    CategoryPanel* Panel() const { return _panel.Get(); }
    // Shows or hides the panel at once, to suit the toggle.
    void SetPanel(CategoryPanel* panel);

    void ShowNameTooltip(); // once, until the tab has been hidden
    void HideTooltips();
    void OnPointerDown(const PointerEvent&) override;

    std::string Id; // its category's name
    // Runs before the tab shows a tooltip of its own, which leaves time to hide those of other
    // tabs.
    std::function<void()> OnPointerDownAction;

protected:
    // Each time the tab is enabled the wait begins from the start.
    void OnEnable() override { _autoTooltip = StartRoutine(ShowNameTooltipWhenQuiet()); }
    void OnDisable() override;

private:
    void SetTitle(std::string_view title);
    void RefreshState();
    Routine ShowNameTooltipWhenQuiet();
    bool IsLobbyQuiet() const;

    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<ICrmManager> _crmManager;
    Injected<WOTManager> _wotManager;
    Injected<Covers> _covers;

    Ref<SceneObject> _selectedContainer, _dividerObject;
    Ref<CategoryTabTooltip> _tooltip; // of a category without machines
    Ref<CategoryTabTooltip> _nameTooltip;
    Ref<Toggle> _toggle;
    Ref<Image> _selectedImage, _normalIcon, _selectedIcon;
    std::vector<Ref<Text>> _titleTexts;
    OrderedMap<std::string, Asset<Sprite>> _selectedPanelSprites; // by the name of a position

    Ref<CategoryPanel> _panel;
    RoutineHandle _autoTooltip;
    // _disabled holds what SetDisabled was told, and is separate from whether the toggle is
    // enabled.
    bool _nameTooltipShown = false, _disabled = false;
};

}
