// Which of the client's game servers is played on. Testers may choose another one than production.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

#include <optional>

namespace App {

struct IClientsManager;

NAMED_ENUM(eServerEnvironment, Dev, Stage, Integration, Production)

class ServerEnvironmentInfo : public IInitializable, public Owner {
public:
    void Initialize() override;

    const Property<std::string>& CurrentEnvironmentAddress() const { return _address; } // empty until it is known
    const Property<std::optional<eServerEnvironment>>& CurrentEnvironment() const { return _environment; }

    void ConnectToEnvironment(eServerEnvironment environment); // from the next connection on
    const std::string& GetServerUrlByEnvironment(eServerEnvironment environment) const;
    const std::string& GetCurrentSupportPageUrl() const;

private:
    void Choose(eServerEnvironment environment);

    Injected<IClientsManager> _clientsManager;
    Property<std::string> _address;
    Property<std::optional<eServerEnvironment>> _environment;
};

}
