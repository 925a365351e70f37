// What must not cut into a spin waits here, and runs one at a time once the machine is at rest. Meanwhile the machine
// does not spin, and its controls are off. A service of the lobby's scene; popups inside a machine take this road by
// themselves, unless they can interrupt a spin.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace App {

class ISlotMachineInterruptService {
public:
    virtual ~ISlotMachineInterruptService() = default;
    // The next one runs when `isFinished`, which is asked once a frame, holds. The name is for the log.
    virtual void RunEventWhenSlotEngineIdle(std::string name, std::function<void()> action,
                                            std::function<bool()> isFinished, bool pauseMusic = true) = 0;
    virtual void ShowMiniGamesWhenSlotEngineIdle(const std::vector<std::string>& miniGameIds) = 0;
    virtual void ShowDiroWhenSlotEngineIdle(const std::string& diroId) = 0;
};

}
