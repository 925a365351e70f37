#include "runtime/draw/LoadedPictures.h"
#include "runtime/draw/Window.h"
#include "tests/OwnFolder.h"
#include "tests/journeys/Views.h"

#include <fnmatch.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <span>

namespace fs = std::filesystem;

namespace {

// Tests that have the word in their own name or in their file's, its folders included.
std::string TestsNamed(const std::string& word) {
    const std::string pattern = "*" + word + "*";
    auto fits = [&pattern](const std::string& name) { return fnmatch(pattern.c_str(), name.c_str(), 0) == 0; };
    std::string found;
    const testing::UnitTest& all = *testing::UnitTest::GetInstance();
    for (int i = 0; i < all.total_test_suite_count(); ++i) {
        const testing::TestSuite& suite = *all.GetTestSuite(i);
        for (int j = 0; j < suite.total_test_count(); ++j) {
            const testing::TestInfo& test = *suite.GetTestInfo(j);
            const std::string name = std::string(suite.name()) + "." + test.name();
            const std::string_view file = test.file();
            if (fits(name) || fits(std::string(file.substr(file.rfind("tests/") + 6)))) found += name + ":";
        }
    }
    return found;
}

// Whatever the test before has left.
struct UsualScreen : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { Runtime::Screen::SetSize({1920, 1080}); }
};

bool ChooseTests(std::span<char* const> words) {
    std::string chosen;
    bool isEachFound = true;
    for (const char* word : words) {
        const std::string found = TestsNamed(word);
        if (found.empty()) std::fprintf(stderr, "No test or file of tests is called %s.\n", word);
        isEachFound &= !found.empty();
        chosen += found;
    }
    if (!chosen.empty()) testing::GTEST_FLAG(filter) = chosen;
    return isEachFound;
}

}

#if __has_feature(thread_sanitizer) // in its build there is no app
void Tests::AddViews() {}

// What libraries do between threads it cannot see, and takes for races.
extern "C" const char* __tsan_default_suppressions() {
    return "race:std::__exception_ptr::exception_ptr::_M_release\n"
           "called_from_lib:libglib-2.0.so\n"
           "called_from_lib:libgio-2.0.so\n"  // the keyring's
           "called_from_lib:libSDL2-2.0.so\n" // pictures share what it knows of their formats
           "race:libpulse\n";                 // OpenAL's
}
#endif

// tests [WORD...]: all of them, or those that a word names.
int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    Tests::AddViews();
    if (!ChooseTests({argv + 1, std::size_t(argc - 1)}) || !Tests::UseOwnFolder()) return 1;
    testing::UnitTest::GetInstance()->listeners().Append(new UsualScreen);
    Runtime::LoadedPictures::decodesWhenDrawn = true;
    return RUN_ALL_TESTS();
}
