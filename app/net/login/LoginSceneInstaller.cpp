// What lives as long as the login scene.
#include "app/net/login/StartupStatus.h"
#include "runtime/streams/Installer.h"

namespace App {

class LoginSceneInstaller : public Installer {
    void InstallBindings(Container& services) override { services.Bind<StartupStatus>(); }
};

EXPOSE(LoginSceneInstaller, Installer)

}
