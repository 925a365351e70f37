/*
 * Creates the app's event system at the start; on waking, its view switches off the current one
 * before switching on its own.
 */
#include "app/ui/stage/EventSystemManager.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, EventSystemManager)
EXPOSE(EventSystemView, Component, _mainEventSystem)

void EventSystemView::Awake() {
    if (EventSystem* current = EventSystem::Current()) current->Object().SetActive(false);
    _mainEventSystem->Object().SetActive(true);
}

void EventSystemManager::Initialize() {
    View.Create(*this, "EventSystemView");
}

}
