// Asks for stars. Five lead to the store's review, fewer to a box for what could be better; the server hears of both.
// Who comes back from the store collects the bonus, if the server has offered one.
#pragma once

#include "app/net/requests/AnswerWait.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/coins/PendingCoins.h"
#include "app/ui/dialogs/RateUsPopupSettings.h"
#include "app/ui/popups/Popup.h"
#include "runtime/animation/Animator.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/TextInput.h"

namespace App {

class AppReviewService;
struct IClientsManager;
class IRequestService;
struct ISessionSettingsDataManager;
struct RateUsBonusResponse;
struct SmartfoxConnectionState;

class RateUsPopup : public Popup {
public:
    using Settings = RateUsPopupSettings;

    void Init(std::shared_ptr<PopupSettings> settings) override;
    void Close(std::string_view source);
    void CloseFromX() { Close("X"); }

private:
    void Start() override;
    void AskForBonus();
    void ShowBonus(double amount);
    void FillStarsRate(int count);
    void CheckRate();
    void GoToStore();
    void SendRating();
    Routine OpenStorePage();
    void OnApplicationFocus(bool hasFocus);
    void OnBackFromStore();
    void ThankForReview();
    void SendFeedback();
    void Collect();

    Injected<FloatingBalanceManager> _floatingBalanceManager;
    Injected<ISessionSettingsDataManager> _sessionSettingsDataManager;
    Injected<IClientsManager> _clientsManager;
    Injected<IBIManager> _biManager;
    Injected<IRequestService> _requestService;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<AppReviewService> _appReviewService;
    Injected<IResponseService<RateUsBonusResponse>> _bonusResponses;

    Ref<SceneObject> ratePanel, feedbackPanel, requestPanelBonus, requestPanelNoBonus, storePanel, thanksCollectPanel;
    Ref<TextInput> FeedbackText;
    Ref<Text> OfferAmount, CollectedAmount;
    std::vector<Ref<SceneObject>> stars;
    Ref<SceneObject> submitButton, notNowButton;
    Ref<Animator> anim;

    int _rateAmount = 0;
    double _bonusAmount = 0;
    bool _wentToStore = false, _collecting = false;
    bool _isBonusKnown = false; // also that there is none
    Owner _whileRating;
    AnswerWait _askingForBonus;
    PendingCoins _bonus; // the server pays when it hears of the way to the store
};

// On the popup's animated child: its close buttons start the closing animation, whose end closes the popup.
class RateUsAnimEvents : public Component {
private:
    void CloseFromXButton() { CloseFrom("closeFromXbutton"); }
    void CloseFromNotNowButton() { CloseFrom("closeFromNotNowButton"); }
    void CloseFrom(std::string_view button);
    void OnCloseAnimationEnd();
};

}
