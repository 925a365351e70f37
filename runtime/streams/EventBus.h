// Features that do not know each other: events by name and exact payload type.
//
//     inline constexpr BusEvent<SpinEndModel> SpinEnd{"SpinEnd"};
//     inline constexpr BusEvent<> ShowLobby{"ShowLobby"};
//
//     bus.Subscribe(SpinEnd, *this, &WinPanel::OnSpinEnd);
//     bus.Publish(SpinEnd, model);
//
// Newest subscriber first, inside Publish. A subscriber's exception ends the publication and reaches the publisher.
// Subscriptions go with their objects. Main thread only.
#pragma once

#include "runtime/core/World.h"
#include "runtime/streams/Callback.h"

#include <functional>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeindex>

namespace Runtime {

// The same name without a payload, or with another payload type, is another event. An event without a name is known by
// its payload's type alone.
template <class T = void>
struct BusEvent {
    std::string_view name;
};

class EventBus {
public:
    // Subscribed twice, it is called twice.
    template <class P, class T, class F>
    void Subscribe(const BusEvent<P>& event, T& subscriber, F function) {
        Open<P>(event.name).callbacks.Add(Channel<P>::Made(subscriber, function));
    }
    // Every subscription of the same function.
    template <class P, class T, class F>
    void Unsubscribe(const BusEvent<P>& event, T& subscriber, F function) {
        if (auto* channel = Find<P>(event.name)) channel->callbacks.RemoveAll(Channel<P>::Made(subscriber, function));
    }
    void UnsubscribeAll(const Tracked& subscriber);

    void Publish(const BusEvent<>& event) {
        if (auto* channel = Find<void>(event.name)) channel->Publish();
    }
    // Then runs the command that the name maps to.
    template <class P>
    void Publish(const BusEvent<P>& event, const std::type_identity_t<P>& payload) {
        if (auto* channel = Find<P>(event.name)) {
            channel->Publish(payload);
            if (auto command = channel->command) command(payload);
        }
    }
    template <class P>
    void MapCommand(const BusEvent<P>& event, std::function<void(const std::type_identity_t<P>&)> command) {
        Open<P>(event.name).command = std::move(command);
    }

private:
    struct ChannelBase {
        virtual ~ChannelBase() = default;
        Callbacks callbacks;
    };
    template <class... P>
    struct ChannelOf : ChannelBase {
        template <class T, class F>
        static Callback Made(T& subscriber, F function) {
            return Callback::With<const P&...>(subscriber, function);
        }
        void Publish(const P&... payload) {
            Callbacks::Walk walk(callbacks, Callbacks::Order::NewestFirst);
            while (const Callback* subscriber = walk.Next())
                subscriber->Call<const P&...>(payload...);
        }
        std::function<void(const P&...)> command;
    };
    template <class P>
    using Channel = std::conditional_t<std::is_void_v<P>, ChannelOf<>, ChannelOf<P>>;
    using Key = std::pair<std::string_view, std::type_index>;

    template <class P>
    Channel<P>* Find(std::string_view name) const {
        auto found = _channels.find(Key(name, typeid(P)));
        return found == _channels.end() ? nullptr : static_cast<Channel<P>*>(found->second.get());
    }
    template <class P>
    Channel<P>& Open(std::string_view name) {
        if (auto* channel = Find<P>(name)) return *channel;
        return static_cast<Channel<P>&>(Add(Key(name, typeid(P)), new Channel<P>));
    }
    ChannelBase& Add(Key key, ChannelBase* channel);

    std::map<Key, std::unique_ptr<ChannelBase>> _channels;
    std::vector<std::unique_ptr<std::string>> _names; // what the keys read
};

}
