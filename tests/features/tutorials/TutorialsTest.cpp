// A tutorial's way from the local server's list to its end.
#include "app/core/config/Configs.h"
#include "app/core/config/HostsConfig.h"
#include "app/core/start/Services.h"
#include "app/features/tutorials/TutorialsManager.h"
#include "app/net/login/ILoginManager.h"
#include "app/net/models/StoreResponses.h"
#include "app/ui/stage/Covers.h"
#include "runtime/assets/Bundles.h"
#include "tests/runtime/assets/TestBundles.h"
#include "tests/server/ServerFixture.h"
#include "tools/pack/Files.h"

using namespace App;
namespace fs = std::filesystem;

namespace {

// Writes down what Init was given, the tutorial's name and the overlay it was put on, so the test
// can compare both as one text.
struct TestTutorial : TutorialBase {
    TutorialFeatureId ID() const override { return TutorialFeatureId::on_boarding; }
    void Init(SceneObject& overlay, const TutorialServerData& data) override {
        shown = fmt::format("{} on {}", data.Name, overlay.Name());
    }
    std::string shown;
};
// Lets the template below name the component in its JSON, as "TestTutorial": {}.
EXPOSE(TestTutorial, Component)

template <class T>
struct Answers : IResponseService<T> {
    // The test plays the server here: what it puts into received reaches the manager as an answer.
    const Observable<T>& OnReceived() const override { return received; }
    Subject<T> received;
};

// Takes the place of both the request service and the login manager. Requests are only noted down,
// and the login counts as ready while no one has a wait registered.
struct Neighbours : IRequestService, ILoginManager {
    bool IsReady() const override { return waits == 0; }
    void RegisterWaitObject(std::string_view) override { ++waits; }
    void UnRegisterWaitObject(std::string_view) override { --waits; }
    void SendExtensionRequest(std::string_view command, KeyValueObject parameters) override {
        // Each entry ends with a space, which is why the expected texts below do too.
        asked += fmt::format("{}{} ", command, parameters.ToJson().View().Write());
    }
    std::string asked;
    int waits = 0;
};

class TutorialsTest : public Tests::ServerFixture {
protected:
    // Works on a copy of the server's data, so the one tutorial written here never reaches the
    // real folder. The process id in the folder's name keeps test runs going on side by side
    // apart.
    TutorialsTest() {
        fs::copy("server/data", data, fs::copy_options::recursive);
        Pack::WriteFile(data / "tutorials.json",
                        R"({"tutorials": [{"uuid": "w", "name": "Welcome", "type": "on_boarding", "b_coins": 500}]})");
    }
    ~TutorialsTest() override { fs::remove_all(data); }

    const fs::path data = fs::temp_directory_path() / fmt::format("tutorials-{}", getpid());
};

}

TEST_F(TutorialsTest, TheServerPaysTheBonusOnceAndListsATutorialUntilItIsOver) {
    Server::GameServer server({.data = data});
    auto guest = SignIn(server, "phone");
    const int64_t before = Coins(server);
    EXPECT_EQ(guest->Last("GET_TUTORIALS")["tutorials"][std::size_t(0)]["b_coins"].Integer(), 500);
    Ask(*guest, "COLLECT_BONUS", KeyValueObject().Put("key", "w"));

    // The same device signs in again and gets the same player. The tutorial is still listed, as it
    // is not over, but its bonus now stands at 0.
    guest = SignIn(server, "phone");
    EXPECT_EQ(guest->Last("GET_TUTORIALS")["tutorials"][std::size_t(0)]["b_coins"].Integer(-1), 0);
    Ask(*guest, "COLLECT_BONUS", KeyValueObject().Put("key", "w"));
    // 500 and not 1,000: the second request for the same key pays nothing.
    EXPECT_EQ(Coins(server), before + 500);
    Ask(*guest, "SKIP_TUTORIAL", KeyValueObject().Put("uuid", "w"));
    EXPECT_EQ(SignIn(server, "phone")->Last("GET_TUTORIALS").Write(), R"({"tutorials":[]})");
}

