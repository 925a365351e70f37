// A tile with its face: an animated icon, else a skeleton, else a still picture, whichever the bundles have.
#pragma once

#include "app/lobby/scene/LobbyConfig.h"
#include "app/lobby/tiles/IconAnimations.h"
#include "app/lobby/tiles/SlotItem.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/ui/Mask.h"

namespace App {

class SEMachineItem : public SlotItem {
public:
    void Init(MachinePtr machine) override;
    void SetColor(Color color) override;
    bool IsBig() const { return Data()->IsBigSymbolMachine; }
    Skeleton* SkeletonAnimation() const; // none unless that is its icon
    bool HasOpeningAnimation() const { return UnityAnimation || SkeletonAnimation() || SmallClickAnimation; }

    Ref<MachineIconUnityAnimation> UnityAnimation; // none until it has come
    Ref<SmallMachineIconClickAnimation> SmallClickAnimation;
    Ref<SceneObject> TutorialPointerTransform, TutorialBubbleTransform;

protected:
    void OnUnlocked() override;

private:
    void ApplyTransformConfig();
    Routine LoadIcon();
    void ShowAnimation(const Template& icon);
    void ShowSkeleton(Asset<SkeletonData> data);
    void ShowImage(Asset<Sprite> sprite);
    void ShowMissingFace();
    void FitProviderImage(Vec2 size);

    Injected<LobbyConfig> _lobbyConfig;

    Ref<SceneObject> _unityAnimationContainer, _comingSoonPrefab;
    Ref<SceneObject> _placeholder; // until there is an icon
    Ref<Skeleton> _skeletonAnimation;
    Ref<Image> _maskImage, _frameImage; // these three are for providers' pictures, which are plain rectangles
    Ref<Mask> _mask;
};

// A column of small tiles.
class SEMachineItemsContainer : public Component {
public:
    SEMachineItem& Init(MachinePtr machine); // in its first free slot

private:
    std::vector<Ref<SEMachineItem>> _items;
};

}
