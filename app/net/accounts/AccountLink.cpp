/*
 * Runs one linking flow at a time: Begin asks about the account, SignUp follows at once or after
 * the player's consent, and a good answer stores the account and logs in anew. The open flow is
 * held in _flow, its watches in _sessionDisposables and the pending answer in _answer. Each ending
 * takes the flow out through ClearSession before it calls back, so a late event finds nothing to
 * end twice.
 */
#include "app/net/accounts/AccountLink.h"

#include "app/core/start/Services.h"
#include "app/net/accounts/AccountPopups.h"

namespace App {

REGISTER_SERVICE(App, AccountLink)

namespace {

constexpr double AnswerTimeout = 15; // seconds

}

void AccountLink::Begin(Flow flow) {
    // A flow that is still open is replaced without a callback; its watches must not act on the
    // new one.
    _sessionDisposables.EndOwned();
    _flow = std::move(flow);
    _hasAskedTwice = false;
    if (!_state->IsLoggedIn()) return Fail();
    _state->LoginState.WhereEquals(LoginState::NotLoggedIn).Subscribe(_sessionDisposables, [this] { Fail(); });
    _answer.Begin([this] { Fail(); }, AnswerTimeout, TimeKind::Real);
    // Listening starts before the request goes out, so that no answer is missed.
    _checkResponses->OnReceived().First().Subscribe(
        _answer, [this](const ProviderCheckResponse& response) { OnProviderCheck(response); });
    if (IsFacebook())
        _requestService->FacebookProviderCheck(_flow->token);
    else
        _requestService->AppleProviderCheck(_flow->token);
}

void AccountLink::OnProviderCheck(const ProviderCheckResponse& response) {
    // Ends the timeout, so the player may take any time over the popup. SignUp also refuses to
    // start while an answer is awaited.
    _answer.End();
    if (!response.IsSuccess) return Fail();
    if (!response.IsProviderExist) {
        Log::Info("onCheckProviderResponse() --> provider does not exist yet - sending ");
        return SignUp();
    }
    Log::Info("onCheckProviderResponse() --> provider already exists!");
    auto settings = std::make_shared<MergeAccountsPopup::Settings>();
    settings->IsFacebook = IsFacebook();
    settings->CoinsKept = response.CoinsKept;
    settings->CoinsLost = response.CoinsLost;
    settings->Bonus = response.CoinBonus;
    _popupManager->ShowOnce("MergeAccountsPopup", settings);
}

void AccountLink::SignUp() {
    if (!_flow || _answer.IsRunning()) return; // a second tap
    // Drops the watch from Begin, under which a lost login fails the flow. From here on it means
    // doubt, not failure.
    _sessionDisposables.EndOwned();
    _state->LoginState.WhereEquals(LoginState::NotLoggedIn).Subscribe(_sessionDisposables, [this] {
        OnSignUpInDoubt();
    });
    // Silence is no refusal. The flow stays open during the new login, and a drop to NotLoggedIn
    // leads to OnSignUpInDoubt.
    _answer.Begin([this] { LoginAnew(); }, AnswerTimeout, TimeKind::Real);
    // There is no First() here: an answer about the other provider is passed over and the wait
    // goes on.
    _signUpResponses->OnReceived().Subscribe(
        _answer, [this](const ProviderSignUpResponse& response) { OnSignUpResponse(response); });
    if (IsFacebook())
        _requestService->FacebookProviderSignUp(_flow->token);
    else
        _requestService->AppleProviderSignUp(_flow->token);
}

// The server may have done it all the same. If two games have become one, the new login begins with that; else it is
// asked once more, which changes nothing that is done.
void AccountLink::OnSignUpInDoubt() {
    // The first doubt sets the flag and goes on; the second fails the flow.
    if (std::exchange(_hasAskedTwice, true)) return Fail();
    _sessionDisposables.EndOwned();
    _answer.End();
    _state->LoginState.WhereEquals(LoginState::LoggedIn).First().Subscribe(_sessionDisposables, [this] { SignUp(); });
    // RequestLogout raises this event too, hence the look at IsSignedOut: a player who signs out
    // has not been merged.
    _state->OnAccountEnded.Subscribe(_sessionDisposables, [this] {
        if (!_connection->IsSignedOut()) StoreAccount();
    });
}

void AccountLink::GoBack() {
    if (_flow) ClearSession().onDeclined();
}

void AccountLink::OnSignUpResponse(const ProviderSignUpResponse& response) {
    using enum ProviderSignupActionType;
    const auto action = response.ActionType;
    if (action == AlreadyAssigned) return OnAlreadyAssigned();
    // Leans on the order of the enum: values up to FacebookError count as Facebook's, later ones
    // as Apple's.
    if ((action <= FacebookError) != IsFacebook()) return; // about the other provider
    if (action == FacebookError || action == AppleError) return Fail();
    if (!response.AuthToken.empty()) _sessionSettings->AuthToken.Set(response.AuthToken);
    UpdateProfile();
}

// The account is stored before the logout, so that a connection that is lost meanwhile logs in with it too.
void AccountLink::UpdateProfile() {
    StoreAccount();
    LoginAnew();
}

void AccountLink::StoreAccount() {
    // IsFacebook reads the flow, so this must come before ClearSession empties it.
    _state->SetCurrentLoginType(IsFacebook() ? LoginType::Facebook : LoginType::Apple);
    ClearSession().onLinked();
}

void AccountLink::LoginAnew() {
    // A machine that is open is closed before the connection starts over.
    if (_slotMachineManager->IsInMachine().Value()) _slotMachineManager->CloseMachine().Execute(); // the seat goes
    _connection->LoginAnew();
}

void AccountLink::OnAlreadyAssigned() {
    GoBack();
    _popupManager->HidePopups({"FacebookPopup", "MergeAccountsPopup"});
    _popupManager->ShowNote("ALREADY CONNECTED",
                            "This account is already connected to another game.\nTo play that one, sign out, then sign "
                            "in with this account.");
}

void AccountLink::Fail() {
    // Taken out first, so that onFailed may begin a new flow without having it cleared here.
    const Flow flow = ClearSession();
    _popupManager->HidePopup("MergeAccountsPopup");
    flow.onFailed();
}

AccountLink::Flow AccountLink::ClearSession() {
    _sessionDisposables.EndOwned();
    _answer.End();
    // Needs an open flow, for an empty one is dereferenced. It is returned by value, so the
    // callbacks outlive the member.
    return *std::exchange(_flow, std::nullopt);
}

}
