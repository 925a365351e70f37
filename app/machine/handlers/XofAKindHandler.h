// Celebrates five and six of a kind at machines that ask for it: once a spin, and in free spins once for each.
#pragma once

#include "app/machine/handlers/FeatureHandlers.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "engine/core/result/GameResult.h"

namespace App {

class XofAKindView;

class XofAKindHandler : public BaseSlotHandler {
public:
    void Listen(SlotEngineController& session) override;
    void CleanUp() override;

    Property<bool> IsAnimating; // until the banner begins to fade

private:
    Routine LoadView();
    void Check(const SlotEngine::SDF::GameResult& game);
    void Celebrate(int number, const Asset<Sprite>& symbol);

    Injected<Container> _container;
    Injected<IAddressablesManager> _addressablesManager;
    Ref<SlotEngineController> _session;
    Ref<XofAKindView> _view;
    bool _isViewAskedFor = false;
    Owner _visit;
};

}
