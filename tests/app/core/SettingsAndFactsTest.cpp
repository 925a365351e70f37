/*
 * Covers what the app stores about a player and what it tells others about the device. Preferences
 * are written through typed helpers and then read back, or changed directly in the storage beneath
 * to show how odd contents are taken. The rest compares texts made for the server, the support
 * page and the developer log, loads scenes around the login, and applies a client configuration.
 */
#include "app/core/log/InnerLog.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/core/session/SessionModel.h"
#include "app/core/session/SessionUtils.h"
#include "app/core/texts/RichText.h"
#include "app/net/analytics/AppsFlyerObjectHandler.h"
#include "app/stock/ClientConfig.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"

namespace {

using namespace App;

struct PlayerPrefsTest : testing::Test {
    // The storage is shared by the whole process, so values left by another test would defeat the
    // checks of defaults.
    PlayerPrefsTest() { Settings::DeleteEverything(); }
};

struct Sender {
    static constexpr Color LogColor = Color::White();
};

}

TEST_F(PlayerPrefsTest, ValuesComeBackAsTheyWereStored) {
    using namespace PlayerPrefsHelper;
    EXPECT_TRUE(Get(PlayerPrefsKey::MusicVolume, true));
    EXPECT_FALSE(Get(PlayerPrefsKey::LoggedIn, false));

    Set(PlayerPrefsKey::LoggedIn, true);
    EXPECT_TRUE(Get(PlayerPrefsKey::LoggedIn, false));
    // A bool is stored as a decimal, and only the stored form shows it. The value 0.5 then reads
    // as false although the default is true, so it is neither rounded up nor treated as absent.
    EXPECT_EQ(Settings::Plain().Decimal("LoggedIn"), 1.0f);
    Settings::Plain().SetDecimal("LoggedIn", 0.5f);
    EXPECT_FALSE(Get(PlayerPrefsKey::LoggedIn, true));

    Set(PlayerPrefsKey::AskedNotificationsPermissionCount, 3);
    EXPECT_EQ(Get(PlayerPrefsKey::AskedNotificationsPermissionCount, 0), 3);

    Set(PlayerPrefsKey::AppleUserName, "Ada");
    EXPECT_EQ(Get<std::string>(PlayerPrefsKey::AppleUserName), "Ada");
    // A text that consists of just two quotation marks counts as nothing stored, so the default
    // comes back.
    Settings::Plain().SetText("AppleUserName", "\"\"");
    EXPECT_EQ(Get<std::string>(PlayerPrefsKey::AppleUserName, "nobody"), "nobody");

    // The large number lies beyond the 32-bit range, so the list must keep its full width on the
    // way through storage.
    const std::vector<int64_t> list{1, int64_t(1) << 60};
    Set(PlayerPrefsKey::RecoveryRepository, list);
    EXPECT_EQ(Get<std::vector<int64_t>>(PlayerPrefsKey::RecoveryRepository), list);
}

TEST_F(PlayerPrefsTest, CredentialsLieInProtectedStorageAndInNoLog) {
    // The brace makes the text invalid as a list. Reading it as one must give an empty list and
    // log the failure without quoting the value.
    PlayerPrefsHelper::Set(PlayerPrefsKey::AuthToken, "secret{");
    EXPECT_FALSE(Settings::Plain().Has("AuthToken"));
    EXPECT_EQ(Settings::Protected().Text("AuthToken"), "secret{");

    Log::Capture log;
    EXPECT_TRUE(PlayerPrefsHelper::Get<std::vector<int>>(PlayerPrefsKey::AuthToken).empty());
    EXPECT_TRUE(log.Has("Exception while deserializing object")) << log.Text();
    EXPECT_FALSE(log.Has("secret")) << log.Text();
}

TEST_F(PlayerPrefsTest, ViewsKeepValuesUnderKeysOfTheirOwn) {
    using namespace PlayerPrefsUtils;
    EXPECT_TRUE(Load<std::vector<int>>("seen").empty());
    EXPECT_FALSE(Load<bool>("flag"));
    Save("flag", true);
    Save("count", 7);
    Save("seen", std::vector{1, 2});
    EXPECT_TRUE(Load<bool>("flag"));
    EXPECT_EQ(Load<int>("count"), 7);
    EXPECT_EQ(Load<std::vector<int>>("seen"), (std::vector{1, 2}));
    // These helpers keep their values in the account's settings. Unlike the preferences above, a
    // broken list is not swallowed here but throws to the caller.
    Settings::OfAccount().SetText("seen", "[1,");
    EXPECT_THROW(Load<std::vector<int>>("seen"), JsonError);
}

