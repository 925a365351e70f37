// Signals: how the parts of a slot machine talk to each other without knowing each other.
//
//     class SetSpinModeSignal : public Signal<std::string> {};
//     class GetReelsSignal : public Signal<std::string, std::vector<Reel*>&> {}; // answered inside the dispatch
//
//     hub.AddListener<SetSpinModeSignal>(*this, &HudManager::OnSetSpinMode);
//     hub.Dispatch<SetSpinModeSignal>("main");
//
// Dispatch calls the listeners in the order added, before it returns. Parameters are valid only until then. A
// listener's exception is logged and the others run. Listeners go with their objects.
#pragma once

#include "runtime/core/World.h"
#include "runtime/streams/Callback.h"

#include <memory>
#include <string>
#include <string_view>

namespace Runtime {

// A signal class as a value: a key of maps, and what data files name by its full name
// ("KVR.SlotEngine.Client.Project.API.LevelExitedSignal").
class SignalType {
public:
    template <class S>
    static SignalType Of() {
        static const SignalType type(typeid(S));
        return type;
    }
    // Equal to the class of that name, wherever it is or will be declared.
    static SignalType Named(std::string_view fullName);

    const std::string& Name() const { return *_name; }
    friend bool operator==(SignalType a, SignalType b) { return a._name == b._name; }
    friend auto operator<=>(SignalType a, SignalType b) { return a.Name() <=> b.Name(); }
    std::size_t Hash() const { return std::hash<const void*>()(_name); }

private:
    friend class SignalHub;
    explicit SignalType(const std::type_info& signal);
    explicit SignalType(const std::string* name) : _name(name) {}
    const std::string* _name; // one for each name, never freed
};

class SignalBase {
public:
    virtual ~SignalBase() = default;

    void RemoveAll(const Tracked& listener) { _listeners.RemoveAll(listener); }
    int ListenerCount() const { return _listeners.Count(); }

protected:
    Callbacks _listeners;
};

// Numbers and pointers travel by value, everything else by reference.
template <class T>
using SignalParameter =
    std::conditional_t<std::is_reference_v<T> || std::is_scalar_v<T>, T, const std::remove_reference_t<T>&>;

template <class... Args>
class Signal : public SignalBase {
    static_assert(sizeof...(Args) <= 8);

public:
    // The function is a method of the listener or a small lambda, with the signal's parameters or none. Added twice, it
    // is called twice.
    template <class T, class F>
    void AddListener(T& listener, F function) {
        _listeners.Add(Callback::With<SignalParameter<Args>...>(listener, function));
    }
    // One registration of the same function; harmless when there is none.
    template <class T, class F>
    void RemoveListener(T& listener, F function) {
        _listeners.RemoveFirst(Callback::With<SignalParameter<Args>...>(listener, function));
    }
    void Dispatch(SignalParameter<Args>... args) {
        Callbacks::Walk walk(_listeners, Callbacks::Order::OldestFirst);
        while (const Callback* listener = walk.Next()) {
            try {
                listener->Call<SignalParameter<Args>...>(args...);
            } catch (...) {
                LogException(walk.Object(), "a signal's listener");
            }
        }
    }
};

// One signal of each class. There is a global hub, and one for each game of a machine.
class SignalHub {
public:
    static SignalHub& Global();

    template <class S>
    S& Get() {
        static std::size_t slot = 0; // given by the first use
        return static_cast<S&>(Find(slot, []() -> SignalBase* { return new S; }));
    }
    template <class S, class T, class F>
    void AddListener(T& listener, F function) {
        Get<S>().AddListener(listener, function);
    }
    template <class S, class T, class F>
    void RemoveListener(T& listener, F function) {
        Get<S>().RemoveListener(listener, function);
    }
    template <class S, class... A>
    void Dispatch(A&&... args) {
        Get<S>().Dispatch(std::forward<A>(args)...);
    }

private:
    SignalBase& Find(std::size_t& slot, SignalBase* (*create)());

    std::vector<std::unique_ptr<SignalBase>> _signals;
};

}

template <>
struct std::hash<Runtime::SignalType> {
    std::size_t operator()(Runtime::SignalType type) const noexcept { return type.Hash(); }
};
