// The second version's part of the rail: the face that the server has chosen, if any.
#include "app/features/challengesv2/ChallengesIndicatorHandler.h"
#include "app/features/indicators/IndicatorsInstaller.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace App {

// The setting decides what is bound: with slots the installer binds itself and builds them in
// Initialize, with the indicator it binds one handler, and any other version binds nothing here.
class ChallengesV2RailInstaller : public IndicatorsInstaller, public IInitializable {
    void InstallBindings(Container& container) override {
        if (_setting->Version == ChallengesVersion::Slots) container.BindInstance(*this);
        if (_setting->Version != ChallengesVersion::Indicator) return;
        container.Bind<ChallengesIndicatorHandler>(_defaultSprite);
        auto& handler = container.Resolve<ChallengesIndicatorHandler>();
        // The one handler serves in all four roles of the indicator.
        BindIndicator("ChallengesIndicatorHandler",
                      {.Data = &handler, .Events = &handler, .Commands = &handler, .Transform = &handler});
    }

    void Initialize() override {
        for (const Asset<Template>& slots : _slots)
            Instantiate(*slots, {.parent = &Object(), .container = &GetContainer()});
        // After the slots are built: states that came before them were offered to nobody here, and
        // only slots that already listen can take them.
        _challengesManager->BrokerStoredStates();
    }

    std::vector<Asset<Template>> _slots;
    Injected<ChallengesSetting> _setting;
    Injected<ChallengesV2Manager> _challengesManager;
};
EXPOSE(ChallengesV2RailInstaller, IndicatorsInstaller, _slots)

}
