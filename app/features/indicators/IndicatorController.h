// Makes one indicator's view, and keeps it in step with the feature's data: it runs the countdown and the tooltip's
// time.
#pragma once

#include "app/core/shortcuts/Countdown.h"
#include "app/features/indicators/IndicatorView.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "runtime/streams/Container.h"

namespace App {

class IndicatorController : public IInitializable, public Owner {
public:
    struct Feature {
        Ref<IIndicatorData> Data;
        Ref<IIndicatorEvents> Events;
        IIndicatorCommands* Commands = nullptr; // these two may be left out
        Ref<IIndicatorTransform> Transform;
    };

    // Without an original, the view is the template "IndicatorView".
    IndicatorController(SceneObject& parent, Feature feature, Ref<IndicatorView> original = nullptr);
    void Initialize() override; // once

    static std::string CountdownText(int64_t seconds); // "01:02:03", "1 Day", "3 Days"

private:
    void CreateView(const SceneObject& original);
    void UpdateData();
    void StartCountdown(int seconds);
    void ShowTimeLeft(int64_t seconds);
    void TimeTooltip();

    Injected<IAddressablesManager> _addressablesManager;
    Injected<Container> _diContainer;
    Ref<SceneObject> _parent;
    Feature _feature;
    Ref<IndicatorView> _original, _view;
    bool _isInitialized = false;

    int _countdownLength = 0;
    Countdown _countdown;
    TimerHandle _tooltipEnd;
};

}
