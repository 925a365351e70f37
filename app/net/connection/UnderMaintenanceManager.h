// Lays the server's word on maintenance over everything.
#pragma once

#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"

namespace App {

struct UnderMaintananceResponse;

class UnderMaintenanceManager : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void InstantiateOverlay(const UnderMaintananceResponse& response);

    Injected<IResponseService<UnderMaintananceResponse>> _responses;
};

}
