/*
 * Packs small source folders made up by the tests and looks at what comes out. Source puts a file
 * below content/, Pack turns that into out/ and returns the parsed catalogue, in which Find looks
 * up an asset by bundle, type and key. The tests then examine the pixels of pages, which pictures
 * share a page, file times and error messages. They use one temporary folder, which is removed
 * before and after each test.
 */
#include "tools/pack/Bundles.h"

#include "tests/runtime/assets/TestBundles.h"

#include <SDL2/SDL_image.h>
#include <boost/json.hpp>
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <map>

namespace {

namespace fs = std::filesystem;
namespace json = boost::json;

class PackTest : public testing::Test {
protected:
    void SetUp() override { fs::remove_all(_folder); }
    void TearDown() override { fs::remove_all(_folder); }

    void Source(const std::string& path, std::string_view content) {
        Pack::WriteFile(_folder / "content" / path, content);
    }
    // This member has the name of the namespace. Before :: only namespaces and types are looked
    // up, so Pack::PackBundles still means the namespace, while Pack() in a test calls this.
    json::value Pack() {
        Pack::PackBundles(_folder / "content", _folder / "out");
        return json::parse(Pack::ReadFile(_folder / "out/catalogue.json"));
    }
    // Catches SourceError alone; any other exception leaves the test and fails it. "none" matches
    // no expected text, so a pack that succeeds is noticed too.
    std::string FailureOfPack() {
        try {
            Pack();
            return "none";
        } catch (const Pack::SourceError& error) {
            return error.what();
        }
    }
    static json::object Find(const json::value& catalogue, std::string_view bundle, std::string_view type,
                             std::string_view key) {
        for (auto& asset : catalogue.at("bundles").at(bundle).at("assets").as_array())
            if (asset.at("type").as_string() == type && asset.at("key").as_string() == key) return asset.as_object();
        return {};
    }
    std::map<std::string, fs::file_time_type> Written() const {
        std::map<std::string, fs::file_time_type> times;
        for (auto& entry : fs::recursive_directory_iterator(_folder / "out"))
            if (entry.is_regular_file()) times[entry.path().string()] = entry.last_write_time();
        return times;
    }

    // The process id keeps test processes that run at the same time out of each other's folder.
    fs::path _folder = fs::temp_directory_path() / fmt::format("pack-test-{}", getpid());
};

// Reads a colour of a page, as "rrggbbaa".
std::string ColorAt(SDL_Surface& page, int x, int y) {
    uint8_t r, g, b, a;
    // Rows lie pitch bytes apart, which may be more than 4 * width. The page must have 32 bits a
    // pixel; SDL_GetRGBA takes care of the channel order.
    auto* pixel = static_cast<uint8_t*>(page.pixels) + y * page.pitch + x * 4;
    SDL_GetRGBA(*reinterpret_cast<uint32_t*>(pixel), page.format, &r, &g, &b, &a);
    return fmt::format("{:02x}{:02x}{:02x}{:02x}", r, g, b, a);
}

TEST_F(PackTest, PicturesLieOnPagesWithTheirEdgesRepeated) {
    std::map<std::string, std::string> colors{{"a", "ff0000"}, {"b", "00ff00"}, {"folder/c", "0000ff"}};
    // The squares are 12, 19 and 26 wide in the order of the map, which the second loop repeats.
    // With the scale of 2 from "/" their frames are 24, 38 and 52 pixels; the entry for "a" sets
    // no scale and so keeps the 2.
    int size = 5;
    for (auto& [key, color] : colors)
        Source("kit/pictures/" + key + ".svg", Tests::TestBundles::Square(size += 7, "#" + color));
    Source("kit/pictures/wide.svg", Tests::TestBundles::Square(1500, "#ffffff"));
    Source("kit/bundle.json", R"({"labels": ["first"], "pictures": {"/": {"scale": 2}, "wide": {"scale": 1},
                                  "a": {"border": [1, 2, 3, 4], "pivot": [0, 1]}}})");
    json::value catalogue = Pack();

    size = 5;
    for (auto& [key, color] : colors) {
        json::object sprite = Find(catalogue, "kit", "sprite", key);
        auto frame = json::value_to<std::array<int, 4>>(sprite["frame"]);
        EXPECT_EQ(frame[2], 2 * (size += 7)) << key;
        fs::path file = _folder / "out/kit" / std::string_view(sprite["file"].as_string());
        SDL_Surface* page = IMG_Load(file.c_str());
        ASSERT_TRUE(page) << file;
        // Two pixels outside the frame on either side, as its last pixel is at frame[2] - 1. One
        // offset serves for x and y because the pictures are square.
        for (int corner : {-2, frame[2] + 1})
            EXPECT_EQ(ColorAt(*page, frame[0] + corner, frame[1] + corner), color + "ff") << key;
        SDL_FreeSurface(page);
    }
    json::object a = Find(catalogue, "kit", "sprite", "a");
    // Boost.JSON holds 1 and 1.0 to be different, and the packer reads borders and pivots as
    // doubles.
    EXPECT_EQ(a["border"], json::value({1.0, 2.0, 3.0, 4.0}));
    EXPECT_EQ(a["pivot"], json::value({0.0, 1.0}));
    EXPECT_EQ(Find(catalogue, "kit", "sprite", "folder/c")["labels"], json::value({"first", "folder"}));
    // A large one has its own page, which is a texture too.
    EXPECT_EQ(Find(catalogue, "kit", "texture", "wide")["file"], Find(catalogue, "kit", "sprite", "wide")["file"]);
    EXPECT_TRUE(Find(catalogue, "kit", "texture", "a").empty());
}

