#include "runtime/animation/AnimationController.h"
#include "runtime/animation/SkeletonData.h"
#include "runtime/data/Json.h"
#include "runtime/templates/AnimationNeeds.h"
#include "runtime/templates/Template.h"
#include "tests/Fixture.h"

#include <filesystem>
#include <fstream>

using namespace Tests;
namespace fs = std::filesystem;

// Whatever a template names must be there: components, fields, objects, assets, other templates, what handlers
// call, and what components wait for from their animations.
TEST_F(WorldTest, EveryTemplateInContentFits) {
    ASSERT_FALSE(Assets::ContentFolder().empty()) << "the content is not packed: build the target \"content\"";
    Assets::AddBundles(Assets::ContentFolder());
    int count = 0;
    for (auto& bundle : fs::directory_iterator("content")) {
        fs::path folder = bundle.path() / "templates";
        if (!fs::exists(folder)) continue;
        for (auto& file : fs::recursive_directory_iterator(folder)) {
            if (file.path().extension() != ".json") continue;
            ++count;
            std::vector<std::string> problems;
            try {
                std::ifstream stream(file.path());
                std::string text{std::istreambuf_iterator<char>(stream), {}};
                std::string key = fs::relative(file.path(), folder).replace_extension().string();
                Template checked(key, Json::Parse(text, true), problems);
                for (const std::string& missing : MissingAnimations(checked.Root()))
                    problems.push_back(key + " " + missing);
            } catch (const std::exception& error) {
                problems.push_back(error.what());
            }
            for (const std::string& problem : problems)
                ADD_FAILURE() << file.path().string() << ": " << problem;
        }
    }
    EXPECT_GT(count, 0);
}

// Also those that no template names yet.
TEST_F(WorldTest, EveryAnimationInContentLoads) {
    Assets::AddBundles(Assets::ContentFolder());
    Log::Capture log;
    int count = 0;
    auto load = [&]<class T>(Asset<T>) {
        for (auto* entry : Assets::FindByLabels({}, AssetType<T>::Name))
            count += Assets::LoadNow<T>(entry->key) != nullptr;
    };
    load(Asset<AnimationClip>());
    load(Asset<AnimationController>());
    load(Asset<SkeletonData>());
    EXPECT_GT(count, 0);
    EXPECT_EQ(log.Count(Log::Level::Error), 0) << log.Text();
}
