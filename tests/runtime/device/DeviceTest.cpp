/*
 * Checks the parts of the runtime that touch the machine: window events turned into life cycle
 * callbacks, frame pacing, opening addresses, files, clipboard and network state. Events are
 * posted and taken within one helper, while file writes answer after some frames, so those tests
 * run frames before they look at a result. The URL opener and the network answer are replaced
 * through static setters, which the fixture resets after each test.
 */
#include "runtime/device/Device.h"

#include "runtime/device/Files.h"
#include "runtime/draw/Window.h"
#include "tests/Fixture.h"

#include <filesystem>

using namespace Runtime;

namespace {

class DeviceTest : public Tests::WorldTest {
protected:
    ~DeviceTest() override {
        Device::SetUrlOpener(nullptr);
        Device::SetNetworkReachable(std::nullopt);
    }
    // Subscribers have heard of the event by the time this returns; the life cycle test reads what
    // they noted without running a frame in between.
    static void Happen(WindowEvent::Kind kind) {
        WindowEvent event{};
        event.kind = kind;
        PostWindowEvent(event);
        std::vector<WindowEvent> events;
        TakeWindowEvents(events);
    }
    Owner owner;
};

TEST_F(DeviceTest, TellsTheLifeCycle) {
    std::string told;
    Device::OnFocus().Subscribe(owner, [&](bool hasFocus) { told += hasFocus ? "F" : "f"; });
    Device::OnPause().Subscribe(owner, [&](bool isPaused) { told += isPaused ? "P" : "p"; });
    Device::OnQuit().Subscribe(owner, [&] { told += "Q"; });
    using Kind = WindowEvent::Kind;
    // The first FocusGained and the second FocusLost change nothing and tell nothing, and neither
    // does Resize, so seven events leave four letters.
    for (Kind kind : {Kind::FocusGained, Kind::FocusLost, Kind::FocusLost, Kind::Paused, Kind::Resumed,
                      Kind::FocusGained, Kind::Resize})
        Happen(kind);
    EXPECT_EQ(told, "fPpF");

    // Both the window's event and the call ask to quit, but one Q is told, and before the dot.
    After(owner, 0, [&] {
        Happen(Kind::Quit);
        Device::Quit();
        told += ".";
    });
    Frames();
    EXPECT_EQ(told, "fPpF.Q");
    EXPECT_TRUE(Device::IsQuitting());
}

TEST_F(DeviceTest, KeepsThePace) {
    Device::SetFrameRate(100);
    auto start = std::chrono::steady_clock::now();
    // Eleven calls at 100 frames a second have ten gaps of 10 ms between them; 90 ms leaves some
    // slack.
    for (int i = 0; i < 11; ++i)
        Device::KeepPace();
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(90));
}

TEST_F(DeviceTest, OpensOnlyWebAddresses) {
    std::vector<std::string> opened;
    // The opener accepts whatever reaches it, so a false answer below comes from OpenUrl's own
    // refusal.
    Device::SetUrlOpener([&](const std::string& url) {
        opened.push_back(url);
        return true;
    });
    struct Case {
        const char* url;
        bool opens;
    };
    for (auto& [url, opens] : {
             Case{"https://example.com/help?a=1&b=$(x);'", true},
             Case{"HTTP://example.com", true},
             Case{"file:///etc/passwd", false},
             Case{"javascript:alert(1)", false},
             Case{"--help", false},
             Case{"", false},
             Case{"https://example.com/\n--more", false},
             Case{"httpsx://example.com", false},
         })
        EXPECT_EQ(Device::OpenUrl(url), opens) << url;
    EXPECT_EQ(opened.size(), 2u);
}

TEST_F(DeviceTest, WritesFilesWhole) {
    namespace fs = std::filesystem;
    fs::path folder = fs::temp_directory_path() / fmt::format("files-{}", getpid());
    std::string file = (folder / "deep/picture.png").string();
    for (const char* content : {"first", "second, longer"}) {
        auto written = Files::Write(file, content);
        Frames(2);
        EXPECT_TRUE(written.Value());
        EXPECT_EQ(Files::Read(file), content);
    }
    // Two writes leave a single entry in the folder, so no temporary file stays beside the
    // picture.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder / "deep"), {}), 1);
    // A file stands where this path needs a folder. The failure arrives in the result instead of
    // being thrown by the call.
    auto impossible = Files::Write(file + "/inside", "?");
    Frames(2);
    EXPECT_TRUE(impossible.Error());
    Files::Delete(file);
    // Deleting what is already gone must not throw.
    Files::Delete(file);
    EXPECT_FALSE(Files::Exists(file));
    EXPECT_THROW(Files::Read(file), AsyncError);
    fs::remove_all(folder);
}

TEST_F(DeviceTest, KnowsTheMachine) {
    const Device::Facts& facts = Device::GetFacts();
    EXPECT_EQ(facts.id.size(), 32u);
    EXPECT_TRUE(facts.system.starts_with("Linux ")) << facts.system;
    EXPECT_FALSE(facts.model.empty());
    Device::SetClipboard("copied");
    EXPECT_EQ(Device::Clipboard(), "copied");
    Device::SetNetworkReachable(false);
    EXPECT_FALSE(Device::IsNetworkReachable());
}

}
