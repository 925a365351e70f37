// The ways out of the pot game: the cash-out, the offer to go on after the last strike, and the summary that pays.
#include "app/core/components/SimpleSpriteButton.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/diro/DiroManager.h"
#include "app/features/purchases/IPurchaseManager.h"
#include "app/features/purchases/PurchaseEvents.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceBuilder.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/assets/Config.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace App {

// A first cash-out click with at most MaxStrikesToShowTooltip strikes brings up the tooltip
// instead, and the button then rests for the given seconds.
struct DiroTooltipConfig {
    int32_t MaxStrikesToShowTooltip = 1;
    float SecondsToMakeButtonNonInteractableFor = 2;
};
JSON_FIELDS(DiroTooltipConfig,
            JSON_KEYS(DiroTooltipConfig, MaxStrikesToShowTooltip, SecondsToMakeButtonNonInteractableFor))

}

// Lets the Asset field of DiroCashOutButton hold this config. A specialization must stand in a
// namespace that encloses the template's own, so App is closed before it and opened again after.
template <>
struct Runtime::AssetType<App::DiroTooltipConfig> : Runtime::ConfigAsset<App::DiroTooltipConfig> {};

namespace App {

using namespace NumberExtensions;

// Who leaves while little is at stake is asked once to think again.
class DiroCashOutButton : public Component {
public:
    void OnClaimClicked();
    void OnTooltipClicked() { _tooltip->SetActive(false); }
    // Switches the button and its effect together. OnClaimClicked goes past it when just the
    // button has to rest.
    void SetButtonActive(bool active) {
        _spriteButton->SetButtonActive(active);
        VFX->SetActive(active);
    }

private:
    void Awake() override;

    Injected<DiroManager> _diroManager;
    Injected<IAudioManager> _audioManager;

    Ref<SimpleSpriteButton> _spriteButton;
    Ref<SceneObject> VFX, _tooltip;
    Asset<DiroTooltipConfig> _tooltipConfig;
};
EXPOSE(DiroCashOutButton, Component, VFX, _tooltip, _tooltipConfig, OnClaimClicked, OnTooltipClicked)

void DiroCashOutButton::Awake() {
    _spriteButton = Get<SimpleSpriteButton>();
    // After the end of a game or with an offer on the table, the cash-out is no longer made from
    // here.
    _diroManager->OnGameEnded.Merge(_diroManager->OnOfferReceived).Subscribe(*this, [this] { SetButtonActive(false); });
    _diroManager->OnGetResponse.Subscribe(*this, [this](const DiroModel& model) {
        // After a purchase the button comes back with the game's state, without the second that
        // ReadyToCollect takes.
        if (model.JustPurchased) SetButtonActive(true);
    });
    _diroManager->OnCollectedResponse.Subscribe(*this, [this] { OnTooltipClicked(); }); // the player has gone on
    _diroManager->ReadyToCollect.Subscribe(*this, &DiroCashOutButton::SetButtonActive);
}

void DiroCashOutButton::OnClaimClicked() {
    _audioManager->PlayGenericClickOnShot();
    DiroModel& model = _diroManager->Model;
    // With a limit of 1, a click at 2 strikes cashes out at once. At 0 or 1 the first click shows
    // the tooltip and the next one cashes out. The mark is kept in the model, so it goes when the
    // manager takes in the game anew or the screen closes.
    if (model.CurrentStrikes > _tooltipConfig->MaxStrikesToShowTooltip || model.WasTooltipShown) {
        _tooltip->SetActive(false);
        _diroManager->ReportCashOut();
        return SetButtonActive(false);
    }
    _spriteButton->SetButtonActive(false);
    // Takes the value as it is when the time is up, because a pot may have been clicked meanwhile
    // and its answer still be awaited.
    After(*this, _tooltipConfig->SecondsToMakeButtonNonInteractableFor,
          [this] { _spriteButton->SetButtonActive(_diroManager->ReadyToCollect.Value()); });
    model.WasTooltipShown = true;
    _tooltip->SetActive(true);
}

// Shows the offer to go on after the last strike and passes on the choice: buying goes to the
// purchase manager, and refusing is a cash-out.
class DiroPurchases : public Component {
public:
    void OnBuyConfirmed();
    void OnBuyRejected() {
        _purchasePopup->SetActive(false);
        _diroManager->ReportCashOut();
    }

private:
    static constexpr double OfferDelay = 5; // seconds, in which the strike plays out

