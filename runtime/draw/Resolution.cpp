/*
 * Picks a coarser scale when frames take too long and a finer one when there is time to spare. Add
 * hands the median time to Judge after 15 frames, or from 5 on once they add up to half a second.
 */
#include "runtime/draw/Resolution.h"

#include <algorithm>
#include <numeric>

namespace Runtime {

void Resolution::Add(double frame, float filled) {
    constexpr std::size_t Enough = 15, Least = 5;
    constexpr double LongEnough = 0.5;
    constexpr float Little = 0.25f;
    if (filled < Little && frame <= Slow) return;
    _frames.push_back(frame);
    if (_frames.size() < Least) return;
    if (_frames.size() < Enough && std::accumulate(_frames.begin(), _frames.end(), 0.0) < LongEnough) return;
    const auto middle = _frames.begin() + std::ptrdiff_t(_frames.size() / 2);
    std::nth_element(_frames.begin(), middle, _frames.end());
    Judge(*middle);
    _frames.clear();
}

double Resolution::WithStep(int step, double frame) const {
    // Time is taken to grow with the number of pixels: 0.03 s at scale 1 become 0.03 * 0.64 =
    // 0.0192 s at 0.8.
    return frame * double(Steps[step] * Steps[step]) / double(Scale() * Scale());
}

void Resolution::Judge(double frame) {
    constexpr int Soon = 20, MostPatience = 400;
    ++_sinceFiner;
    if (frame > Slow && _step < Coarsest) {
        // A finer step that lasted no more than 20 judgements doubles the wait for the next: 12,
        // 24 and so on up to 400.
        _patience = _sinceFiner > Soon ? FirstPatience : std::min(_patience * 2, MostPatience);
        int step = _step + 1;
        while (step < Coarsest && WithStep(step, frame) > Slow)
            ++step;
        _step = step;
        _goodOnes = 0;
        return;
    }
    const bool wouldDo = _step > 0 && WithStep(_step - 1, frame) < Fast;
    _goodOnes = wouldDo ? _goodOnes + 1 : 0;
    if (_goodOnes < _patience) return;
    --_step;
    _goodOnes = _sinceFiner = 0;
}

}
