/*
 * Checks what happens around a lost connection and a new login: to items waiting for recovery, to
 * disconnection notices, to the machine being played, to the profile and to analytics events. The
 * fixtures bind recording objects, or themselves, into a container, make or start the code under
 * test and then set the values of SmartfoxConnectionState by hand. What comes out is collected as
 * text, notes or a list of events. Hear and TakeNotes empty what they return, so an expectation
 * covers just what happened since the last one.
 */
#include "app/core/session/PlayerPrefs.h"
#include "app/net/analytics/BIManager.h"
#include "app/net/analytics/SmartfoxBI.h"
#include "app/net/recovery/ConnectionLostHandler.h"
#include "app/net/recovery/ConnectionManager.h"
#include "app/net/recovery/RecoveryManager.h"
#include "app/net/responses/BaseResponseService.h"
#include "tests/app/net/ServerTest.h"

namespace {

using namespace App;

// With "ab", RecoveryData gives 'a' while RepoDataToSave gives the whole "ab"; Recovered drops the
// 'a'. ShouldRecover has to be asked first, because front must not be called once no letter is
// left.
struct Chests : BaseResponse, IRecoverable {
    explicit Chests(std::string left = "") : left(std::move(left)) {}
    bool ShouldRecover() const override { return !left.empty(); }
    std::any RecoveryData() const override { return left.front(); }
    std::string RepoDataToSave() const override { return left; }
    void Recovered() override { left.erase(0, 1); }
    std::string left; // a letter each
};

struct ChestAnswers : ResponseServiceBase {
    ChestAnswers() : ResponseServiceBase("CHESTS", {}, nullptr) {}
    void DeserializationDone(const std::shared_ptr<BaseResponse>& model) override { Trigger(model); }
};

struct ChestData : IRecoverDataService {
    ISpecificResponseService& RecoveryResponseService() override { return answers; }
    void SetSavedData(const std::string& data) override { saved = data; }
    ChestAnswers answers;
    std::string saved;
};

struct Tray : IRecovery {
    explicit Tray(ChestData& data) : data(data) {}
    IRecoverDataService* RecoveryDataService() override { return &data; }
    bool RecoverOnReconnection() const override { return true; }
    void Recover(const std::shared_ptr<IRecoverable>& chests) override {
        // A '-' means that Recover was called with null or with nothing left, which differs from
        // not being called at all. The cast needs exactly the char that Chests puts into the any;
        // another type would throw std::bad_any_cast.
        heard += chests && chests->ShouldRecover() ? std::any_cast<char>(chests->RecoveryData()) : '-';
    }
    void Disconnected() override { heard += '!'; }
    std::string Hear() { return std::exchange(heard, {}); }
    ChestData& data;
    std::string heard;
};

struct ConnectionStateTest : Tests::WorldTest {
    ConnectionStateTest() {
        Settings::DeleteEverything();
        // The container gets the fixture's own state, so the objects it makes react to what Become
        // sets. As state is declared before the container, it also outlives it.
        container.BindInstance(state);
    }
    // The login is taken back before the connection changes and given only after it, so a new
    // connection is never seen together with the old login.
    void Become(ConnectionState connection, bool isLoggedIn = false) {
        state.LoginState.Set(LoginState::NotLoggedIn);
        state.CurrentConnectionState.Set(connection);
        if (isLoggedIn) state.LoginState.Set(LoginState::LoggedIn);
    }
    SmartfoxConnectionState state;
    Container container;
};

struct RecoveryTest : ConnectionStateTest {
    RecoveryTest() {
        container.Bind<ServerConfig>();
        recovery = container.Make<RecoveryManager>();
        recovery->Initialize();
    }
    void Answer(std::string chests) {
        data.answers.DeserializationDone(std::make_shared<Chests>(std::move(chests)));
        Frames(2);
    }
    ChestData data;
    Tray tray{data};
    std::shared_ptr<RecoveryManager> recovery;
};

struct AnalyticsTest : ConnectionStateTest, IRequestService {
    AnalyticsTest() {
        container.BindInstance<IRequestService>(*this);
        container.Bind<BIManager>().As<IBIManager>();
        container.Bind<SmartfoxBI>();
        container.Start();
    }
    void SendExtensionRequest(std::string_view, KeyValueObject parameters) override {
        sent.push_back(parameters.ToJson());
    }
    std::vector<Json> sent;
};

struct ReconnectionTest : Tests::ServerTest, IRequestService {
    ReconnectionTest() {
        container.BindInstance<IRequestService>(*this);
        container.BindNone<IBIManager, IMachineDataManager>();
        container.Bind<ISessionSettingsDataManager>();
        container.Bind<ServerConfig>();
        container.Bind<ConnectionLostHandler>().As<IConnectionLostHandler>();
        container.Bind<ConnectionManager>().As<IConnectionManager>();
        container.Start();
        app.IsInMachine().Set(true);
        app.ActiveMachineId().Set(101);
    }
    void SendExtensionRequest(std::string_view command, KeyValueObject) override { app.Note(command); }
    void Reconnect() { // at the second attempt
        auto& state = container.Resolve<SmartfoxConnectionState>();
        state.LoginState.Set(LoginState::NotLoggedIn);
        // The first round connects but is lost before a login, so the tests also show that a
        // failed attempt adds no notes of its own.
        for (int attempt = 0; attempt < 2; ++attempt) {
            state.CurrentConnectionState.Set(ConnectionState::Disconnected);
            state.CurrentConnectionState.Set(ConnectionState::Connected);
        }
        state.LoginState.Set(LoginState::LoggedIn);
        Frames(2);
    }
};

}

