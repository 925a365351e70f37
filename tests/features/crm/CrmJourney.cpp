/*
 * Plays the popups of the CRM from their arrival to the coins they bring. A popup comes from the
 * server through Show, or straight into the client's queue through ComeUnasked, and is then shown,
 * tapped and closed like a player would do it. The queue shows one at a time behind a dimmer, and
 * WaitUntilFree marks the point where it has run empty. Payments are checked by noting the
 * server's coins first and comparing them afterwards, often with an answer lost, refused or late
 * in between.
 */
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/start/Services.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/bonuscodes/IBonusManager.h"
#include "app/features/crm/CrmPopup.h"
#include "app/features/crm/ICrmManager.h"
#include "app/features/crm/IPopupEventsManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/stage/Turns.h"
#include "runtime/device/Device.h"
#include "runtime/device/Notifications.h"
#include "runtime/device/PlatformScript.h"
#include "runtime/sound/SoundSource.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/runtime/net/WebPeer.h"
#include "tests/server/ServerData.h"

#include <thread>

using namespace App;

// Show, Follow and Collect each cover one stretch of a popup's life, so that a journey reads as a
// list of what the player meets. The test server's own data supplies the expected amounts.
struct CrmJourney : Tests::RoadJourney {
    // The second argument replaces single fields of the stored popup and is pasted in as raw JSON,
    // so it has to be a valid object.
    void Show(int id, std::string_view with = "{}") {
        Order("popup", fmt::format(R"({{"id": {}, "with": {}}})", id, with));
    }
    void See(const std::string& popup, std::string_view picture) {
        WaitFor(popup + "/Board");
        Advance(0.5, 0.1);
        Picture(picture);
    }
    // The dimmer alone isn't enough: the manager also has to report that it has nothing in hand.
    void WaitUntilFree() {
        WaitUntilGone("CrmView/Canvas/Dimmer");
        EXPECT_FALSE(Get<ICrmManager>().IsProcessingPopups.Value());
    }
    // Skips the server and enqueues a popup that the player hasn't asked for. It appears as a
    // RegularOffer, which is what the journeys look for afterwards. With a picture address it has
    // to load that first.
    void ComeUnasked(std::string picture = {}) {
        const auto popup = std::make_shared<OV_CRMPopupModel>();
        popup->Triggers = {"realtime_lobby_machines"};
        popup->BackgroundImgURL = std::move(picture);
        Get<ICrmManager>().EnqueuePopup(popup);
    }
    // Fits popups that open as a RegularOffer; any other name would leave the tap without a
    // target.
    void Follow(int id, std::string_view with = "{}") {
        Show(id, with);
        Tap("RegularOffer/Board/Go/Button");
        WaitUntilGone("RegularOffer");
    }
    // Takes the amount as it is displayed, with commas, such as "7,000".
    void Collect(std::string_view amount) {
        WaitToRead("LinkBonus/Board/Amount", amount);
        Tap("LinkBonus/Board/Go/Button");
        WaitUntilGone("LinkBonus");
    }

    // The gift of promotion 3, the one that Show(3) brings as a SegmentedBonus.
    const int64_t LuckyDay = Tests::Promotion(3)["gift"].Integer();
};

TEST_F(CrmJourney, EveryTemplateShowsItsPopupOneAfterTheOther) {
    const std::pair<int, std::string> popups[] = {{1, "RegularOffer"}, {16, "RegularOffer"},  {2, "TripleOffer"},
                                                  {4, "PictureOffer"}, {6, "SingleOffer"},    {7, "SpinGoals"},
                                                  {8, "WinGoals"},     {10, "BenefitsOffer"}, {12, "BenefitsOffer"}};
    for (auto& [id, name] : popups)
        Show(id);
    // A second loop, so that the whole queue stands before the first popup is closed. The order of
    // the list is then the order in which they must appear.
    for (auto& [id, name] : popups) {
        See(name, fmt::format("{}-{}", name, id));
        EXPECT_TRUE(Find("CrmView/Canvas/Dimmer"));
        Tap(name + "/Board/Close");
    }
    WaitUntilFree();

    Show(9);
    // Submitting the empty form shows the error without a request, so a single one is counted
    // after the valid address.
    Tap("Form/Submit");
    See("GetMail", "mail-invalid");
    Tap("Form/Field");
    Type("ann@mail.org");
    Tap("Form/Submit");
    See("GetMail", "mail-thanks");
    EXPECT_EQ(Requests("SEND_USER_EMAIL"), 1);
    Tap("Thanks/Done");
    WaitUntilFree();
}

