// How a feature gets its indicator into a rail beside the machine. It derives an installer,
//
//     class BlastSideIndicatorInstaller : public IndicatorsInstaller {
//         void InstallBindings(Container& container) override { BindHandler<BlastIndicatorHandler>(container); }
//     };
//
// and offers it to the rail, as templates/places/MachineRightRail/30-Blast.json in its own bundle:
//
//     { "use": "IndicatorSlot", "BlastSideIndicatorInstaller": { "defaultSprite": "symbol/bolt" } }
//
// A slot holds any number of indicators, in the order in which their views are made, and shrinks when they hide.
#pragma once

#include "app/features/indicators/IndicatorController.h"
#include "runtime/streams/Installer.h"

namespace App {

class IndicatorsInstaller : public Installer {
public:
    // Also after the start: then the feature fires InitializeManually.
    void BindIndicator(std::string id, IndicatorController::Feature feature);

protected:
    // For a class that is data, events and commands in one.
    template <class Handler>
    Handler& BindHandler(Container& container) {
        container.Bind<Handler>();
        Handler& handler = container.Resolve<Handler>();
        if (!handler.FeatureSprite) handler.FeatureSprite = _defaultSprite;
        BindIndicator(ClassInfo::NameOf(typeid(Handler)), {.Data = &handler, .Events = &handler, .Commands = &handler});
        return handler;
    }

    Asset<Sprite> _defaultSprite;
    Ref<IndicatorView> _viewTemplate; // none: the usual one
};

}
