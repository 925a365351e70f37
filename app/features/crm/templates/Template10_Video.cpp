/*
 * Shows a film with a cover, two headers and a button. SetUpTemplate prepares the views and either
 * waits for a tap or calls OnCoverClicked itself; that starts PlayWhenDownloaded, which polls for
 * the file and plays it. The player's events lead on: OnVideoStarted reveals the film, silences
 * other sound and times the button, while OnVideoFailed offers a way out. CleanUp ends playback
 * and gives the sound back.
 */
#include "app/features/crm/CrmPopup.h"
#include "app/features/crm/CrmTexts.h"
#include "app/features/crm/templates/BaseTemplateData.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/device/Files.h"
#include "runtime/video/VideoPlayer.h"

namespace App {

// Plays a film, at once or on a tap, and shows its button shortly before the end.
class Template10_Video : public BaseTemplateData {
public:
    void OnHideStarted(float fadeDuration) override { Tween::Fade(*_videoRenderer, 0, fadeDuration).OwnedBy(_showing); }

    void CleanUp() override {
        _videoPlayer->Stop();
        SilenceOthers(false);
        // The base ends _showing, and with it the polling, the timers and the subscriptions to the
        // player.
        BaseTemplateData::CleanUp();
    }

private:
    static constexpr std::string_view OptionTapToPlay = "tap_to_play";
    // Patience is how long the film may take to start before the way out appears, counted from the
    // tap or the automatic start.
    static constexpr double PollTime = 0.33, ButtonLead = 2, Patience = 8; // seconds

    void SetUpTemplate(const OV_CRMPopupModel& model) override {
        LoadImageWithOneFrameDelay(model.CoverImage.value_or(""), *_videoCover);
        LoadImageWithOneFrameDelay(model.BackgroundImgURL, *_background);
        _ctaButton->SetActive(false);
        ShowText(*_header, model.Text1, !model.Text1.empty());
        ShowText(*_subHeader, model.Text2, !model.Text2.empty());
        _ctaButtonText->SetText(CaptionOrDefault(model));
        _videoFilePath = CrmTexts::VideoPath(model.VideoURL.value_or(""));
        // Subscribed before playback can be asked for below. Being tied to _showing, the handlers
        // don't pile up when the template is shown again.
        _videoPlayer->OnStarted.Subscribe(_showing, [this] { OnVideoStarted(); });
        _videoPlayer->OnFailed.Subscribe(_showing, [this] { OnVideoFailed(); });

        // False as well when the model has no PlayOption, so the film then starts by itself.
        const bool waitsForTap = model.PlayOption == OptionTapToPlay;
        _videoCover->Object().SetActive(waitsForTap);
        _videoRenderer->Object().SetActive(!waitsForTap);
        _videoRenderer->SetColor({0, 0, 0});
        _loadingIcon->SetActive(false);
        // Must be reset before the call below, or a second showing would take the film as already
        // asked for.
        _isAsked = false;
        if (!waitsForTap) OnCoverClicked();
    }

    void OnCoverClicked() {
        // Further taps do nothing, so only one routine polls and plays in a showing.
        if (!std::exchange(_isAsked, true)) Runtime::StartRoutine(_showing, PlayWhenDownloaded());
    }

    Routine PlayWhenDownloaded() {
        _loadingIcon->SetActive(true);
        _wayOut = After(_showing, Patience, [this] { ShowWayOut(); });
        // Has no limit of its own. If the file arrives after the way out was shown, the film still
        // starts, and OnVideoStarted hides the cover again.
        while (!Files::Exists(_videoFilePath))
            co_await Seconds(PollTime);
        // The template may still be hidden while its pictures load.
        co_await Until([this] { return Object().IsActiveInHierarchy(); });
        _videoRenderer->Object().SetActive(true);
        _videoPlayer->Play(_videoFilePath);
    }

    void OnVideoStarted() {
        // A film that started in time needs no way out; the button then waits for its own timer.
        _wayOut.Stop();
        _videoRenderer->SetColor(Color::White());
        _videoCover->Object().SetActive(false);
        _loadingIcon->SetActive(false);
        SilenceOthers(true);
        _videoPlayer->SetMuted(!_userSettings->MusicEnabled.Value());
        // A film of 10 seconds brings the button after 8; one shorter than ButtonLead brings it
        // with no delay instead of a negative one.
        After(_showing, std::max(_videoPlayer->Length() - ButtonLead, 0.0), [this] { _ctaButton->SetActive(true); });
    }

    void OnVideoFailed() {
        // PlayWhenDownloaded only asks whether the file exists, so a broken one left here would be
        // played again.
        Files::Delete(_videoFilePath); // it comes again with the next popup
        _loadingIcon->SetActive(false);
        ShowWayOut();
    }

    // Reached from the timer or from a failure, so that the player can act or leave without having
    // seen the film.
    void ShowWayOut() {
        _videoCover->Object().SetActive(true);
        _ctaButton->SetActive(true);
        _crmPopup->ShowCloseButton();
    }

    void SilenceOthers(bool isSilent) {
        _audioManager->PausePlayingSounds(isSilent);
        // Holding the pointer keeps the machine silent; null lets go of it, also when nothing was
        // held.
        _silence = isSilent ? _slotMachineManager->HoldSilence() : nullptr;
    }

    Ref<Image> _videoCover, _videoRenderer, _background;
    Ref<VideoPlayer> _videoPlayer;
    Ref<SceneObject> _loadingIcon, _ctaButton;
    Ref<Text> _ctaButtonText, _header, _subHeader;
    std::string _videoFilePath;
    std::shared_ptr<void> _silence; // of the machine below
    bool _isAsked = false;
    TimerHandle _wayOut;
    Injected<IUserSettingsDataManager> _userSettings;
    Injected<IAudioManager> _audioManager;
    Injected<ISlotMachineManager> _slotMachineManager;
};

EXPOSE(Template10_Video, BaseTemplateData, _videoCover, _videoRenderer, _background, _videoPlayer, _loadingIcon,
       _ctaButton, _ctaButtonText, _header, _subHeader, OnCoverClicked)

}
