// How finely a machine without a graphics card draws: as finely as it can at a fair pace.
#pragma once

#include <vector>

namespace Runtime {

class Resolution {
public:
    float Scale() const { return Steps[_step]; } // of the window's width and height

    // Tells what drawing a frame took, in seconds, and which share of the picture it filled. A single long one changes
    // nothing, and a short one that filled little does not say what the next spin will take.
    void Add(double frame, float filled = 1);

private:
    static constexpr float Steps[] = {1, 0.8f, 0.65f, 0.5f};
    static constexpr int Coarsest = 3;
    static constexpr double Slow = 0.025, Fast = 0.018; // what a frame may take, and what a finer one has to
    static constexpr int FirstPatience = 12;

    double WithStep(int step, double frame) const;
    void Judge(double frame);

    int _step = 0;
    std::vector<double> _frames;   // since it judged last
    int _sinceFiner = 1000;        // how often it has judged
    int _goodOnes = 0;             // in a row: with these a finer step would do
    int _patience = FirstPatience; // how many of them it wants; more after a finer step that did not last
};

}
