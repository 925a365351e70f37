/*
 * Shows the balance and rolls the text to a new one. UpdateCoins ends any running roll, then
 * either sets the text at once or hands over to RollTo. _balance holds the target as soon as a
 * roll begins, not the number on the screen.
 */
#include "app/lobby/tophud/BalancePanel.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/RichText.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace App {

using namespace NumberExtensions;

EXPOSE(BalancePanel, Component, _coinImage, _coinAnimator, _text, _balanceFloatingCoinsAnimator)

namespace {

constexpr float RollSeconds = 0.5f;
// Just under 0.01, so a change of one hundredth still rolls when the subtraction comes out a
// little short.
constexpr double SmallestRoll = 0.009;

void LogChange(double before, double after) {
    constexpr Color yellow{1, 0.92156863f, 0.015686275f}, cyan{0, 1, 1};
    const std::string change =
        fmt::format("\nBalance Update (view) - previousBalance: {}, balance: {}, delta: {}", FormatWithCommas(before),
                    FormatWithCommas(after), FormatWithCommas(after - before));
    Log::Info("{}{}", Utils_StringHexCodes::Color("Balance Update Top bar view:", yellow),
              Utils_StringHexCodes::Color(change, cyan));
}

}

void BalancePanel::Init(double balance) {
    _balance = balance;
    _text->SetText(FormatWithCommas(balance));
}

void BalancePanel::UpdateCoins(double balance) {
    Tween::StopAll(*this); // an earlier roll must not have the last word
    // Zero stands for no balance yet: the amount appears without a flash or a roll.
    if (_balance == 0) return Init(balance);
    LogChange(_balance, balance);
    _coinAnimator->SetTrigger("Flash");
    if (std::abs(balance - _balance) < SmallestRoll) return Init(balance);
    RollTo(balance);
}

void BalancePanel::AnimateBalanceFloatingCoins() {
    _balanceFloatingCoinsAnimator->SetTrigger("start");
}

void BalancePanel::RollTo(double balance) {
    const auto option = NumberExtensions::GetFormattingOption(_balance);
    // From 100 to 250 the tween gets both numbers while _balance is already 250, so an update in
    // mid-roll starts from 250.
    Tween::Number(*this, std::exchange(_balance, balance), balance, RollSeconds,
                  [this, option](double coins) { _text->SetText(FormatWithCommas(coins, option)); })
        .SetEase(Ease::Linear)
        .OnComplete([this] { Init(_balance); });
}

}