    void Awake() override;
    void DisplayOffer();

    Injected<DiroManager> _diroManager;
    Injected<IAudioManager> _audioManager;
    Injected<IPurchaseManager> _purchaseManager;
    Injected<PurchaseEvents> _purchaseEvents;

    Ref<SceneObject> _purchasePopup;
    Asset<SoundClip> _introSound;
};
EXPOSE(DiroPurchases, Component, _purchasePopup, _introSound, OnBuyConfirmed, OnBuyRejected)

void DiroPurchases::Awake() {
    // A fresh state of the game or a completed sale settles the offer, so either one closes the
    // popup.
    _diroManager->OnGetResponse.Subscribe(*this, [this] { _purchasePopup->SetActive(false); });
    _purchaseEvents->OnSold("diro").Subscribe(*this, [this] { _purchasePopup->SetActive(false); });
    // An offer that is in the model before this component wakes is shown at once. Those announced
    // later wait for OfferDelay.
    DisplayOffer();
    _diroManager->OnOfferReceived.Delay(OfferDelay).Subscribe(*this, [this] { DisplayOffer(); });
}

void DiroPurchases::DisplayOffer() {
    // Looks at the model again, since the offer may have been taken up or dropped by a cash-out
    // during the delay.
    if (!_diroManager->Model.Offer) return;
    _purchasePopup->SetActive(true);
    _audioManager->PlayAudioEffectMusic(1, _introSound, false, false, true);
}

// Starts the purchase and leaves the popup open; the sale, once reported, closes it and makes
// DiroManager fetch the game again.
void DiroPurchases::OnBuyConfirmed() {
    const auto& offer = _diroManager->Model.Offer;
    if (!offer) return;
    _purchaseManager->Buy(
        {.ProductId = offer->ProductId, .GeneratedKey = offer->GeneratedKey, .Price = fmt::format("{}", offer->Price)});
}

class DiroPurchasePopup : public Component {
    // The label is written each time the popup is shown, so it follows the present offer. The
    // price is rounded to whole cents: 4.994 becomes 4.99.
    void OnEnable() override {
        if (const auto& offer = _diroManager->Model.Offer)
            _buttonLabel->SetText("FOR ONLY $" + FormatWithCommas(std::round(double(offer->Price) * 100) / 100,
                                                                  FormattingOption::ForceDecimals));
    }

    Injected<DiroManager> _diroManager;
    Ref<Text> _buttonLabel;
};
EXPOSE(DiroPurchasePopup, Component, _buttonLabel)

class DiroSummaryPopup : public Component {
public:
    void OnCollectClicked() {
        // The prize flies once, however often the button is tapped. The flag is not set back.
        if (std::exchange(_isCollected, true)) return;
        // When the flight calls back, the screen closes, upon which DiroManager clears its model
        // and asks for the next waiting game.
        _diroManager->FlyPrize(Object().Position())
            .WithCoinsPanel()
            .WithLogTag("DIRO")
            .WithCallback(*this, [this] { _screenManager->CloseCurrentActiveScreen(); })
            .Show();
    }

private:
    // Relies on SumCollected, which OnCashOut writes before it announces the end of the game.
    void OnEnable() override {
        _winAmount->SetText(FormatWithCommas(_diroManager->Model.SumCollected));
        _audioManager->PlayAudioEffectMusic(1, _summarySound, false, false, true);
    }

    Injected<DiroManager> _diroManager;
    Injected<IScreenManager> _screenManager;
    Injected<IAudioManager> _audioManager;

    Asset<SoundClip> _summarySound;
    Ref<Text> _winAmount;
    bool _isCollected = false;
};
EXPOSE(DiroSummaryPopup, Component, _summarySound, _winAmount, OnCollectClicked)

}
