/*
 * Shows one of three panels in a popup and fills a panel at the moment it is opened. Init opens
 * the progress panel; later, OpenChosenPanel turns the selected tab's place among its siblings
 * into a panel type and passes it to OpenPanel. The benefits and the questions come from two
 * config assets, while the progress panel's controller gathers its own data. A second component
 * forwards calls from the closing animation to the popup that it finds among its parents.
 */
#include "app/features/vip/BenefitsTable.h"
#include "app/features/vip/VIPProgressController.h"
#include "app/ui/ViewSample.h"
#include "app/ui/help/FaqList.h"
#include "app/ui/popups/Popup.h"
#include "runtime/animation/Animator.h"
#include "runtime/assets/Config.h"
#include "runtime/templates/Expose.h"

namespace App {

struct VipBenefitsDataSO {
    VIPBenefitsModel VipBenefitsModel;
};
struct FaqHelpDataSO {
    HelpPopupModel FaqHelpModel;
};
JSON_FIELDS(VipBenefitsDataSO, JSON_KEYS(VipBenefitsDataSO, VipBenefitsModel))
JSON_FIELDS(FaqHelpDataSO, JSON_KEYS(FaqHelpDataSO, FaqHelpModel))

}

template <>
struct Runtime::AssetType<App::VipBenefitsDataSO> : Runtime::ConfigAsset<App::VipBenefitsDataSO> {};
template <>
struct Runtime::AssetType<App::FaqHelpDataSO> : Runtime::ConfigAsset<App::FaqHelpDataSO> {};

namespace App {

// The values double as tab positions, as OpenChosenPanel casts a sibling index to this type: 0 is
// PROGRESS, 1 is BENEFITS, 2 is FAQ. Reordering one side alone would open the wrong panels.
enum class VIPPanelType { PROGRESS, BENEFITS, FAQ };

// The VIP centre: the way to the next tier, what the tiers bring, and questions about them.
class VIPBenefitsPopup : public Popup {
public:
    void Init(std::shared_ptr<PopupSettings> settings) override {
        Popup::Init(settings);
        OpenPanel(VIPPanelType::PROGRESS);
    }

    void OpenPanel(VIPPanelType type) {
        // Each panel is compared with the same type, so exactly one is active before it gets
        // filled.
        _progress->Object().SetActive(type == VIPPanelType::PROGRESS);
        _table->Object().SetActive(type == VIPPanelType::BENEFITS);
        _faq->Object().SetActive(type == VIPPanelType::FAQ);
        switch (type) {
        case VIPPanelType::PROGRESS:
            return InitProgressPanel();
        case VIPPanelType::BENEFITS:
            return InitBenefitsPanel();
        case VIPPanelType::FAQ:
            // Opens with the first category; at() throws when the config has none.
            return InitFAQScreen(_faqData->FaqHelpModel.FAQ.Categories.at(0));
        }
    }

    void OpenChosenPanel() {
        // With no tab selected, the present panel stays.
        if (const Toggle* tab = _tabs->Selected()) OpenPanel(VIPPanelType(tab->Object().SiblingIndex()));
    }

    void Close() { ClosePopup(); }

private:
    void InitProgressPanel() { _progress->Init(); }
    void InitBenefitsPanel() {
        const auto& tier = _playerProfileManager->TierInfo.Value();
        // Without tier info the swipe starts at 0.
        _swipe->Init(tier ? tier->CurrentTier : 0);
        _table->Init(_benefitsData->VipBenefitsModel);
    }
    void InitFAQScreen(const HelpPopupModel::Category& category) { _faq->Show(category); }

    Injected<IPlayerProfileManager> _playerProfileManager;

    Ref<VIPProgressController> _progress;
    Ref<BenefitsTableController> _table;
    Ref<BenefitsSwipeController> _swipe;
    Ref<FaqList> _faq;
    Ref<ToggleGroup> _tabs; // in the order of the panels
    Asset<VipBenefitsDataSO> _benefitsData;
    Asset<FaqHelpDataSO> _faqData;
};
EXPOSE(VIPBenefitsPopup, Popup, _progress, _table, _swipe, _faq, _benefitsData, _faqData, _tabs, OpenChosenPanel)

class VIPBenefitsAnimEvents : public Component {
public:
    // Only sets the animator's parameter; the popup goes when Close is called.
    void PlayCloseAnim() { Get<Animator>()->SetBool("close", true); }
    void Close() { Object().GetInParents<VIPBenefitsPopup>()->Close(); }
};
EXPOSE(VIPBenefitsAnimEvents, Component, PlayCloseAnim, Close)
ANIMATION_NEEDS(VIPBenefitsAnimEvents, "", Parameter("close"), Call("Close"))

const ViewSample vipCentreSample("VIPBenefitsPopup", [](Container& services) {
    services.Resolve<IPopupManager>().ShowPopup("VIPBenefitsPopup");
});

}
