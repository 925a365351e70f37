/*
 * Feeds server answers as JSON into the response services and checks what reaches the subscribers,
 * the player and the log. Send leaves running the frames to the test, while Outcome goes through
 * Says and reads the app's notes straight after it. Those notes form one list in the order of
 * events, so "failed, OopsPopup" also tells which came first. The last tests need no fixture and
 * call WithoutSecrets or the JSON conversion of the models directly.
 */
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/net/WithoutSecrets.h"
#include "app/net/models/AccountResponses.h"
#include "app/net/models/ContentResponses.h"
#include "app/net/models/ProfileResponses.h"
#include "app/net/models/RoomResponses.h"
#include "app/net/models/StoreResponses.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/SmartfoxToClientParser.h"
#include "app/net/responses/SpinSessionBaseResponseService.h"
#include "app/net/responses/WOTDataResponseService.h"
#include "tests/app/net/ServerTest.h"

namespace Tests {

namespace {

// Has no braces around it, so that it can be put among other fields. Fields cannot be dropped at
// will: with "lvl" alone, reading the login stops at the missing gems, as a test below shows.
constexpr std::string_view Profile =
    R"("profile": {"lvl": 3, "gems": 0, "hb_time": 60, "name": "Ann", "hb_count": 1, "cash": 1500.5, "xp_percentage": 45})";

// The text goes in front of the closing brace, so unless it is empty it has to begin with a comma,
// as in , "update_required": 1.
std::string LoginWith(std::string_view more) {
    return "{" + std::string(Profile) + R"(, "preferences": {"sound": true})" + std::string(more) + "}";
}

class ResponsesTest : public ServerTest {
public:
    ResponsesTest() {
        container.Bind<ISessionSettingsDataManager>();
        container.BindNone<IBIManager, IRequestService, IMachineDataManager>();
        container.Start();
    }

    // What subscribers and the player notice of one answer.
    template <class T>
    std::string Outcome(std::string command, std::string_view json) {
        auto subscription = Answers<T>().Subscribe(owner, [this] { app.Note("published"); });
        Says(std::move(command), json);
        // Otherwise the subscription would live on into the next Outcome of the same type, and
        // "published" would be noted twice.
        subscription.Dispose();
        return app.TakeNotes();
    }
};

}

TEST_F(ResponsesTest, AnswersReachTheirSubscribersInTheOrderOfArrival) {
    std::string heard;
    Answers<RateUsBonusResponse>().Subscribe(
        owner, [&](auto& response) { heard += std::to_string(response.RateUsBonus) + " "; });
    Answers<ZoneLoginResponse>().Subscribe(owner, [&](auto& response) { heard += response.Profile.FullName + " "; });

    Send("GET_RATE_US_BONUS", R"({"rate_us_bonus": 1})");
    // Two million characters make this answer slower to read than those behind it. They still have
    // to wait for it, or "2 3" would be heard before "Ann".
    Send("ZONE_LOGIN", LoginWith(R"(, "lobby_bg": ")" + std::string(2'000'000, 'x') + "\"")); // takes a while to read
    Send("GET_RATE_US_BONUS", R"({"rate_us_bonus": 2})");
    Send("GET_RATE_US_BONUS", R"({"rate_us_bonus": 3})");
    EXPECT_EQ(heard, "") << "never in the frame of the message";
    Frames();
    EXPECT_EQ(heard, "1 Ann 2 3 ");
}

TEST_F(ResponsesTest, WhatCannotBeReadIsOneErrorInTheLogAndNothingElse) {
    for (std::string_view json : {
             R"({})",
             R"({"profile": null, "preferences": {}})",
             R"({"profile": {"lvl": 3}, "preferences": {}})",
             R"({"profile": [], "preferences": {}})",
             R"({"profile": 7, "preferences": {}})",
         })
        EXPECT_EQ(Outcome<ZoneLoginResponse>("ZONE_LOGIN", json), "") << json;
    // One error for each of the five answers above, so no later stage may complain a second time
    // about the same answer.
    EXPECT_EQ(log.Count(Log::Level::Error), 5);
    EXPECT_TRUE(log.Has("Response deserialization error: profile.gems: missing"));

    auto& service = container.Resolve<WOTDataResponseService>();
    // Goes straight to the service instead of through Says. The error is looked for after a frame,
    // and it quotes the text that could not be read.
    service.Deserialize("not JSON at all");
    Frames();
    EXPECT_EQ(log.Count(Log::Level::Error), 6);
    EXPECT_TRUE(log.Has("not JSON at all"));
}

