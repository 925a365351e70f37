/*
 * Checks that settings survive between runs, crashes, failed writes and several writers. A
 * Settings object works on a Store, a pair of functions that load the possible texts and save one;
 * tests use the real file store or a pair of lambdas that fail, count or block. Changes are
 * written by Save, when the object is destroyed, or, with true as the second argument, on a
 * worker. The file tests get a folder of their own, while the WorldTest ones run with frames and
 * workers.
 */
#include "runtime/data/Settings.h"

#include "runtime/core/Async.h"
#include "runtime/core/Workers.h"
#include "tests/Fixture.h"

#include <sys/stat.h>

#include <filesystem>
#include <fstream>
#include <future>
#include <thread>

using namespace Tests;

namespace {

struct SettingsTest : testing::Test {
    // Declared before the file, whose path is built from it. mkdtemp replaces the six X in place,
    // so it needs a string it can write to, and the result is copied before that string goes.
    std::string folder = [] {
        std::string path = testing::TempDir() + "settingsXXXXXX";
        return std::string(mkdtemp(path.data()));
    }();
    std::string file = folder + "/settings.json";
    ~SettingsTest() override { std::filesystem::remove_all(folder); }

    Settings Open(bool onlyForUser = false) { return Settings(Settings::FileStore(file, onlyForUser)); }
    // The stream is a temporary, so the text is flushed and the file closed when the statement
    // ends.
    void Overwrite(std::string_view text) { std::ofstream(file, std::ios::trunc) << text; }
};

}

TEST_F(SettingsTest, KeepsEachKindBetweenRuns) {
    {
        // There is no call to Save in this block: leaving it destroys the object, which must write
        // the changes.
        Settings settings = Open();
        EXPECT_EQ(settings.Decimal("MusicVolume", 1), 1);
        settings.SetText("name", "Ann \"7\"");
        settings.SetInteger("count", -7);
        settings.SetDecimal("MusicVolume", 0.1f);
        settings.SetInteger("gone", 1);
        settings.Delete("gone");
    }
    Settings settings = Open();
    EXPECT_EQ(settings.Text("name"), "Ann \"7\"");
    EXPECT_EQ(settings.Integer("count"), -7);
    EXPECT_EQ(settings.Decimal("MusicVolume"), 0.1f);
    // The key holds a text, so reading an integer gives the fallback.
    EXPECT_EQ(settings.Integer("name", 3), 3);
    EXPECT_FALSE(settings.Has("gone"));
    // Each Open() here is a temporary that ends with its statement, so the deletion has to be on
    // disk before the next line reads.
    Open().Delete("count");
    EXPECT_FALSE(Open().Has("count")) << "also when nothing else has changed";

    std::ofstream(file + ".new") << "left by a crash";
    // Without any settings left, saving removes the files, including the unfinished one from
    // above.
    settings.DeleteAll();
    settings.Save();
    EXPECT_TRUE(std::filesystem::is_empty(folder));
}

TEST_F(SettingsTest, ACrashWhileSavingCostsNothing) {
    // Two runs leave the newest values in the file and those of the run before in a second copy,
    // which the loop below falls back on.
    for (int run = 1; run <= 2; ++run) {
        Settings settings = Open();
        settings.SetInteger("run", run);
    }
    std::ofstream(file + ".new") << "{ \"run\": {"; // what a crash while writing leaves
    EXPECT_EQ(Open().Integer("run"), 2);
    for (std::string_view lost : {"", "{ \"run\": {"}) {
        // An empty or cut file must not count as empty settings: the value 1 comes from the copy
        // before the last save.
        Overwrite(lost);
        EXPECT_EQ(Open().Integer("run"), 1) << lost;
    }
}

