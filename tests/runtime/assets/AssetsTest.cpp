/*
 * Tests finding and loading assets by key, by labels and through configuration. Each test writes
 * small files into TestBundles, calls Use to pack and register them, and then asks Assets for
 * them. Load answers with an Async that needs frames to finish, which Wait runs, while LoadNow
 * answers inside the call. Values are told apart by the plain numbers in the JSON files, and
 * sharing is checked by comparing the assets themselves.
 */
#include "runtime/assets/Assets.h"

#include "runtime/assets/Config.h"
#include "runtime/draw/Sprite.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/templates/FieldTypes.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"

using namespace Runtime;

namespace {

struct LobbyConfig {
    Asset<SoundClip> Music;
    std::vector<Asset<SoundClip>> Clicks;
    int Columns = 3;
};
// All three are optional, so a file without "columns" leaves the 3 from the declaration.
JSON_FIELDS(LobbyConfig, Optional("music", &LobbyConfig::Music), Optional("clicks", &LobbyConfig::Clicks),
            Optional("columns", &LobbyConfig::Columns))

}

template <>
struct Runtime::AssetType<LobbyConfig> : ConfigAsset<LobbyConfig> {};

namespace {

class AssetsTest : public Tests::WorldTest {
protected:
    // Runs frames until it is done.
    template <class T>
    Async<T> Wait(Async<T> async) {
        // Gives up after 20 frames, so a load that hangs fails the test instead of blocking it.
        for (int i = 0; i < 20 && !async.IsDone(); ++i)
            Frames();
        EXPECT_TRUE(async.IsDone());
        return async;
    }

