// Services and what they need of each other.
//
//     container.Bind<CrashReportService>().As<ICrashReportService>();
//     container.Bind<TutorialDownloader>(TutorialId::OnBoarding, true).Transient().AtStart();
//     container.BindInstance(_gameConfig).As<IGameConfig>();
//     container.Start();
//
//     Injected<ICrashReportService> _crashReports; // a member of a service or a component
//
// Services may need each other in circles: an object is constructed first, then its Injected members are filled, so
// constructors look nothing up. Main thread only.
#pragma once

#include "runtime/core/Owner.h"

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeindex>
#include <typeinfo>
#include <vector>

namespace Runtime {

class Component;
class Container;

// What is bound and derives from one of these gets its call from the container, whatever contracts it is found under.
class IInitializable {
public:
    virtual ~IInitializable() = default;
    virtual void Initialize() = 0;
};
class IDisposable {
public:
    virtual ~IDisposable() = default;
    virtual void Dispose() = 0;
};

// Something is not bound, or bound more than once where one is wanted.
struct BindingError : std::logic_error {
    using std::logic_error::logic_error;
};

// Which contract, for whoever knows the object that needs it.
struct UnboundError : BindingError {
    using BindingError::BindingError;
};

class InjectedMember {
public:
    InjectedMember(const InjectedMember&) = delete;
    InjectedMember& operator=(const InjectedMember&) = delete;

protected:
    InjectedMember();
    ~InjectedMember() { Unlink(); }
    virtual void Fill(Container& container) = 0;
    [[noreturn]] static void ThrowEmpty(const std::type_info& contract);

private:
    friend class InjectedMembers;
    void Unlink();
    static void MoveChain(InjectedMember*& from, InjectedMember*& to);
    InjectedMember* _next = nullptr;
    InjectedMember** _link = nullptr; // what points to this
};

// A member that the container fills after construction, before Initialize or Awake. Empty where the contract is bound
// to none, and in objects that no container made. It keeps nothing alive but what a provider gave it; use after the
// service went with its container throws.
template <class T>
class Injected : InjectedMember {
public:
    T* Get() const { return _life.expired() ? nullptr : _object; }
    explicit operator bool() const { return Get(); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (T* object = Get()) return *object;
        ThrowEmpty(typeid(T));
    }

private:
    void Fill(Container& container) override;
    T* _object = nullptr;
    std::weak_ptr<void> _life;
    std::shared_ptr<void> _kept;
};

// The injected members of an object, for those who make objects: the container and the object tree.
class InjectedMembers {
public:
    InjectedMembers() = default;
    explicit InjectedMembers(Component& component); // takes over what it still waits for
    InjectedMembers(const InjectedMembers&) = delete;
    ~InjectedMembers();

    // Those of everything that `make` constructs.
    template <class F>
    auto Gather(F&& make) {
        Gathering gathering(*this);
        return make();
    }
    bool IsEmpty() const { return !_first; }
    void LeaveTo(Component& component);
    // Once. Throws a BindingError that names the object's class and what it lacks.
    void Fill(Container& container, const std::type_info& object);

private:
    friend class InjectedMember;
    struct Gathering {
        explicit Gathering(InjectedMembers& members);
        ~Gathering();
        InjectedMembers* outer;
    };
    InjectedMember* _first = nullptr;
};

class Container {
public:
    // What it does not bind itself is looked up in its parent, which must outlive it.
    explicit Container(Container* parent = nullptr) : _parent(parent) {}
    // Disposes, then destroys what it made, newest first.
    ~Container();
    Container(const Container&) = delete;

    struct Binding;
    // The options of a binding. Without As it is found under its own class, otherwise under the listed contracts alone.
    template <class C>
    class Options {
    public:
        explicit Options(Binding& binding) : _binding(binding) {}
        template <class... Contracts>
        Options& As() {
            if (!std::exchange(_named, true)) _binding.contracts.clear();
            (_binding.Offer<C, Contracts>(), ...);
            return *this;
        }
        Options& WithId(std::string id) {
            _binding.id = std::move(id);
            return *this;
        }
        Options& AtStart() { // made by Start, otherwise when first needed
            _binding.atStart = true;
            return *this;
        }
        Options& Transient() { // a new one for each request; they live as long as the container
            _binding.lifetime = Binding::Lifetime::Transient;
            return *this;
        }

    private:
        Binding& _binding;
        bool _named = false;
    };

    // One object of class C, constructed with copies of these arguments.
    template <class C, class... Args>
    Options<C> Bind(Args... arguments) {
        return Add<C>([arguments...]() -> Made {
            if constexpr (std::is_base_of_v<Owner, C>) {
                C* object = new C(arguments...);
                return Own(object, *object);
            } else {
                return {std::make_shared<C>(arguments...), nullptr};
            }
        });
    }
    // An object that others own and that outlives the container, or a shared one.
    template <class C>
    Options<C> BindInstance(C& object) {
        return BindInstance(std::shared_ptr<C>(&object, [](auto*) {}));
    }
    template <class C>
    Options<C> BindInstance(std::shared_ptr<C> object) {
        auto options = Add<C>(nullptr);
        _bindings.back()->instance = std::const_pointer_cast<std::remove_const_t<C>>(std::move(object));
        return options;
    }
    // Asked at every request. Who keeps what it gives has an Injected member, or uses Find.
    template <class C>
    Options<C> BindProvider(std::function<std::shared_ptr<C>()> provide) {
        auto options = Add<C>([provide = std::move(provide)] { return Made{provide(), nullptr}; });
        _bindings.back()->lifetime = Binding::Lifetime::Provided;
        return options;
    }
    // A request gives none, where an unbound contract would be an error.
    template <class... Contracts>
    void BindNone() {
        (Add<Contracts>(nullptr), ...);
    }

