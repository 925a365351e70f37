/*
 * Plays a reward's sound and tint, then takes one of three ways: a flight to the amount panel, the
 * top bar's own animation, or neither. Each way runs the callback and credits the coins. The
 * closures that wait for progress or time share the reward, which keeps its PendingCoins alive
 * until then; if they are dropped early, the coins' destructor credits them.
 */
#include "app/ui/coins/FloatingBalanceView.h"

#include "app/core/config/ConfigsManager.h"
#include "app/core/log/InnerLog.h"
#include "app/lobby/tophud/BalancePanel.h"
#include "app/net/data/BalanceManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/flights/FlyingGameObject.h"
#include "app/ui/widgets/NumberAnimator.h"

namespace App {

namespace {

constexpr float FullFlightDuration = 1;
constexpr float CountDuration = 0.7f;
constexpr float TintAfterCount = 1;

}

EXPOSE(FloatingCoinsAmountPanel, Component, _balanceText, _onCoinsLanded)
EXPOSE(FloatingBalanceView, Component, Canvas, _flyingCoinsPrefab, _tint, _amountPanel, _coinIcon)

void FloatingCoinsAmountPanel::Show() {
    ++_visibleFlyingAnimationsCount;
    Object().SetActive(true);
}

void FloatingCoinsAmountPanel::Hide() {
    // Counts the rewards under way: with two shown, the first Hide leaves 1 and the panel stays.
    if (--_visibleFlyingAnimationsCount == 0) Object().SetActive(false);
}

void FloatingCoinsAmountPanel::SetBalance(double balance) {
    _balanceText->AnimateTo(balance, balance, false);
}

void FloatingCoinsAmountPanel::ChangeCoins(double start, double end) {
    _balanceText->AnimateTo(start, end, start < end, CountDuration);
    _onCoinsLanded.Invoke();
}

void FloatingBalanceView::Prepare(Reward reward) {
    PlaySound(*reward);
    ShowTint(*reward);
    if (reward->ShowCoinsPanel) {
        InnerLog(*this, "FloatingBalanceView: Starting old animation");
        ShowPanel(*reward);
        MakeFlyingObject(reward);
    } else if (BalancePanel) {
        InnerLog(*this, "FloatingBalanceView: Starting new animation");
        AnimateInTopBar(reward);
    } else {
        InnerLog(*this, "FloatingBalanceView: No animation");
        // Nothing can show the coins, so the reward is settled at once, callback first.
        reward->RunCallback();
        reward->Coins.Credit();
    }
}

void FloatingBalanceView::PlaySound(const FloatingBalanceModel& reward) {
    const auto& usual = _configsManager->GenericAudioConfig;
    // The reward's own sound wins. Without an audio config its empty sound is passed on, and the
    // missing config is not read.
    _audioManager->PlayOneShot(reward.Sound || !usual ? reward.Sound : usual->ClaimCoins);
}

void FloatingBalanceView::ShowTint(const FloatingBalanceModel& reward) {
    _tint->SetActive(reward.ShowTint);
    // An earlier reward's timer would otherwise switch this tint off too soon.
    _tintEnd.Stop();
    // By default 0.7 + 1 = 1.7 seconds.
    _tintEnd = After(*this, reward.TintDuration.value_or(reward.BalanceUpdateDuration + TintAfterCount),
                     [this] { _tint->SetActive(false); });
}

void FloatingBalanceView::ShowPanel(const FloatingBalanceModel& reward) {
    // Pending coins are not in the balance yet, but those of ShowCoins are. With a balance of 1500
    // that holds a prize of 500, the panel starts at 1000.
    const double countedAlready = reward.Coins ? 0 : reward.Amount;
    _amountPanel->SetBalance(std::max(0.0, _balanceManager->CurrentBalance().Value() - countedAlready));
    _amountPanel->Show();
    if (!BalancePanel) return;
    // It covers the top bar's, so that the player reads one balance.
    SceneObject& panel = _amountPanel->Object();
    // Moves the panel by the distance between the two coin icons. Once they coincide the distance
    // is zero, so a repeat for the next reward changes nothing.
    panel.SetPosition(panel.Position() + BalancePanel->CoinTransform().Position() - _coinIcon->Position());
}

void FloatingBalanceView::MakeFlyingObject(const Reward& reward) {
    FlyingGameObject& coins = Instantiate(*_flyingCoinsPrefab, {&Canvas->Object()});
    coins.Origin = reward->OriginPoint;
    coins.Target = _coinIcon;
    // Progress may step over the exact value, so the first report at or past it counts: for 0.5,
    // reports of 0.48 and 0.53 fire at 0.53. Take(1) keeps later reports from firing again.
    auto reaches = [&coins](float part) { return coins.OnProgress.Where([part](float now) { return now >= part; }); };
    reaches(reward->CallbackPercentage).Take(1).Subscribe(coins, [reward] { reward->RunCallback(); });
    reaches(1).Take(1).Subscribe(coins, [this, reward, &coins] { OnCoinsAnimationFinished(*reward, coins.Object()); });
    // Launched last, when target and subscriptions are in place.
    coins.Launch(FullFlightDuration);
}

void FloatingBalanceView::OnCoinsAnimationFinished(FloatingBalanceModel& reward, SceneObject& coins) {
    // Credited before the balance is read, so that the count ends at the new value: 1000 and a
    // reward of 500 give 1500, counted up from 1000.
    reward.Coins.Credit();
    const double balance = _balanceManager->CurrentBalance().Value(); // others may have landed during the flight
    _amountPanel->ChangeCoins(std::max(0.0, balance - reward.Amount), balance);
    // By default the panel hides after 1.2 seconds and the coins go after 2.7.
    After(*this, reward.BalanceUpdateDuration + reward.BalancePostUpdateDuration, [this] { _amountPanel->Hide(); });
    coins.Destroy(reward.BalanceUpdateDuration + reward.AnimatedTailDuration);
}

void FloatingBalanceView::AnimateInTopBar(const Reward& reward) {
    constexpr float Duration = BalancePanel::BalanceFloatingCoinsAnimationDuration;
    // A percentage of 0.5 calls back halfway through the top bar's animation.
    After(*this, reward->CallbackPercentage * Duration, [reward] { reward->RunCallback(); });
    After(*this, Duration, [reward] { reward->Coins.Credit(); });
    BalancePanel->AnimateBalanceFloatingCoins();
}

}
