/*
 * Reports on purchases in three ways: to the log, to analytics and to the player. All three
 * subscribe to PurchaseEvents in Initialize and do not depend on each other. For the player, a
 * start opens the progress popup and asks for the room to be kept; a failure, a verdict or a
 * timeout ends both and shows what came of it. _awaited holds the keys whose buyer is still being
 * attended to, which decides whether a late pack needs a note.
 */
#include "app/features/purchases/PurchaseListeners.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/start/Services.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, PurchaseLogger)
REGISTER_SERVICE(App, PurchaseBI)
REGISTER_SERVICE(App, PurchaseUIHelper)

namespace {

constexpr std::string_view InProgressPopup = "PurchaseInProgressPopup";
constexpr std::string_view OOPS_TEXT =
    "We encountered an issue with your purchase attempt.\nPlease contact customer support for assistance.";
constexpr std::string_view BACK_BUTTON_TEXT = "Back";
constexpr std::string_view SellersOfPacks[] = {"store", "crm"};

void KeepRoomAlive(bool keep) {
    EventsManager::Instance().Publish(NotificationNames::OnRoomKeepAlive, keep);
}

}

void PurchaseLogger::Initialize() {
    _events->OnInitializationSuccess.Subscribe(*this, [] { Log::Info("Purchasing: initialization success"); });
    _events->OnInitializationFail.Subscribe(*this, [](const PurchaseInitializationFailEventArgs& failure) {
        Log::Warning("Purchasing: store initialization failed: {}, details: {}", EnumName(failure.Error),
                     failure.Message);
    });
    _events->OnPurchaseStarted.Subscribe(*this, [](const PurchaseStartedEventArgs& purchase) {
        Log::Info("Purchasing: starting purchase of product: {}", purchase.ProductId);
    });
    _events->OnPurchaseFail.Subscribe(*this, [](const PurchaseFailEventArgs& failure) {
        // Binds by position, so the order of the fields in PurchaseFailure matters here: swapping
        // the two texts would compile and log them the wrong way round.
        const auto& [productId, reason, message] = failure.Description;
        Log::Info("Purchasing: purchase failed: {}, reason: {}, details: {}", productId, EnumName(reason), message);
    });
    _events->OnPurchaseProcessing.Subscribe(*this, [](const PurchaseProcessingEventArgs& purchase) {
        Log::Info("Purchasing: processing purchase. Product: {}", purchase.ProductId);
    });
}

void PurchaseBI::Initialize() {
    using namespace BiCommands;
    _events->OnPurchaseVerificationCompleted.Subscribe(*this,
                                                       [this](const PurchaseVerificationCompletedEventArgs& verdict) {
                                                           // This is the server's refusal. What fails earlier
                                                           // is counted below as a cancellation, including the
                                                           // refusals in MobilePurchaseManager::Buy, such as a
                                                           // store that is not ready.
                                                           Send(verdict.Success ? PurchaseSucc : PurchaseFailed);
                                                       });
    _events->OnPurchaseFail.Subscribe(*this, [this] { Send(PurchaseCancell); });
    // Also sent when the player buys a product whose last purchase is still open, because Buy then
    // goes through RestorePurchase.
    _events->OnPurchaseRecoveryStarted.Subscribe(*this, [this] { Send(PurchaseRecoveryStarted); });
}

void PurchaseBI::Send(std::string_view action) {
    _biManager->SendBIEvent(action);
}

void PurchaseUIHelper::Initialize() {
    _events->OnPurchaseStarted.Subscribe(*this, [this](const PurchaseStartedEventArgs& purchase) {
        // Marks the key before anything can answer, so that a verdict in time brings no second
        // thanks.
        _awaited.insert(purchase.Signature);
        ShowProgress();
        KeepRoomAlive(true);
    });
    // A purchase left over from an earlier run is processed without having been started in this
    // one, so the popup is asked for here too.
    _events->OnPurchaseProcessing.Subscribe(*this, &PurchaseUIHelper::ShowProgress);
    _events->OnPurchaseFail.Subscribe(*this, &PurchaseUIHelper::OnFail);
    _events->OnPurchaseVerificationCompleted.Subscribe(*this, &PurchaseUIHelper::OnVerdict);
    _events->OnVerificationOverdue.Subscribe(*this, &PurchaseUIHelper::OnOverdue);
}

void PurchaseUIHelper::ShowProgress() {
    _popupManager->ShowOnce(InProgressPopup);
}

// Also for a popup that is still loading, and would wait for an answer that has been.
void PurchaseUIHelper::EndProgress() {
    // Runs on each outcome, and takes back both things that a start has set up: the popup and the
    // request to keep the room.
    _popupManager->HidePopup(InProgressPopup);
    KeepRoomAlive(false);
}

void PurchaseUIHelper::OnFail() {
    // The progress popup goes first, so that the two do not stand together.
    EndProgress();
    _popupManager->ShowOnce("PurchaseCanceledPopup");
}

void PurchaseUIHelper::OnVerdict(const PurchaseVerificationCompletedEventArgs& verdict) {
    EndProgress();
    // A refusal is shown whoever the seller is; the distinction below matters only for success.
    if (!verdict.Success) return _popupManager->ShowOops(OOPS_TEXT, BACK_BUTTON_TEXT);
    const bool isPack = std::ranges::count(SellersOfPacks, verdict.Seller) > 0; // what others sell shows by itself
    // Say key A ran out of time and was erased, and the player then started an offer with key B. A
    // success for A is not among the awaited keys and gets the note, while one for B is left to
    // its seller.
    if (isPack && !_awaited.contains(verdict.Signature)) TellOfLatePack();
}

// Who would have said thanks no longer waits for the verdict, or was closed with the app. What was paid for comes as a
// won game does: before the tier that it has brought, and not over the store.
void PurchaseUIHelper::TellOfLatePack() {
    // Goes through the turns instead of opening at once, since a late verdict can come at any
    // moment of play.
    _turns->Show(*this, {.name = "The late purchase", .kind = TurnKind::Game},
                 [this] { _popupManager->ShowNote("THANK YOU!", "Your last purchase has arrived. Enjoy!"); });
}

void PurchaseUIHelper::OnOverdue(const std::string& key) {
    // The seller has just been told that the purchase did not succeed in time, so from here on a
    // success has to be announced by TellOfLatePack.
    _awaited.erase(key);
    EndProgress();
    // Checked only after the cleaning up, which is needed with or without a connection.
    if (_connection->UserId() == 0) return; // the player is being told of the lost connection
    _popupManager->ShowNote(
        "ALMOST THERE",
        "Your purchase is safe, but we couldn't confirm it yet. It will be added the next time you connect.");
}

}
