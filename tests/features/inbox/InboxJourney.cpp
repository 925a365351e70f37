/*
 * Plays the inbox from the lobby button down to the coins, against a test server that takes
 * orders. SetUp ends only when the badge shows two letters, so a test starts from a known count.
 * Send has the server write a letter and Item finds the id it came under; the rows carry that id
 * as their name, so it also serves as the path for taps and reads. Payments are judged against a
 * balance taken earlier in the same test, on the server or on the screen.
 */
#include "app/core/texts/NumberExtensions.h"
#include "app/features/bonuscodes/IBonusManager.h"
#include "app/features/inbox/InboxManager.h"
#include "app/ui/stage/Turns.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

namespace Tests {

using App::NumberExtensions::FormatWithCommas;

class InboxJourney : public RoadJourney {
protected:
    // Expected amounts are read from the server data instead of being written here, so a changed
    // reward does not break the tests.
    static JsonView ActionOf(std::string_view letter) { return ServerData("inbox")["letters"][letter]["action"]; }
    const int64_t Gift = ActionOf("gift")["reward"]["coins"].Integer();

    void SetUp() override {
        Offer("inbox");
        EnterLobby();
        WaitToRead("InboxButton/Badge/Label", "2");
    }
    // An id begins with its kind, so the prefix is enough to find a letter. The search is repeated
    // until one turns up. If several match, the last one in the map's order is returned, which
    // need not be the newest.
    std::string Item(std::string_view kind) {
        std::string name;
        WaitUntil("the message has come", [&] {
            for (auto& [id, message] : Get<App::InboxManager>().InboxMessages())
                if (id.starts_with(kind)) name = id;
            return !name.empty();
        });
        return name;
    }
    // If a letter of this kind is already there, Item can return at once with the old one. Where
    // the id matters, the earlier letter has to be gone first.
    std::string Send(std::string_view kind) {
        Order("inbox", fmt::format(R"({{"kind": "{}"}})", kind));
        return Item(kind);
    }
    void OpenInbox() {
        Tap("InboxButton");
        WaitFor("Rows/Header");
        Advance(0.4, 0.05);
    }
};

TEST_F(InboxJourney, CountsWhatWasSeenPaysOnceAndEmpties) {
    const int64_t before = CoinsOnServer();
    const std::string gift = Item("gift"), news = Item("news"), offer = Send("offer");
    // The gift, the news and the offer make three. Opening the list counts the two that fit as
    // seen, which leaves 1 further down.
    WaitToRead("InboxButton/Badge/Label", "3");
    OpenInbox();
    Picture("messages");
    EXPECT_FALSE(Find(news + "/Action"));
    EXPECT_TRUE(Read(gift + "/Timer/Label").starts_with("23:59:"));
    WaitToRead("InboxButton/Badge/Label", "1"); // the third is cut off

    Order("twice");
    Tap(gift + "/Action");
    WaitUntilGone(gift);
    Advance(0.5, 0.05);
    Picture("offer");
    ExpectServersBalance();
    // The sum must be before + Gift and not before + 2 * Gift, whatever the order above did to the
    // exchange.
    EXPECT_EQ(CoinsOnServer(), before + Gift);
    // With the gift's row gone, the offer moves up into view, so the last unseen letter is counted
    // as seen too.
    WaitUntilGone("InboxButton/Badge");
    Tap(offer + "/Close");
    WaitUntilGone(offer);

    // Longer than any letter here lasts; the gift's timer began just under 24 hours.
    Skip(73h);
    WaitFor("Panel/Empty");
    Picture("empty");
    // A tap beside the panel closes the inbox.
    TapAt({-800, 0});
    WaitUntilGone("InboxView/Open");
    WaitToRead("InboxButton/Badge/Label", "1"); // the next gift
}

TEST_F(InboxJourney, WhatWasReadAndPutAwayStaysSoWhateverBecomesOfTheConnection) {
    const std::string offer = Send("offer");
    WaitToRead("InboxButton/Badge/Label", "3");
    Order("stall", R"({"seconds": 600})");
    world.waitsForPending = false; // the clock would wait for the answers
    OpenInbox();
    // No answer can arrive while the server stalls, so the row has to go, and stay away, on the
    // client's word alone.
    Tap(offer + "/Close");
    Advance(25, 0.1);
    Order("drop");
    world.waitsForPending = true;
    // Time for the new login, whose list must bring back neither the closed offer nor the unread
    // count.
    Advance(10, 0.1);
    EXPECT_FALSE(Find(offer));
    WaitUntilGone("InboxButton/Badge");
}

TEST_F(InboxJourney, ThatAGiftIsGoneStaysOnTheScreenHoweverOftenItIsTold) {
    // A refusal that no tap has asked for, so the test decides when and how often it arrives.
    auto refuse = [this] { Order("push", R"({"command": "COLLECT_BONUS", "params": {"success": false}})"); };
    refuse();
    SceneObject& told = WaitFor("GenericPopup");
    Advance(1);
    refuse();
    Advance(1);
    // The address is compared because a popup that closed and came again would be found under the
    // same name.
    EXPECT_EQ(Find("GenericPopup"), &told) << "and does not close and come again";
    Tap("GenericPopup/Panel/Content/Go/Button");
    WaitUntilGone("GenericPopup");
}

TEST_F(InboxJourney, ThePromisedGiftComesToALobbyThatStaysOpen) {
    const std::string gift = Item("gift");
    OpenInbox();
    Tap(gift + "/Action");
    WaitUntilGone("InboxButton/Badge");
    TapAt({-800, 0});
    Skip(17h); // to the next morning
    // The claimed gift has left, so the 1 is the new one alone, and Item below cannot pick up the
    // old id.
    WaitToRead("InboxButton/Badge/Label", "1");
    OpenInbox();
    EXPECT_EQ(Read(Item("gift") + "/Title"), FormatWithCommas(Gift) + " FREE COINS");
    // The mark belongs to the letter and not to the visit: the new gift has it, the news from the
    // first opening does not.
    EXPECT_TRUE(Find(Item("gift") + "/New"));
    EXPECT_FALSE(Find(Item("news") + "/New")) << "it was seen last time";
}

TEST_F(InboxJourney, ACardToScratchWaitsAsLongAsItsLetter) {
    std::string card = Send("scratch");
    const int64_t before = CoinsOnServer();
    // The hours add up: the letter is still there after 47 and gone after 47 + 2 = 49, so its life
    // ends between the two.
    for (auto [time, isThere] : {std::pair{47h, true}, {2h, false}}) {
        CloseApp();
        Skip(time);
        EnterLobby();
        Advance(30, 0.1);
        EXPECT_FALSE(Find("ScratchCardPopup")) << "before its letter was opened";
        OpenInbox();
        EXPECT_EQ(Get<App::InboxManager>().InboxMessages().contains(card), isThere);
        // Neither the waiting nor the running out of the letter may pay anything.
        EXPECT_EQ(CoinsOnServer(), before);
        TapAt({-800, 0});
        WaitUntilGone("InboxView/Open");
    }
    // The first card's letter is gone by now, so the id returned is the new one's.
    card = Send("scratch");
    OpenInbox();
    Tap(card + "/Action");
    WaitFor("ScratchCardPopup");
}

TEST_F(InboxJourney, TellsWhatACardThatWasLeftHasPaid) {
    Order("popup", R"({"id": 6})");
    WaitFor("SingleOffer/Board/Close");
    Order("scratchCard");
    Advance(2);
    EXPECT_FALSE(Find("ScratchCardPopup")) << "on top of an offer";
    Tap("SingleOffer/Board/Close");
    WaitFor("ScratchCardPopup");
    // Taken while the card lies unscratched. What it pays is not known beforehand, so the text is
    // checked against the growth of the balance: 2500 more coins would have to read as 2.5K.
    const int64_t before = CoinsOnServer();
    CloseApp();
    Skip(11min);
    EnterLobby();
    const std::string letter = Item("card");
    OpenInbox();
    EXPECT_EQ(Read(letter + "/Text"), fmt::format("You left a scratch card behind. Its {:g}K coins are yours.",
                                                  double(CoinsOnServer() - before) / 1000));
    Picture("card");
    Tap(letter + "/Close");
    WaitUntilGone(letter);
}

TEST_F(InboxJourney, AClaimWhoseAnswerIsLostIsPaidOnce) {
    const int64_t before = CoinsOnServer();
    const std::string gift = Item("gift");
    OpenInbox();
    WaitUntilGone("InboxButton/Badge");
    Order("lose");
    Tap(gift + "/Action");
    // The coins arrive by the login while the row still stands, because the claim's own answer
    // never came. The second tap must clear the row without paying again.
    WaitUntil("the next login has the coins", [&] { return CoinsOnScreen() == before + Gift; });
    Tap(gift + "/Action");
    WaitUntilGone(gift);
    // Leaves time for a second payment to show itself before the balance is read.
    Advance(4, 0.1);
    EXPECT_EQ(CoinsOnScreen(), before + Gift);
}

TEST_F(InboxJourney, QuickTapsInOnePlaceClaimAGiftEach) {
    Skip(73h); // the first letters go
    const int64_t before = CoinsOnServer();
    for (int gift = 0; gift < 4; ++gift)
        Send("gift");
    OpenInbox();
    // The header is a child of the same parent, and the child at index 1 is taken as the first
    // letter's row.
    const std::string first = WaitFor("Rows/Header").Parent()->Child(1).Name();
    // Worked out once and then reused: the rows move up as gifts leave, so the same spot meets
    // another gift at each tap.
    const Vec2 place = Sight::MiddleOf(WaitFor(first + "/Action"));
    for (int tap = 0; tap < 4; ++tap, Advance(0.2))
        TapOn(place);
    // Less would mean a tap that was swallowed or hit a leaving row, more a gift that was paid
    // twice.
    EXPECT_EQ(CoinsOnServer(), before + 4 * Gift);
}

TEST_F(InboxJourney, ABrokenPictureHoldsNothingUpAndAnUnknownMachineOpensNothing) {
    // The list is made up here: one letter whose picture does not exist and whose action names no
    // machine.
    Order("push", fmt::format(R"({{"command": "GET_INBOX_MESSAGES", "params": {{"new_messages_count": 1, "messages": [
        {{"uuid": "odd", "title": "Odd", "image_url": "{}/none.png", "action": {{"type": 0}}}}]}}}})",
                              GameServer().Address()));
    WaitToRead("InboxButton/Badge/Label", "1");
    OpenInbox();
    // Has to be announced before the tap that causes it.
    ExpectError("Machine not found");
    Tap("odd/Action");
    WaitUntilGone("InboxView/Open");
}