TEST_F(CrmJourney, WhatsHotOffersSomethingThatCanBeBought) {
    const int64_t before = CoinsOnServer();
    Tap("WhatsHotButton");
    const int64_t pack = Tests::Promotion(2)["offer_2"]["total_value"].Integer();
    WaitToRead("Offers/Second/Value", NumberExtensions::FormatWithCommas(pack));
    // The first attempt is cancelled, its message is dismissed, and the offer must still be there
    // to buy. The fault is taken back before the second attempt, which would otherwise fail as
    // well.
    PlatformScript::Get().purchaseFault = PurchaseFault::Cancelled;
    Tap("Offers/Second/Go/Button");
    Tap("Content/Go/Button");
    PlatformScript::Get().purchaseFault.reset();
    Tap("Offers/Second/Go/Button");
    WaitUntilFree();
    Tap("Go/Collect");
    ExpectServersBalance();
    EXPECT_EQ(CoinsOnServer(), before + pack);
}

TEST_F(CrmJourney, WhoAsksDoesNotWaitForThePicturesOfWhatComesByItself) {
    const auto expectSoon = [this](std::string_view view) {
        const auto isThere = [this, view] {
            std::this_thread::sleep_for(std::chrono::milliseconds(10)); // the clock does not wait for the server
            return Find(view) != nullptr;
        };
        WaitUntil(view, isThere, 8);
    };
    Advance(2);
    world.waitsForPending = false; // one never comes
    {
        Tests::WebPeer silent;
        // Promises two bytes and sends one, so the download stays open for as long as the peer
        // lives.
        silent.Set("/none.png", "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n~");
        ComeUnasked(silent.Address("/none.png"));
        Advance(0.1);
        Tap("WhatsHotButton");
        expectSoon("TripleOffer/Board");
        Tap("TripleOffer/Board/Close");
        WaitUntilGone("TripleOffer");
        // The changed query makes this a different address from the first picture's.
        ComeUnasked(silent.Address("/none.png?again"));
        Order("scratchCard");
        expectSoon("ScratchCardPopup");
    }
    // Switched back after the block has destroyed the peer. Before that, the world would wait for
    // a download that can't finish.
    world.waitsForPending = true;
    Advance(11);
    EXPECT_FALSE(Find("RegularOffer")) << "on top of the card";
    Tap("ScratchAll");
    Tap("Summary/Collect");
    Tap("RegularOffer/Board/Close");
}

TEST_F(CrmJourney, AnOfferThatWaitsForItsTurnComesAtOnceWhenItIsAskedFor) {
    Offer("crm");
    Order("change", R"({"Level": 4, "Features": {"crm": {"HasSpun": true, "TimesAsked": 1,
                                                         "Shown": {"lucky_day": 99999999999}}}})");
    CloseApp();
    EnterLobby();
    // Uses up the turns that popups may take in a row, so whatever comes unasked has to wait.
    Get<Turns>().Take(Turns::MostInARow);
    Order("wot", R"({"day": 3})"); // the wheel waits for its turn too
    Advance(3);
    EXPECT_FALSE(Find("SingleOffer"));
    Tap("WhatsHotButton");
    WaitFor("SingleOffer/Board", 3);
    Tap("SingleOffer/Board/Close");
    WaitUntilGone("SingleOffer");
    // Lets a free moment pass and two seconds more, in which the offer could come a second time
    // through its old place in the queue.
    Advance(Turns::FreeMoment + 2, 0.1);
    EXPECT_FALSE(Find("SingleOffer")) << "once more";
}

TEST_F(CrmJourney, AnOfferThatComesWhileTheStoreLoadsWaitsUntilItIsLeft) {
    Advance(2);
    Tap("StoreButton");
    WaitUntil("it loads", [this] { return Get<ILoadingManager>().CrownLoadingVisible.Value(); });
    // Arrives between the tap and the open store, so it has to stay back until the store is
    // closed.
    ComeUnasked();
    WaitFor("Line5/Buy");
    Advance(1, 0.1);
    Tap("StoreScreen/Close");
    Tap("RegularOffer/Board/Close");
}