TEST_F(PackTest, WhoShowsAPictureLoadsFewOthers) {
    for (const char* key : {"hat", "coat", "boot"})
        Source(fmt::format("kit/pictures/{}.svg", key), Tests::TestBundles::Square(250, "red"));
    Source("kit/pictures/large.svg", Tests::TestBundles::Square(500, "red"));
    Source("kit/bundle.json", "{}");
    Source("shop/templates/Window.json",
           R"({"children": [{"Image": {"sprite": "hat"}}, {"Image": {"sprite": "coat"}}]})");
    Source("party/templates/Dance.json", R"({"Image": {"sprite": "boot"}, "Other": {"sprites": ["large"]}})");
    // Templates of shop name hat and coat, one of party names boot and large; large gets a page
    // apart from boot all the same, for its size.
    json::value catalogue = Pack();
    auto page = [&](std::string_view key) { return Find(catalogue, "kit", "sprite", key)["file"]; };
    EXPECT_EQ(page("hat"), page("coat"));
    EXPECT_NE(page("hat"), page("boot"));
    EXPECT_NE(page("large"), page("boot"));

    // Somebody else's template moves it.
    Source("shop/templates/Boots.json", R"({"Image": {"sprite": "boot"}})");
    Source("party/templates/Dance.json", "{}");
    catalogue = Pack();
    EXPECT_EQ(page("hat"), page("boot"));
}

TEST_F(PackTest, MakesOnlyWhatChangedAndRemovesWhatIsGone) {
    Source("kit/pictures/a.svg", Tests::TestBundles::Square(10, "red"));
    Source("kit/templates/popups/Hello.json", "{} // a comment");
    Source("kit/styles.json", "{}");
    Source("lobby/data/texts.json", "[]");
    json::value catalogue = Pack();
    EXPECT_EQ(Find(catalogue, "kit", "template", "popups/Hello")["file"], json::value("templates/popups/Hello.json"));
    EXPECT_EQ(Find(catalogue, "kit", "data", "styles")["file"], json::value("styles.json"));

    auto first = Written();
    // The catalogue goes through WriteFile in every run, so equal times also show that a file with
    // the same content is left alone.
    Pack();
    EXPECT_EQ(Written(), first);

    Source("kit/styles.json", "{\"title\": 1}");
    Pack();
    int changed = 0;
    for (auto& [file, time] : Written())
        changed += first.at(file) != time;
    EXPECT_EQ(changed, 3); // the file, what is known of its bundle, the catalogue

    fs::remove(_folder / "content/kit/styles.json");
    fs::remove_all(_folder / "content/lobby");
    catalogue = Pack();
    EXPECT_FALSE(fs::exists(_folder / "out/kit/styles.json"));
    EXPECT_FALSE(fs::exists(_folder / "out/lobby"));
    EXPECT_EQ(catalogue.at("bundles").as_object().size(), 1u);
}

TEST_F(PackTest, NamesTheFileThatIsBroken) {
    struct Case {
        std::string path, content, expected;
    };
    for (auto& [path, content, expected] : {
             Case{"kit/pictures/broken.svg", "<svg", "broken.svg: rsvg-convert cannot draw it"},
             Case{"kit/pictures/broken.png", "no picture", "broken.png: "},
             Case{"kit/templates/Broken.json", "{\n\"a\": 1,\n}", "Broken.json:3: "},
             Case{"kit/templates/Cut.json", "{\"a\": [1", "Cut.json:1: incomplete JSON"},
             Case{"kit/templates/More.json", "{} {}", "More.json:1: "},
             Case{"kit/sounds/broken.ogg", "no sound", "broken.ogg: "},
             Case{"kit/fonts/broken.ttf", "no font", "broken.ttf: "},
             Case{"kit/pictures/wrong.psd", "?", "wrong.psd: "},
             Case{"kit/bundle.json", R"({"pictures": {"missing": {}}})",
                  "bundle.json: there is no picture \"missing\""},
             Case{"other/fine.json", "{}", "data \"fine\" is there already: kit/fine.json"},
         }) {
        fs::remove_all(_folder);
        Source("kit/fine.json", "{}");
        Source(path, content);
        EXPECT_NE(FailureOfPack().find(expected), std::string::npos) << path << ": " << FailureOfPack();
    }
}

}
