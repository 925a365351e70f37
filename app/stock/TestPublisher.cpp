/*
 * Publishes a text and a flag each time waitTime has passed, and logs them in listeners. A
 * listener picks its event by num when it is enabled, and gives up its subscriptions when it is
 * disabled.
 */
#include "app/stock/TestPublisher.h"

#include "app/core/events/EventsManager.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(TestPublisher, Component, waitTime)
EXPOSE(TestListener, Component, listenerName, num)

void TestPublisher::Update() {
    counter += Time::Delta();
    if (counter < waitTime) return;
    // Keeps the remainder, so that the rhythm does not drift: with a waitTime of 1, a counter of
    // 1.02 goes on from 0.02.
    counter -= waitTime;
    EventsManager::Instance().Publish(StringEvent, "test");
    EventsManager::Instance().Publish(StringEventWithFlag, true);
}

void TestListener::OnEnable() {
    auto& bus = EventsManager::Instance();
    // A num other than 0 or 1 subscribes to nothing.
    if (num == 0) bus.Subscribe(StringEvent, *this, &TestListener::OnText);
    if (num == 1) bus.Subscribe(StringEventWithFlag, *this, &TestListener::OnFlag);
}

void TestListener::OnDisable() {
    EventsManager::Instance().UnsubscribeAll(*this);
}

void TestListener::Start() {
    if (listenerName.empty()) listenerName = Object().Name();
}

void TestListener::OnText(const std::string& text) {
    Log::Info("{} Event By Name with data => {}", listenerName, text);
}

void TestListener::OnFlag(bool flag) {
    Log::Info("{} Event By Name with data => {}", listenerName, flag ? "True" : "False");
}

}
