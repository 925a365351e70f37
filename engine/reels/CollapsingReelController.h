// The reels that collapse: all are emptied, and once the result is there they are filled one after the other. They do
// not anticipate, and the player cannot stop them.
#pragma once

#include "engine/reels/ReelController.h"

namespace KVR::SlotEngine::Client {

class CollapsingReelController : public ReelController {
public:
    ~CollapsingReelController() override { work.EndOwned(); }
    void Initialize(const std::string& mode, const SDF::SlotGameDefinition& definition) override;
    void SpinAllReels(ReelControllerManager& manager) override;

protected:
    Routine SpinReel(int reel, int startTime) override;
    Routine StoppingAllReels() override { co_return; }
    Routine TerminatingAllReels() override;

private:
    bool collapseBeforeSpin = false;
    int collapsedDisplayedSymbolsComplete = 0; // reels that are empty
    bool isTerminating = false;
};

}