TEST_F(SettingsTest, TwoGamesMaySaveAtOnce) {
    // Each thread opens its own store on the same file, as two processes would.
    const auto saveOften = [this](char letter) {
        const Settings::Store store = Settings::FileStore(file);
        for (int i = 0; i < 100; ++i)
            store.save(std::string(10'000, letter));
    };
    auto one = std::async(std::launch::async, saveOften, 'a'), other = std::async(std::launch::async, saveOften, 'b');
    // get() passes on an exception thrown by a save in that thread.
    EXPECT_NO_THROW(one.get());
    EXPECT_NO_THROW(other.get());
    for (const std::string& text : Settings::FileStore(file).load())
        EXPECT_EQ(text, std::string(10'000, text.empty() ? 'a' : text[0])) << "whole, and only one's";
}

TEST_F(SettingsTest, AFullDiskIsNoCrashAndIsTriedAgain) {
    int attempts = 0;
    Settings settings({[] { return std::vector<std::string>(); },
                       [&](const std::string&) {
                           if (++attempts == 1) throw std::runtime_error("disk full");
                       }});
    settings.SetInteger("a", 1);
    // The first attempt throws, which Save must not pass on. The second succeeds because the
    // change still counts as unsaved, and the third has nothing to write, so there are 2 attempts.
    settings.Save();
    settings.Save();
    settings.Save();
    EXPECT_EQ(attempts, 2);
}

TEST_F(WorldTest, TheGamesSettingsAreSavedWithTheFrameAndDoNotHoldIt) {
    int saved = 0;
    bool isDiskFull = true;
    std::string written;
    // Captures the id of the thread that runs the test, to prove that writing happens on another
    // one.
    auto save = [&, game = std::this_thread::get_id()](const std::string& text) {
        EXPECT_NE(std::this_thread::get_id(), game);
        if (isDiskFull) throw std::runtime_error("disk full");
        ++saved;
        written = text;
    };
    Settings settings({[] { return std::vector<std::string>(); }, save}, true);
    settings.SetInteger("lost", 1);
    // The failed save has to be over before the disk "recovers"; otherwise "lost" might be written
    // at once and the retry not tested.
    Workers::WaitForPending(5);
    isDiskFull = false;
    settings.SetInteger("before", 1);
    Workers::WaitForPending(5);
    // Forgets the saves made so far, so that the check below counts those caused by the frame.
    saved = 0;
    Owner owner;
    Every(owner, 0, [&] {
        settings.SetInteger("a", int(Time::FrameCount()));
        settings.SetInteger("b", int(Time::FrameCount()));
    });
    Frames();
    Workers::WaitForPending(5);
    // Two changes within a frame must lead to one save, and its text must also hold the value
    // whose first save failed.
    EXPECT_EQ(saved, 1);
    for (const char* key : {"lost", "before", "a", "b"})
        EXPECT_TRUE(Json::Parse(written)[key].Exists()) << key;
}

TEST_F(WorldTest, ADiskThatHangsLeavesWorkersForTheRest) {
    std::promise<void> disk, other;
    int saved = 0;
    // The save waits on a shared future, which can be copied with the lambda and waited on more
    // than once, until the test answers for the disk.
    const auto save = [&, answers = disk.get_future().share()](const std::string& text) {
        answers.wait();
        // An integer setting is stored as an object under its key, with the number in "i".
        saved = int(Json::Parse(text)["a"]["i"].Integer());
    };
    Settings settings({[] { return std::vector<std::string>(); }, save}, true);
    // Nine changes while the disk hangs must not occupy a worker each, or the other work below
    // would never start.
    for (int change = 1; change <= 9; ++change)
        settings.SetInteger("a", change);
    RunOnWorker(
        "other work", [&] { other.set_value(); }, [](const std::exception_ptr&) {});
    EXPECT_EQ(other.get_future().wait_for(std::chrono::seconds(5)), std::future_status::ready);
    // Must come before the wait, which would otherwise wait for a save that cannot end. The final
    // 9 shows that changes made meanwhile were not dropped.
    disk.set_value();
    Workers::WaitForPending(5);
    EXPECT_EQ(saved, 9);
}

TEST_F(SettingsTest, TheNewestValuesStayWhoeverWritesLast) {
    Settings settings = Open();
    std::vector<std::thread> others;
    for (int run = 1; run <= 20; ++run) {
        settings.SetInteger("run", run);
        // Hands the current state to a thread that may write it much later, after newer values
        // have already been saved.
        others.emplace_back(settings.SavingElsewhere());
        if (run % 5) continue;
        // Older writers may still be running here. Once Save returns, the file must hold this
        // run's value, and a late writer must not put an older one back.
        settings.Save();
        EXPECT_EQ(Open().Integer("run"), run) << "saved when the call returns";
    }
    for (auto& other : others)
        other.join();
    EXPECT_EQ(Open().Integer("run"), 20);
}

TEST_F(SettingsTest, CredentialsAreForTheUserAloneAndLeaveNoOldCopy) {
    // This file gets ordinary permissions. Writing into it as it stands would pass them on to the
    // credentials.
    std::ofstream(file + ".new") << "left by a crash, readable by all";
    // The second round replaces an existing file, the case in which ordinary settings keep the
    // previous copy.
    for (const char* token : {"first", "second"}) {
        Settings settings = Open(true);
        settings.SetText("AuthToken", token);
    }
    struct stat status {};
    ASSERT_EQ(stat(file.c_str(), &status), 0);
    // The mask drops the bits for the file type and leaves the permissions: read and write for the
    // owner, nothing for others.
    EXPECT_EQ(status.st_mode & 0777, 0600u);
    EXPECT_FALSE(std::filesystem::exists(file + ".old"));
}