TEST(SessionFactsTest, AsTheServerExpectsThem) {
    using namespace OV_SessionUtils;
    struct Case {
        std::string is, wanted;
    };
    // Offsets come in minutes and lose what is beyond the full hour, toward zero: 330 becomes
    // +0500 and -210 becomes -0300. A system text without the expected pattern is passed on whole,
    // and a desktop that is not a Mac is reported as WINDOWS.
    for (auto& [is, wanted] : {
             Case{OsVersion("Android OS 13 / API-33"), "13"},
             Case{OsVersion("Haiku"), "Haiku"},
             Case{DeviceType("Handheld"), "PHONE"},
             Case{DeviceType("Desktop"), "DESKTOP"},
             Case{operationSysDesktop("Mac OS X 13"), "MAC"},
             Case{operationSysDesktop("Linux 6.1.0"), "WINDOWS"},
             Case{TimeZone(0), "+0000"},
             Case{TimeZone(120), "+0200"},
             Case{TimeZone(330), "+0500"},
             Case{TimeZone(600), "+1000"},
             Case{TimeZone(-300), "-0500"},
             Case{TimeZone(-210), "-0300"},
         })
        EXPECT_EQ(is, wanted);
}

TEST(SessionFactsTest, TheSupportLinkSaysWhoAsksAndCannotBeBrokenByAModelsName) {
    Runtime::World world;
    Log::Capture log;
    std::string opened;
    Device::SetUrlOpener([&](const std::string& url) {
        opened = url;
        return true;
    });
    OV_SessionUtils::ContactSupport("https://support.example/help", 42);
    // The opener holds references to locals of this test, so it must be gone before they are.
    Device::SetUrlOpener(nullptr);
    EXPECT_TRUE(opened.starts_with("https://support.example/help/p:42/1.0.0/" + OV_SessionUtils::OsType() + "/"));
    EXPECT_EQ(opened.find(' '), opened.npos);
    // Seven slashes belong to the address and the parts checked above, and two more separate what
    // follows. A slash inside a model's name would raise the number.
    EXPECT_EQ(std::count(opened.begin(), opened.end(), '/'), 9) << opened;
}

using SessionUtilsTest = Tests::WorldTest;

TEST_F(SessionUtilsTest, TheLobbyWaitsBehindTheLoginAlone) {
    Tests::TestBundles bundles;
    for (auto scene : {"Login", "MainLobby"})
        bundles.Add(fmt::format("one/templates/scenes/{}.json", scene), "{}");
    bundles.Use();
    Owner owner;
    SessionModel session;
    // With no login scene in front, the lobby becomes active as soon as it is loaded.
    OV_SessionUtils::LoadScene(owner, session, "MainLobby");
    Frames(6);
    EXPECT_EQ(Scenes::ActiveName(), "MainLobby");
    EXPECT_TRUE(session.IsLobbyLoaded);

    Scenes::Load("Login");
    Frames(6);
    // Now the login is active: the lobby loads to the end but stays behind it until something else
    // brings it forward.
    const SceneLoad lobby = OV_SessionUtils::LoadScene(owner, session, "MainLobby");
    Frames(6);
    EXPECT_TRUE(lobby.IsLoaded());
    EXPECT_EQ(Scenes::ActiveName(), "Login");
}

using ClientConfigTest = Tests::WorldTest;

TEST_F(ClientConfigTest, ReplacesOnlyTheKeysThatItHas) {
    SceneObject& object = SceneObject::Create("Attribution");
    object.SetActive(false);
    auto& handler = object.Add<AppsFlyerObjectHandler>();
    handler.devKey = handler.appIdAndroid = "scene";
    // The first configuration has no such section and the second has an empty DevKey. Both must
    // leave the scene's key alone, while the filled AndroidAppId replaces its value.
    for (auto config : {"{}", R"({"AppsFlyerData": {"DevKey": "", "AndroidAppId": "client"}})"})
        FromJson<ClientConfig>(Json::Parse(config)).SetAppsFlyerData(handler);
    EXPECT_EQ(handler.devKey, "scene");
    EXPECT_EQ(handler.appIdAndroid, "client");
}

TEST(DeveloperLogTest, SendersShowInTheirColour) {
    Log::Capture log;
    // Without a sender and with a clear colour, the line falls back to the name Log and to green.
    InfoColor("x", "", Color::Clear());
    EXPECT_EQ(log.Text(), "<color=#00FF00>Log</color>: x\n");

    // The name comes from the sender's type and the colour from its LogColor.
    InnerLog(Sender(), "{} left", 3);
    EXPECT_TRUE(log.Has("<color=#FFFFFF>Sender</color>: 3 left")) << log.Text();
}

TEST(DeveloperLogTest, Tags) {
    using namespace Utils_StringHexCodes;
    EXPECT_EQ(CyanBold(5), "<b><Color=#00FFFFFF>5</Color></b>");
    EXPECT_EQ(YellowBold(true), "<b><Color=#FFEB04FF>True</Color></b>");
    EXPECT_EQ(Style("x", FontStyle::Normal), "<n>x</n>");
    EXPECT_EQ(FontSize("x", 1.5f), "<size=1.5>x</size>");
    // A width of zero means no tag at all.
    EXPECT_EQ(ToMonospace("12", 0), "12");
    EXPECT_EQ(ToMonospace("12", 6), "<mspace=6>12</mspace>");
}
