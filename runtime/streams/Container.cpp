/*
 * Makes services when they are asked for and connects them after construction. While an object is
 * being built, its Injected members chain themselves to the InjectedMembers that gathering points
 * to. Container::Get then stores the object and fills that chain, and each member's Fill comes
 * back through Request, Lookup and Get for its own service, which may make further objects. The
 * two file-wide pointers are shared by all containers without a lock.
 */
#include "runtime/streams/Container.h"

#include "runtime/core/Component.h"
#include "runtime/core/World.h"

#include <cxxabi.h>
#include <fmt/format.h>

namespace Runtime {

namespace {

InjectedMembers* gathering = nullptr;
Container* current = nullptr;

std::string NameOf(const char* type) {
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type, nullptr, nullptr, nullptr), &std::free);
    return name ? name.get() : type;
}

}

void InjectedMember::ThrowEmpty(const std::type_info& contract) {
    throw BindingError(NameOf(contract.name()) + ", which is used, was not injected or is gone");
}

InjectedMember::InjectedMember() {
    if (!gathering) return;
    // Appending keeps the members in construction order. _link holds the address of whichever
    // pointer leads here, the head or a neighbour's _next, so a member can leave the chain without
    // knowing its owner.
    InjectedMember** end = &gathering->_first;
    while (*end)
        end = &(*end)->_next;
    *end = this;
    _link = end;
}

void InjectedMember::Unlink() {
    if (!_link) return;
    *_link = _next;
    if (_next) _next->_link = _link;
    _next = nullptr;
    _link = nullptr;
}

void InjectedMember::MoveChain(InjectedMember*& from, InjectedMember*& to) {
    to = std::exchange(from, nullptr);
    // The first member still points back at the old head, often a local about to vanish; without
    // this its Unlink would write there.
    if (to) to->_link = &to;
}

InjectedMembers::InjectedMembers(Component& component) {
    InjectedMember::MoveChain(component._injected, _first);
}

void InjectedMembers::LeaveTo(Component& component) {
    InjectedMember::MoveChain(_first, component._injected);
}

InjectedMembers::~InjectedMembers() {
    // Members left unfilled may outlive this head, so they are detached and their own destructors
    // find nothing to unlink.
    while (_first)
        _first->Unlink();
}

InjectedMembers::Gathering::Gathering(InjectedMembers& members) : outer(std::exchange(gathering, &members)) {}

InjectedMembers::Gathering::~Gathering() {
    gathering = outer;
}

void InjectedMembers::Fill(Container& container, const std::type_info& object) {
    while (InjectedMember* member = _first) {
        // Unlinked before it is filled, and _first is read anew each round, so a member destroyed
        // meanwhile is simply no longer in the chain.
        member->Unlink();
        try {
            member->Fill(container);
        } catch (const UnboundError& error) {
            throw BindingError(fmt::format("{} needs {}", NameOf(object.name()), error.what()));
        }
    }
}

void Container::Dispose() noexcept {
    for (auto& binding : _bindings) {
        // The flag is exchanged last, so a service not yet made is not marked and a later Dispose
        // still reaches it.
        if (!binding->instance || !binding->asDisposable || std::exchange(binding->disposed, true)) continue;
        Guarded(nullptr, "Dispose of " + NameOf(binding->type->name()),
                [&] { binding->asDisposable(binding->instance.get())->Dispose(); });
    }
}

Container::~Container() {
    if (current == this) current = _parent;
    Dispose();
    // Owners end what they own while all made objects still exist. Clearing the bindings then
    // drops only their references, as _made holds the objects too, and popping from the back fixes
    // the order, which the vector's destructor would not promise.
    for (auto& made : _made)
        if (made.owner) made.owner->EndOwned();
    _bindings.clear();
    while (!_made.empty())
        _made.pop_back();
}

const Container::Contract* Container::Binding::Find(std::type_index wanted) const {
    for (auto& contract : contracts)
        if (contract.type == wanted) return &contract;
    return nullptr;
}

