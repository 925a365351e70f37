// The reels that scroll: when each lands, which ones anticipate, and what happens when the player stops them.
#pragma once

#include "engine/reels/ClassicReel.h"
#include "engine/reels/ReelController.h"

namespace KVR::SlotEngine::Client {

class ClassicReelController : public ReelController {
public:
    ~ClassicReelController() override { work.EndOwned(); }
    void Initialize(const std::string& mode, const SDF::SlotGameDefinition& definition) override;
    void SpinAllReels(ReelControllerManager& manager) override;
    void OnGameResult(const SDF::GameResult& result) override;
    void CleanUp() override;

protected:
    Routine SpinReel(int reel, int startTime) override;
    Routine StoppingAllReels() override;
    Routine TerminatingAllReels() override;

private:
    Routine WaitForAnticipation(int reel, float packetWait, float& remaining);
    Routine StartAllReels();
    Routine UpdateAnticipation();
    Routine AnticipationMode1();
    Routine AnticipationMode2();
    Routine LandFrom(int reel); // this one and those after it, one after the other
    Routine SlamReels(int count);
    Routine SlamReel(int reel, float delay);

    ClassicReel& At(int reel) const { return static_cast<ClassicReel&>(*reels.at(std::size_t(reel))); }
    int SymbolsOf(int reel) const { return int(reelSymbolSets.at(std::size_t(reel)).size()); }
    void StartLandingFrom(int reel);
    void Anticipate(int reel);
    void Land(int reel);
    float RemainingTime(int reel) const; // until its stop time
    float ScrollTime(int reel, float speedup) const;
    void UpdateReelEndSounds();

    bool IsAnticipating(int reel) const;
    int NextAnticipation(int after) const; // -1: none
    const SDF::AnticipationEffect& EffectOf(int reel);

    std::string anticipationSymbols; // a reel: the symbol that it may complete, "." for none; empty when no reel does
    bool startedAnticipation = false;
    bool isTerminating = false;
    int curAnticipationIndex = -1; // the last one that began
    std::map<std::string, SDF::AnticipationEffect> anticipationEffects;
    int anticipationStopMode = 0;
};

}
