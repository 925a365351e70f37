/*
 * Checks that a screen is shown only when its assets and images are there, and two helpers
 * besides: labels on pressed buttons and cached texts. The awaiter tests count callbacks in the
 * fixture and run frames in between, since a callback that had to wait may come some frames after
 * the last asset. Images are loaded by a fake that lets the test answer each request when it
 * likes.
 */
#include "app/core/views/AssetAwaiter.h"
#include "app/stock/OV_ButtonTextUtils.h"
#include "app/stock/StringCache.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Image.h"
#include "tests/Fixture.h"

namespace {

using namespace App;
using Tests::WorldTest;

struct AssetAwaiterTest : WorldTest {
    SceneObject& host = SceneObject::Create("Screen");
    int shown = 0;
};

// Loads nothing, but keeps each address with its callback in the order of the requests. A test
// ends a load by calling the callback itself.
struct Images : IImageDownloadManager {
    void LoadTexture(const std::string&, std::function<void(Asset<Texture>)>, bool, std::string_view) override {}
    bool RemoveAsset(const std::string&) override { return false; }
    void LoadImage(const std::string& url, Ref<Image>, std::function<void(const std::string&)> onDone, bool,
                   std::string_view, bool) override {
        loads.emplace_back(url, std::move(onDone));
    }
    std::vector<std::pair<std::string, std::function<void(const std::string&)>>> loads;
};

}

TEST_F(AssetAwaiterTest, ShowsOnceAllIsThere) {
    AssetAwaiter awaiter;
    awaiter.ActivateScreen(host, [this] { ++shown; });
    EXPECT_EQ(shown, 1) << "nothing to wait for";

    awaiter.AddAsset("icon");
    awaiter.AddAsset("title");
    awaiter.MarkAsReady("icon");
    // Adding a ready asset again must not make it wait again: further down, marking the title
    // alone is enough.
    awaiter.AddAsset("icon");
    EXPECT_FALSE(awaiter.AreAllReady().Value());
    awaiter.ActivateScreen(host, [this] { ++shown; });
    Frames(3);
    EXPECT_EQ(shown, 1);
    awaiter.MarkAsReady("title");
    EXPECT_TRUE(awaiter.AreAllReady().Value());
    Frames(3);
    EXPECT_EQ(shown, 2);
}

TEST_F(AssetAwaiterTest, ImagesComeAsOneBatch) {
    Images images;
    // Blank addresses are no requests, so the callback comes within the call, without a frame.
    AssetAwaiter::LoadImagesBatch(
        images, host, [this] { ++shown; }, std::vector<std::string>{"", " "});
    EXPECT_EQ(shown, 1);

    AssetAwaiter::LoadImagesBatch(
        images, host, [this] { ++shown; }, std::vector<std::string>{"a", "", "b"});
    ASSERT_EQ(images.loads.size(), 2u);
    images.loads[0].second("a");
    Frames(3);
    EXPECT_EQ(shown, 1);
    // An empty answer also counts as an end, or one missing picture would hold up the screen for
    // good.
    images.loads[1].second(""); // could not be loaded
    Frames(2);
    EXPECT_EQ(shown, 2);

    AssetAwaiter::LoadImagesBatch(
        images, host, [this] { ++shown; }, std::vector<std::string>{"c"});
    host.DestroyNow();
    // The list goes on over all batches, so this is the third request. Its answer comes after the
    // host was destroyed and must not reach the callback.
    images.loads[2].second("c");
    Frames(2);
    EXPECT_EQ(shown, 2) << "the host is gone";
}

TEST_F(AssetAwaiterTest, LabelsSinkWhilePressedAndNeverStayThere) {
    std::vector<std::string> problems;
    Template original("Button", Json::Parse(R"({ "OV_ButtonTextUtils": { "_buttonText": "#Label" },
                                                 "children": [{ "name": "Label", "position": [2, 30] }] })"),
                      problems);
    ASSERT_EQ(problems, std::vector<std::string>());
    auto& button = Instantiate(original);
    auto& label = button.Child(0);
    auto& utils = *button.Get<OV_ButtonTextUtils>();

    utils.OnPointerDown({});
    EXPECT_EQ(label.LocalPosition(), Vec3(2, 15, 0));
    utils.OnPointerUp({});
    EXPECT_EQ(label.LocalPosition(), Vec3(2, 30, 0));
    utils.OnPointerDown({});
    // A button hidden while pressed gets no pointer-up here, so the label has to return from 15 to
    // 30 without one.
    button.SetActive(false);
    button.SetActive(true);
    EXPECT_EQ(label.LocalPosition(), Vec3(2, 30, 0));
}

TEST(StringCacheTest, MakesEachTextOnce) {
    StringCache<int> cache("{0:N0}");
    const std::string& text = cache.Get(1'234);
    EXPECT_EQ(text, "1,234");
    for (int i = 0; i < 1'000; ++i)
        cache.Get(i);
    // Compares addresses, not texts: the string must be the same object, and the thousand entries
    // added since must not have moved it, because callers hold references.
    EXPECT_EQ(&cache.Get(1'234), &text);
}
