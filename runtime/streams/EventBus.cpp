/*
 * Ends an object's subscriptions in every channel and stores newly opened channels.
 */
#include "runtime/streams/EventBus.h"

namespace Runtime {

void EventBus::UnsubscribeAll(const Tracked& subscriber) {
    for (auto& [key, channel] : _channels)
        channel->callbacks.RemoveAll(subscriber);
}

EventBus::ChannelBase& EventBus::Add(Key key, ChannelBase* channel) {
    std::unique_ptr<ChannelBase> owned(channel);
    // The key is only a view, so it must read a heap copy that stays put when _names grows.
    key.first = *_names.emplace_back(std::make_unique<std::string>(key.first));
    return *(_channels[key] = std::move(owned));
}

}
