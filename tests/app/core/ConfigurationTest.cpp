/*
 * Tests what the app reads at its start, and the upload of logs, against a small web server within
 * the test. A test first sets the answer for a path, then starts the manager or download, then
 * runs frames, because answers only arrive as frames pass. The captured log is checked along with
 * the results, since it is where failures are told apart. One test reads the packed content
 * instead and needs it to be built.
 */
#include "app/core/config/ClientsManager.h"
#include "app/core/config/ConfigsManager.h"
#include "app/core/config/ReadFromFileHelper.h"
#include "app/core/log/LogsCollectorManager.h"
#include "runtime/device/Device.h"
#include "tests/Fixture.h"
#include "tests/runtime/net/WebPeer.h"

namespace {

using namespace App;
using Tests::WebPeer;
using Tests::WorldTest;

constexpr std::string_view Brand = R"({ "SmartfoxProductionAddress": "game.example", "SmartfoxPortMobile": 9933,
                                        "SmartfoxZone": "Casino", "TermsUrl": "https://example/terms", "new": 1 })";

struct ConfigurationTest : WorldTest {
    void Serve(const std::string& path, std::string_view body, std::string_view status = "200 OK") {
        host.Set(path, WebPeer::Answer(status, body));
    }
    // The index leads from a client's name to the address of its configuration. It says "alpha"
    // where the tests ask for "Alpha", so the case of the letters must not matter.
    void ServeIndex() {
        Serve("/configs/global_config.txt",
              fmt::format(R"({{ "beta": "http://no", "alpha": "{}" }})", host.Address("/alpha.txt")));
    }
    HostsConfig Hosts() { return {host.Address(""), host.Address(""), "key-123"}; }

    Log::Capture log;
    WebPeer host;
};

}

TEST_F(ConfigurationTest, ClientsFindTheirServers) {
    ServeIndex();
    Serve("/alpha.txt", Brand);
    auto clients = MakeOwner<ClientsManager>(Hosts(), ClientsConfig{"Alpha"});
    EXPECT_FALSE(clients->IsReady.Value());
    Frames(5);
    ASSERT_TRUE(clients->IsReady.Value()) << log.Text();
    EXPECT_EQ(clients->Current->SmartfoxProductionAddress, "game.example");
    EXPECT_EQ(clients->Current->SmartfoxPort(), 9933);
    EXPECT_TRUE(log.Has("Client is ready --- Alpha"));
}

// Each case gives a broken answer first and then a good one to the same manager. It must log the
// fault, stay unready for ten seconds, and then become ready by itself within nine more, so it has
// to keep asking.
TEST_F(ConfigurationTest, StartUpSurvivesEveryBrokenAnswer) {
    struct Fault {
        // The status goes with the index alone; the client's own configuration is always served as
        // 200 OK.
        std::string_view what, index, config, status, logged;
    };
    // The faults below only hold views, so this text has to live as long as the loop.
    const std::string index = fmt::format(R"({{ "alpha": "{}" }})", host.Address("/alpha.txt"));
    for (auto& [what, badIndex, config, status, logged] : {
             Fault{"an error page", "{}", "", "500 Oops", "500"},
             Fault{"nothing", "", "", "200 OK", "Global config is empty"},
             Fault{"no such client", "{}", "", "200 OK", "Client config url not found --- Alpha"},
             Fault{"no JSON", "<html>", "", "200 OK", "cannot be loaded"},
             Fault{"an empty configuration", index, "", "200 OK", "Client config is empty - Alpha"},
             Fault{"no server in it", index, R"({ "error": "busy" })", "200 OK", "it names no game server"},
         }) {
        SCOPED_TRACE(what);
        Serve("/configs/global_config.txt", badIndex, status);
        Serve("/alpha.txt", config);
        auto clients = MakeOwner<ClientsManager>(Hosts(), ClientsConfig{"Alpha"});
        // Steps of a quarter second make this 8 frames, enough for the first answer but few for
        // the whole wait.
        Advance(2, 0.25);
        EXPECT_TRUE(log.Has(logged)) << log.Text();
        Advance(8, 0.25);
        EXPECT_FALSE(clients->IsReady.Value());

        ServeIndex();
        Serve("/alpha.txt", Brand);
        Advance(9, 0.25);
        EXPECT_TRUE(clients->IsReady.Value());
    }
}

TEST_F(ConfigurationTest, TextFilesComeOnceOrAsNothing) {
    Serve("/configs/Help.txt", "how to play");
    Serve("/configs/Vip_Fqa.txt", "<h1>gone</h1>", "404 Not Found");
    Owner owner;
    std::vector<std::string> texts;
    auto download = [&](std::string_view file) {
        ReadFromFileHelper::Download(owner, Hosts().ConfigFile(file), [&](const std::string& text) {
            texts.push_back(text);
            // Stands for a reader that fails on the text. The helper has to catch this, log it and
            // call again with an empty text, which does not throw.
            if (text == "unreadable") throw std::runtime_error("no table");
        });
        Frames(3);
        // Hands over the texts and leaves the list empty for the next download.
        return std::exchange(texts, {});
    };
    using Texts = std::vector<std::string>;
    EXPECT_EQ(download("Help.txt"), Texts{"how to play"});
    // The body of an error page must not pass for the file, so the caller gets an empty text.
    EXPECT_EQ(download("Vip_Fqa.txt"), Texts{""});
    EXPECT_TRUE(log.Has("File in path '" + Hosts().ConfigFile("Vip_Fqa.txt") + "' Error: ")) << log.Text();
    Serve("/configs/Help.txt", "unreadable");
    // The extra parentheses keep the macro from taking the comma in the braces for one between its
    // arguments.
    EXPECT_EQ(download("Help.txt"), (Texts{"unreadable", ""}));
    EXPECT_TRUE(log.Has("Error: no table"));
}

TEST_F(ConfigurationTest, StartUpAssetsAreInTheGamesContent) {
    ASSERT_FALSE(Assets::ContentFolder().empty()) << "the content is not packed: build the target \"content\"";
    Assets::AddBundles(Assets::ContentFolder());
    ConfigsManager configs;
    configs.Initialize();
    Frames(30);
    ASSERT_TRUE(configs.IsReady.Value()) << log.Text();
    EXPECT_TRUE(configs.GenericAudioConfig->ClaimCoins);
    EXPECT_EQ(configs.VipTierConfig->Icons.size(), 7u);
    for (auto& icon : configs.VipTierConfig->Icons)
        EXPECT_TRUE(icon);
    for (const char* key : {"ServerConfig", "AudioConfig", "LoadingConfig", "Clients Config"})
        EXPECT_TRUE(Assets::Exists("Configs/" + std::string(key))) << key;
}

TEST_F(ConfigurationTest, TestersGetTheAddressOfAnUploadedLog) {
    Container container;
    // Bound before Make, so that the container has the hosts when it builds the collector.
    container.Bind<HostsConfig>(Hosts());
    auto logs = container.Make<LogsCollectorManager>();
    auto upload = [&] {
        std::string result;
        // The callback writes to a local variable, so the upload has to end within the three
        // frames that follow.
        StartRoutine(*logs, logs->Upload("[]", [&](std::string_view told) { result = told; }));
        Frames(3);
        return result;
    };
    Serve("/upload-log", R"({ "message": "ok", "file_url": "https://logs.example/1" })");
    EXPECT_EQ(upload(), "COPIED");
    // The tester is told only "COPIED"; the address itself is on the clipboard.
    EXPECT_EQ(Device::Clipboard(), "https://logs.example/1");
    EXPECT_NE(host.LastRequest().find("x-api-key: key-123"), std::string::npos);
    Serve("/upload-log", "no", "403 Forbidden");
    EXPECT_EQ(upload(), "ERROR");
    // The key is sent as a header, but must not show up in the log, not even after a refusal.
    EXPECT_FALSE(log.Has("key-123"));

    logs->ProcessLogEntry("old", "", LogsCollectorManager::LogType::Log);
    Frames(1, 0.1);
    logs->ProcessLogEntry("new", "", LogsCollectorManager::LogType::Log);
    // The old entry is now 180 seconds of age and the new one 179.9, so the limit of ClearOld is
    // pinned between the two.
    time->Advance(179.9);
    world.RunFrame();
    logs->ClearOld();
    ASSERT_EQ(logs->LogEntries().size(), 1u);
    EXPECT_EQ(logs->LogEntries()[0].Condition, "new");
}
