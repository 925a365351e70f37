/*
 * Asks for a rating, sends the best ones to the store and the others to a feedback form, and pays
 * a bonus for the store visit. Start asks the server for the bonus while the player picks stars.
 * CheckRate chooses the way; on the store's, SendRating books the bonus once the request is over,
 * and ThankForReview offers it when the player is back. Collect lets the coins fly and closes the
 * popup as they land.
 */
#include "app/ui/dialogs/RateUsPopup.h"

#include "app/core/config/ClientsManager.h"
#include "app/core/platform/AppReviewService.h"
#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/net/analytics/BiCommands.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/models/AccountResponses.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/ViewSample.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "runtime/device/Device.h"

namespace App {

EXPOSE(RateUsPopup, Popup, ratePanel, feedbackPanel, requestPanelBonus, requestPanelNoBonus, storePanel,
       thanksCollectPanel, FeedbackText, OfferAmount, CollectedAmount, stars, submitButton, notNowButton, anim,
       FillStarsRate, CheckRate, SendFeedback, Collect)
EXPOSE(RateUsAnimEvents, Component, CloseFromXButton, CloseFromNotNowButton, OnCloseAnimationEnd)

namespace {

constexpr int AllStars = 5;
constexpr int FramesForReviewForm = 120; // if the form has not covered the game by then, there is none

}

void RateUsPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    const auto given = std::dynamic_pointer_cast<Settings>(settings);
    // Opened without settings, the popup works with the defaults.
    const Settings own = given ? *given : Settings();
    ShowBonus(own.Amount);
    _biManager->SendBIEvent(BiCommands::FatureRateappOpen, own.TriggerValue, own.TriggerType);
}

void RateUsPopup::Start() {
    _appReviewService->PrepareReview();
    AskForBonus();
    // Owned by _whileRating, so the amount follows the session's data only until the rating is
    // settled.
    _sessionSettingsDataManager->RateUsBonus.Subscribe(_whileRating, [this](double amount) { ShowBonus(amount); });
    Device::OnFocus().Subscribe(*this, &RateUsPopup::OnApplicationFocus);
    KeepRoomAlive();
}

// Whoever opened the popup: what the server would pay is offered.
void RateUsPopup::AskForBonus() {
    // A player who is not eligible has nothing to ask for, so the answer counts as known.
    _isBonusKnown = !_sessionSettingsDataManager->RateUsEligible.Value();
    if (_isBonusKnown) return;
    _askingForBonus.Begin([this] { _askingForBonus.End(); });
    _bonusResponses->OnReceived().Subscribe(_askingForBonus, [this](const RateUsBonusResponse& answer) {
        // An error ends the wait but leaves the bonus unknown, which SendRating tells apart from a
        // known zero.
        _isBonusKnown = !answer.Error;
        _askingForBonus.End();
    });
    _requestService->SendExtensionRequest(ServerCommands::GetRateUsBonus);
}

void RateUsPopup::ShowBonus(double amount) {
    // SendRating pays by this amount, so what is shown and what is booked agree.
    _bonusAmount = amount;
    requestPanelBonus->SetActive(amount > 0);
    requestPanelNoBonus->SetActive(amount <= 0);
    for (auto& text : {OfferAmount, CollectedAmount})
        text->SetText(NumberExtensions::FormatWithCommas(Saturating::Whole(amount)));
}

void RateUsPopup::FillStarsRate(int count) {
    _rateAmount = count;
    for (std::size_t i = 0; i < stars.size(); ++i)
        stars[i]->SetActive(int(i) < count);
    submitButton->SetActive(true);
    notNowButton->SetActive(false);
    anim->SetBool("voted", true);
}

void RateUsPopup::CheckRate() {
    _biManager->SendUserEvent(BiCommands::FeatureRateappRate, std::to_string(_rateAmount));
    ratePanel->SetActive(false);
    if (_rateAmount < AllStars) {
        _biManager->SendUserEvent(BiCommands::FeatureRateappTextbox);
        // A bonus that arrives late would switch a request panel on again, over the feedback form.
        _whileRating.EndOwned();
        requestPanelBonus->SetActive(false);
        requestPanelNoBonus->SetActive(false);
        return feedbackPanel->SetActive(true);
    }
    _biManager->SendUserEvent(BiCommands::FeatureRateappThankyou);
    GoToStore();
}

