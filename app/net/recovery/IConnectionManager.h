// What the app does when the connection to the game server goes, and when it comes back.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Property.h"

namespace App {

class Popup;

bool IsReconnectionPopup(const Popup* popup); // the one that tells the player of the loss

class IConnectionLostHandler {
public:
    virtual ~IConnectionLostHandler() = default;
    virtual const Property<bool>& IsReconnecting() const = 0; // the player is being told of the loss
    virtual void ShowReconnectionPopup() = 0;                 // if the loss lasts
    virtual void CloseReconnectionPopupIfNeeded() = 0;
    virtual void ShowDoubleSessionPopup() = 0;
};

class IConnectionManager {
public:
    virtual ~IConnectionManager() = default;
    virtual IConnectionLostHandler& LostHandler() = 0;

    bool UpdateProfileAfterConnecting = false; // once, after the next reconnection
};

}