TEST_F(CrmJourney, WhoCannotPayTheBetIsToldEachTime) {
    Order("change", R"({"Coins": 1000})");
    CloseApp();
    Offer("crm");
    EnterLobby();
    Open();
    for (int i = 0; i < 2; ++i) {
        while (Read("bbBetAmountText") != "2,000")
            Tap("MoreBet");
        // With no turn left, the unasked popup stays behind the one that the player's own tap on
        // spin calls up.
        Get<Turns>().Take(Turns::MostInARow);
        ComeUnasked();
        Tap("Bar/Spin");
        Tap("PictureOffer/Board/Close");
        Tap("RegularOffer/Board/Close"); // in its turn
        WaitUntilFree();
        // The bet was 2,000 with 1,000 coins in hand; closing the offer brings it down to one that
        // can be paid.
        EXPECT_EQ(Read("bbBetAmountText"), "500") << "as the offer promises";
        Advance(5);
    }
    EXPECT_EQ(Requests("SES_SPIN"), 0);

    Tap("LessBet");
    Get<IRequestService>().SendGetPopupsRequest("low_balance"); // whose answer comes too late
    Tap("PictureOffer/Board/Close");
    WaitUntilFree();
    // The same offer finds a bet of 200 here, already below its 500, and has to leave it alone.
    EXPECT_EQ(Read("bbBetAmountText"), "200") << "no bet is raised";

    while (Read("bbBetAmountText") != "1,000")
        Tap("MoreBet");
    // The bet of 1,000 takes the last coins. The bonus may come after the reels have settled, not
    // while they can still win.
    Spin("lose");
    Advance(1.5);
    EXPECT_TRUE(IsSpinning());
    EXPECT_FALSE(Get<ICrmManager>().IsProcessingPopups.Value()) << "the last coins may still win";
    Tap("SegmentedBonus/Board/Go/Button");
    WaitUntilFree();
}

TEST_F(CrmJourney, AMissedBonusThenACodeArePaidOnceEach) {
    const int64_t before = CoinsOnServer();
    Order("missedBonus", R"({"coins": 7000})");
    // The code arrives through an opened notification right after the start, when the login's
    // missed bonus is about to be told too.
    const auto restartWithCode = [&] {
        CloseApp();
        StartApp();
        PlatformScript::Get().notificationOpened.OnNext(R"({"extras": {"bonus_code": "MOONLIGHT"}})");
    };
    restartWithCode();
    See("LinkBonus", "missed");
    Collect("7,000");
    const int64_t coded = Tests::ServerData("crm")["codes"]["MOONLIGHT"]["coins"].Integer();
    Collect(NumberExtensions::FormatWithCommas(coded));
    ExpectServersBalance();
    restartWithCode();
    // The code has been used, so the second attempt brings a refusal and no coins.
    WaitToRead("RegularOffer/Board/Title", "THIS GIFT IS GONE");
    Tap("RegularOffer/Board/Go/Button");
    WaitUntilFree();
    EXPECT_EQ(CoinsOnServer(), before + 7000 + coded);
}

TEST_F(CrmJourney, AGiftThatWasLeftUncollectedComesOnceTheNextDay) {
    Offer("crm");
    Order("change", R"({"Level": 3, "Features": {"crm": {"HasSpun": true}}})");
    CloseApp();
    EnterLobby();
    const int64_t before = CoinsOnServer();
    WaitToRead("SegmentedBonus/Board/Amount", NumberExtensions::FormatWithCommas(LuckyDay));
    CloseApp();
    // Twenty-five hours reach the next day, where the gift left open returns as a LinkBonus with
    // the same amount.
    Skip(std::chrono::hours(25));
    EnterLobby();
    Collect(NumberExtensions::FormatWithCommas(LuckyDay));
    Advance(10, 0.1);
    EXPECT_FALSE(Find("CrmView/Canvas/Dimmer"));
    // Paid once, though the gift was shown on both days.
    EXPECT_EQ(CoinsOnServer(), before + LuckyDay);
}

