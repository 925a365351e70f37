// The others at a machine.
#include "app/machine/social/OV_MiniMachineManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "runtime/net/ServerClient.h"
#include "tests/journeys/MachineJourney.h"

namespace Tests {

namespace {

// The room has to be offered before the lobby is entered. Waiting for the name at the second seat
// makes sure that the others are there before a test begins.
struct RoomJourney : RoadJourney {
    void SetUp() override {
        Offer("room");
        EnterLobby();
        Open();
        WaitFor("Seat2/Name");
    }
};

}

// A name of 16 characters stays whole. The accented one has 16 characters but 21 bytes, so
// characters must be counted and not bytes. Longer names keep their first word, and the initials
// must not cut a letter such as "Ö" in two. Double spaces remain.
TEST(MiniMachine, ShortensLongNames) {
    for (auto [name, shown] : {std::pair{"Sixteen char abc", "Sixteen char abc"},
                               {"Alexandra Maria Weber", "Alexandra M. W."},
                               {"Alexandra  Maria Weber", "Alexandra  M. W."},
                               {"Éléonore Éboué É", "Éléonore Éboué É"},
                               {"Maximiliane Österreicher", "Maximiliane Ö."}})
        EXPECT_EQ(App::OV_MiniMachineManager::ShortName(name), shown);
}

TEST_F(RoomJourney, SimulatedPlayersKeepCompany) {
    Skip(8s);
    WaitFor("Seat1/Spin", 1);
    Order("company", R"({"winType": 5, "win": 1250000})");
    WaitToRead("Seat1/BigWin/Amount", "$1,250,000");
    Tap("ChatButton");
    Frames(30);
    Tap("Chat/Expand");
    Frames(30);
    Picture("chat");
    EXPECT_EQ(Read("ChatButton/Label"), "MINIMIZE");
    Tap("ChatButton");
    WaitToRead("ChatButton/Label", "CHAT");
    // Asks whether it can be tapped and not whether it exists, since a closed chat may stay in the
    // scene out of reach.
    WaitUntil("the chat is away", [this] { return !CanTap("Chat/LuckWords"); });

    Tap("ChatButton");
    Frames(30);
    Tap("Chat/Expand");
    Frames(30);
    Tap("Chat/LuckWords");
    WaitToRead("Own/Words/Label", "Good luck!");
    EXPECT_EQ(Read("ChatButton/Label"), "CHAT") << "it has closed by itself";
    Order("company", R"({"winType": 2, "chat": "Emoji_Party"})");
    WaitFor("Seat1/Speech/Party");
    WaitFor("Seat1/FreeSpin");
    Frames(30);
    Picture("bubbles");
    Tap("ChatButton");
    Frames(30);
    Tap("Chat/Love");
    // Both taps would send a chat_message. The count stays at 1, so the second was held back by
    // the app and never reached the server.
    EXPECT_EQ(Requests("chat_message"), 1) << "too soon after the first";
    WaitUntilGone("Own/Words", 4);
    WaitUntilGone("Chat/Close", 10);

    GoHome();
    Open();
    WaitFor("Seat2/Name");
    // The mark was shown before the player left. A new visit must not bring back what a seat was
    // showing during the last one.
    EXPECT_FALSE(Find("Seat1/FreeSpin"));

    // The seats rest behind a popup of the menu, and go on whichever way it is left.
    Tap("MenuButton");
    Advance(0.3);
    Tap("Menu/RateUs");
    Tap("Star4");
    Advance(0.4);
    Tap("Submit");
    Tap("Feedback/Send");
    WaitUntilGone("RateUsPopup");
    // Sent after the popup has gone. If the seats were still resting, the win would not appear
    // within the limit.
    Order("company", R"({"winType": 1, "win": 70000})");
    WaitToRead("Seat1/BigWin/Amount", "$70,000", 2);
    Get<App::ISessionSettingsDataManager>().HideSocialPanel.Set(true);
    EXPECT_FALSE(CanTap("ChatButton"));
}

TEST_F(RoomJourney, TwoPeopleSeeEachOthersSpinsAndChat) {
    ServerClient other;
    Owner listener;
    // Holds the last message of each command. Asking for one that has not come yet adds an empty
    // entry, so the conditions below can be polled from the start.
    std::map<std::string, Json> heard;
    other.OnMessage().Subscribe(listener, [&](const ServerClient::Message& message) {
        heard[message.command] = message.parameters.Read().ToJson();
    });
    other.Connect("127.0.0.1", GameServer().Port());
    Frames(2);
    other.Login("Lumaveil", KeyValueObject().Put("device_id", "other"));
    Frames(3);
    other.Send("JOIN_ROOM", KeyValueObject().Put("slotId", 101));
    // The name is read from the server's own list and not from the login above, so the seat is
    // compared with what the server tells the players.
    WaitToRead("Seat2/Name/Label", Order("players")["players"][1]["Name"].Text()); // a simulated one has made way

    // Fixes the result of the next spin, so it has to be ordered before the other player sends
    // one.
    Order("round", R"({"result": {}, "win": 50000})");
    other.Send("SES_SPIN", KeyValueObject().Put("slotId", 101).Put("bet", int64_t(1000)));
    WaitToRead("Seat2/BigWin/Amount", "$50,000", 2);
    other.Send("CHAT", KeyValueObject().Put("chat_message", "Text_Fire"));
    WaitToRead("Seat2/Speech/Words/Label", "I'm on fire!");

    Tap("ChatButton");
    Frames(30);
    Tap("Chat/Thumb");
    WaitUntil("the emoji arrives", [&] { return heard["CHAT"]["chat_message"].Text() == "Emoji_Thumb"; });
    EXPECT_EQ(WaitFor("Own").ChildCount(), 2) << "its echo is no second bubble";
    Spin("small");
    // The other client sees this player's spin under seat 1, counted by the server and not by the
    // places on screen.
    WaitUntil("the spin arrives", [&] { return heard["PLAYER_SPIN"]["seat"].Integer() == 1; });
    WaitForTheEnd();

    other.Disconnect();
    WaitUntilGone("Seat2/Name", 2);
    // The second seat has just become free, and the newcomer takes it although the server calls
    // the seat 9.
    Order("push", R"({"command": "ENTER_EXIT", "params": {"seat": 9, "action": 0,
        "player": {"name": "<b>Al</b>", "seat": 9}}})");
    // The name has 9 characters with its tags. Were they read as markup, just the 2 letters of
    // "Al" would be left.
    EXPECT_EQ(WaitFor("Seat2/Name/Label").Get<Text>()->CharacterCount(), 9);
}

}
