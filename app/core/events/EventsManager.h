// The one event bus of the app, the same for injected and for other code.
//
//     EventsManager::Instance().Subscribe(NotificationNames::OnUserSpinEnded, *this, &WinPanel::OnSpinEnded);
//     EventsManager::Instance().Publish(NotificationNames::OnUserSpinEnded, spin);
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/EventBus.h"

namespace App {

class EventsManager : public EventBus {
public:
    static EventsManager& Instance() {
        static EventsManager manager;
        return manager;
    }
};

}