    Tests::TestBundles bundles;
    Log::Capture log;
};

TEST_F(AssetsTest, FindsByKeyAndByLabels) {
    // A label of the bundle holds for the assets in it, which is why "slot" with "Fruits" finds
    // all three numbers below.
    bundles.Add("one/bundle.json", R"({"labels": ["slot"]})");
    bundles.Add("one/data/Fruits/main/cherry.json", "1");
    bundles.Add("one/data/Fruits/main/lemon.json", "2");
    bundles.Add("one/data/Fruits/free/cherry.json", "3");
    bundles.Add("one/sounds/Fruits/main/cherry.wav", Tests::TestBundles::Silence());
    bundles.Use();

    // Three spellings of one key; each must give the 1 of main and not the 3 of free.
    for (const char* key : {"Fruits/main/cherry", "Fruits/main/cherry.asset", "Fruits/main[cherry]"})
        EXPECT_EQ(Assets::LoadNow<Json>(key)->View().Integer(), 1) << key;
    // The same key names a data file and a sound, so the type decides which one is meant.
    EXPECT_TRUE(Assets::Exists("Fruits/main/cherry", "sound"));
    EXPECT_FALSE(Assets::Exists("Fruits/main/lemon", "sound"));
    EXPECT_FALSE(Assets::Exists("../one/data/Fruits/main/lemon"));

    struct Case {
        // An asset must have all of the labels. The fallback is used when they find nothing:
        // "wild" matches none, so "free" gives 3. No labels at all find nothing rather than
        // everything. Results come in the order of their keys, with free before main.
        std::vector<std::string> labels, fallback;
        std::vector<int64_t> found;
    };
    for (auto& [labels, fallback, found] : {
             Case{{"Fruits", "main"}, {}, {1, 2}},
             Case{{"slot", "Fruits"}, {}, {3, 1, 2}},
             Case{{"Fruits", "wild"}, {"Fruits", "free"}, {3}},
             Case{{"Fruits/main/lemon"}, {}, {2}}, // a key is a label too
             Case{{"Fruits", "wild"}, {}, {}},
             Case{{}, {}, {}},
         }) {
        std::vector<int64_t> values;
        auto loaded = Wait(Assets::LoadAll<Json>(labels, fallback));
        for (auto& json : loaded.Value())
            values.push_back(json->View().Integer());
        EXPECT_EQ(values, found) << fmt::format("{}", fmt::join(labels, ", "));
    }
}

TEST_F(AssetsTest, LoadsAreSharedAndThenArriveInsideTheCall) {
    bundles.Add("one/pictures/a.svg", Tests::TestBundles::Square(20));
    bundles.Add("one/pictures/b.svg", Tests::TestBundles::Square(10));
    bundles.Add("one/bundle.json", R"({"pictures": {"a": {"scale": 2, "border": [1, 2, 3, 4]}}})");
    bundles.Use();

    // The second load starts before the first is done and joins it, so waiting for the first is
    // enough to read both.
    auto first = Assets::Load<Sprite>("a"), second = Assets::Load<Sprite>("a"), other = Assets::Load<Sprite>("b");
    EXPECT_FALSE(first.IsDone());
    Asset<Sprite> a = Wait(first).Value(), b = Wait(other).Value();
    EXPECT_EQ(a, second.Value());
    // The sprite is still held here, so a new load has its value at once, without a frame.
    EXPECT_EQ(a, Assets::Load<Sprite>("a").Value());
    EXPECT_EQ(a, Assets::LoadNow<Sprite>("a"));
    EXPECT_EQ(a->texture, b->texture);
    EXPECT_EQ(a->size, (Vec2{20, 20}));
    EXPECT_EQ(b->size, (Vec2{10, 10}));
    EXPECT_EQ(a->bottom, 4);
    // A scale of 2 draws the picture with twice the pixels: it still measures 20, but covers 40
    // pixels of the texture that it shares with b.
    EXPECT_EQ((a->uvMax - a->uvMin).x * float(a->texture->Width()), 40);

    // Once the test drops its own copies, nothing else may keep the sprite. The Asyncs hold it as
    // well, so they are overwritten too.
    std::weak_ptr<Sprite> gone = a;
    a = first.Value();
    first = second = Async<Asset<Sprite>>::Source().Result();
    a.reset();
    EXPECT_TRUE(gone.expired());
}

TEST_F(AssetsTest, FailuresComeLaterWithOneLogLine) {
    bundles.Add("one/data/good.json", "1");
    bundles.Add("one/data/broken.json", "2");
    bundles.Add("one/data/lost.json", "3");
    // Packing comes before spoiling, because Spoil changes packed files. Use then sees that
    // packing is done and does not write them again.
    bundles.Pack();
    bundles.Spoil("one/data/broken.json", "{{{");
    bundles.Spoil("one/data/lost.json", "");
    bundles.Use();

    struct Case {
        const char *key, *fallback;
        AsyncError::Kind kind;
    };
    Owner owner;
    for (auto& [key, fallback, kind] : {
             // A fallback helps when the key is missing, not when its file is broken: "broken"
             // fails although "good" exists. A file that has gone counts as missing, like an
             // unknown key.
             Case{"missing", "", AsyncError::Kind::Missing},
             Case{"missing", "gone", AsyncError::Kind::Missing},
             Case{"broken", "good", AsyncError::Kind::Broken},
             Case{"lost", "", AsyncError::Kind::Missing},
         }) {
        Log::Capture lines;
        int failures = 0;
        // Both loads of one key must report the failure to their own handler.
        for (int i = 0; i < 2; ++i)
            Assets::Load<Json>(key, fallback).Then(owner, nullptr, [&](const AsyncError& error) {
                EXPECT_EQ(error.kind, kind) << key;
                ++failures;
            });
        // The handlers must not run inside of Load, even where the failure is known at once.
        EXPECT_EQ(failures, 0);
        Frames(5);
        EXPECT_EQ(failures, 2) << key;
        EXPECT_TRUE(lines.Has(fmt::format("data \"{}\"", key))) << lines.Text();
        EXPECT_EQ(Assets::LoadNow<Json>(key), nullptr);
    }
    EXPECT_EQ(Wait(Assets::Load<Json>("missing", "good")).Value()->View().Integer(), 1);
}

TEST_F(AssetsTest, ConfigurationNamesItsAssets) {
    bundles.Add("one/sounds/lobby/music.wav", Tests::TestBundles::Silence());
    // The block comment belongs to the test: data files may contain them.
    bundles.Add("one/data/LobbyConfig.json", R"({"music": "lobby/music", "clicks": ["lobby/music"] /* for now */})");
    bundles.Use();
    auto config = Wait(Assets::Load<LobbyConfig>("LobbyConfig")).Value();
    ASSERT_TRUE(config->Music);
    EXPECT_EQ(config->Music->name, "music");
    // Both fields name the same sound and must get the same object, not two copies.
    EXPECT_EQ(config->Clicks, std::vector{config->Music});
    EXPECT_EQ(config->Columns, 3);
}

}