TEST_F(ResponsesTest, ServicesDecideWhatIsPublished) {
    using Login = ZoneLoginResponse;
    EXPECT_EQ(Outcome<Login>("ZONE_LOGIN", LoginWith("")), "published");
    // A 1 stops the login: there is a popup and no publication. The 2 below lets it through and
    // just sets ShowSoftUpdate, and the wheel data inside that login is published ahead of the
    // login itself.
    EXPECT_EQ(Outcome<Login>("ZONE_LOGIN", LoginWith(R"(, "update_required": 1)")), "ForceUpdatePopup");
    Answers<WOTDataResponse>().Subscribe(owner, [this] { app.Note("wheel"); });
    EXPECT_EQ(Outcome<Login>("ZONE_LOGIN", LoginWith(R"(, "update_required": 2, "wot_data": {"jackpot": {}})")),
              "wheel, published");
    EXPECT_TRUE(container.Resolve<ISessionSettingsDataManager>().ShowSoftUpdate.Value());

    using Bonus = CollectBonusResponse;
    // A balance of 0 is a good answer. It is the missing field that brings the popup, and a
    // missing success does the same.
    EXPECT_EQ(Outcome<Bonus>("COLLECT_BONUS", R"({"success": true, "balance": 0})"), "published");
    EXPECT_EQ(Outcome<Bonus>("COLLECT_BONUS", R"({"success": true})"), "hide popup, GenericPopup");
    EXPECT_EQ(Outcome<Bonus>("COLLECT_BONUS", R"({"balance": 5})"), "hide popup, GenericPopup");

    EXPECT_EQ(Outcome<LocalizationDataResponse>("GET_LOCALIZATION", "{}"), "");
    EXPECT_EQ(Outcome<LocalizationDataResponse>("GET_LOCALIZATION", R"({"localization_data": ""})"), "published");
    EXPECT_EQ(Outcome<RegionalBanDataResponse>("RESTRICTED_REGION", "{}"), "published, RegionalBanScreen");
    EXPECT_EQ(Outcome<RoomStatusResponse>("ROOM_STATUS", "{}"), "published");
    container.Resolve<ISessionSettingsDataManager>().HideSocialPanel.Set(true);
    EXPECT_EQ(Outcome<RoomStatusResponse>("ROOM_STATUS", "{}"), "");
}

TEST_F(ResponsesTest, AFailedJoinLeadsBackFromItsOwnMachineOnly) {
    EXPECT_EQ(Outcome<JoinRoomResponse>("JOIN_ROOM", R"({"seat": 1})"), "OopsPopup");
    app.IsInMachine().Set(true);
    // That join failed before the player was in a machine, so these frames must not bring a
    // belated return to the lobby from the machine entered since.
    Frames(5);
    EXPECT_EQ(app.TakeNotes(), "");
    EXPECT_EQ(Outcome<JoinRoomResponse>("JOIN_ROOM", R"({"seat": 1})"), "leave for the lobby, OopsPopup");
    EXPECT_EQ(Outcome<JoinRoomResponse>("JOIN_ROOM", R"({"m_info": {}})"), "published");
}

TEST_F(ResponsesTest, AFailedSpinStopsTheReelsWhateverWentWrong) {
    auto& spins = container.Resolve<SpinSessionBaseResponseService>();
    spins.OnSpinFailed().Subscribe(owner, [this] { app.Note("failed"); });
    app.IsInMachine().Set(true);

    auto spin = [this](std::string_view json) { return Outcome<SpinSessionResponse>("SES_SPIN", json); };
    // rawSesData has to be a text that holds JSON. The same braces sent as a real object cannot be
    // read, and the spin then ends just like one answered with an error.
    EXPECT_EQ(spin(R"({"rawSesData": "{}"})"), "published");
    EXPECT_EQ(spin(R"({"error": ""})"), "failed, OopsPopup, close machine");
    EXPECT_EQ(spin(R"({"rawSesData": {}})"), "failed, OopsPopup, close machine") << "unreadable";
    app.isFirstTime = true;
    EXPECT_EQ(spin(R"({"error": "no"})"), "failed");
}

TEST_F(ResponsesTest, PromotionalPopupsReachTheBusAsTheyCame) {
    EventsManager bus;
    container.BindInstance(bus);
    container.Bind<SmartfoxToClientParser>();
    container.Start();
    container.Resolve<SmartfoxToClientParser>().GetPopupsResponseReceived().Subscribe(
        owner, [this] { app.Note("popups are there"); });
    bus.MapCommand(NotificationNames::c_ParseGetPopups, [this](auto& message) { app.Note(message.command); });
    // The bus hears of the answer first, then the parser's own subscribers, then those of the
    // response.
    EXPECT_EQ(Outcome<PopupsResponse>("GET_POPUPS", "{}"), "GET_POPUPS, popups are there, published");
    Says("GET_DEEP_LINK_BONUS", "{}");
    Says("GET_LOCALIZATION", "{}");
    EXPECT_EQ(app.TakeNotes(), "GET_DEEP_LINK_BONUS");
}

TEST_F(ResponsesTest, TheLogHasEveryAnswerButNoSecret) {
    Says("ZONE_LOGIN", LoginWith(R"(, "auth_token": "SECRET")"));
    // An answer that cannot be read leaves an error in the log, and the secret must not slip in
    // that way either.
    Says("ZONE_LOGIN", R"({"auth_token": "SECRET", "profile": null})");
    Says("ZONE_LOGIN", LoginWith(R"(, "auth_token": {"token": ["SECRET"]})"));
    Says("SOMETHING_NEW", R"({"wrapped": "{\"auth_token\":\"SECRET\"}"})");
    Says("ROOM_KEEP_ALIVE", R"({"kept": "alive"})");
    Says("LEAVE_ROOM", "{}");
    EXPECT_TRUE(log.Has("SOMETHING_NEW"));
    EXPECT_TRUE(log.Has("EMPTY JSON!"));
    EXPECT_FALSE(log.Has("kept"));
    EXPECT_FALSE(log.Has("SECRET"));
}

