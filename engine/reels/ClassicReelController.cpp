/*
 * Times when each reel starts, anticipates and lands. In a normal spin every reel has its own
 * SpinReel routine, which waits for its start, for the result and for the rest of its stop time,
 * and then calls Land. A stop by the player ends those routines and slams some or all reels, after
 * which LandFrom may take over for those that still anticipate. The routines meet through
 * reelsStopped, the count of landed reels, and through anticipationSymbols, which is empty when no
 * reel anticipates.
 */
#include "engine/reels/ClassicReelController.h"

#include "engine/core/spin/ReelControllerManager.h"
#include "runtime/core/Log.h"

namespace KVR::SlotEngine::Client {

namespace {

constexpr float minimumSpinTimeBeforeAnticipation = 0.5f; // seconds, since it has jumped up

// What a stop does while reels anticipate. 0, and anything else: it brings all down.
enum AnticipationStopMode {
    StopsBeforeTheFirst = 1, // the anticipation plays out, unless stopped again
    AdvancesToTheNext = 2
};

// Like Until, but goes on at once when it holds already.
Routine When(std::function<bool()> condition) {
    if (!condition()) co_await Until(condition);
}

}

void ClassicReelController::Initialize(const std::string& mode, const SDF::SlotGameDefinition& definition) {
    ReelController::Initialize(mode, definition);
    anticipationStopMode = definition.anticipation_stop_mode;
    for (auto effect : definition.anticipation_effects) {
        int usual = effect.speedups.empty() ? 1 : effect.speedups[0];
        auto reels = std::size_t(std::max(definition.number_of_reels, 0));
        // Reels without a speedup get that of the first: {2} becomes {2, 2, 2, 2, 2} for five
        // reels. The loop works on a copy, so the definition stays unchanged.
        if (effect.speedups.size() < reels) effect.speedups.resize(reels, usual);
        anticipationEffects[effect.symbol] = effect;
    }
}

void ClassicReelController::CleanUp() {
    ReelController::CleanUp();
    anticipationSymbols.clear();
}

// --- a spin

void ClassicReelController::SpinAllReels(ReelControllerManager& manager) {
    if (controllerState == IDLE) {
        for (auto& reel : reels)
            reel->EnableReelEndSound(true);
        curAnticipationIndex = -1;
        startedAnticipation = isTerminating = false;
        anticipationSymbols.clear();
    }
    ReelController::SpinAllReels(manager);
}

void ClassicReelController::OnGameResult(const SDF::GameResult& result) {
    // Before the reels may land: they read both.
    anticipationSymbols = result.anticipation_reels;
    // One character stands for each reel, and a dot means none: in "..A.." the reel with index 2
    // anticipates. A string of dots is emptied, so that empty() alone answers whether there is any
    // anticipation.
    if (anticipationSymbols.find_first_not_of('.') == std::string::npos) anticipationSymbols.clear();
    ReelController::OnGameResult(result);
    if (!isAutoSpinning || individualReels) return;
    // An anticipating reel lands at least as long after the one before it as the result says.
    auto gapBefore = [](const std::vector<int>& times, std::size_t i) { return times[i] - (i > 0 ? times[i - 1] : 0); };
    for (std::size_t i = 0; i < std::min(reelStopTimes.size(), result.reel_stop_times.size()); ++i) {
        if (!IsAnticipating(int(i))) continue;
        // If the result leaves 2000 before this reel and the current times leave 500, then 1500
        // are missing. All later reels move by as much, which keeps their own gaps.
        int missing = gapBefore(result.reel_stop_times, i) - gapBefore(reelStopTimes, i);
        for (std::size_t later = i; missing > 0 && later < reelStopTimes.size(); ++later)
            reelStopTimes[later] += missing;
    }
}

Routine ClassicReelController::SpinReel(int index, int startTime) {
    auto& reel = At(index);
    if (reel.IsDisabled()) { // its cell holds a stuck symbol
        // Termination has to wake it too, as no result will come then.
        co_await When([this] { return resultPacketReceived || isTerminating; });
        if (resultPacketReceived) reel.SetSpinResults(reelSymbolSets[std::size_t(index)]);
        reel.SetResultsAndStopReel();
        co_return;
    }
    reel.SetState(Reel::STARTING);
    co_await turboSpeed.Wait(turboSpeed.Seconds(float(startTime) / 1000));
    Log::Info("reelIndex {} Spin", index);
    reel.Spin();
    co_await When([&reel] { return reel.GetReelState() != Reel::STARTING; });

    double asked = Time::Now();
    co_await When([this] { return resultPacketReceived; });
    auto packetWait = float(Time::Now() - asked);
    if (IsShorterThan(index, reelStopTimes)) Log::Warning("reel_stop_times wasn't set");
    // Stop times count from the moment the reel scrolls, so waiting for the result uses them up: 2
    // seconds less a wait of 0.5 leaves 1.5. The time in which the results scroll in is taken off
    // as well, in either branch.
    float remaining = TimeOf(reelStopTimes, index) - packetWait;
    if (!individualReels && IsAnticipating(index))
        co_await WaitForAnticipation(index, packetWait, remaining);
    else
        remaining -= ScrollTime(index, 1);
    co_await turboSpeed.Wait(remaining);
    Land(index);
}

// It begins once all reels before it have landed.
Routine ClassicReelController::WaitForAnticipation(int reel, float packetWait, float& remaining) {
    double start = Time::Now();
    co_await When([this, reel] { return reelsStopped >= reel; });
    auto previousWait = float(Time::Now() - start);
    // Waiting for the result and for earlier reels counts toward the minimum. After 0.1 and 0.2
    // seconds, 0.2 of the 0.5 are left.
    float extra = turboSpeed.Seconds(minimumSpinTimeBeforeAnticipation) - previousWait - packetWait;
    co_await turboSpeed.Wait(extra);
    auto& speedups = EffectOf(reel).speedups;
    float speedup = std::size_t(reel) < speedups.size() ? float(speedups[std::size_t(reel)]) : 1;
    // The caller waits for what remains, so everything spent here is taken off. A negative extra
    // was no wait and counts as 0.
    remaining -= std::max(extra, 0.0f) + previousWait + ScrollTime(reel, speedup);
    Anticipate(reel);
}

void ClassicReelController::Anticipate(int reel) {
    startedAnticipation = true;
    curAnticipationIndex = reel;
    At(reel).Anticipation(EffectOf(reel), SymbolsOf(reel));
}

void ClassicReelController::Land(int index) {
    auto& reel = At(index);
    // A slam and a reel's own schedule can both lead here, and the results must be given once.
    if (reel.GetReelState() != Reel::SPINNING && reel.GetReelState() != Reel::ANTICIPATING) return; // it does already
    if (SymbolsOf(index) == 0) {
        Log::Error("The result has no symbols for reel {}", index);
        reel.TerminateSpin();
    } else {
        reel.SetSpinResults(reelSymbolSets[std::size_t(index)]);
        reel.StopSpin();
    }
    // Read after the reel was told to stop, since that is what calculates both estimates.
    reelControllerManager->WillStopTime(index, reel.ReelBounceTimeEstimate() + reel.ReelStopTimeEstimate());
}

float ClassicReelController::ScrollTime(int reel, float speedup) const {
    auto& moving = At(reel);
    // Five cells of 100 at speed 2000 with a speedup of 2 take 0.125 seconds before turbo speed is
    // applied.
    return turboSpeed.Seconds(moving.Cell().y / (moving.FSpinSpeed() * speedup)) * float(SymbolsOf(reel));
}

float ClassicReelController::RemainingTime(int reel) const {
    // The reel counts its own spin time, so this still works after the routine that was timing it
    // has been stopped.
    return TimeOf(reelStopTimes, reel) - At(reel).TotalSpinTime();
}

// --- anticipation

bool ClassicReelController::IsAnticipating(int reel) const {
    return std::size_t(reel) < anticipationSymbols.size() && anticipationSymbols[std::size_t(reel)] != '.';
}

int ClassicReelController::NextAnticipation(int after) const {
    for (int reel = after + 1; reel < std::min(ReelCount(), int(anticipationSymbols.size())); ++reel)
        if (IsAnticipating(reel)) return reel;
    return -1;
}

const SDF::AnticipationEffect& ClassicReelController::EffectOf(int reel) {
    // Only for a reel that anticipates: at() throws for an index beyond the string, and a dot
    // would be looked up as a symbol.
    std::string symbol(1, anticipationSymbols.at(std::size_t(reel)));
    auto found = anticipationEffects.find(symbol);
    if (found != anticipationEffects.end()) return found->second;
    Log::Warning("anticipationSymbol {} Can't be found, SDF is probably missing anticipation symbol", symbol);
    // The default is stored, so the next lookup of this symbol finds it and doesn't warn again.
    return anticipationEffects[symbol] = SDF::AnticipationEffect::CreateDefault(symbol, ReelCount());
}

// --- the player stops the reels

Routine ClassicReelController::StoppingAllReels() {
    // Comes first, before a slammed reel can land with its sound still on.
    UpdateReelEndSounds();
    if (controllerState == SPINNING) {
        controllerState = WAITING;
        // The reels' own routines would otherwise go on and land them by the old times.
        StopReelRoutines();
        co_await StartAllReels();
        // Which reels anticipate isn't known before the result, so the way to stop is chosen after
        // it.
        co_await When([this] { return resultPacketReceived; });
        co_await UpdateAnticipation();
    } else if (controllerState == SLAMMING && !anticipationSymbols.empty()) {
        StopReelRoutines();
        co_await UpdateAnticipation();
    }
}

// Those that still wait for their turn go too.
Routine ClassicReelController::StartAllReels() {
    for (int i = 0; i < ReelCount(); ++i)
        At(i).Spin();
    co_await When([this] {
        return std::none_of(reels.begin(), reels.end(),
                            [](auto& reel) { return reel->GetReelState() == Reel::STARTING; });
    });
}

Routine ClassicReelController::UpdateAnticipation() {
    if (anticipationSymbols.empty() || individualReels) return SlamReels(ReelCount());
    if (anticipationStopMode == StopsBeforeTheFirst) return AnticipationMode1();
    if (anticipationStopMode == AdvancesToTheNext) return AnticipationMode2();
    return SlamReels(ReelCount());
}

Routine ClassicReelController::AnticipationMode1() {
    int first = NextAnticipation(-1);
    // For "..A.." the first stop slams reels 0 and 1 and lets 2 anticipate; a stop after that has
    // begun slams all.
    if (startedAnticipation || first < 0) {
        co_await SlamReels(ReelCount());
        co_return;
    }
    co_await SlamReels(first);
    StartLandingFrom(first);
}

Routine ClassicReelController::AnticipationMode2() {
    int next = NextAnticipation(curAnticipationIndex);
    if (next < 0) {
        co_await SlamReels(ReelCount());
        co_return;
    }
    // Stored before the wait, so another stop meanwhile goes on to the next one. For "..AA." the
    // stops lead to reel 2, then to reel 3, and the third brings all down.
    curAnticipationIndex = next;
    co_await SlamReels(next);
    StartLandingFrom(next);
}

void ClassicReelController::StartLandingFrom(int reel) {
    // Kept among the reel routines, so that another stop can end it along with them.
    reelRoutines.push_back(StartRoutine(work, LandFrom(reel)));
}

Routine ClassicReelController::LandFrom(int first) {
    for (int reel = first; reel < ReelCount(); ++reel) {
        if (IsAnticipating(reel)) Anticipate(reel);
        // Read when the reel's turn comes, since its spin time has grown while those before it
        // were landing.
        co_await turboSpeed.Wait(RemainingTime(reel));
        Land(reel);
    }
}

Routine ClassicReelController::SlamReels(int count) {
    if (controllerState == IDLE) co_return;
    controllerState = SLAMMING;
    for (int reel = 0; reel < count; ++reel)
        StartRoutine(work, SlamReel(reel, std::min(RemainingTime(reel), TimeOf(reelForceStopTimes, reel))));
    co_await When([this, count] { return reelsStopped >= count; });
}

Routine ClassicReelController::SlamReel(int reel, float delay) {
    // The speed changes at once, while the results wait for the delay.
    At(reel).Slam(SymbolsOf(reel));
    co_await turboSpeed.Wait(delay);
    if (controllerState != IDLE) Land(reel); // all may have landed meanwhile, and cells have made way for columns
}

// One sound for the reels that a stop brings down together: that of the last one that spins.
void ClassicReelController::UpdateReelEndSounds() {
    int end = ReelCount() - 1;
    while (end > 0 && At(end).IsDisabled())
        --end;
    if (!anticipationSymbols.empty() && anticipationStopMode != 0) {
        int next = NextAnticipation(reelsStopped);
        bool leavesSome = next >= 0 && (anticipationStopMode != StopsBeforeTheFirst || !startedAnticipation);
        // The stop reaches only as far as the next anticipating reel, so that one keeps its sound
        // and those before it are silent. SpinAllReels turns the sounds on again for a new spin.
        if (leavesSome) end = next;
    }
    for (int reel = 0; reel < end; ++reel)
        At(reel).EnableReelEndSound(false);
}

// --- there is no result

Routine ClassicReelController::TerminatingAllReels() {
    if (controllerState == IDLE) co_return;
    controllerState = WAITING;
    // Disabled reels wait for this flag in SpinReel.
    isTerminating = true;
    StopReelRoutines();
    // TerminateSpin doesn't check the reel's state, so each reel must have left STARTING before it
    // is called.
    co_await StartAllReels();
    controllerState = SLAMMING;
    for (int reel = 0; reel < ReelCount(); ++reel) {
        if (At(reel).IsDisabled()) continue; // it stops by itself
        At(reel).Slam(0);
        // The wait lies inside the loop, so the reels come down one after another, each after its
        // own force stop time.
        co_await turboSpeed.Wait(TimeOf(reelForceStopTimes, reel));
        At(reel).TerminateSpin();
    }
    co_await When([this] { return reelsStopped >= ReelCount(); });
}

}
