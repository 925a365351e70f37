// What the services of a phone's maker answer on a machine that has none of them. Unless a test or a tester says
// otherwise, it is what a willing player gets.
#pragma once

#include "runtime/core/Async.h"
#include "runtime/core/Routine.h"
#include "runtime/device/Accounts.h"
#include "runtime/device/Analytics.h"
#include "runtime/device/Attribution.h"
#include "runtime/device/Store.h"
#include "runtime/streams/Subject.h"

namespace Runtime {

enum class PlatformCall {
    StartAccounts,
    SignIn,
    CheckAccount,
    ConnectStore,
    InitializeStore,
    FetchProducts,
    RestorePurchases,
    AskForNotifications,
    PrepareReview,
    ShowReview,
    PrepareAnalytics,
};

class PlatformScript : public FrameSystem {
public:
    static PlatformScript& Get() { return World::Get().System<PlatformScript>(); }

    double delay = 0.5;                        // seconds until an answer comes, in real time
    std::map<PlatformCall, AsyncError> faults; // calls that fail

    std::map<AccountProvider, Account> accounts; // who signs in
    std::map<AccountProvider, int> selectedApps;

    std::map<std::string, double, std::less<>> prices; // in dollars; a product without one has no price text
    std::optional<PurchaseFault> purchaseFault;        // what becomes of purchases
    bool hasStoreAccount = true;                       // without one the store does not start

    bool agreesToNotifications = true;       // when asked
    std::function<void()> onSettingsPage;    // what the player does there; none: there is no such page
    static void AllowNotifications(bool on); // as the system's settings do; the next run remembers it
    Subject<std::string> notificationReceived, notificationOpened;

    double reviewTime = 0; // seconds that the form covers the game; 0: the store shows none

    std::string installation; // what attribution tells of it; empty: nothing
    Subject<AttributionNews> attributionNews;

    bool collectsAnalytics = false;
    Subject<AnalyticsEvent> analyticsEvent; // what was counted

    // What `make` gives when the answer is due, or the call's fault.
    template <class F>
    auto Answer(PlatformCall call, F make) {
        return Answer(call, std::move(make), delay);
    }
    template <class F>
    auto Answer(PlatformCall call, F make, double seconds) -> Async<std::invoke_result_t<F&>> {
        typename Async<std::invoke_result_t<F&>>::Source source;
        After(
            _work, seconds,
            [this, call, make = std::move(make), source]() mutable {
                if (auto fault = faults.find(call); fault != faults.end())
                    source.Fail(std::make_exception_ptr(fault->second));
                else
                    source.Succeed(make());
            },
            TimeKind::Real);
        return source.Result();
    }

    void TellInstallation();

    PlatformScript();
    void OnStep(FrameStep) override {}
    void OnWorldEnd() override { _work.EndOwned(); }

private:
    Owner _work;
};

}