TEST(WithoutSecrets, LeavesOutTheValuesOfSecretKeysAtEveryDepth) {
    struct Case {
        std::string_view text, shown;
    };
    // The text does not have to be whole or even JSON: a value that is cut short and a plain
    // "password: x" are replaced too. A value ends where its string, number or bracket ends, so
    // neither an escaped quote nor the "}" inside the list ends it early. The key has to match as
    // a whole, which is why my_auth_token_count keeps its 3, and spaces around the colon stay as
    // they were.
    for (auto& [text, shown] : {
             Case{R"({"a":1,"auth_token":"x\"y","b":2})", R"({"a":1,"auth_token":...,"b":2})"},
             Case{R"({"fb_token" : {"a":["}",1]},"b":2})", R"({"fb_token" : ...,"b":2})"},
             Case{R"({"receipt":12,"b":2})", R"({"receipt":...,"b":2})"},
             Case{R"({"t":"{\"generatedKey\":\"x\\\"y\",\"b\":2}"})", R"({"t":"{\"generatedKey\":...,\"b\":2}"})"},
             Case{R"({"authToken":"cut sho)", R"({"authToken":...)"},
             Case{R"({"my_auth_token_count":3,"token":"no secret"})",
                  R"({"my_auth_token_count":3,"token":"no secret"})"},
             Case{"at 10:30, password: x", "at 10:30, password: ..."},
             Case{"auth_token:", "auth_token:"},
         })
        EXPECT_EQ(WithoutSecrets(std::string(text)), shown);
}

TEST(ResponseModels, ReadWhatTheServerSends) {
    auto login = FromJson<ZoneLoginResponse>(Json::Parse(LoginWith(R"(,
        "settings": {"machine_jackpot_poll_interval_sec": null}, "update_required": "SOFT_UPDATE",
        "lobbies": [{"name": "All", "tiles_config": {"1": [], "0": [{"clientName": "Duck"}]}}],
        "promo_boxes": {"2": [{"bg": "b"}], "1": []}, "unknown": 1)")));
    // The null in the answer counts like a missing field, so the default of 30 remains.
    EXPECT_EQ(login.Settings.JackpotPoolIntervalSec, 30);
    EXPECT_EQ(login.UpdateRequired, ZoneLoginResponse_UpdateRequired::SOFT_UPDATE);
    // Tiles are sorted by key: "0" comes first although "1" was sent before it. PromoBoxes keep
    // the order of arrival, so there "2" stays in front of "1".
    EXPECT_EQ(login.Lobbies.at(0).Tiles.begin()->second.at(0)->ClientName, "Duck");
    EXPECT_EQ(login.PromoBoxes.begin()->first, "2");
    EXPECT_FALSE(login.RoomData);

    auto profile = FromJson<ProfileDataResponse>(
        Json::Parse(R"({"tier": {"t": {"id": 1, "name": "now"}, "next": {"id": 2}}, "hi_w": 9223372036854775807})"));
    EXPECT_EQ(profile.TierData->Current.Name, "now");
    EXPECT_EQ(profile.TierData->Next.Id, 2);
    // The largest 64-bit integer has to come through exactly; on a way through double it would be
    // rounded up to 2^63, which no longer fits.
    EXPECT_EQ(profile.HighestWin, std::numeric_limits<int64_t>::max());

    EXPECT_EQ(FromJson<RoomSpinResponse>(Json::Object()).WinType, RoomWinType::Lose);
    auto levels = FromJson<LevelUpResponse>(
        Json::Parse(R"({"tier": 1, "lvlUp": 5, "levels": [{"hourly": 1, "daily": true, "popup": 1}]})"));
    EXPECT_EQ(levels.Levels.at(0).TotalBenefits(), 2);
}

TEST(ResponseModels, ASpinTravelsThroughTheEngineAsJson) {
    constexpr std::string_view json =
        R"({"rawSesData":"{}","newBalance":5,"winType":3,"jackpot_won":{"coins":7,"type":"minor"}})";
    std::string written = ToJson(FromJson<SpinSessionResponse>(Json::Parse(json))).View().Write();
    // Parts that the answer did not have must not be written. An error in the text would matter
    // most, since a spin answer with one is treated as a failed spin.
    EXPECT_EQ(written.find("chest"), std::string::npos);
    EXPECT_EQ(written.find("error"), std::string::npos);
    auto again = FromJson<SpinSessionResponse>(Json::Parse(written));
    EXPECT_EQ(again.WinType, WinTypes::BigWin);
    EXPECT_EQ(again.JackpotWin->Type, "minor");
    EXPECT_EQ(again.RawEngineData, "{}");
}

}
