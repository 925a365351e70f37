/*
 * Tests bundles that have to be fetched from a server first. The fixture packs one bundle, serves
 * its files from a local peer and points the cache to a folder of its own; it does not register
 * the bundle locally, so AddBundles with the peer's address is the only way to it. The tests then
 * download, clear and load again, or swap single answers of the peer to make a download or a
 * catalogue fail. DownloadSize tells how many bytes are still to come, and 0 also for an unknown
 * key.
 */
#include "runtime/assets/Assets.h"
#include "runtime/data/Json.h"
#include "runtime/draw/Sprite.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"
#include "tests/runtime/net/WebPeer.h"
#include "tools/pack/Files.h"

using namespace Runtime;
namespace fs = std::filesystem;

namespace {

// A bundle that only a server has.
class DownloadsTest : public Tests::WorldTest {
protected:
    DownloadsTest() {
        // Set before the tests first ask for bundles, so that downloads go to the folder of this
        // test and not to the user's.
        setenv("XDG_CACHE_HOME", _cache.c_str(), 1);
        bundles.Add("far/data/big.json", fmt::format("\"{}\"", std::string(100'000, 'x')));
        bundles.Add("far/data/small.json", "7");
        bundles.Add("far/pictures/teststar.svg", Tests::TestBundles::Square(10));
        bundles.Pack();
        // Serves each packed file under its path within the folder, the catalogue included.
        for (auto& entry : fs::recursive_directory_iterator(bundles.Folder()))
            if (entry.is_regular_file())
                Serve(entry.path().lexically_relative(bundles.Folder()).string(), Pack::ReadFile(entry.path()));
    }
    ~DownloadsTest() override {
        setenv("XDG_CACHE_HOME", _usualCache.c_str(), 1);
        fs::remove_all(_cache);
    }

    void Serve(const std::string& path, std::string_view content) {
        // A later call for the same path replaces the answer, which is how tests spoil a file and
        // bring it back.
        peer.Set("/cdn/" + path, Tests::WebPeer::Answer("200 OK", content));
    }
    void AddBundles() {
        auto added = Assets::AddBundles(peer.Address("/cdn"));
        Wait(added);
        EXPECT_EQ(added.Value(), 1);
    }
    template <class T>
    void Wait(const Async<T>& async) {
        for (int i = 0; i < 60 && !async.IsDone(); ++i)
            Frames();
        EXPECT_TRUE(async.IsDone());
    }

    Tests::TestBundles bundles;
    Tests::WebPeer peer;
    Owner owner;
    // Read before the constructor's body changes the variable, so that the destructor can put it
    // back. The variable must be set when the tests start.
    std::string _usualCache = getenv("XDG_CACHE_HOME");
    fs::path _cache = fs::temp_directory_path() / fmt::format("cache-{}", getpid());
};

TEST_F(DownloadsTest, DownloadsOnceAndKeepsIt) {
    AddBundles();
    int64_t size = Assets::DownloadSize("small");
    // The asset itself is one byte; the size is that of its whole bundle, with the 100,000 letters
    // of big.json.
    EXPECT_GT(size, 100'000);
    EXPECT_EQ(Assets::DownloadSize("unknown"), 0);
    // LoadNow does not download: it gives null until the files are here.
    EXPECT_EQ(Assets::LoadNow<Json>("small"), nullptr);

    std::vector<Assets::DownloadProgress> told;
    auto download = Assets::Download("small", owner, [&](auto& progress) { told.push_back(progress); });
    // Lies in the same bundle and is asked for while the first download is under way. The total
    // told must still be that of one bundle.
    auto other = Assets::Download("teststar", owner);
    Wait(download);
    ASSERT_FALSE(told.empty());
    EXPECT_EQ(told.back().bytes, size);
    EXPECT_EQ(told.back().Fraction(), 1);
    EXPECT_EQ(Assets::DownloadSize("small"), 0);
    EXPECT_EQ(Assets::LoadNow<Json>("small")->View().Integer(), 7);

    // A later start removes what no server has listed for long.
    fs::path kept = _cache / "lumaveil/bundles";
    // Neither name is in the server's catalogue, so age alone tells them apart.
    for (auto name : {"old", "new"})
        Pack::WriteFile(kept / name, "?");
    // The real bundle is made 30 days old as well. It must survive because the server lists it,
    // while "old" goes.
    for (auto& entry : fs::directory_iterator(kept))
        if (entry.path().filename() != "new")
            fs::last_write_time(entry, fs::file_time_type::clock::now() - std::chrono::days(30));
    Assets::AddBundles(peer.Address("/cdn"));
    Frames(4);
    EXPECT_FALSE(fs::exists(kept / "old"));
    EXPECT_TRUE(fs::exists(kept / "new"));
    EXPECT_EQ(Assets::DownloadSize("small"), 0);

    // Clearing by the key of one asset removes its whole bundle, so the full size is due again.
    Assets::ClearDownloaded("small");
    EXPECT_EQ(Assets::DownloadSize("small"), size);
    // A load brings its bundle along.
    auto star = Assets::Load<Sprite>("teststar");
    Wait(star);
    EXPECT_EQ(star.Value()->size, (Vec2{10, 10}));
    Assets::ClearDownloaded();
    EXPECT_EQ(Assets::DownloadSize("small"), size);
}

TEST_F(DownloadsTest, FailuresAreToldApartAndCanBeRetried) {
    AddBundles();
    struct Case {
        const char* what;
        std::string answer;
        AsyncError::Kind kind;
    };
    using Peer = Tests::WebPeer;
    for (auto& [what, answer, kind] : {
             // The "8" is as long as the right content, so only its hash gives it away. The second
             // answer promises 9 bytes and sends one, and the third has the right content under a
             // failing status.
             Case{"other content", Peer::Answer("200 OK", "8"), AsyncError::Kind::Broken},
             Case{"cut off", "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n7", AsyncError::Kind::Network},
             Case{"out of order", Peer::Answer("500 Oops", "7"), AsyncError::Kind::Network},
         }) {
        peer.Set("/cdn/far/data/small.json", answer);
        auto load = Assets::Load<Json>("small");
        Wait(load);
        EXPECT_EQ(AsAsyncError(load.Error()).kind, kind) << what;
        // Only the one byte of small.json is left, so a retry does not fetch the other files
        // again.
        EXPECT_EQ(Assets::DownloadSize("small"), 1) << what; // the others have come
    }
    {
        Log::Capture log;
        Wait(Assets::Download("small", owner));
        EXPECT_TRUE(log.Has("Cannot download \"small\"")) << log.Text();
    }
    // With the right answer back, a new load succeeds: earlier failures are not remembered.
    Serve("far/data/small.json", "7");
    auto load = Assets::Load<Json>("small");
    Wait(load);
    EXPECT_EQ(load.Value()->View().Integer(), 7);
}

TEST_F(DownloadsTest, NamesFromAServerStayInsideTheCache) {
    std::string hash(64, 'a');
    auto file = [&](std::string_view path, std::string_view fileHash) {
        return fmt::format(R"({{"files": {{"{0}": {{"size": 1, "hash": "{1}"}}}},
                                "assets": [{{"key": "evil", "type": "data", "file": "{0}"}}]}})",
                           path, fileHash);
    };
    // Each entry has one fault, in the bundle's name, the file's path or the hash. In "better" the
    // 9 characters of "../../../" replace 9 letters, so the hash keeps its length of 64 and only
    // its characters are wrong.
    for (auto& [bundle, content] : std::map<std::string, std::string>{
             {"../up", file("a.json", hash)},
             {"/etc", file("a.json", hash)},
             {"good", file("../../a.json", hash)},
             {"better", file("a.json", "../../../" + hash.substr(9))},
             {"best", file("a.json", "short")},
         }) {
        Serve("catalogue.json", fmt::format(R"({{"bundles": {{"{}": {}}}}})", bundle, content));
        Log::Capture log;
        auto added = Assets::AddBundles(peer.Address("/cdn"));
        Wait(added);
        // A refused bundle is logged and not counted, and the call itself still succeeds. A
        // catalogue that cannot be parsed, below, fails the call.
        EXPECT_EQ(added.Value(), 0) << bundle;
        EXPECT_TRUE(log.Has("is left out")) << bundle;
        EXPECT_FALSE(Assets::Exists("evil"));
    }
    Serve("catalogue.json", "<html>");
    auto added = Assets::AddBundles(peer.Address("/cdn"));
    Wait(added);
    EXPECT_EQ(AsAsyncError(added.Error()).kind, AsyncError::Kind::Broken);
}

}
