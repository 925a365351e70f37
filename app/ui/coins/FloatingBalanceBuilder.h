// The options of one reward's way to the balance. FloatingBalanceManager hands it out.
#pragma once

#include "app/ui/coins/PendingCoins.h"
#include "runtime/core/Owner.h"
#include "runtime/sound/SoundClip.h"

#include <functional>
#include <optional>

namespace App {

struct FloatingBalanceModel {
    void RunCallback(); // once

    Vec3 OriginPoint; // world
    double Amount = 0;
    PendingCoins Coins; // none when the balance holds the amount already
    std::function<void()> OnPercentageCallback;
    float CallbackPercentage = 1;
    bool ShowTint = false, ShowCoinsPanel = false;
    Asset<SoundClip> Sound; // none: the usual one
    std::string BalanceLockOverride;
    // Seconds. After the coins have come: the count, then the panel's stay and the coins' tail.
    float BalanceUpdateDuration = 0.7f, BalancePostUpdateDuration = 0.5f, AnimatedTailDuration = 2;
    std::optional<float> TintDuration; // none: a second longer than the count
};

// Each chain ends with Show.
class [[nodiscard]] FloatingBalanceBuilder {
public:
    using Builder = FloatingBalanceBuilder;

    // At that part of the way, before the balance changes, unless the owner has ended.
    [[nodiscard]] Builder& WithCallback(Owner& owner, std::function<void()> callback, float percentage = 1);
    [[nodiscard]] Builder& WithTint(bool tint = true) { return Set(_model->ShowTint, tint); }
    // The coins fly for a second from their origin to a panel above everything. Without it the top bar shows them
    // arrive, for three.
    [[nodiscard]] Builder& WithCoinsPanel(bool panel = true) { return Set(_model->ShowCoinsPanel, panel); }
    [[nodiscard]] Builder& WithSound(Asset<SoundClip> sound) { return Set(_model->Sound, std::move(sound)); }
    [[nodiscard]] Builder& WithLogTag(std::string tag);
    [[nodiscard]] Builder& WithBalanceLockOverride(std::string name) { return Set(_model->BalanceLockOverride, name); }
    [[nodiscard]] Builder& WithBalanceUpdateDuration(float time) { return Set(_model->BalanceUpdateDuration, time); }
    [[nodiscard]] Builder& WithBalancePostUpdateDuration(float time) {
        return Set(_model->BalancePostUpdateDuration, time);
    }
    [[nodiscard]] Builder& WithAnimatedTailDuration(float time) { return Set(_model->AnimatedTailDuration, time); }
    [[nodiscard]] Builder& WithTintDuration(float time) { return Set(_model->TintDuration, time); }

    void Show();

private:
    friend class FloatingBalanceManager;
    friend class PendingCoins;
    FloatingBalanceBuilder(FloatingBalanceManager* manager, Vec3 origin, double amount, PendingCoins coins);

    template <class Option, class Value>
    Builder& Set(Option& option, Value value) {
        option = std::move(value);
        return *this;
    }

    FloatingBalanceManager* _manager; // none: there is nothing to fly
    std::shared_ptr<FloatingBalanceModel> _model = std::make_shared<FloatingBalanceModel>();
};

}