TEST_F(InboxJourney, LettersOpenTheirPopupsAndABonusGoesOncePaid) {
    const int64_t before = CoinsOnServer();
    const std::string bonus = Send("bonus");
    const int64_t coins = ActionOf("bonus")["missed_popup"]["bonus"].Integer();
    OpenInbox();
    Tap(bonus + "/Action");
    WaitToRead("LinkBonus/Board/Amount", FormatWithCommas(coins));
    Order("drop"); // the next login knows of no missed bonus
    // The popup is already open when the manager forgets the bonus. Its button must still pay and
    // still remove the letter.
    WaitUntil("it is forgotten", [&] { return !Get<App::IBonusManager>().Missed(); });
    Tap("LinkBonus/Board/Go/Button");
    WaitUntilGone("LinkBonus");
    WaitUntil("it has gone", [&] { return !Get<App::InboxManager>().InboxMessages().contains(bonus); });
    EXPECT_EQ(CoinsOnServer(), before + coins);

    const std::string offer = Send("offer");
    OpenInbox();
    // Brings the offer's row up to where it can be tapped.
    Drag("Messages/List", {0, 300});
    Advance(1, 0.05);
    Tap(offer + "/Action");
    WaitToRead("Offers/Second/Value", FormatWithCommas(Promotion(2)["offer_2"]["total_value"].Integer()));
    Tap("TripleOffer/Board/Close");
}

