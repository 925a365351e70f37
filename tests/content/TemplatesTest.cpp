/*
 * Checks the shipped content itself: templates, animations, controllers, skeletons and the
 * machines' data. ForEachFile walks the bundles' folders and turns each file's path into the key
 * it is loaded by. Problems are gathered and reported file by file, so one run shows all flaws
 * instead of stopping at the first. Paths are relative, so the tests must run where the folders
 * "content" and "server" lie.
 */
#include "runtime/animation/AnimationController.h"
#include "runtime/animation/SkeletonData.h"
#include "runtime/data/Json.h"
#include "runtime/sound/Mixer.h"
#include "runtime/sound/SoundSource.h"
#include "runtime/templates/AnimationNeeds.h"
#include "runtime/templates/Fields.h"
#include "runtime/templates/Template.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/Toggle.h"
#include "tests/Fixture.h"

#include <deque>
#include <filesystem>
#include <fstream>
#include <set>

using namespace Tests;
namespace fs = std::filesystem;

namespace {

// The bundles' data files in folders of that name; returns how many.
int ForEachFile(std::string_view folderName, std::function<void(const fs::path& file, const std::string& key)> action) {
    int count = 0;
    for (auto& bundle : fs::directory_iterator("content")) {
        fs::path folder = bundle.path() / folderName;
        // Not every bundle has every folder, and the iterator below would throw for one that is
        // missing.
        if (!fs::exists(folder)) continue;
        for (auto& file : fs::recursive_directory_iterator(folder))
            if (file.path().extension() == ".json") {
                ++count;
                // The key is the path within the folder without its ending:
                // "content/one/templates/Screens/B.json" gives "Screens/B".
                action(file.path(), fs::relative(file.path(), folder).replace_extension().string());
            }
    }
    return count;
}

Json Read(const fs::path& file) {
    std::ifstream stream(file);
    return Json::Parse(std::string{std::istreambuf_iterator<char>(stream), {}}, true);
}

// A template can start from another one at any depth, so the children are searched as well.
void NoteWhatItUses(JsonView object, std::set<std::string>& used) {
    if (object["use"].IsText()) used.emplace(object["use"].Text());
    for (auto& [index, child] : object["children"].Entries())
        NoteWhatItUses(child, used);
}

// Controls whose listeners play their sound, by a part of their path.
constexpr std::string_view SoundedByCode[] = {"/TopHud/",
                                              "/StoreButton",
                                              "/WhatsHotButton",
                                              "/Row/Left/",
                                              "/Row/Right/",
                                              "/Column/",
                                              "/PlayStep/Tile",
                                              "/SettingsPopup/Panel/",
                                              "/Setting/Switch",
                                              "/CrmView/",
                                              "/DailySpinScreen/Wheel/Spin",
                                              "/DailySpinScreen/Result/Collect",
                                              "/10-HourlyBonus/Ready/Collect",
                                              "/20-Lottery/Views/Side/Panel/Tips/",
                                              "/LotteryInfoPopup/Stage/",
                                              "/ScratchCardPopup/Card/",
                                              "/DiroInfoPopup/Panel/Play",
                                              "/Account/Connect",
                                              "/StoreScreen/Stall/Offers/Line",
                                              "/StoreScreen/Close",
                                              "/SelectEnvironmentScreen/",
                                              "/RoyalChestsWinPopup/Panel/Buttons/Skip",
                                              "/Vases",
                                              "/Widgets/Info/Card"};

// Controls that make no sound, and sounds that no switch of the settings reaches.
std::vector<std::string> FlawsOfSound(SceneObject& root) {
    std::vector<std::string> flaws;
    // True takes in inactive controls too, as a template often starts with parts switched off.
    for (Control* control : root.GetAllInChildren<Control>(true)) {
        // Other controls may be silent.
        if (!dynamic_cast<Button*>(control) && !dynamic_cast<Toggle*>(control)) continue;
        const std::string path = control->Object().Path();
        // The field is read by its name through the class description, so one check serves buttons
        // and toggles. An entry of SoundedByCode counts wherever it stands in the path, so a short
        // one can excuse more controls than meant.
        if (!*control->Class().Field("sound")->As<Asset<SoundClip>>(*control) &&
            std::ranges::none_of(SoundedByCode, [&](auto part) { return path.find(part) != path.npos; }))
            flaws.push_back(path + " is silent: give it a sound (or name it in SoundedByCode)");
    }
    for (SoundSource* source : root.GetAllInChildren<SoundSource>(true))
        if (!Mixer::Has(source->Group())) flaws.push_back(source->Object().Path() + " sounds in no group of the mixer");
    return flaws;
}

struct ContentTest : WorldTest {
    // A failed assertion here keeps the test itself from running, so missing content gives one
    // clear message and not one for each file.
    void SetUp() override {
        ASSERT_FALSE(Assets::ContentFolder().empty()) << "the content is not packed: build the target \"content\"";
        Assets::AddBundles(Assets::ContentFolder());
    }
};

}

