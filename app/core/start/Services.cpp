/*
 * Keeps a table of services by name and binds them into containers on request. Registrations fill
 * the table while the program's static objects are built, and BindServices reads it later, so
 * registering alone binds nothing.
 */
#include "app/core/start/Services.h"

#include <fmt/format.h>

#include <map>

namespace App {

namespace {

struct Registered {
    ServiceGroup group;
    ServiceRegistration::Bind bind;
};

// By name, so that no order depends on how the program was linked.
std::multimap<std::string_view, Registered>& All() {
    // Made on first use, so it exists for whichever source file registers first.
    static std::multimap<std::string_view, Registered> services;
    return services;
}

void BindService(std::string_view name, Container& container) {
    const auto [begin, end] = All().equal_range(name);
    if (begin == end) throw BindingError(fmt::format("no service is called {}", name));
    // Services that share a name are all bound, whatever their group.
    for (auto service = begin; service != end; ++service)
        service->second.bind(container);
}

}

ServiceRegistration::ServiceRegistration(ServiceGroup group, std::string_view name, Bind bind) {
    All().emplace(name, Registered{group, bind});
}

void BindServices(ServiceGroup group, Container& container, std::span<const std::string_view> first) {
    for (auto name : first)
        BindService(name, container);
    for (auto& [name, service] : All())
        if (service.group == group && std::find(first.begin(), first.end(), name) == first.end())
            service.bind(container);
}

void BindServices(std::initializer_list<std::string_view> names, Container& container) {
    for (auto name : names)
        BindService(name, container);
}

}
