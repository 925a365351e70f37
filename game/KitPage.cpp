/*
 * Plays a win whenever asked: effects and counting sound start together, a tween rolls the number
 * from 0 to the prize, and its completion changes the counting sound for the final one.
 */
#include "game/KitPage.h"

#include "runtime/core/Tween.h"
#include "runtime/data/Format.h"
#include "runtime/templates/Expose.h"

using namespace Runtime;

namespace {

constexpr float CountTime = 2.2f;

}

void KitPage::Win() {
    for (auto& effect : _effects)
        effect->Play();
    _count->Play();
    _coins += _prize;
    Tween::StopAll(*this);
    Tween::Number(*this, 0, _prize, CountTime, [this](double counted) { Show(counted); })
        .SetEase(Ease::OutCubic)
        .OnComplete([this] {
            _count->Stop();
            _end->Play();
        });
}

void KitPage::Show(double counted) {
    _amount->SetText(FormatNumber(counted, "N0"));
    // _coins already includes the prize: with 1200 in it and a prize of 200, the balance rolls
    // from 1000 to 1200.
    _balance->SetText(FormatNumber(_coins - _prize + counted, "N0"));
}

EXPOSE(KitPage, Component, _amount, _balance, _effects, _count, _end, _prize, _coins, Win)