TEST_F(TutorialsTest, AListedOneIsFetchedBeforeTheLobbyPlayedThereAndSeenThroughALostConnection) {
    Tests::TestBundles bundles;
    // Marked for download when needed, so the tutorial's template has to be fetched from the
    // server before it can be shown.
    bundles.Add("tour/bundle.json", R"({"download": "DownloadWhenNeeded"})");
    bundles.Add("tour/templates/OnboardingTutorial.json", R"({"children": [{"name": "Steps", "TestTutorial": {}}]})");
    bundles.Add("overlay/bundle.json", "{}");
    bundles.Add("overlay/templates/TutorialsView.json", "{}");
    bundles.Pack();
    Server::GameServer server({.bundles = bundles.Folder()});
    Bundles::AddShipped();

    Neighbours neighbours;
    Answers<TutorialsResponse> lists;
    Answers<CollectBonusResponse> bonuses;
    SmartfoxConnectionState connection;
    Container app;
    app.Bind<HostsConfig>(HostsConfig{.StaticAssets = server.Address()});
    app.Bind<ScreensConfig>();
    app.Bind<Covers>();
    app.BindInstance(connection);
    app.BindInstance(neighbours).As<IRequestService, ILoginManager>();
    app.BindInstance(lists).As<IResponseService<TutorialsResponse>>();
    app.BindInstance(bonuses).As<IResponseService<CollectBonusResponse>>();
    BindServices({"AddressablesManager", "AssetsCacheManager", "TutorialsManager", "TutorialDownloaderOnLoading"}, app);
    app.Start();
    auto& tutorials = app.Resolve<ITutorialsManager>();
    Frames(10);
    // The login is held up even before a list has arrived. Otherwise the lobby could open before
    // it is known whether something must be fetched.
    EXPECT_FALSE(neighbours.IsReady());
    lists.received.OnNext(FromJson<TutorialsResponse>(Json::Parse(Pack::ReadFile(data / "tutorials.json"))));
    // The list alone does not release the login; the download it sets off has to finish, which the
    // next frames allow.
    EXPECT_FALSE(neighbours.IsReady());
    Frames(20);
    EXPECT_TRUE(neighbours.IsReady());
    EXPECT_FALSE(tutorials.Check(TutorialFeatureId::blast));

    // A child of the app's container, so the loader finds the manager that has already received
    // the list. The tutorial is active before a single frame has run.
    Container lobby(&app);
    BindServices({"TutorialLoader"}, lobby);
    lobby.Start();
    EXPECT_TRUE(tutorials.IsActiveTutorial().Value()) << "it was loaded already";
    Frames(3);
    auto* tutorial = Scene::FindByType<TestTutorial>();
    EXPECT_EQ(tutorial->shown, "Welcome on TutorialsView");

    // Plays one sign-in and signs out again, so that it can be repeated. The exchange hands over
    // the requests noted so far and empties the record for the next call.
    auto signIn = [&] {
        connection.CurrentConnectionState.Set(ConnectionState::Connected);
        connection.LoginState.Set(LoginState::LoggedIn);
        Advance(0.5);
        connection.LoginState.Set(LoginState::NotLoggedIn);
        return std::exchange(neighbours.asked, {});
    };
    tutorials.CollectBonus();
    tutorial->IsWaitingForBonusCollection = true;
    // Two requests for one call: as long as the step waits for its bonus and no answer has come,
    // signing in asks again. After the answer below, the next sign-in no longer does.
    EXPECT_EQ(signIn(), R"(COLLECT_BONUS{"key":"w"} COLLECT_BONUS{"key":"w"} )");
    bonuses.received.OnNext({});
    EXPECT_TRUE(tutorials.IsBonusCollected().Value());

    tutorials.Complete(TutorialFeatureId::on_boarding, true, 1);
    Advance(0.9);
    // Completed without a login, the tutorial is no longer offered, yet it stays active and
    // nothing is sent. The next sign-in reports the skip and fetches the profile, and only then is
    // it over.
    EXPECT_FALSE(tutorials.Check(TutorialFeatureId::on_boarding));
    EXPECT_TRUE(tutorials.IsActiveTutorial().Value());
    EXPECT_EQ(neighbours.asked, "");
    EXPECT_EQ(signIn(), R"(SKIP_TUTORIAL{"uuid":"w"} GET_USER_PROFILE{} )");
    EXPECT_FALSE(tutorials.IsActiveTutorial().Value());
}
