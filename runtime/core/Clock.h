// Time as the game sees it. Tests hand in a clock that they move by hand.
#pragma once

#include <chrono>
#include <cstdint>

namespace Runtime {

using Utc = std::chrono::sys_time<std::chrono::milliseconds>;

// Where time comes from: the machine, or a test.
class TimeSource {
public:
    virtual ~TimeSource() = default;
    virtual double Now() = 0; // seconds, steady
    virtual Utc UtcNow() = 0;
};

class MachineTime : public TimeSource {
public:
    double Now() override;
    Utc UtcNow() override;
};

// Stands still until it is advanced. UTC moves along.
class TestTime : public TimeSource {
public:
    explicit TestTime(Utc start = Utc(std::chrono::days(20'000))) : _utc(start) {}
    double Now() override { return _now; }
    Utc UtcNow() override { return _utc; }
    void Advance(double seconds);

private:
    double _now = 0;
    Utc _utc;
};

// The current frame's times. Scale and pause change game time only: routines, timers, tweens and animations follow it;
// real time and UTC do not.
namespace Time {
float Delta();          // game seconds since the last frame, at most MaxDelta
float RealDelta();      // the same, unscaled
double Now();           // game seconds since the start
double RealNow();       // seconds since the start, moves only from frame to frame
int64_t Milliseconds(); // steady, read from the clock at every call
Utc UtcNow();
int64_t FrameCount();

float Scale();
void SetScale(float scale); // 0 pauses game time

// Fixed steps run before Update, as many as game time asks for: FixedUpdate of components.
float FixedStep();
void SetFixedStep(float seconds);
inline constexpr float DefaultFixedStep = 0.0167f;

inline constexpr float MaxDelta = 1.0f / 3;
// Frame times add up to a little less than they should: what is due this soon is due now.
inline constexpr double Rounding = 1e-6;
}

}
