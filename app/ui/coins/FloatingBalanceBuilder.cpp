/*
 * Collects a reward's options in a shared model, which Show hands to the view or, without one,
 * settles at once. The model owns the pending coins, so a chain dropped before Show still credits
 * them.
 */
#include "app/ui/coins/FloatingBalanceBuilder.h"

#include "app/ui/coins/FloatingBalanceManager.h"

namespace App {

// The callback is taken out before it runs, so a second call finds nothing, even one made from
// inside it.
void FloatingBalanceModel::RunCallback() {
    if (auto callback = std::exchange(OnPercentageCallback, nullptr)) Guarded(nullptr, "a reward's callback", callback);
}

FloatingBalanceBuilder::FloatingBalanceBuilder(FloatingBalanceManager* manager, Vec3 origin, double amount,
                                               PendingCoins coins)
    : _manager(manager) {
    _model->OriginPoint = origin;
    _model->Amount = amount;
    _model->Coins = std::move(coins);
}

FloatingBalanceBuilder& FloatingBalanceBuilder::WithCallback(Owner& owner, std::function<void()> callback,
                                                             float percentage) {
    // An empty callback leaves the model's as it was, though the percentage is still set.
    if (callback) _model->OnPercentageCallback = Bound(owner, std::move(callback));
    return Set(_model->CallbackPercentage, percentage);
}

FloatingBalanceBuilder& FloatingBalanceBuilder::WithLogTag(std::string tag) {
    _model->Coins.SetLogTag(std::move(tag));
    return *this;
}

void FloatingBalanceBuilder::Show() {
    if (_manager && _manager->View) return _manager->View->Prepare(_model);
    // The same order as in a flight: first the callback, then the balance.
    _model->RunCallback();
    _model->Coins.Credit();
}

}
