// Lays the server's word on maintenance over everything, until the next login is complete.
#pragma once

#include "app/net/responses/IResponseService.h"
#include "runtime/core/SceneObject.h"
#include "runtime/streams/Container.h"

#include <map>

namespace App {

struct UnderMaintananceResponse;
struct ZoneLoginResponse;

class UnderMaintenanceManager : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void InstantiateOverlay(const UnderMaintananceResponse& response);
    void RemoveOverlays();

    std::map<std::string, Ref<SceneObject>> _overlays; // by message; none while it loads
    Owner _loading;
    Injected<IResponseService<UnderMaintananceResponse>> _responses;
    Injected<IResponseService<ZoneLoginResponse>> _logins;
};

}
