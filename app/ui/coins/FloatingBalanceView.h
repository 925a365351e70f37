// Shows coins on their way to the balance, above everything. Several rewards may be under way at once.
#pragma once

#include "app/ui/coins/FloatingBalanceBuilder.h"
#include "runtime/streams/Container.h"
#include "runtime/ui/Canvas.h"

namespace App {

class BalancePanel;
class FlyingGameObject;
class IAudioManager;
class IBalanceManager;
class NumberAnimator;
struct IConfigsManager;

// The balance, where the coins land. It stays until each Show has had its Hide.
class FloatingCoinsAmountPanel : public Component {
public:
    void Show();
    void Hide();
    void SetBalance(double balance);
    void ChangeCoins(double start, double end);

private:
    Ref<NumberAnimator> _balanceText;
    Event<> _onCoinsLanded;
    int _visibleFlyingAnimationsCount = 0;
};

class FloatingBalanceView : public Component {
public:
    void Prepare(std::shared_ptr<FloatingBalanceModel> reward);

    Ref<Runtime::Canvas> Canvas;
    Ref<App::BalancePanel> BalancePanel; // the top bar's, which sets it

private:
    using Reward = std::shared_ptr<FloatingBalanceModel>;

    void PlaySound(const FloatingBalanceModel& reward);
    void ShowTint(const FloatingBalanceModel& reward);
    void ShowPanel(const FloatingBalanceModel& reward);
    void MakeFlyingObject(const Reward& reward);
    void OnCoinsAnimationFinished(FloatingBalanceModel& reward, SceneObject& coins);
    void AnimateInTopBar(const Reward& reward);

    Injected<IAudioManager> _audioManager;
    Injected<IConfigsManager> _configsManager;
    Injected<IBalanceManager> _balanceManager;

    Ref<FlyingGameObject> _flyingCoinsPrefab;
    Ref<SceneObject> _tint, _coinIcon;
    Ref<FloatingCoinsAmountPanel> _amountPanel;
    TimerHandle _tintEnd;
};

}
