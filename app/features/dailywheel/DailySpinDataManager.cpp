/*
 * Keeps the daily wheel's settings and its latest spin result in step with the server. The JSON
 * answers are mapped to structs, and the settings are clamped and padded before the manager
 * publishes them. Settings are requested again after a login, after the wheel's screen closes, and
 * after a spin answered when that screen was no longer active. The answers return through the one
 * settings subscription, so that is the single place where the settings and the active flag
 * change.
 */
#include "app/core/start/Services.h"
#include "app/features/dailywheel/DailySpinResponses.h"
#include "app/features/dailywheel/IDailySpinDataManager.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"
#include "app/ui/screens/IScreenManager.h"

namespace App {

using Wheel = GetHourlyWheelResponse;
// The strings are the server's keys, so a renamed member must leave them alone. The bolt_ keys
// fill the Gem members.
JSON_FIELDS_DERIVED(Wheel, BaseResponse, Optional("time_to_bonus", &Wheel::TimeToNextBonus),
                    Optional("bolt_multipliers", &Wheel::GemMultipliers),
                    Optional("hourly_streak_multipliers", &Wheel::CoinMultipliers),
                    Optional("bolt_rewards", &Wheel::GemSlots), Optional("coin_rewards", &Wheel::CoinSlots),
                    Optional("bolt_target", &Wheel::MonthlyGemsTarget),
                    Optional("hourly_streak_bonus_index", &Wheel::UserCoinMultiplierIndex),
                    Optional("bolt_amount", &Wheel::MonthlyGemsCollected),
                    Optional("bolt_bonus_index", &Wheel::UserGemMultiplierIndex),
                    Optional("time_left", &Wheel::TimeLeftMilis))

using Spin = SpinHourlyWheelResponse;
// The three keys bolt_amount, bolt_target and bolt_bonus_index also occur in the wheel's answer;
// here they hold the state after the spin and go to the New members.
JSON_FIELDS_DERIVED(Spin, BaseResponse, Optional("cash_winning_index", &Spin::CashWinningSlotIndex),
                    Optional("bolt_winning_index", &Spin::GemWinningSlotIndex),
                    Optional("hourly_bonus", &Spin::DailyBonus), Optional("bolt_bonus", &Spin::GemsReward),
                    Optional("total_cash_win", &Spin::TotalWin),
                    Optional("bolt_amount", &Spin::NewMonthlyGemsCollected),
                    Optional("bolt_target", &Spin::NewMonthlyGemsTarget),
                    Optional("bolt_bonus_index", &Spin::NewUserGemMultiplierIndex),
                    Optional("loyaltyMultiplierIndex", &Spin::LoyaltyMultiplierIndex),
                    Optional("cashReward", &Spin::CashReward))

// Subscribers find a value for every slice and step.
class GetHourlyWheelResponseService final : public BaseResponseService<Wheel> {
public:
    GetHourlyWheelResponseService() : BaseResponseService(ServerCommands::GetHourlyWheel) {}

private:
    static constexpr std::size_t ExpectedCoinSlots = 16, ExpectedGemSlots = 8;
    static constexpr std::size_t ExpectedCoinMultipliers = 5, ExpectedGemMultipliers = 6;
    static constexpr double DefaultCoinSlot = 1000, DefaultGemSlot = 1;
    static constexpr double DefaultCoinMultiplier = 100, DefaultGemMultiplier = 100;
    // In milliseconds: 31,536,000,000, which is beyond 32 bits, so the LL on the first factor has
    // to stay.
    static constexpr int64_t LongestTime = 365LL * 24 * 60 * 60 * 1000;

    // Only lengthens: 14 coin slots get two more of 1000 at the end, while 20 stay 20. Existing
    // values keep their index, which the winning indexes rely on.
    static void Pad(std::vector<double>& values, std::size_t count, double value) {
        if (values.size() < count) values.resize(count, value);
    }
    void ModifyNotification(Wheel& wheel) override {
        // Times are limited before the test for an empty wheel, so they are in range there too. A
        // negative time becomes 0.
        wheel.TimeLeftMilis = std::clamp<int64_t>(wheel.TimeLeftMilis, 0, LongestTime);
        // An absent time stays absent and doesn't turn into 0.
        if (wheel.TimeToNextBonus) wheel.TimeToNextBonus = std::clamp<int64_t>(*wheel.TimeToNextBonus, 0, LongestTime);
        // An empty wheel has to stay empty, because the manager derives IsActive from it and
        // padding could make it pass for a real one.
        if (wheel.IsEmpty()) return;
        Pad(wheel.CoinSlots, ExpectedCoinSlots, DefaultCoinSlot);
        Pad(wheel.GemSlots, ExpectedGemSlots, DefaultGemSlot);
        Pad(wheel.CoinMultipliers, ExpectedCoinMultipliers, DefaultCoinMultiplier);
        Pad(wheel.GemMultipliers, ExpectedGemMultipliers, DefaultGemMultiplier);
    }
};
REGISTER_RESPONSE_SERVICE(GetHourlyWheelResponseService)
RESPONSE_SERVICE(SpinHourlyWheelResponseService, Spin, ServerCommands::SpinHourlyWheel)

class DailySpinDataManager final : public IDailySpinDataManager, public IInitializable, public Owner {
public:
    void Initialize() override {
        _settingsResponses->OnReceived().Subscribe(*this, [this](const Wheel& wheel) {
            // A failed answer leaves the last good settings and the active flag in place.
            if (wheel.Error) return;
            // Set before the settings, so whoever reacts to new settings already finds the
            // matching flag.
            IsActive.Set(!wheel.IsEmpty());
            // A new object each time, so holders of an earlier pointer keep a consistent set of
            // values.
            WheelSettings.Set(std::make_shared<Wheel>(wheel));
        });
        _spinResponses->OnReceived().Subscribe(*this, &DailySpinDataManager::OnSpin);
        _loginResponses->OnReceived().Subscribe(*this, [this] { // its countdown may have ended without a connection
            // Refreshes only what was loaded before; without settings, a login requests nothing
            // here.
            if (WheelSettings.Value()) _requestService->GetDailyWheelSettings();
        });
        _screenManager->ScreenClosed.Subscribe(*this, &DailySpinDataManager::OnScreenClosed);
    }

private:
    void OnSpin(const Spin& spin) {
        // Failed answers are published as well, so those waiting for the outcome of a spin hear of
        // them.
        WheelResult.Set(std::make_shared<Spin>(spin));
        _requestService->GetProfileData();
        // While the screen is open the settings are left alone, and OnScreenClosed requests them
        // later.
        if (!_screenManager->IsActive(Screen)) _requestService->GetDailyWheelSettings(); // it was left early
    }

    // No profile counts while the screen is open, and a spin may have been paid whose answer never came.
    void OnScreenClosed(const std::string& screen) {
        // The event names whichever screen closed, so others are filtered out.
        if (screen != Screen) return;
        _requestService->GetDailyWheelSettings();
        _requestService->GetProfileData();
    }

    // Used both to ask whether the screen is active and to recognize its closing, so it must equal
    // the name the screen manager uses.
    static constexpr std::string_view Screen = "DailySpinScreen";
    Injected<IResponseService<Wheel>> _settingsResponses;
    Injected<IResponseService<Spin>> _spinResponses;
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IRequestService> _requestService;
    Injected<IScreenManager> _screenManager;
};

REGISTER_SERVICE(App, DailySpinDataManager, IDailySpinDataManager)

}
