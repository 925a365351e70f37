// What the page around a browser build tells the game about purchases. Elsewhere it removes its object.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"

namespace App {

struct IWebGLManager {
    Command<std::string> OnPurchaseCompleted; // with the order's id
    Command<> OnPurchaseCanceled;
};

class WebGLMessageListener : public Component {
public:
    void OnPaypalPurchaseCompleted(const std::string& orderId);
    void OnPaypalPurchaseCanceled();

private:
    void Start() override { Object().Destroy(); }

    Injected<IWebGLManager> _webGLManager;
};

}
