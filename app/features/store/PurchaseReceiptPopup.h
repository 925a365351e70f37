// Asks for the address to which receipts go.
#pragma once

#include "app/net/models/StoreResponses.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/popups/Popup.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/TextInput.h"

namespace App {

class IPlayerProfileManager;
class IRequestService;

class PurchaseReceiptPopup : public Popup {
public:
    // Static and without side effects, so it can be asked on every frame and again at the tap.
    static bool IsValidAddress(std::string_view address);

    // The template reaches this handler and the ones below by name, so a new name has to be
    // changed in the EXPOSE list and in the template as well.
    void OnEmailBoxFocus();
    void OnEmailBoxOut();
    void OnRequestPanelReceiveClick();
    void OnSuccessPanelOkClick() { ClosePopup(); }
    void OnSuccessPanelChangeItClick();

private:
    void Start() override;
    void Update() override;
    // Changes colour, font and frame together, and leaves the button's state to its callers.
    void ShowLook(bool isError);
    void OnAnswer(bool success);

    Injected<IPopupManager> _popupManager;
    Injected<IPlayerProfileManager> _profileManager;
    Injected<IRequestService> _requestService;
    Injected<IResponseService<SendEmailResponse>> _emailResponses;

    Ref<SceneObject> _requestPanel, _successPanel;
    Ref<TextInput> _emailField; // it shows its placeholder by itself
    Ref<Text> _emailText, _contentText;
    std::string _normalFont, _errorFont;
    Color _normalColor, _errorColor;
    Ref<Image> _frame;
    std::shared_ptr<Sprite> _normalFrame, _errorFrame;
    Ref<Button> _receiveButton;

    // Set at the tap on receive and read when the answer comes, for the profile and for the
    // success text.
    std::string _sentAddress;
    // Runs from the tap until OnAnswer ends it; in between, Update does not touch the receive
    // button.
    AnswerWait _answer;
};

}
