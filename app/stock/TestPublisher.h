// Tries the event bus in a running game: says a text and a flag under one name, again and again.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/streams/EventBus.h"

namespace App {

inline constexpr BusEvent<std::string> StringEvent{"StringEvent"};
inline constexpr BusEvent<bool> StringEventWithFlag{"StringEvent"};

class TestPublisher : public Component {
protected:
    void Update() override;

private:
    float waitTime = 1; // seconds
    float counter = 0;
};

// Hears either the text or the flag, and logs it.
class TestListener : public Component {
protected:
    void OnEnable() override;
    void OnDisable() override;
    void Start() override;

private:
    void OnText(const std::string& text);
    void OnFlag(bool flag);

    std::string listenerName; // otherwise the object's
    int num = 0;              // 0 for texts, 1 for flags
};

}
