// Loads the lobby's scene once everything is there for it and the player is logged in.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Scenes.h"
#include "runtime/streams/Property.h"

namespace App {

class IStartupValidationService {
public:
    enum class Event {
        LobbyReady, // nothing is waited for any more
        Smartfox    // the player has logged in
    };

    virtual ~IStartupValidationService() = default;
    // Invalid until the load has begun. From the login screen, the loading screen activates the scene.
    virtual const Property<SceneLoad>& LobbyLoadingHandle() const = 0;
    virtual void MarkEvent(Event event) = 0;
};

}