Container::Made Container::Own(void* object, Owner& owner) {
    // The pointer shares ownership through the Owner but points at the full object, whose address
    // may differ from its Owner base; the contract casts start from that address.
    return {std::shared_ptr<void>(std::shared_ptr<Owner>(&owner, ReleaseOwner), object), &owner};
}

void Container::Start() {
    std::vector<std::pair<Binding*, std::shared_ptr<void>>> starting;
    // The count is fixed first: bindings added while objects are made wait for the next Start.
    // Initialize runs in a second pass, when everything made here has been injected.
    for (std::size_t i = 0, count = _bindings.size(); i < count; ++i) {
        Binding& binding = *_bindings[i];
        if (std::exchange(binding.started, true) || binding.lifetime == Binding::Lifetime::Provided) continue;
        if (!binding.asInitializable && !binding.atStart) continue;
        auto object = Get(binding);
        if (binding.asInitializable && object) starting.emplace_back(&binding, std::move(object));
    }
    for (auto& [binding, object] : starting)
        Guarded(nullptr, "Initialize of " + NameOf(binding->type->name()),
                [&] { binding->asInitializable(object.get())->Initialize(); });
}

std::shared_ptr<void> Container::Get(Binding& binding) {
    if (binding.instance) return binding.instance;
    if (!binding.create) return nullptr;
    if (binding.lifetime == Binding::Lifetime::Provided) return binding.create().object;

    InjectedMembers members;
    Made made = members.Gather(binding.create);
    // Stored before its members are filled, so services made for them come later in _made and are
    // released earlier: if A causes B to be made, B goes first.
    _made.push_back(made);
    if (binding.lifetime == Binding::Lifetime::Single) binding.instance = made.object; // before others ask for it
    members.Fill(*this, *binding.type);
    return made.object;
}

Container::Found Container::Lookup(std::type_index type, std::string_view id) const {
    Found found;
    for (auto& binding : _bindings) {
        if (binding->id != id) continue;
        auto* contract = binding->Find(type);
        if (!contract) continue;
        // The search goes on after a match to detect a second one. A match here, even one bound to
        // none, hides the parent's bindings.
        if (found.binding) throw UnboundError(NameOf(type.name()) + ", which is bound more than once");
        found = {const_cast<Container*>(this), binding.get(), contract};
    }
    return found.binding || !_parent ? found : _parent->Lookup(type, id);
}

Container::Supplied Container::Request(std::type_index type, std::string_view id) {
    if (type == typeid(Container)) return {_self, true};
    auto found = Lookup(type, id);
    if (!found.binding)
        throw UnboundError(NameOf(type.name()) + (id.empty() ? "" : fmt::format(" \"{}\"", id)) +
                           ", which is not bound");
    // The container that holds the binding makes the object, so a parent's service gets its
    // members from the parent and lives as long as it.
    auto object = found.container->Get(*found.binding);
    return {object ? found.contract->Of(object) : nullptr, found.binding->lifetime != Binding::Lifetime::Provided};
}

std::vector<std::shared_ptr<void>> Container::RequestAll(std::type_index type) {
    std::vector<std::shared_ptr<void>> all;
    if (_parent) all = _parent->RequestAll(type);
    // Ids are ignored here and several matches are welcome; bindings that give no object are
    // skipped.
    for (std::size_t i = 0, count = _bindings.size(); i < count; ++i)
        if (auto* contract = _bindings[i]->Find(type))
            if (auto object = Get(*_bindings[i])) all.push_back(contract->Of(object));
    return all;
}

void Container::ThrowNone(const std::type_info& type) {
    throw BindingError(NameOf(type.name()) + " is bound to none");
}

Container* Container::Current() {
    return current;
}
bool Container::IsOrDescendsFrom(const Container& ancestor) const {
    return this == &ancestor || (_parent && _parent->IsOrDescendsFrom(ancestor));
}

void Container::SetCurrent(Container* container) {
    current = container;
}

}
