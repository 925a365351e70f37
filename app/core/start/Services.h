// Each service makes itself known in its own source file, with the contracts under which others find it. Without any,
// it is found under its own class.
//
//     REGISTER_SERVICE(App, BalanceManager, IBalanceManager)
//     REGISTER_SERVICE(Lobby, MissionGames)
//
// It relies on no other of its group having started: ProjectContext names those of the app that others may rely on.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Container.h"

#include <span>
#include <string_view>

namespace App {

enum class ServiceGroup {
    Responses, // for the life of the app, as the next
    App,
    Lobby,     // for the life of the lobby's scene
    MachineUI, // for the life of what lies over the machines
};

// What REGISTER_SERVICE makes; by itself for a binding that says more.
class ServiceRegistration {
public:
    using Bind = void (*)(Container& services);
    ServiceRegistration(ServiceGroup group, std::string_view name, Bind bind);
};

// The whole group: first those that are named, in their order, then all others.
void BindServices(ServiceGroup group, Container& container, std::span<const std::string_view> first = {});
// These alone, of any group: for a stage of its own, as tests build one.
void BindServices(std::initializer_list<std::string_view> names, Container& container);

}

#define REGISTER_SERVICE(Group, Service, ...)                                                                          \
    static const ::App::ServiceRegistration registered##Service(                                                       \
        ::App::ServiceGroup::Group, #Service,                                                                          \
        [](::Runtime::Container& services) { services.Bind<Service>() __VA_OPT__(.As<__VA_ARGS__>()); });