TEST_F(RecoveryTest, ItemsWaitForTheirHandlerAndComeOneByOne) {
    recovery->RegisterData(data);
    Answer("ab");
    // The answer came while there was no tray, so its items had to be kept. Now the tray gets 'a'
    // but not yet 'b', since 'a' has not been reported as completed.
    recovery->Register(tray);
    Frames(3);
    EXPECT_EQ(tray.Hear(), "a");

    ChestData afterRestart;
    // A second manager finds "ab" in the settings, with the 'a' still in it: an item that was
    // handed over but not completed survives a restart.
    container.Make<RecoveryManager>()->RegisterData(afterRestart);
    EXPECT_EQ(afterRestart.saved, "ab");
    EXPECT_EQ(Settings::OfAccount().Text("RecoveryRepository"), R"({"DataList":[{"Key":"ChestData","Value":"ab"}]})");

    // Completion is what removes an item: "ab" becomes "b", which is handed over at once. After
    // the second completion nothing is left, and Recover is not called again, not even for a '-'.
    tray.OnRecoveryCompleted.OnNext();
    EXPECT_EQ(tray.Hear(), "b");
    tray.OnRecoveryCompleted.OnNext();
    EXPECT_EQ(tray.Hear(), "");
    EXPECT_EQ(RecoveryRepositoryHandler().GetSavedData("ChestData"), "");

    recovery->Unregister(tray); // the lobby goes, and comes again
    recovery->Register(tray);
    Answer("cde");
    tray.OnRecoveryCompleted.OnNext();
    EXPECT_EQ(tray.Hear(), "cd");
}

