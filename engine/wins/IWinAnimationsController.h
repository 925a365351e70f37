// Celebrates the wins of a spin by their size.
#pragma once

#include "engine/core/Records.h"
#include "runtime/streams/Subject.h"

#include <functional>
#include <memory>
#include <string>

namespace KVR::SlotEngine::Client {

class IWinAnimationsController {
public:
    static inline std::function<std::unique_ptr<IWinAnimationsController>()> Make; // set by those who have it

    virtual ~IWinAnimationsController() = default;
    virtual void Initialize(const std::string& machineName) = 0;
    virtual void Dispose() = 0; // all machines are unloaded

    virtual void OnSpinEnd(int64_t totalWinAmount, WinTypes winType, int64_t totalBet) = 0;
    virtual bool IsAnimating() const = 0;
    virtual bool IsDue() const = 0; // a win waits to be celebrated
    Subject<> OnFinishedAnimating;  // also when there was nothing to celebrate

    bool IsAutoSpin = false;
    void BlockAnimations(bool block) { _blocks = std::max(0, _blocks + (block ? 1 : -1)); } // counted
    bool AreAnimationsBlocked() const { return _blocks > 0; }

private:
    int _blocks = 0;
};

}
