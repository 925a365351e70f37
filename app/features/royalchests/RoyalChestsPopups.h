// The popups of the royal chests: one that was opened, one that was won, and what it is all about.
#pragma once

#include "app/features/royalchests/RoyalChestsViews.h"
#include "app/ui/flights/FlyToTargetCurveAnimationView.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/widgets/SimplePagination.h"

namespace App {

// A chest on a stage. The music is silent while it is there.
class RoyalChestPopup : public Popup {
public:
    void Show(std::function<void()> onComplete) override;
    void Hide(std::function<void()> onComplete) override;
    void Initialize(const Template& chest, float scale) {
        Chest = &RoyalChestView::Create(chest, *_chestParent, scale);
    }

    Ref<App::AnimatorView> AnimatorView;
    Ref<RoyalChestView> Chest;

protected:
    virtual Asset<SoundClip> Fanfare() const = 0;

    Injected<IAudioManager> _audioManager;
    Injected<RoyalChestsManager> _manager;
    Ref<SceneObject> _chestParent;
};

class RoyalChestsOpenPopup : public RoyalChestPopup {
public:
    static constexpr std::string_view Key = "RoyalChestsOpenPopup";

    void CountUp(double reward); // and then it brings in its button

    Ref<Button> CollectButton;
    Ref<SceneObject> FloatingCoinsStartTransform;
    Owner Collecting; // the wait for the answer, and the repeats

private:
    Asset<SoundClip> Fanfare() const override { return _manager->SoundConfig().OpenChestPopupSound; }

    Ref<Text> _rewardAmountText;
    Asset<SoundClip> _countSound;
};

class RoyalChestsWinPopup : public RoyalChestPopup {
public:
    static constexpr std::string_view Key = "RoyalChestsWinPopup";

    void MakeButtonsInteractable(bool interactable);
    Event<>& OnFinishedMovingChest() { return _flight->OnCompleteEvent; }
    void SetFlyAnimationTarget(SceneObject* target); // none: it has arrived
    void SetChestPrefabParentActive(bool active) { _chestParent->SetActive(active); }

    Ref<Button> AcceptButton, SkipButton;
    Ref<SceneObject> MachineTrayParent;

private:
    void Start() override;
    Asset<SoundClip> Fanfare() const override { return _manager->SoundConfig().WinChestPopupSound; }

    Ref<FlyToTargetCurveAnimationView> _flight;
};

class RoyalChestsInfoPopup : public Popup {
public:
    static constexpr std::string_view Key = "RoyalChestsInfoPopup";

private:
    void Start() override { _paginationController = MakeOwner<SimplePaginationController>(*PaginationView); }

    Ref<SimplePaginationView> PaginationView;
    std::shared_ptr<SimplePaginationController> _paginationController;
};

}