// Whatever a template names must be there: components, fields, objects, assets, other templates, what handlers
// call, and what components wait for from their animations. Every reference is set, in a template that others start
// from by those. Every button sounds.
TEST_F(ContentTest, EveryTemplateFits) {
    // Has to be complete before the checks begin, because a template may come up earlier than the
    // one that starts from it.
    std::set<std::string> used;
    ForEachFile("templates", [&](const fs::path& file, const std::string&) { NoteWhatItUses(Read(file), used); });

    // A deque leaves its elements where they are when it grows, so the reference to the one being
    // checked stays good.
    std::deque<Template> loaded; // so that what they share is decoded once
    int count = ForEachFile("templates", [&](const fs::path& file, const std::string& key) {
        std::vector<std::string> problems;
        try {
            // What doesn't fit is added to problems while the template is built. Errors that are
            // thrown end up in the same list, and the walk goes on with the next file.
            const Template& checked = loaded.emplace_back(key, Read(file), problems);
            // A template that others start from may leave references and sounds open; they are
            // checked in those that complete it.
            if (!used.contains(key)) {
                for (const std::string& unset : UnsetReferences(checked.Root()))
                    problems.push_back(key + " " + unset + " (or name it in OPTIONAL_REFERENCES)");
                std::ranges::copy(FlawsOfSound(checked.Root()), std::back_inserter(problems));
            }
            for (const std::string& missing : MissingAnimations(checked.Root()))
                problems.push_back(key + " " + missing);
        } catch (const std::exception& error) {
            problems.push_back(error.what());
        }
        for (const std::string& problem : problems)
            ADD_FAILURE() << file.string() << ": " << problem;
    });
    // Without this, a walk that finds no files would pass.
    EXPECT_GT(count, 0);
}

// Also those that no template names yet.
TEST_F(ContentTest, EveryAnimationLoads) {
    Log::Capture log;
    // Wraps a loader into an action for ForEachFile. The loader is copied, as the parameter is
    // gone when the action runs; the log is shared, so a failure shows what the loading has
    // complained about.
    auto check = [&](auto load) {
        return [&log, load](const fs::path& file, const std::string& key) {
            EXPECT_TRUE(load(key)) << file.string() << ": " << log.Text();
        };
    };
    ForEachFile("animations", check([](auto& key) { return Assets::LoadNow<AnimationClip>(key) != nullptr; }));
    ForEachFile("controllers", check([](auto& key) { return Assets::LoadNow<AnimationController>(key) != nullptr; }));
    int count =
        ForEachFile("skeletons", check([](auto& key) { return Assets::LoadNow<SkeletonData>(key) != nullptr; }));
    EXPECT_GT(count, 0);
}

// A spin waits for symbols that move as they land as long as their first animation lasts.
TEST_F(ContentTest, NoSpinWaitsForSymbolsThatHaveLanded) {
    // The wait is as long as the skeleton's first animation, so that one must be the landing
    // animation. If another stood first, a spin would wait for the wrong length.
    int count = 0;
    for (auto& file : fs::directory_iterator("server/data/machines")) {
        const Json machine = Read(file);
        for (auto& [mode, definition] : machine["game_modes"].Entries())
            for (auto& [id, symbol] : definition["game_definition"]["paytable"]["symbol_list"].Entries()) {
                if (!symbol["is_landing_symbol_animation_on"].Bool()) continue;
                // The machine's file name is the folder: "a.json" with the path "b" gives "a/b".
                const std::string key = fmt::format("{}/{}", file.path().stem().string(), symbol["path"].Text());
                const auto skeleton = Assets::LoadNow<SkeletonData>(key);
                // Ends the test, since the next line needs the skeleton.
                ASSERT_TRUE(skeleton) << key;
                EXPECT_EQ(skeleton->animations.front().clip->name, symbol["landing_symbol_animation_name"].Text())
                    << key;
                ++count;
            }
    }
    EXPECT_GT(count, 0);
}
