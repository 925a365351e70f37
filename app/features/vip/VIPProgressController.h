// How far it is to the next tier.
#pragma once

#include "app/features/profile/IPlayerProfileManager.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Slider.h"

namespace App {

// Init subscribes to nothing, so it has to be called again whenever newer points or tiers should
// show.
class VIPProgressController : public Component {
public:
    void Init();

private:
    Injected<IPlayerProfileManager> _playerProfileManager;

    Ref<Text> currentTierName, nextTierName, nextAmount, currentAmount, currentHigherAmount, percentage;
    Ref<Image> currentTierIcon, nextTierIcon;
    std::vector<Asset<Sprite>> icons;
    Ref<Slider> progressBar;
    // Init shows one and hides the other, by whether the current tier is the highest.
    Ref<SceneObject> progressPanel, higherPanel;
};

}
