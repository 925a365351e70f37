// How far the first-time experience has come on this device, and the server's texts for it.
#pragma once

#include "app/features/ftue/FtueConfig.h"
#include "app/net/models/ZoneLoginResponse.h"

namespace App {

struct FtueLocalData {
    std::vector<int> CompletedSteps; // FtueId
    std::optional<FtueServerData> ServerData;
};

class FtueRepository {
public:
    const FtueLocalData& Data() const;
    void StartOver(std::optional<FtueServerData> serverData);
    bool IsStepCompleted(FtueId id) const;
    void CompleteStep(FtueId id);

private:
    void Save() const;

    mutable std::optional<FtueLocalData> _data; // none until it is asked for
};

}
