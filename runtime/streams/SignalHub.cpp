/*
 * Gives signal classes comparable names and finds a hub's signal for a class. Names are stored
 * once, so types are equal when their pointers are; signals are created at first use, in slots
 * numbered alike for all hubs.
 */
#include "runtime/streams/SignalHub.h"

#include <cxxabi.h>

#include <set>

namespace Runtime {

namespace {

std::string FullName(const std::type_info& type) {
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                     &std::free);
    std::string full;
    for (std::string_view rest = name ? name.get() : type.name(); !rest.empty();) {
        // Turns "A::B::C" into "A.B.C", the form in which data files name signals.
        auto end = rest.find("::");
        full += rest.substr(0, end);
        if (end == rest.npos) break;
        full += '.';
        rest.remove_prefix(end + 2);
    }
    return full;
}

}

SignalType::SignalType(const std::type_info& signal) : SignalType(Named(FullName(signal))) {}

SignalType SignalType::Named(std::string_view fullName) {
    static auto& names = *new std::set<std::string, std::less<>>; // outlives every static that holds a type
    auto found = names.find(fullName);
    // A set does not move its elements, so the address stays good as more names come.
    if (found == names.end()) found = names.emplace(fullName).first;
    return SignalType(&*found);
}

SignalHub& SignalHub::Global() {
    static SignalHub hub;
    return hub;
}

SignalBase& SignalHub::Find(std::size_t& slot, SignalBase* (*create)()) {
    static std::size_t last = 0;
    // 0 means not numbered yet, so numbers start at 1 and index 0 stays empty.
    if (!slot) slot = ++last;
    if (slot >= _signals.size()) _signals.resize(slot + 1);
    auto& signal = _signals[slot];
    if (!signal) signal.reset(create());
    return *signal;
}

}
