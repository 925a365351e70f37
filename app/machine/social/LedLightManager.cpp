/*
 * Sets the opacity of the bulbs anew in each Update, by the state that was last set, so a change
 * of state needs no start or stop of its own. Only the flicker remembers something between
 * updates, the time of its last change.
 */
#include "app/machine/social/LedLightManager.h"

#include "runtime/core/Clock.h"
#include "runtime/core/Random.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(LedLightManager, Component, bulbs, doStop, doSpin, doWin, doBigWin, doFreeSpins)

namespace {

constexpr double StepsPerSecond = 10, FlickerPause = 0.05;

void Light(Drawable& bulb, float alpha) {
    bulb.SetColor({1, 1, 1, alpha});
}

}

void LedLightManager::Update() {
    switch (_state) {
    case State::IDLE:
        return Blink(3, 0.8f);
    case State::SPIN:
        return Run();
    case State::WIN:
        return Blink(15, 1);
    case State::BIG_WIN:
        return Blink(30, 1);
    case State::FREE_SPINS:
        return Flicker();
    }
}

void LedLightManager::Blink(double speed, float intensity) {
    // The negative half of the sine counts as 0, so the bulbs stay dark for half of each period.
    for (auto& bulb : bulbs)
        Light(*bulb, std::max(float(std::sin(Time::Now() * speed)), 0.0f) * intensity);
}

void LedLightManager::Run() {
    int64_t step = std::llrint(Time::Now() * -StepsPerSecond) + std::ssize(bulbs);
    // Neighbours get 0, 0.5 and 1 in turn. Since % keeps the sign, + 3 is needed: step -4 gives
    // -1, then 2, then opacity 1.
    for (auto& bulb : bulbs)
        Light(*bulb, float((--step % 3 + 3) % 3) * 0.5f);
}

void LedLightManager::Flicker() {
    if (std::abs(Time::Now() - _lastBlinkTime) <= FlickerPause) return;
    _lastBlinkTime = Time::Now();
    for (auto& bulb : bulbs)
        Light(*bulb, Random::Shared().Whole(1, 9) > 4 ? 1 : 0);
}

}