    // Makes what is bound at start and everything that is IInitializable; then calls each Initialize once, in binding
    // order. Called again, it does the same for what was bound since.
    void Start();

    // Calls Dispose of what is IDisposable and was made, once, in binding order.
    void Dispose() noexcept;

    // Throws a BindingError when nothing is bound, or none.
    template <class T>
    T& Resolve(std::string_view id = {}) {
        if (auto found = Find<T>(id)) return *found;
        ThrowNone(typeid(T));
    }
    // Throws when nothing is bound; none when that is bound. The container itself can be asked for.
    template <class T>
    std::shared_ptr<T> Find(std::string_view id = {}) {
        return std::static_pointer_cast<T>(Request(typeid(T), id).object);
    }
    template <class T>
    bool IsBound(std::string_view id = {}) const {
        return Lookup(typeid(T), id).binding;
    }
    // In binding order, the parent's first.
    template <class T>
    std::vector<T*> ResolveAll() {
        std::vector<T*> all;
        for (auto& object : RequestAll(typeid(T)))
            all.push_back(static_cast<T*>(object.get()));
        return all;
    }

    // A new object of its own, injected, that the caller owns.
    template <class C, class... Args>
    std::shared_ptr<C> Make(Args&&... arguments) {
        InjectedMembers members;
        auto object = members.Gather([&] { return New<C>(std::forward<Args>(arguments)...); });
        members.Fill(*this, typeid(C));
        return object;
    }

    // The container of the scene loaded last: it injects what is copied without naming another one.
    static Container* Current();
    static void SetCurrent(Container* container);
    bool IsOrDescendsFrom(const Container& ancestor) const;

    struct Made {
        std::shared_ptr<void> object;
        Owner* owner; // the same object, if it is one
    };
    struct Contract {
        std::type_index type;
        void* (*cast)(void* object);
        std::shared_ptr<void> Of(const std::shared_ptr<void>& object) const { return {object, cast(object.get())}; }
    };
    struct Binding {
        enum class Lifetime { Single, Transient, Provided };

        const std::type_info* type;
        std::vector<Contract> contracts;
        std::string id;
        std::function<Made()> create; // none: an instance, or bound to none
        IInitializable* (*asInitializable)(void* object) = nullptr;
        IDisposable* (*asDisposable)(void* object) = nullptr;
        std::shared_ptr<void> instance;
        Lifetime lifetime = Lifetime::Single;
        bool atStart = false, started = false, disposed = false;

        template <class C, class T>
        void Offer() {
            static_assert(std::is_convertible_v<C*, T*>, "the class does not implement this contract");
            contracts.push_back({typeid(T), [](void* object) -> void* {
                                     T* as = static_cast<C*>(object);
                                     return const_cast<std::remove_const_t<T>*>(as);
                                 }});
        }
        const Contract* Find(std::type_index type) const;
    };

private:
    template <class T>
    friend class Injected;
    static Made Own(void* object, Owner& owner);
    struct Found {
        Container* container = nullptr;
        Binding* binding = nullptr;
        const Contract* contract = nullptr;
    };

    template <class C, class... Args>
    static std::shared_ptr<C> New(Args&&... arguments) {
        if constexpr (std::is_base_of_v<Owner, C>)
            return MakeOwner<C>(std::forward<Args>(arguments)...);
        else
            return std::make_shared<C>(std::forward<Args>(arguments)...);
    }
    template <class C>
    Options<C> Add(std::function<Made()> create) {
        auto& binding = *_bindings.emplace_back(std::make_unique<Binding>());
        binding.type = &typeid(C);
        binding.create = std::move(create);
        binding.Offer<C, C>();
        if constexpr (std::is_base_of_v<IInitializable, C>)
            binding.asInitializable = [](void* object) -> IInitializable* { return static_cast<C*>(object); };
        if constexpr (std::is_base_of_v<IDisposable, C>)
            binding.asDisposable = [](void* object) -> IDisposable* { return static_cast<C*>(object); };
        return Options<C>(binding);
    }

    Found Lookup(std::type_index type, std::string_view id) const;
    struct Supplied {
        std::shared_ptr<void> object;
        bool isKept; // by a container
    };
    Supplied Request(std::type_index type, std::string_view id);
    std::vector<std::shared_ptr<void>> RequestAll(std::type_index type);
    std::shared_ptr<void> Get(Binding& binding);
    [[noreturn]] static void ThrowNone(const std::type_info& type);

    Container* _parent;
    std::vector<std::unique_ptr<Binding>> _bindings;
    std::shared_ptr<void> _self{this, [](auto*) {}}; // what is known of it to others
    std::vector<Made> _made;                         // in the order of their construction
};

template <class T>
void Injected<T>::Fill(Container& container) {
    auto [object, isKept] = container.Request(typeid(T), {});
    _object = static_cast<T*>(object.get());
    _life = object;
    if (!isKept) _kept = std::move(object);
}

}