void RateUsPopup::GoToStore() {
    _wentToStore = true;
    storePanel->SetActive(true);
    // The store opens without waiting for the bonus; only the rating is held back until its amount
    // is settled.
    When(
        *this, [this] { return !_askingForBonus.IsRunning(); }, [this] { SendRating(); });
    _appReviewService->DisplayReviewForm();
    StartRoutine(OpenStorePage());
}

// A bonus that cannot be shown now is offered, and paid, another time.
void RateUsPopup::SendRating() {
    // Must come before RateUsBonus is set to 0 below, or ShowBonus would clear the amount that the
    // thanks panel is to show.
    _whileRating.EndOwned();
    const bool isBonusDue = _bonusAmount > 0 && _connectionState->IsLoggedIn();
    // A due bonus of 100 is sent and booked, and a known 0 is sent without coins. Nothing is sent
    // for 100 while logged out, or for 0 after a failed answer.
    if (isBonusDue || (_isBonusKnown && _bonusAmount <= 0))
        _requestService->SendFeedback(FeedbackText->Value(), _rateAmount, true);
    if (!isBonusDue) return;
    // Held until Collect. If the popup goes away first, the destructor of _bonus credits the
    // coins.
    _bonus = _floatingBalanceManager->Expect(_bonusAmount, "RATE US");
    _sessionSettingsDataManager->RateUsEligible.Set(false); // it is paid once
    _sessionSettingsDataManager->RateUsBonus.Set(0);
}

Routine RateUsPopup::OpenStorePage() {
    co_await Frames(FramesForReviewForm);
    // Without a browser the player has never left, and would wait in vain to come back.
    if (_wentToStore && !Device::OpenUrl(_clientsManager->Current->StoreUrl())) OnBackFromStore();
}

void RateUsPopup::OnApplicationFocus(bool hasFocus) {
    Log::Info("App refocused: {}", hasFocus);
    // Focus counts only after GoToStore; other returns to the app change nothing.
    if (hasFocus && _wentToStore) OnBackFromStore();
}

void RateUsPopup::OnBackFromStore() {
    // Cleared at once, so that the next change of focus does not thank twice.
    _wentToStore = false;
    When(
        *this, [this] { return !_askingForBonus.IsRunning(); }, [this] { ThankForReview(); });
}

void RateUsPopup::ThankForReview() {
    // No bonus was booked, so there is nothing to collect.
    if (!_bonus) return Close({});
    requestPanelBonus->SetActive(false);
    storePanel->SetActive(false);
    thanksCollectPanel->SetActive(true);
    _biManager->SendUserEvent(BiCommands::FeatureRateappCompleted);
}

void RateUsPopup::SendFeedback() {
    // On the feedback form's way _wentToStore is still false, while SendRating passes true.
    _requestService->SendFeedback(FeedbackText->Value(), _rateAmount, _wentToStore);
    Popup::ClosePopup();
}

void RateUsPopup::Collect() {
    // After the first tap _bonus is empty. A second Fly would run its callback at once and close
    // the popup in the middle of the flight.
    if (std::exchange(_collecting, true)) return;
    _bonus.Fly(submitButton->Position()).WithCoinsPanel().WithCallback(*this, [this] { Close({}); }).Show();
}

void RateUsPopup::Close(std::string_view source) {
    // A popup that is already hiding is not reported or closed again.
    if (IsHiding()) return;
    _biManager->SendUserEvent(BiCommands::FeatureRateappClose, source);
    Popup::ClosePopup();
}

// One flag names the button for OnCloseAnimationEnd, the other starts the closing.
void RateUsAnimEvents::CloseFrom(std::string_view button) {
    Get<Animator>()->SetBool(button, true);
    Get<Animator>()->SetBool("close", true);
}

void RateUsAnimEvents::OnCloseAnimationEnd() {
    RateUsPopup& popup = *Object().GetInParents<RateUsPopup>();
    const Animator& animator = *Get<Animator>();
    // The flags set by CloseFrom tell which button it was. X is looked at first, and with neither
    // set the source stays empty.
    if (animator.GetBool("closeFromXbutton")) return popup.CloseFromX();
    popup.Close(animator.GetBool("closeFromNotNowButton") ? "Not Now" : "");
}

namespace {

const ViewSample sample("RateUsPopup", [](Container& services) {
    // No settings are passed below, so the amount is put where Start subscribes to it.
    services.Resolve<ISessionSettingsDataManager>().RateUsBonus.Set(100'000);
    services.Resolve<IPopupManager>().ShowPopup("RateUsPopup");
});

}

}
