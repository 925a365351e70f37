/*
 * Tests how CRM popups are parsed, the small text helpers around them and the decoding of video
 * files, without a game server. The popup tests hand key-value data to OV_CRMPopupModel::Parse and
 * look at the finished model, in which tags are already filled in and unusable entries left out.
 * The video tests open their sample film by a relative path, so they must run from the directory
 * that holds tests.
 */
#include "app/features/crm/CrmTexts.h"
#include "app/features/crm/OV_CRMPopupModel.h"
#include "runtime/video/VideoFile.h"
#include "tests/Fixture.h"

#include <filesystem>
#include <fstream>

using namespace App;

namespace {

CrmPopupModelPtr Parse(std::string_view json) {
    return OV_CRMPopupModel::Parse(KeyValueObject::FromJson(Json::Parse(json)));
}

}

TEST(CrmModel, OnlyTheFirstTagOfATextIsReplaced) {
    auto offer = KeyValueObject().Put("price", 4.99).Put("was_price", 5.0).Put("total_value", 1.5e6);
    offer.Put("title", "<bonus>");
    // The first tag decides what is replaced, at each place where it occurs: <price> turns into
    // 4.99 twice while <was_price> stays. An unknown first tag such as <b> becomes nothing and
    // still uses up the turn, so the <bonus> behind it remains.
    for (auto [text, shown] : {std::pair{"<price> <was_price> <price>", "4.99 <was_price> 4.99"},
                               {"$<was_price>", "$5"},
                               {"<value>", "1,500,000"},
                               {"<b>x</b> <bonus>", "x</b> <bonus>"},
                               {"<bonus>!", "2,500!"},
                               {"1 < 2", "1 < 2"}}) {
        auto model =
            OV_CRMPopupModel::Parse(KeyValueObject().Put("offer_2", offer).Put("b_coins", 2500.0).Put("txt_1", text));
        EXPECT_EQ(model->Text1, shown);
        // The popup's 2,500 coins do not reach the title of an offer, which has no b_coins of its
        // own and shows 0. A lone offer_2 moves up to index 0.
        EXPECT_EQ(model->Offers.at(0).Title, "0");
    }
}

TEST(CrmModel, AWrongKindCostsThatKeyAlone) {
    Log::Capture log;
    // A number written as text falls back to 0 and an offer that is no object is dropped, while
    // template_id beside them is still read.
    auto model = Parse(R"({"popup_id": "7", "template_id": 3, "timer": 0, "offer_1": 5})");
    EXPECT_EQ(model->PopupID, 0);
    EXPECT_EQ(eTemplates(model->TemplateID), eTemplates::RegularOfferTemplate3);
    EXPECT_EQ(model->TimeLeft, 0);
    EXPECT_TRUE(model->HasCloseButton && model->Offers.empty());
}

TEST(CrmModel, PrizeLinesLeaveOutWhatIsWorthNothing) {
    // Of four entries one is left: "coins" is trimmed and takes its value from b_coins, "vips" and
    // "gems" have no amount, and 5 is not text.
    auto model = OV_CRMPopupModel::Parse(
        KeyValueObject().Put("b_coins", 500.0).Put("first_line", KeyValueArray{" coins ", "vips", "gems", 5}));
    ASSERT_EQ(model->ExtraBenefitsTop.size(), 1u);
    EXPECT_EQ(model->ExtraBenefitsTop[0].BenefitValue, 500);
}

TEST(CrmTexts, ReadAndWrite) {
    using namespace CrmTexts;
    EXPECT_EQ(TimeLeft(90061), "25:01:01");
    // One second below ten days (864,000 seconds) is still written as hours, which run past 24.
    EXPECT_EQ(TimeLeft(863999), "239:59:59");
    EXPECT_EQ(TimeLeft(864000), "10 days left");
    EXPECT_EQ(Footer("Line one/nnew line/more"), "Line one\new line");
    EXPECT_EQ(PopupIds("12, 14"), (std::vector{12, 14}));
    // One bad entry voids the whole list instead of being skipped.
    EXPECT_FALSE(PopupIds("12,x,14"));
    EXPECT_EQ(MachineKey("Rome_HR"), "MachineRome");
    EXPECT_TRUE(IsMailAddress("abc@mail.de"));
    for (auto* wrong : {"ab@mail.de", "abc@ma.de", "abc@mail", "abc"})
        EXPECT_FALSE(IsMailAddress(wrong)) << wrong;
    for (auto* unsafe : {"file:///http/a.mp4", "https://a/..", "https://a/"})
        EXPECT_EQ(VideoPath(unsafe), "") << unsafe;
}

// One second of red, then two of blue, 426 pixels wide.
TEST(VideoFile, GivesEveryPictureAtItsTimeAndTheWholeSound) {
    VideoFile video("tests/features/crm/red-blue.mp4");
    EXPECT_NEAR(video.Length(), 3, 0.1);
    int frames = 0;
    for (; auto frame = video.NextFrame(); ++frames) {
        // Column 425 is the last of 426, where a wrong row length or padding would show first.
        const Color color = frame->picture.At(425, 10);
        // With 30 frames in three seconds the last red one is due at 0.9 and the first blue one at
        // 1.0. The limit of 0.99 leaves room for rounding.
        EXPECT_NEAR(frame->time < 0.99 ? color.r : color.b, 1, 0.05) << frame->time;
    }
    EXPECT_EQ(frames, 30);
    EXPECT_NEAR(double(video.ReadSoundTracks().at(0).size()) / 2 / VideoFile::SoundRate, 3, 0.1);
}

TEST(VideoFile, APlaylistThatIsNamedLikeAFilmOpensNothing) {
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("playlist-{}", getpid());
    std::filesystem::create_directories(folder);
    std::filesystem::copy_file("tests/features/crm/red-blue.mp4", folder / "other.mp4");
    // The temporary stream closes at the end of this statement, so the playlist is fully written
    // before it is opened. The film it names does exist, so a missing file cannot be the reason
    // for the error.
    std::ofstream(folder / "film.mp4") << "ffconcat version 1.0\nfile other.mp4\n";
    EXPECT_THROW(VideoFile(folder / "film.mp4"), AsyncError);
    std::filesystem::remove_all(folder);
}
