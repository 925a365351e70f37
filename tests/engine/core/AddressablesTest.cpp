/*
 * Exercises asset lookup by label and by file name against a small in-memory bundle. The fixture
 * mounts the bundle before a test uses the manager; lookups return requests whose values are read
 * after some frames have run. The static queries need no frames and answer directly from the
 * mounted bundles.
 */
#include "engine/core/loading/AddressablesManager.h"

#include "runtime/data/Json.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;

class AddressablesTest : public WorldTest {
protected:
    AddressablesTest() {
        bundles.Add("fruits/bundle.json", R"({"labels": ["Fruits", "main"]})");
        bundles.Add("fruits/data/one.json", "1");
        bundles.Add("fruits/data/two.json", "2");
        bundles.Use();
    }
    TestBundles bundles;
    AddressablesManager& assets = SceneObject::Create("engine").Add<AddressablesManager>();
};

TEST_F(AddressablesTest, FindsWhatIsThereAndKeepsItForTheMachine) {
    // The first name is tried before the second: "missing" is unknown, so "one.json" supplies the
    // value 1. With both unknown the request still finishes, holding a null pointer.
    auto one = assets.FindAddressable<Json>("missing", "one.json"), none = assets.FindAddressable<Json>("a", "b");
    auto free = assets.FindAddressables<Json>({"Fruits", "free_spins"}, {"Fruits", "main"});
    auto nobody = assets.FindAddressables<Json>({"Gems"});
    Frames(3);
    EXPECT_EQ(one.Value()->View().Integer(), 1);
    EXPECT_EQ(none.Value(), nullptr);
    EXPECT_EQ(free.Value().size(), 2u);
    EXPECT_TRUE(nobody.Value().empty());
    // Declarators are initialized from left to right, so `since` is read after `spent`. Its zero
    // shows that reading the times also resets them.
    const auto spent = assets.GetTimeSpentLoading(), since = assets.GetTimeSpentLoading();
    EXPECT_GT(spent.loading.count(), 0);
    EXPECT_GT(spent.addressableExists.count(), 0);
    EXPECT_EQ((since.loading + since.addressableExists).count(), 0);

    std::weak_ptr<Json> kept = one.Value();
    // Both requests have to let go, because `free` holds the same asset as `one`. After that only
    // the manager keeps it alive, until CleanUp.
    one = none;
    free = nobody;
    Frames();
    EXPECT_FALSE(kept.expired());
    assets.CleanUp();
    EXPECT_TRUE(kept.expired());
}

TEST_F(AddressablesTest, TellsWhatIsOnTheDevice) {
    EXPECT_TRUE(AddressablesManager::IsAssetCached("one"));
    std::vector<float> progress;
    assets.StartRoutine(assets.PreloadAsset("one", [&](float percent) { progress.push_back(percent); }));
    Frames(2);
    EXPECT_EQ(progress.front(), 0);
    EXPECT_EQ(progress.back(), 100);
    EXPECT_EQ(AddressablesManager::FindAddressablePath("none", "two"), "two");
    EXPECT_EQ(AddressablesManager::FindAddressablePath("none", "nothing"), "");
    const std::vector<std::string> here{"Fruits", "main"}, away{"Fruits", "free_spins"};
    EXPECT_EQ(AddressablesManager::FindAddressablePath(away, here), here);
    EXPECT_TRUE(AddressablesManager::FindAddressablePath(away, away).empty());
    EXPECT_EQ(AddressablesManager::NormalizeModeName("Free Spins"), "free_spins");
}