TEST_F(InboxJourney, ALettersBonusComesAtOnceAndOneThatWasMissedInItsTurnWhateverComesBetween) {
    const int64_t before = CoinsOnServer(), coins = ActionOf("bonus")["missed_popup"]["bonus"].Integer();
    // The server notes a missed bonus of 7,000, and the restart lets the login tell the app of it.
    Order("missedBonus", R"({"coins": 7000})");
    CloseApp();
    EnterLobby();
    // Uses up the turns for views that come by themselves, so the missed bonus has to wait. The
    // letter's bonus was asked for by a tap and must come in spite of that.
    Get<App::Turns>().Take(App::Turns::MostInARow);
    const std::string bonus = Send("bonus");
    OpenInbox();
    Tap(bonus + "/Action");
    WaitFor("LinkBonus/Board", 3);
    EXPECT_EQ(Read("LinkBonus/Board/Amount"), FormatWithCommas(coins));
    Tap("LinkBonus/Board/Go/Button");
    WaitUntilGone("LinkBonus");

    // The way through an offer and the store ends the row of turns, after which the missed bonus
    // gets its own.
    Order("popup", R"({"id": 13})");
    Tap("RegularOffer/Board/Go/Button");
    Tap("StoreScreen/Close");
    WaitToRead("LinkBonus/Board/Amount", "7,000");
    Tap("LinkBonus/Board/Go/Button");
    WaitUntilGone("LinkBonus");
    // Both bonuses are paid, each once, though they share one popup.
    EXPECT_EQ(CoinsOnServer(), before + coins + 7000);
}

TEST_F(InboxJourney, LeadsToAMachineAndToACard) {
    Order("levelUp");
    Skip(73h);
    const std::string invitation = Item("machine");
    OpenInbox();
    Drag("Messages/List", {0, 300});
    Advance(1, 0.05);
    Tap(invitation + "/Action");
    WaitForTheMachine();
    EXPECT_EQ(Session().MachineToLoad(), "Wyrmhoard");
    // The inbox is opened from within the machine this time, and the used invitation must have
    // left it.
    const std::string card = Send("scratch");
    OpenInbox();
    EXPECT_FALSE(Find(invitation));
    Picture("in-machine");
    Tap(card + "/Action");
    WaitFor("ScratchCardPopup");
    endsWithServersBalance = false;
}

}
