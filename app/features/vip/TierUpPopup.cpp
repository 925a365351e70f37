/*
 * Shows the popup for a new tier and mutes the rest while it is up. Init fills in the icon and
 * name, and Show pauses the sounds and plays the tier's own. Closing runs through the animation:
 * CallToCloseAnim sets the Animator's parameter, and a call from the animation reaches Close,
 * which asks for a fresh profile and closes the popup.
 */
#include "app/core/events/EventsManager.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/profile/TierIcon.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/popups/Popup.h"
#include "runtime/animation/Animator.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace App {

// Celebrates a new tier, with nothing else to be heard. IPlayerProfileManager shows it.
class TierUpPopup : public Popup {
public:
    using Settings = TierUpPopupSettings;

    void Init(std::shared_ptr<PopupSettings> settings) override {
        Popup::Init(settings);
        // Settings of another type leave the icon and name as the template has them.
        const auto own = std::dynamic_pointer_cast<Settings>(settings);
        if (!own) return;
        // Tier counts from 0 for the names, and the icon takes it plus one: 4 gives icon number 5
        // and the fifth name. A tier beyond the names gets an empty text.
        ShowTierIcon(*_tierIcon, _tierIcons, own->Tier + 1);
        _tierName->SetText(std::size_t(own->Tier) < _tierNames.size() ? _tierNames[std::size_t(own->Tier)] : "");
    }

    // It may have waited for the end of a spin, and may be taken away unasked.
    void Show(std::function<void()> onComplete) override {
        _audioManager->PausePlayingSounds(true);
        // Subscribed before Popup::Show, with the present value skipped, so the sounds resume at
        // the first hiding, whoever causes it.
        IsVisible.Skip(1).FirstEquals(false).Subscribe(*this, [this] { _audioManager->PausePlayingSounds(false); });
        EventsManager::Instance().Publish(AudioConstants::PlayAudioEvent, {.Clip = _tierSound, .SilenceOthers = true});
        Popup::Show(std::move(onComplete));
    }

    void Close() {
        _requestService->GetProfileData();
        ClosePopup();
    }

private:
    Injected<IAudioManager> _audioManager;
    Injected<IRequestService> _requestService;

    std::vector<Asset<Sprite>> _tierIcons;
    std::vector<std::string> _tierNames;
    Ref<Image> _tierIcon;
    Ref<Text> _tierName;
    Asset<SoundClip> _tierSound;
};
EXPOSE(TierUpPopup, Popup, _tierIcons, _tierNames, _tierIcon, _tierName, _tierSound)

class TierUpAnimEvents : public Component {
public:
    void CallToCloseAnim() { Get<Animator>()->SetBool("close", true); }
    // Has to sit below a TierUpPopup in the scene.
    void Close() { Object().GetInParents<TierUpPopup>()->Close(); }
};
EXPOSE(TierUpAnimEvents, Component, CallToCloseAnim, Close)
ANIMATION_NEEDS(TierUpAnimEvents, "", Parameter("close"), Call("Close"))

const ViewSample tierUpSample("TierUpPopup", [](Container& services) {
    services.Resolve<IPlayerProfileManager>().ShowTierUpPopup(4);
});

}
