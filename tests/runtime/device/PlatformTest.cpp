/*
 * Plays purchases, sign-ins, the notification question and the review form against a scripted
 * platform. A test sets prices, faults and delays in the script, starts a request, and lets time
 * pass with Advance before it reads the answer. Each Run is a world of its own, and what one
 * leaves in the settings is found by the next, which is how restarts of the game are tested. The
 * fixture empties the settings before and after, so that tests do not meet each other's purchases
 * or accounts.
 */
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"
#include "runtime/device/Notifications.h"
#include "runtime/device/PlatformScript.h"
#include "runtime/device/Reviews.h"
#include "tests/Fixture.h"

using namespace Runtime;

namespace {

// Notes what the store says.
struct Listener : Owner, StoreListener {
    void OnInitialized() override { told += "ready "; }
    void OnInitializeFailed(PurchaseFault, const std::string& message) override { told += message; }
    // The default answer, Pending, leaves a purchase unconfirmed, so the store has to offer it
    // again in the next run.
    Answer ProcessPurchase(const StoreProduct& product) override {
        told += product.id + " ";
        receipt = product.receipt;
        return answer;
    }
    void OnPurchaseFailed(const PurchaseFailure& failure) override {
        told += failure.productId + ":" + std::string(EnumName(failure.reason)) + " ";
    }
    std::string told, receipt;
    Answer answer = Answer::Pending;
};

class PlatformTest : public testing::Test {
protected:
    PlatformTest() { Settings::DeleteEverything(); }
    ~PlatformTest() override { Settings::DeleteEverything(); }

    // A run of the game: worlds come one after the other.
    struct Run : Tests::WorldTest {
        // Googletest's TestBody is pure virtual; without this override a Run could not be created
        // as a plain local object.
        void TestBody() override {}
        PlatformScript& script = PlatformScript::Get();
        Store& store = Store::Get();
        Listener listener;
    };
};

TEST_F(PlatformTest, WhatWasPaidForComesAgainUntilItIsConfirmed) {
    std::string receipt;
    {
        Run run;
        run.script.prices["coins"] = 4.99;
        // No trace of this may turn up: after Initialize the listener is told just "ready ".
        run.store.Buy("coins"); // too early
        run.Advance(1);
        run.store.Initialize({"coins", "gems"}, run.listener);
        EXPECT_EQ(run.store.Find("coins"), nullptr);
        run.Advance(1);
        EXPECT_EQ(run.store.Find("coins")->price, "$4.99");
        EXPECT_EQ(run.store.Find("gems")->price, "");

        run.store.Buy("coins");
        EXPECT_EQ(run.listener.told, "ready ");
        run.Advance(1);
        // The first purchase was answered with Pending, so this one fails as AlreadyPending. The
        // next fails as UnknownProduct, because "house" was not among the ids given to Initialize.
        run.store.Buy("coins");
        run.store.Buy("house");
        run.Advance(1);
        run.script.purchaseFault = PurchaseFault::Cancelled;
        run.store.Buy("gems");
        run.Advance(1);
        EXPECT_EQ(run.listener.told, "ready coins coins:AlreadyPending house:UnknownProduct gems:Cancelled ");
        receipt = run.listener.receipt;
        EXPECT_FALSE(receipt.empty());
    }
    // The second run gets the unconfirmed coins again, with the receipt of the first, and
    // completes them. The third is told nothing but "ready ", and its empty receipt skips the
    // comparison.
    for (const char* told : {"ready coins ", "ready "}) {
        Run run;
        run.store.Initialize({"coins"}, run.listener);
        // Setting the answer after Initialize is early enough, since purchases are handed over
        // while time advances.
        run.listener.answer = StoreListener::Answer::Complete;
        run.Advance(1);
        EXPECT_EQ(run.listener.told, told);
        if (!run.listener.receipt.empty()) EXPECT_EQ(run.listener.receipt, receipt);
        EXPECT_EQ(run.store.Find("coins")->receipt, "");
    }
}

TEST_F(PlatformTest, TheStoreSellsNothingWithoutAnAccount) {
    Run run;
    run.script.hasStoreAccount = false;
    run.store.Initialize({"coins"}, run.listener);
    run.Advance(1);
    EXPECT_EQ(run.listener.told, "nobody is signed in to it");
    EXPECT_EQ(run.store.Find("coins"), nullptr);
}

TEST_F(PlatformTest, AccountsStaySignedInBetweenRuns) {
    std::string token;
    {
        Run run;
        EXPECT_FALSE(Accounts::Current(AccountProvider::Facebook));
        Accounts::Start(AccountProvider::Facebook);
        // The fault stays in the script until it is cleared, so every sign-in before that would be
        // cancelled.
        run.script.faults.emplace(PlatformCall::SignIn, AsyncError(AsyncError::Kind::Cancelled, "closed"));
        auto cancelled = Accounts::SignIn(AccountProvider::Facebook);
        run.Advance(1);
        EXPECT_THROW(cancelled.Value(), AsyncError);
        EXPECT_FALSE(Accounts::Current(AccountProvider::Facebook));
        run.script.faults.clear();
        auto account = Accounts::SignIn(AccountProvider::Facebook);
        run.Advance(1);
        token = account.Value().token;
    }
    Run run;
    EXPECT_FALSE(Accounts::Current(AccountProvider::Facebook)) << "not started yet";
    // A saved account comes back once its provider is started and some time has passed, without
    // another SignIn.
    Accounts::Start(AccountProvider::Facebook);
    run.Advance(1);
    EXPECT_EQ(Accounts::Current(AccountProvider::Facebook)->token, token);
    Accounts::SignOut(AccountProvider::Facebook);
    EXPECT_FALSE(Accounts::Current(AccountProvider::Facebook));
}

TEST_F(PlatformTest, AsksThePlayer) {
    Run run;
    EXPECT_FALSE(Notifications::AreAllowed());
    auto permission = Notifications::Ask();
    run.Advance(1);
    EXPECT_EQ(permission.Value(), NotificationPermission::Allowed);
    EXPECT_TRUE(Notifications::AreAllowed());

    // The form takes 3 seconds: after 2.9 it still covers the game, after 3.1 it is gone and the
    // focus is back.
    run.script.reviewTime = 3;
    auto form = Reviews::Prepare();
    run.Advance(1);
    auto shown = Reviews::Show(form.Value());
    EXPECT_FALSE(Device::HasFocus()) << "the form covers the game";
    run.Advance(2.9);
    EXPECT_FALSE(shown.IsDone());
    run.Advance(0.2);
    EXPECT_TRUE(shown.IsDone() && Device::HasFocus());
}

}
