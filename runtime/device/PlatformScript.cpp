#include "runtime/device/PlatformScript.h"

#include "runtime/data/Hash.h"
#include "runtime/device/Device.h"

namespace Runtime {

PlatformScript::PlatformScript() {
    // The same on every run, so that a server knows the player again; another one on each machine.
    for (AccountProvider provider : {AccountProvider::Facebook, AccountProvider::Apple}) {
        const std::string name(EnumName(provider));
        const std::string hash = HashOf(name + Device::GetFacts().id);
        accounts[provider] = {hash.substr(0, 16), "Robin", "robin@example.com", hash.substr(16)};
    }
}

void PlatformScript::TellInstallation() {
    if (installation.empty()) return;
    After(
        _work, delay,
        [this] {
            attributionNews.OnNext({AttributionNews::Kind::Installed, installation});
        },
        TimeKind::Real);
}

}