TEST_F(RecoveryTest, ALossThatLastsIsToldAndEachLoginRecoversOnce) {
    recovery->Register(tray);
    Tray listener(data);
    recovery->RegisterDisconnection(listener);
    // Writes into the same string as Recover, so "+-" also shows the order: first the action, then
    // Recover with nothing to recover.
    tray.RecoveryAction = [this] { tray.heard += '+'; };
    Become(ConnectionState::Connected, true);
    EXPECT_EQ(tray.Hear(), "+-");

    // Three seconds go by in all, more than the 2.5 that bring a '!' below, but each loss lasts
    // one second, so no '!' may appear.
    for (int attempt = 0; attempt < 3; ++attempt) { // none of them gets as far as the login
        Become(ConnectionState::Disconnected);
        Advance(1);
        Become(ConnectionState::Connected);
    }
    state.LoginState.Set(LoginState::LoggedIn);
    EXPECT_EQ(tray.Hear(), "+-");

    Become(ConnectionState::Disconnected);
    Advance(2.5);
    EXPECT_EQ(tray.Hear() + listener.Hear(), "!!");

    recovery->UnregisterDisconnection(listener);
    Become(ConnectionState::Kicked);
    state.OnFullyDisconnected.OnNext();
    EXPECT_EQ(tray.Hear(), "!") << "at once";
    Advance(5);
    EXPECT_EQ(tray.Hear() + listener.Hear(), "");
}

TEST_F(ReconnectionTest, OnlyAFirstTimePlayerKeepsTheMachine) {
    Reconnect();
    EXPECT_EQ(app.TakeNotes(), "close machine");
    app.isFirstTime = true;
    Reconnect();
    EXPECT_EQ(app.TakeNotes(), "JOIN_ROOM");
}

TEST_F(ReconnectionTest, TheProfileIsAskedForOnceUnlessItComesByItself) {
    auto& wanted = container.Resolve<IConnectionManager>().UpdateProfileAfterConnecting;
    wanted = true;
    Reconnect();
    // The request may take a while. Waiting the same four seconds in the second half shows that it
    // is missing because the profile has come, not because the test looked too early.
    Advance(4);
    EXPECT_EQ(app.TakeNotes(), "close machine, GET_USER_PROFILE");
    EXPECT_FALSE(wanted);

    wanted = true;
    Reconnect();
    Says("GET_USER_PROFILE", R"({"cash": 5})");
    Advance(4);
    EXPECT_EQ(app.TakeNotes(), "close machine") << log.Text();
}

TEST_F(AnalyticsTest, EventsWaitForTheLoginAndLeaveOneAFrame) {
    auto& events = container.Resolve<IBIManager>();
    Advance(2);
    events.SendUserEvent("tap", "x");
    events.SendBIEvent("show", "xy", R"({"id":1})");
    Advance(2);
    ASSERT_TRUE(sent.empty());

    Become(ConnectionState::Connected, true);
    // An app.open was waiting ahead of the two events sent above, hence three frames for three
    // events. ASSERT ends the test if one is missing, as sent[0] to sent[2] are read below.
    for (std::size_t count = 1; count <= 3; ++count) {
        Frames();
        ASSERT_EQ(sent.size(), count);
    }
    // The Advance(2) ahead of the tap appears as a difference of 2000, so utc_time is in
    // milliseconds. The show event has the same time as the tap, because no frame ran between
    // them.
    const int64_t start = sent[0]["utc_time"].Integer(), later = sent[1]["utc_time"].Integer();
    EXPECT_EQ(sent[0]["action"].Text(), "app.open");
    EXPECT_NEAR(double(later - start), 2000, 50) << "when it happened, not when it was sent";
    EXPECT_EQ(sent[1].View().Write(), fmt::format(R"({{"action":"tap","utc_time":{}}})", later));
    EXPECT_EQ(sent[2].View().Write(), fmt::format(R"({{"action":"show","utc_time":{},"trigger":"xy",)"
                                                  R"("trigger_type":"TRIGGER_TYPE_AUTOMATIC","meta":"{{\"id\":1}}"}})",
                                                  later));

    sent.clear();
    Become(ConnectionState::Disconnected);
    Become(ConnectionState::Kicked);
    Become(ConnectionState::Disconnected); // on the way back
    Become(ConnectionState::Connected, true);
    Advance(2);
    std::string actions;
    for (const Json& event : sent)
        actions += event["action"].Text();
    EXPECT_EQ(actions, "connection.lost connection.recovered connection.lost connection.recovered ");
}
