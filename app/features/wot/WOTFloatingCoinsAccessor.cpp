/*
 * Gives the player the cash of a reward when ReceiveMoney is called for its source. Take finds the
 * amount and marks the source as paid, so that a repeated call gives nothing. For the daily reward
 * that mark is IsTodayCollected, which the week's boxes and reward items also watch, so paying
 * changes their look.
 */
#include "app/features/wot/WOTManager.h"
#include "app/features/wot/WOTScreen.h"
#include "app/ui/coins/FloatingBalanceManager.h"

namespace App {

// Pays what the screen has shown. The screen's lock keeps the server's word on the balance away until then.
class WOTFloatingCoinsAccessor : public Component {
public:
    enum class CoinsSource { MonthlyGift, DailyReward, WheelResult };

    void ReceiveMoney(CoinsSource source) {
        // Comes before the check for the balance manager, so rewards are marked as collected even
        // where nothing can be paid out.
        const std::optional<double> amount = Take(source);
        if (!amount || !_floatingBalanceManager) return;
        _floatingBalanceManager->GiveCoins({}, *amount)
            .WithCoinsPanel()
            .WithBalanceLockOverride(std::string(WOTScreen::Name))
            .WithLogTag("WHEEL OF TAVRENS")
            .Show();
    }

private:
    std::optional<double> Take(CoinsSource source) {
        WOTManager& wot = *_wotManager;
        if (source == CoinsSource::DailyReward) return TakeOnce(wot.IsTodayCollected, wot.RewardsOf(wot.DayOfWeek));
        if (source == CoinsSource::MonthlyGift)
            return TakeOnce(wot.IsMonthlyCollected, wot.TodaysMonthlyRewards.value_or(WOTRewards()));
        const WOTWedgeReward* winner = wot.WedgeOf(wot.ExpectedWheelWinDay);
        // The exchange runs only when there is a winner, so a call without one does not use up the
        // payment.
        if (!winner || std::exchange(_isWheelPaid, true)) return std::nullopt;
        // A jackpot wedge pays the jackpot that came with the data, not its own Cash.
        return winner->WedgeType == WOTWedgeType::Jackpot ? wot.Jackpot : winner->Cash;
    }

    static std::optional<double> TakeOnce(Property<bool>& isCollected, const WOTRewards& rewards) {
        if (isCollected.Value()) return std::nullopt;
        // Set before the search, so a day without cash counts as collected too.
        isCollected.Set(true);
        const auto cash = std::ranges::find(rewards, true, &WOTReward::IsCash);
        return cash == rewards.end() ? std::nullopt : cash->Amount;
    }

    // The manager has no collected flag for the wheel, so this component remembers it.
    bool _isWheelPaid = false;
    Injected<WOTManager> _wotManager;
    Injected<FloatingBalanceManager> _floatingBalanceManager;
};
EXPOSE(WOTFloatingCoinsAccessor, Component, ReceiveMoney)

}
