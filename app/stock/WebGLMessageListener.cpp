/*
 * Hands the page's purchase messages on to the injected manager's commands, the completed one with
 * its order id.
 */
#include "app/stock/WebGLMessageListener.h"

namespace App {

EXPOSE(WebGLMessageListener, Component, OnPaypalPurchaseCompleted, OnPaypalPurchaseCanceled)

void WebGLMessageListener::OnPaypalPurchaseCompleted(const std::string& orderId) {
    _webGLManager->OnPurchaseCompleted.Execute(orderId);
}

void WebGLMessageListener::OnPaypalPurchaseCanceled() {
    _webGLManager->OnPurchaseCanceled.Execute();
}

}