TEST_F(CrmJourney, WhatFailsLeavesAWayOut) {
    Show(1, R"({"template_id": 11})");
    Show(23);                                // no ad is available
    Show(6, R"({"lasts": 0, "timer": -1})"); // over before it came
    // Has neither a picture nor a close button, so its two-second timer is the way out.
    Show(6, R"({"lasts": 0, "timer": 2, "has_close_btn": false, "bg_img": "none.webp"})");
    See("SingleOffer", "no-picture");
    WaitUntilFree();

    Show(3);
    See("SegmentedBonus", "bonus");
    // There is no way to close the bonus at first. After the refused collect its message is
    // dismissed, and then the close button can be tapped.
    EXPECT_FALSE(Find("SegmentedBonus/Board/Close"));
    Order("answer", R"({"command": "COLLECT_BONUS", "params": {"success": false}})");
    Tap("SegmentedBonus/Board/Go/Button");
    Tap("Content/Go/Button");
    Tap("SegmentedBonus/Board/Close");
    WaitUntilFree();
    Show(3, R"({"popup_name": "another"})"); // the refused attempt does not fly with this one
    Tap("SegmentedBonus/Board/Go/Button");
    WaitUntilFree();

    // One film is missing and the other file is a picture. In both cases a close button has to
    // appear although the popup asks for none.
    for (std::string_view file : {"none.mp4", "promo-duck.webp"}) {
        Show(11, fmt::format(R"({{"video_url": "{}", "play_option": "", "has_close_btn": false}})", file));
        Tap("Video/Board/Close");
        WaitUntilFree();
    }
}

TEST_F(CrmJourney, AFilmPlaysWithItsSoundAndShowsItsButtonNearTheEnd) {
    Show(11);
    See("Video", "cover");
    Tap("Video/Board/Cover");
    WaitUntilGone("Video/Board/Cover");
    auto* sound = WaitFor("Video/Board").Get<SoundSource>();
    // Stops here when there is no sound source, because the next line uses the pointer.
    ASSERT_TRUE(sound);
    EXPECT_TRUE(sound->IsPlaying() && !sound->IsMuted());
    // The button is still hidden after 5.5 seconds and is there one second later.
    Advance(5.5, 0.1);
    EXPECT_FALSE(Find("Video/Board/Go"));
    Advance(1, 0.1);
    Picture("playing");
    Tap("Video/Board/Go/Button");
    WaitUntilFree();
}

TEST_F(CrmJourney, PopupsWaitForABigWinLeadToAMachineAndComeAfterIt) {
    // The events stand in for a real big win: both popups queue up behind it and come in order
    // once it has finished.
    EventsManager::Instance().Publish(NotificationNames::BigWinStarted, true);
    Show(7);
    Show(1, R"({"data_1": "MoonVault", "data_2": "101"})");
    Advance(3, 0.1);
    EXPECT_FALSE(Find("SpinGoals"));
    EventsManager::Instance().Publish(NotificationNames::BigWinFinished, true);
    Tap("SpinGoals/Board/Go/Button");
    Tap("RegularOffer/Board/Go/Button");
    WaitForTheMachine();

    Offer("crm");
    Order("change", R"({"Level": 2})");
    Spin("lose");
    WaitForTheEnd();
    Tap("HomeButton");
    WaitToRead("RegularOffer/Board/Title", "WYRMHOARD IS OPEN");
    Tap("RegularOffer/Board/Close");
    WaitUntilFree();
}

TEST_F(CrmJourney, AGoalThatIsReachedPaysInTheLobby) {
    int64_t prize = 0;
    // Looks the popup up by its name, so the expected prize follows the server's data.
    for (auto& [none, popup] : Tests::ServerData("crm")["popups"].Entries())
        if (popup["popup_name"].Text() == "spin_sprint") prize = popup["offer_1"]["btn_txt"].Integer();
    // The goal stands one short, so the single spin below reaches it. Its prize waits until the
    // player is back in the lobby.
    Order("change", R"({"Features": {"crm": {"Goals": {"spin_sprint": 49}}}})");
    Open();
    Spin("lose");
    WaitForTheEnd();
    const int64_t before = CoinsOnServer();
    Tap("HomeButton");
    Tap("SegmentedBonus/Board/Go/Button");
    WaitUntilFree();
    EXPECT_EQ(CoinsOnServer(), before + prize);
}

TEST_F(CrmJourney, AGiftThatIsToldOnTwoOccasionsComesOnce) {
    Order("change", R"({"Features": {"crm": {"Goals": {"spin_sprint": 49}}}})");
    Open();
    Spin("lose");
    WaitForTheEnd();
    // Closing the app in the machine skips the way through the lobby, so the next login is the
    // first to tell of the gift.
    CloseApp();
    EnterLobby(); // the login tells of a missed gift
    const int64_t before = CoinsOnServer();
    Get<IRequestService>().SendGetPopupsRequest("enter_lobby_exit_slot"); // and this of a goal's
    Tap("LinkBonus/Board/Go/Button");
    WaitUntilFree();
    // Long enough for a second popup with the same gift to come, had it been queued.
    Advance(Turns::FreeMoment + 2, 0.1);
    EXPECT_FALSE(Find("CrmView/Canvas/Dimmer"));
    EXPECT_GT(CoinsOnServer(), before);
}

