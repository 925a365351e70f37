// What a player may meet before the lobby opens.
#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/ProjectContext.h"
#include "app/net/connection/PrivacyPopup.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/ui/popups/PopupManager.h"
#include "runtime/device/Device.h"
#include "server/core/GameServer.h"
#include "tests/journeys/Journey.h"

#include <thread>

using namespace Tests;
using namespace App;

namespace {

class StartJourney : public Journey {
protected:
    StartJourney() {
        Runtime::Settings::DeleteEverything();
        Device::SetNetworkReachable(true);
        Assets::AddBundles(Assets::ContentFolder());
        app.emplace(HostsConfig{.StaticAssets = server.Address()});
        WaitForServer("the player is signed in", [this] { return state().IsLoggedIn(); });
    }
    ~StartJourney() override {
        app.reset();
        Device::SetNetworkReachable(std::nullopt);
        Device::SetUrlOpener(nullptr);
    }

    // What the server does by itself takes real time.
    void WaitForServer(std::string_view what, const std::function<bool()>& holds) {
        WaitUntil(what, [&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            return holds();
        });
    }
    SmartfoxConnectionState& state() { return app->Services().Resolve<SmartfoxConnectionState>(); }

    Server::GameServer server;
    std::optional<ProjectContext> app;
    Owner owner;
};

}

TEST_F(StartJourney, APlayerFromAClosedRegionCanOnlySignOut) {
    ExpectError("Cannot load template \"Login\"");
    server.Order("push", Json::Parse(R"({"command": "RESTRICTED_REGION"})"));
    WaitForServer("the screen is there", [this] { return Find("RegionalBanScreen") != nullptr; });
    Picture("banned");
    EXPECT_TRUE(PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedIn));
    Tap("Panel/Restart");
    WaitUntilGone("RegionalBanScreen");
    Advance(5);
    EXPECT_FALSE(state().IsLoggedIn()) << "and does not come back unasked";
    EXPECT_EQ(state().CurrentLoginType, LoginType::Guest);
    EXPECT_FALSE(PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedIn));
}

TEST_F(StartJourney, TheCurtainsOpenForWhoAgreesToTheTerms) {
    std::string opened;
    Device::SetUrlOpener([&](const std::string& url) {
        opened += url.substr(url.rfind('/'));
        return true;
    });
    app->Services().Resolve<IPopupManager>().ShowPopup("PrivacyPopup");
    WaitFor("PrivacyPopup");
    int approvals = 0;
    Scene::FindByType<PrivacyPopup>()->PrivacyApproved.Subscribe(owner, [&] { ++approvals; });
    Advance(0.5);
    Picture("closed");
    Tap("Frame/Privacy");
    Tap("Frame/Terms");
    EXPECT_EQ(opened, "/privacy.txt/terms.txt");
    Tap("Frame/Approve");
    Scene::FindByType<PrivacyPopup>()->OnPositiveButtonClick(); // a second tap
    Advance(0.9);
    Picture("opening");
    WaitUntilGone("PrivacyPopup");
    EXPECT_EQ(approvals, 1);
}
