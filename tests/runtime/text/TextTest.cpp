/*
 * Tagged source is turned into runs and checked as short descriptions, and Text components are
 * measured, fitted, searched for links and drawn. TextTags needs no world; TextTest builds on
 * WorldTest and makes its texts with Make, while TextPicture compares rendered pixels. WithStyle
 * gives both fixtures the same "number" style before a test begins. Most measures are asked for
 * straight after a change, with no frame between, so they also check that a Text brings its layout
 * up to date when asked.
 */
#include "runtime/text/Text.h"

#include "runtime/text/Font.h"
#include "tests/runtime/draw/DrawTest.h"

#include <filesystem>
#include <fstream>

namespace Tests {
namespace {

// "plain|b:bold |#ff0000:red": what each run shows and says.
std::string Describe(const TaggedText& tagged) {
    // The marks come in a fixed order, whatever the order of the tags: b, i, u, ^, colour, s, m,
    // f, l. A run without any shows its bare text. Colour parts are cut to whole numbers, so 1.0
    // gives ff.
    std::string all;
    for (std::size_t i = 0; i < tagged.runs.size(); ++i) {
        auto& run = tagged.runs[i];
        // A run stores just its beginning; it ends where the next one begins, or at the end of the
        // text for the last.
        auto end = i + 1 < tagged.runs.size() ? tagged.runs[i + 1].begin : tagged.text.size();
        std::string look;
        if (run.bold) look += "b";
        if (run.italic) look += "i";
        if (run.underline) look += "u";
        if (run.superscript) look += "^";
        if (run.color)
            look += fmt::format("#{:02x}{:02x}{:02x}", int(run.color->r * 255), int(run.color->g * 255),
                                int(run.color->b * 255));
        // Percentages and em are both relative: "80%" reads as 0.8em, while a bare 90 is 90px.
        auto length = [&](const char* name, std::optional<TagLength> value) {
            if (value) look += fmt::format("{}{}{}", name, value->value, value->relative ? "em" : "px");
        };
        length("s", run.size);
        length("m", run.mspace);
        // Fonts and links are indices into the lists of the tagged text, and a negative index
        // means none.
        if (run.font >= 0) look += "f(" + tagged.fonts[std::size_t(run.font)] + ")";
        if (run.link >= 0) look += "l(" + tagged.links[std::size_t(run.link)] + ")";
        if (i > 0) all += "|";
        if (!look.empty()) all += look + ":";
        all += tagged.text.substr(run.begin, end - run.begin);
    }
    return all;
}

}

TEST(TextTags, AreReadTolerantly) {
    struct Case {
        std::string_view what, source, read;
    };
    TaggedText tagged;
    // One TaggedText is reused throughout, so ReadTags must leave nothing from the case before. A
    // colour that cannot be read still takes its place: its closing tag ends it, not the red
    // around it, so "abc" stays one run. In the last case the bar belongs to the source and each
    // broken byte becomes one "?".
    for (auto& [what, source, read] : {
             Case{"any letter case, with values", "<Color=#FF0000>a</COLOR><SIZE=90>b", "#ff0000:a|s90px:b"},
             Case{"short colours end like long ones", "<#00ff00><u><link=\"http://x.y/?a>b\">go</link></u></color>.",
                  "u#00ff00l(http://x.y/?a>b):go|."},
             Case{"kinds close in any order", "<b>1<i>2</b>3</i>4", "b:1|bi:2|i:3|4"},
             Case{"same kinds nest", "<size=80%>a<size=2em>b</size>c</size>d", "s0.8em:a|s2em:b|s0.8em:c|d"},
             Case{"fixed widths and fonts", "<font=\"Big One\"><mspace=0.55em>1:2</mspace></font>",
                  "m0.55emf(Big One):1:2"},
             Case{"stray and unclosed tags", "</b>x</color></size><sup>y", "x|^:y"},
             Case{"what is no tag stays", "1 < 2 <3 <n>x</n> a<b", "1 < 2 <3 <n>x</n> a<b"},
             Case{"a bad value keeps its place", "<color=red>a<color=?>b</color>c</color>d", "#ff0000:abc|d"},
             Case{"line breaks", "a<br>b<BR/>c", "a\nb\nc"},
             Case{"half a character", "a\xe4\xbd|\xff", "a??|?"},
         }) {
        ReadTags(source, true, tagged);
        EXPECT_EQ(Describe(tagged), read) << what;
    }
    // With false the tags stay visible as ordinary text, in a single plain run.
    ReadTags("<b>me</b>", false, tagged);
    EXPECT_EQ(Describe(tagged), "<b>me</b>") << "names of other players";
}

// Machines bring theirs with each visit.
TEST(Fonts, AreOpenedOnce) {
    // The path is relative, so the test has to run from the folder that holds content.
    std::ifstream file("content/kit/fonts/display.ttf", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    auto addFont = [&](std::string_view name) { return Font::Register(name, std::as_bytes(std::span(bytes))); };
    // Counts the open descriptors of this process on Linux. The iterator holds one itself, but it
    // does so in both counts, so comparing them is fair.
    auto openFiles = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    const std::string family = addFont("first")->FamilyName();
    // Taken after the first registration, so the second, with equal bytes under another name, must
    // open nothing more.
    const auto before = openFiles();
    EXPECT_EQ(addFont("second")->FamilyName(), family);
    EXPECT_EQ(openFiles(), before);
}

template <class Fixture>
class WithStyle : public Fixture {
public:
    // The base fixture is constructed first, so whatever it sets up is there when the style is
    // loaded.
    WithStyle() {
        TextStyle::Load(Json::Parse(R"({"number": {"font": "display", "size": 72, "gradient": ["#ff0", "#f00"],
                                        "outline": {"color": "#00f", "width": 9}}})"));
    }
};

class TextTest : public WithStyle<WorldTest> {
public:
    // In a rectangle of its own, with its lower left corner at the origin; without a size in the world.
    Text& Make(std::string_view content, Vec2 size = {}) {
        // Size 40 is set for every text and is the upper limit in the tests of automatic sizes. A
        // zero size leaves the rectangle unset.
        auto& text = SceneObject::Create("Text").Add<Text>();
        if (size != Vec2{}) text.Object().SetRect({.pivot = {0, 0}, .sizeDelta = size});
        text.SetText(content);
        text.SetFontSize(40);
        text.SetAlign(TextAlign::Left);
        return text;
    }
};

TEST_F(TextTest, MeasuresAreRightAtOnce) {
    auto& text = Make("1,234", {400, 100});
    // Measuring must work on an inactive object as well, before any frame has run.
    text.Object().SetActive(false);
    float width = text.PreferredSize().x;
    EXPECT_GT(width, 60);
    EXPECT_LT(width, 140);
    EXPECT_NEAR(text.TextBox().Width(), width, 0.01f);
    EXPECT_NEAR(text.TextBox().Center().y, 50, 0.01f);
    text.SetText("1,234,567");
    EXPECT_GT(text.PreferredSize().x, width * 1.5f);
    text.SetFontSize(80);
    text.SetText("1,234");
    EXPECT_NEAR(text.PreferredSize().x, width * 2, 0.1f);
    text.SetAlign(TextAlign::Right);
    EXPECT_NEAR(text.TextBox().max.x, 400, 0.01f);
    // Without a rectangle sizes are in world units, so the same text measures smaller by
    // PixelsPerUnit.
    EXPECT_NEAR(Make("1,234").PreferredSize().x, width / PixelsPerUnit, 0.01f) << "in the world";
}

TEST_F(TextTest, FitsItsRectangle) {
    constexpr std::string_view Long = "A long sentence that needs several lines of text";
    for (bool wrap : {false, true}) {
        auto& text = Make(Long, {300, 80});
        text.SetWrap(wrap);
        text.SetAutoSize(true);
        // FontSize gives the size after fitting, not the 40 that was set. A short text must bring
        // it back to 40, so the fitted size may not replace the one asked for.
        EXPECT_LT(text.FontSize(), 40);
        EXPECT_GE(text.FontSize(), 10);
        EXPECT_LE(text.TextBox().Width(), 300.1f);
        EXPECT_LE(text.TextBox().Height(), 80.1f);
        text.SetText("Short");
        EXPECT_EQ(text.FontSize(), 40);
    }
    auto& wrapped = Make(Long, {300, 400});
    wrapped.SetWrap(true);
    EXPECT_LE(wrapped.TextBox().Width(), 300.1f);
    // The height at a width of 300 is more than two single lines, which shows that the text was
    // really wrapped.
    EXPECT_GT(wrapped.PreferredSize(300).y, 2 * Make("x", {300, 400}).PreferredSize().y);

    auto& cut = Make(Long, {300, 60});
    cut.SetEllipsis(true);
    EXPECT_LE(cut.TextBox().Width(), 300.1f);
    // The lower bound makes sure that the ellipsis comes near the edge and does not replace most
    // of the line.
    EXPECT_GT(cut.TextBox().Width(), 200);
}

TEST_F(TextTest, CaretsAndPlacesMatch) {
    for (std::string_view content : {"1,234.50", "Wavy text\nsecond", "שלום", "ñandú 😀!"}) {
        auto& text = Make(content, {500, 200});
        for (std::size_t byte = 0; byte <= content.size(); ++byte) {
            // Skips bytes inside a character: UTF-8 continues with bytes of the form 10xxxxxx,
            // such as the second byte of "ñ" (C3 B1). The end of the text is a valid place for a
            // caret, and testing the length first keeps content[byte] in range.
            if (byte < content.size() && (content[byte] & 0xC0) == 0x80) continue;
            EXPECT_EQ(text.ByteAt(text.CaretAt(byte).Center()), byte) << content;
        }
    }
    auto& hebrew = Make("שלום", {500, 200});
    // Hebrew letters take two bytes, so 2 is the second letter. The line runs from right to left,
    // and the caret before the first letter lies further right.
    EXPECT_GT(hebrew.CaretAt(0).min.x, hebrew.CaretAt(2).min.x);
    auto& empty = Make("", {500, 200});
    EXPECT_EQ(empty.CaretAt(0).min.x, 0);
    EXPECT_GT(empty.CaretAt(0).Height(), 30);
}

TEST_F(TextTest, FindsLinks) {
    auto& text = Make("See <link=\"terms\">the terms</link>.", {600, 100});
    text.Object().SetPosition({3, 4});
    // Bytes count in the shown text without tags: "the terms" covers 4 to 12 and the full stop is
    // 13. The point lies 2 to the right of the caret, inside the letter that follows, and is moved
    // to the world because LinkAt expects it there.
    auto at = [&](std::size_t byte) {
        return text.LinkAt(text.Object().ToWorld().Apply(text.CaretAt(byte).Center() + Vec2{2, 0}));
    };
    EXPECT_EQ(at(0), "");
    EXPECT_EQ(at(5), "terms");
    EXPECT_EQ(at(12), "terms");
    EXPECT_EQ(at(13), "");
    EXPECT_EQ(text.LinkAt({-100, -100}), "");
}

TEST_F(TextTest, FollowsItsStyleUntilItHasAColour) {
    TextStyle::Load(Json::Parse(R"({"dark": {"color": "#200"}, "pale": {"color": "#fee"}})"));
    auto& text = Make("x");
    text.SetStyle("dark");
    Color dark = text.GetColor();
    // Changing just the alpha does not count as a colour of its own: the text takes the next
    // style's colour and keeps 0.5. Blue is a different colour, and from then on styles no longer
    // change it.
    text.SetColor(dark.WithAlpha(0.5f)); // as a fade does
    text.SetStyle("pale");
    EXPECT_GT(text.GetColor().g, 0.9f);
    EXPECT_EQ(text.GetColor().a, 0.5f);
    text.SetColor(Blue);
    text.SetStyle("dark");
    EXPECT_EQ(text.GetColor(), Blue);
}

TEST_F(TextTest, RollingNumbersUploadNothing) {
    // Holds every digit and sign that the loop will show, so the first Collect uploads all the
    // glyphs needed.
    auto& text = Make("$0,123,456,789.", {600, 100});
    text.SetStyle("number");
    Renderer::Get().Collect();
    auto& atlas = World::Get().System<GlyphAtlas>();
    auto uploaded = atlas.UploadedTexels();
    EXPECT_GT(uploaded, 0);
    for (int i = 0; i < 50; ++i) {
        text.SetText(fmt::format("${}.{}", i * 7919, i));
        // The shortest text, "$0.0", has four characters, and more than four vertices are asked
        // for each. This proves that the text is drawn and not left out to save uploads.
        EXPECT_GT(Renderer::Get().Collect().vertices, 4 * 4);
    }
    EXPECT_EQ(atlas.UploadedTexels(), uploaded);

    // With no page allowed the atlas has to start over during the frames. The text must still be
    // drawn, and its glyphs are uploaded again, so the running count rises.
    atlas.maxPages = 0; // a long session
    Frames();
    EXPECT_GT(Renderer::Get().Collect().vertices, 4 * 4);
    EXPECT_GT(atlas.UploadedTexels(), uploaded);
}

class TextPicture : public WithStyle<PictureTest> {};

TEST_F(TextPicture, ShowsGradientOutlineAndTags) {
    auto& text = SceneObject::Create("Text").Add<Text>();
    text.SetStyle("number");
    text.SetFontSize(144);
    text.SetText("H<#0f0>H</color>H");
    Box box = text.TextBox();
    // Three equal letters make each a third of the box, with centres at -letter, 0 and letter. At
    // height 0 the points hit the crossbar of the H, halfway between yellow and red: (1, 0.5, 0).
    float letter = box.Width() / 3, pixel = 1 / PixelsPerUnit;
    text.SetVisibleCharacters(2);
    ExpectPixels({{"half way down the first", {-letter, 0}, {1, 0.5f, 0, 1}},
                  {"the second has its own colour", {0, 0}, Green},
                  {"the third is not there yet", {letter, 0}, Color::Black()},
                  {"the outline beside the first", {box.min.x - 5 * pixel, 0}, Blue},
                  {"beyond the outline", {box.min.x - 25 * pixel, 0}, Color::Black()}});
}

}