TEST_F(CrmJourney, AClickIsReportedWithItsPopupAndTheSessionButNeverLogged) {
    struct Analytics : IBIManager {
        void SendBIEvent(std::string_view, std::string_view, std::string_view meta, TriggerType, bool log) override {
            told = Json::Parse(meta);
            // The report carries the session's id, so it must be sent with logging off.
            EXPECT_FALSE(log);
        }
        Json told;
    } analytics;
    Container services(&Get<Container>());
    services.BindInstance(analytics).As<IBIManager>();
    BindServices({"PopupEventsManager"}, services);
    Show(2);
    services.Resolve<IPopupEventsManager>().ButtonClick(*WaitFor("TripleOffer").Get<CrmPopup>(), "2");
    EXPECT_EQ(analytics.told["source"].Text(), "CRM");
    EXPECT_EQ(analytics.told["button_clicked_name"].Text(), "2");
    EXPECT_EQ(analytics.told["data"]["btn_lnk"].Integer(), 10);
    EXPECT_NE(analytics.told["session_id"].Text(), "");
}

TEST_F(CrmJourney, LinksLeadWhereTheySay) {
    std::string opened;
    // The comma operator stores the address and then reports success. The opener refers to a local
    // string, so it is taken away again right after the link was followed.
    Device::SetUrlOpener([&](const std::string& url) { return opened = url, true; });
    Follow(18);
    Device::SetUrlOpener(nullptr);
    EXPECT_TRUE(opened.ends_with("/responsible-gaming.txt"));
    Show(1, R"({"timer": 3})");
    WaitFor("RegularOffer/Board");
    Advance(0.2, 0.05);
    EXPECT_EQ(Read("RegularOffer/Board/Timer"), "00:00:01"); // each start of the countdown takes a second
    Tap("RegularOffer/Board/Close");
    WaitUntilFree();
    Follow(17);
    WaitUntil("notifications are allowed", Notifications::AreAllowed);
    Offer("promoboxes");
    Offer("crm");
    Get<IRequestService>().GetPromoBoxes();
    WaitFor("Box1/Dots/Dot2/On");
    Advance(0.7, 0.1);
    Picture("box");
    Tap("Box1/Page");
    Tap("RegularOffer/Board/Go/Button");
    Tap("SingleOffer/Board/Close");
    Tap("BenefitsOffer/Board/Close");
    Offer("dailyrush");
    Get<IRequestService>().GetDailyAndGoldRush();
    Follow(16);
    Tap("Body/Close");
    WaitUntilGone("DailyRushPopup");
    Follow(13);
    Tap("StoreScreen/Close");
    WaitUntilFree();
    // After all these links the session's token must not have reached the log.
    EXPECT_FALSE(log.Has(Get<SmartFoxServerConnection>().SessionToken()));
}

TEST_F(CrmJourney, LinksLeadOutOfAMachine) {
    Open();
    Follow(15);
    Tap("Rate/NotNow");
    WaitUntilGone("RateUsPopup");
    Follow(1, R"({"data_1": "CinderOrchard", "data_2": "102"})");
    WaitUntil("the other one opens", [this] { return Session().MachineToLoad() == "CinderOrchard"; });
    WaitForTheMachine();
    Spin("small");
    // The changed link leads back to the lobby, even right after a spin.
    Follow(13, R"({"btn_lnk": 2})");
    WaitForTheLobby();
    ExpectServersBalance();
    Open();
    // Noted before the link is followed, because the gift shows on the screen only after the new
    // login.
    const int64_t before = CoinsOnServer();
    Follow(14);
    WaitUntil("the account's gift has come",
              [&] { return CoinsOnScreen() == before + Tests::ServerData("economy")["facebookBonus"].Integer(); });
    WaitForTheLobby();
    Follow(1);
    WaitToRead("GenericPopup/Panel/Content/Message", "This machine unlocks at level 2.");
    Advance(0.5, 0.1);
    Picture("locked");
    Tap("GenericPopup/Panel/Content/Go/Button");
    WaitUntilGone("GenericPopup");
    EXPECT_TRUE(CanTap("WyrmhoardTile"));
}

