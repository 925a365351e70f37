/*
 * Takes an email address, sends it to the server and shows the success panel when the answer is
 * good. Update compares the field with the button's state and changes the look and the button only
 * when they disagree. A tap on receive keeps the address in _sentAddress, opens the wait and sends
 * the request; the server's answer and the wait's own callback both end in OnAnswer. While the
 * wait runs, Update leaves the button alone, so it stays off.
 */
#include "app/features/store/PurchaseReceiptPopup.h"

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(PurchaseReceiptPopup, Popup, _requestPanel, _successPanel, _emailField, _emailText, _contentText, _normalFont,
       _errorFont, _normalColor, _errorColor, _frame, _normalFrame, _errorFrame, _receiveButton, OnEmailBoxFocus,
       OnEmailBoxOut, OnRequestPanelReceiveClick, OnSuccessPanelOkClick, OnSuccessPanelChangeItClick)

namespace {

// Bytes from 0x80 up pass, so letters outside ASCII are accepted in UTF-8; the length is therefore
// counted in bytes. The parameter is unsigned char because std::isalnum is undefined for negative
// values.
bool IsWord(std::string_view text, std::size_t shortest) {
    return text.size() >= shortest &&
           std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isalnum(c) || c >= 0x80; });
}

}

bool PurchaseReceiptPopup::IsValidAddress(std::string_view address) {
    const std::size_t at = address.find('@');
    if (at == address.npos || at < 2 || at != address.rfind('@')) return false;
    const std::string_view domain = address.substr(at + 1);
    const std::size_t dot = domain.find('.');
    if (dot == domain.npos) return false;
    const std::string_view rest = domain.substr(dot + 1);
    return IsWord(domain.substr(0, dot), 3) && IsWord(rest.substr(0, rest.find('.')), 2);
}

void PurchaseReceiptPopup::Start() {
    _emailField->SetValue(_profileManager->EmailAddress.Value());
    _receiveButton->SetInteractable(false);
}

void PurchaseReceiptPopup::Update() {
    const bool isValid = IsValidAddress(_emailField->Value());
    // Acting only on a change lets the look set by the focus handlers last. It also means that an
    // address being typed for the first time is not marked as wrong; the error look comes when a
    // valid one is spoiled.
    if (_answer.IsRunning() || isValid == _receiveButton->IsInteractable()) return;
    ShowLook(!isValid && !_emailField->Value().empty());
    _receiveButton->SetInteractable(isValid);
}

void PurchaseReceiptPopup::ShowLook(bool isError) {
    _emailText->SetColor(isError ? _errorColor : _normalColor);
    _emailText->SetFont(isError ? _errorFont : _normalFont);
    _frame->SetSprite(isError ? _errorFrame : _normalFrame);
}

void PurchaseReceiptPopup::OnEmailBoxFocus() {
    if (!_receiveButton->IsInteractable()) ShowLook(false);
}

void PurchaseReceiptPopup::OnEmailBoxOut() {
    if (_emailField->Value().empty()) ShowLook(false);
}

void PurchaseReceiptPopup::OnRequestPanelReceiveClick() {
    if (!IsValidAddress(_emailField->Value())) return;
    _sentAddress = _emailField->Value();
    // The wait has to be open before the request goes out, since it owns the subscription that
    // hears the answer.
    _answer.Begin([this] { OnAnswer(false); });
    _emailResponses->OnReceived().Subscribe(_answer,
                                            [this](const SendEmailResponse& answer) { OnAnswer(answer.Success); });
    _requestService->SendExtensionRequest(ServerCommands::SendPurchaseEmail,
                                          KeyValueObject().Put("email_address", _sentAddress));
    ShowLook(false);
    _receiveButton->SetInteractable(false);
}

void PurchaseReceiptPopup::OnAnswer(bool success) {
    _answer.End();
    if (!success) {
        Hide();
        return _popupManager->ShowOops(
            "We encountered an issue with sending your email.\nPlease contact customer support for assistance.",
            "Back");
    }
    _requestPanel->SetActive(false);
    _successPanel->SetActive(true);
    // Stores the address that was sent, not the field's text, which may have been edited during
    // the wait.
    _profileManager->EmailAddress.Set(_sentAddress);
    _contentText->SetText("A purchase receipt was sent to\n<color=#ffdd0c>" + _sentAddress +
                          "\n<color=#FFC7FF>and will be sent after every successful\npurchase you make");
}

void PurchaseReceiptPopup::OnSuccessPanelChangeItClick() {
    _requestPanel->SetActive(true);
    _successPanel->SetActive(false);
    // The next Update finds the empty field invalid and switches the receive button off, but with
    // the normal look, because an empty field is no error.
    _emailField->SetValue("");
    Log::Info("Purchase receipt: Set up changing email panel");
}

}
