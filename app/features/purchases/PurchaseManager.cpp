/*
 * Handles the server's side of selling: it asks for the product ids after login, keeps them for
 * the derived class, and passes the verdicts on to PurchaseEvents.
 */
#include "app/features/purchases/PurchaseManager.h"

#include "app/net/requests/ServerCommands.h"

namespace App {

void PurchaseManager::Initialize() {
    // The list stays empty until this answer, and MobilePurchaseManager does not start the store
    // before it is filled.
    _productsResponses->OnReceived().Subscribe(
        *this, [this](const GetInAppProductsResponse& answer) { _availableProductIds = answer.Products; });
    _connectionState->LoginState.WhereEquals(LoginState::LoggedIn).Subscribe(*this, &PurchaseManager::AskForProducts);
    _verifyResponses->OnReceived().Subscribe(*this, &PurchaseManager::OnVerification);
}

// Once, unless the answer went down with the connection.
void PurchaseManager::AskForProducts() {
    if (_availableProductIds.empty()) _requestService->SendExtensionRequest(ServerCommands::GetInAppProducts);
}

void PurchaseManager::OnVerification(const VerifyPurchasingResponse& answer) {
    // Without a signature no purchase can be matched. It stays open, and the timeout in
    // MobilePurchaseManager ends the player's wait.
    if (answer.Signature.empty()) return; // the server has failed, not the purchase
    _events->PurchaseVerificationCompleted(answer.IsSuccess, answer.ProductId, answer.Signature, answer.Seller);
}

}