TEST_F(CrmJourney, AnAnswerThatIsLostUnderAPopupIsPaidOnce) {
    const int64_t before = CoinsOnServer();
    Show(3);
    // Waits until the button can be tapped before ordering the loss, so that it strikes the answer
    // to the collect and nothing sent earlier.
    WaitUntil("it can be tapped", [this] { return CanTap("SegmentedBonus/Board/Go/Button"); });
    Order("lose");
    Tap("SegmentedBonus/Board/Go/Button");
    WaitUntil("the next login has the coins", [&] { return CoinsOnScreen() == before + LuckyDay; });
    // The coins came with the login, not with the answer, so the popup is still open and is closed
    // by hand.
    Tap("SegmentedBonus/Board/Close");
    WaitUntilFree();

    Show(6);
    Tap("SingleOffer/Board/Go/Button");
    Advance(0.2, 0.1);
    Order("lose");
    Tap("Go/Collect");
    WaitUntilFree();
    // One gift and one pack: neither lost answer may lead to a second payment.
    EXPECT_EQ(CoinsOnServer(), before + LuckyDay + Tests::Promotion(6)["offer_1"]["total_value"].Integer());
}

TEST_F(CrmJourney, AGiftThatIsCollectedWithoutAConnectionComesWithTheNextOne) {
    const int64_t before = CoinsOnServer();
    Show(3);
    // The collect is sent into a broken connection and has to be made good on the next one,
    // without a missed gift being left over for later.
    TapAsTheConnectionDrops("SegmentedBonus/Board/Go/Button");
    WaitUntilFree();
    EXPECT_EQ(CoinsOnServer(), before + LuckyDay);
    EXPECT_FALSE(Get<IBonusManager>().Missed()) << "though the login in between has told it";
}

TEST_F(CrmJourney, APackWhoseVerdictComesLateIsOfferedNoMore) {
    Show(6);
    WaitUntil("it can be tapped", [this] { return CanTap("SingleOffer/Board/Go/Button"); });
    Order("withhold");
    Tap("SingleOffer/Board/Go/Button");
    Advance(0.5, 0.1);
    // After 26 seconds without a verdict a message tells the player so, and the offer stays. Once
    // "calm" lets the verdict through, the offer closes and the purchase is announced.
    Skip(std::chrono::seconds(26));
    Tap("GenericPopup/Panel/Content/Go/Button");
    EXPECT_TRUE(Find("SingleOffer"));
    Order("calm");
    WaitUntilGone("SingleOffer");
    WaitToRead("GenericPopup/Panel/Content/Message", "Your last purchase has arrived. Enjoy!");
    Tap("GenericPopup/Panel/Content/Go/Button");
    ExpectServersBalance();
}

TEST_F(CrmJourney, ACodeFromALinkIsPaidAlsoWhenItComesAfterTheLobby) {
    const int64_t before = CoinsOnServer();
    Get<IBonusManager>().SetBonus({"missed", 5}); // one without a popup stands in no other's way
    PlatformScript::Get().attributionNews.OnNext(
        {AttributionNews::Kind::Installed, R"({"is_first_launch": true, "bonus_code": "LUMAVEIL"})"});
    const int64_t coded = Tests::ServerData("crm")["codes"]["LUMAVEIL"]["coins"].Integer();
    Collect(NumberExtensions::FormatWithCommas(coded));
    EXPECT_EQ(CoinsOnServer(), before + coded);
    // Neither the code, in quotes as it stands in the link's data, nor the device's id may be
    // logged.
    EXPECT_FALSE(log.Has("\"LUMAVEIL\""));
    EXPECT_FALSE(log.Has(Device::GetFacts().id));
}

TEST_F(CrmJourney, APopupWaitsForTheLevelsOwn) {
    Offer("levelup");
    Open();
    // The experience is set just short of the next level, so the spin's own gain raises it.
    Order("change", R"({"Level": 4, "Xp": 1199})");
    Spin("lose");
    WaitFor("LevelUpPopup");
    Show(2);
    Advance(2, 0.1);
    // The offer has arrived but must not cover the level's popup; it follows once that is
    // collected.
    EXPECT_FALSE(Find("TripleOffer"));
    Tap("Collect");
    Tap("TripleOffer/Board/Close");
}
