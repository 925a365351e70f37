// What comes by itself comes when the player is free for it, and waits for nothing else.
#include "app/features/crm/ICrmManager.h"
#include "app/features/crm/OV_CRMPopupModel.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/Turns.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/sound/Mixer.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;

namespace {

struct TurnsJourney : RoadJourney {
    // Queues an offer that no tap has asked for. The tests meet it on the screen as RegularOffer.
    void ComeUnasked() {
        const auto offer = std::make_shared<App::OV_CRMPopupModel>();
        offer->Triggers = {"realtime_lobby_machines"};
        Get<App::ICrmManager>().EnqueuePopup(offer);
    }
    // The player is changed on the server first and the app is started anew, so that the login
    // brings in the new coins and level.
    void SitDownWith(std::string_view player) {
        Offer("levelup");
        Order("change", player);
        CloseApp();
        EnterLobby();
        Open();
    }
    // Lets the whole time pass and looks once at the end. A view that came and went in between is
    // not noticed.
    void ExpectNone(std::initializer_list<std::string_view> views, double seconds = 4) {
        Advance(seconds, 0.1);
        for (auto view : views)
            EXPECT_FALSE(Find(view)) << view;
    }
};

TEST_F(TurnsJourney, NothingCutsIntoARollOfDiceOrLiesOnWhatIsOpen) {
    auto& dice = Get<App::IProvidersManager>().MachineState;
    dice.Set(App::ProviderMachineState::Running);
    Order("lotteryDraw", R"({"place": 2, "seconds": 1})");
    Order("miniGame");
    ExpectNone({"LotteryResultsPopup", "MiniGameScreen"});
    // The results still belong to the roll: what waits may come when the table is idle, and not
    // before.
    dice.Set(App::ProviderMachineState::Results);
    ExpectNone({"LotteryResultsPopup", "MiniGameScreen"}, 1);
    dice.Set(App::ProviderMachineState::Idle);
    WaitFor("MiniGameScreen");
    CloseApp();
    EnterLobby();
    WaitFor("MiniGameScreen"); // it was left
}

TEST_F(TurnsJourney, TheDaysWheelDoesNotOpenOverTheDiceTable) {
    auto& isAtTable = Get<App::IProvidersManager>().IsOpen;
    // Set before the wheel is ordered, so that there is no free moment in which it could open.
    isAtTable.Set(true);
    Offer("wot");
    Order("wot", R"({"day": 3})");
    ExpectNone({"WOTScreen"});
    isAtTable.Set(false);
    WaitFor("WOTScreen");
}

TEST_F(TurnsJourney, AnOfferLetsThePlayerSeeHowTheRoundHasEnded) {
    Open();
    Spin("small");
    ComeUnasked();
    WaitUntil("the round is over", [this] { return Get<App::ISlotMachineManager>().IsAtRest().Value(); });
    // The offer must still be absent 0.9 seconds after the round. The tap that follows then needs
    // it to have come.
    ExpectNone({"RegularOffer"}, 0.9);
    Tap("RegularOffer/Board/Close");
}

TEST_F(TurnsJourney, ANewLevelAndABoughtGameDoNotWaitForEachOther) {
    Offer("levelup");
    Offer("minigames");
    Open();
    Order("popup", R"({"id": 12})");
    Tap("BenefitsOffer/Board/Go/Button");
    WaitFor("PurchaseSuccessPopup/Panel/Content/Go/Collect");
    // The level arrives while the purchase is still on the screen. After the one tap on Collect
    // both the card and the game have to appear, whichever is first.
    Order("levelUp");
    Tap("PurchaseSuccessPopup/Panel/Content/Go/Collect");
    WaitFor("Card/Star/NewLevel");
    WaitFor("MiniGameScreen");
}

TEST_F(TurnsJourney, AGameThatWasLeftAndACardWaitUntilTheSettingsAreClosed) {
    Tap("MenuButton");
    Tap("Menu/Settings");
    WaitFor("SettingsPopup");
    Order("scratchCard");
    Order("diro", R"({"pots": "c"})");
    ExpectNone({"ScratchCardPopup", "DiroScreen"});
    Tap("SettingsPopup/Panel/Close");
    WaitUntil("one of them comes", [this] { return Find("ScratchCardPopup") || Find("DiroScreen"); });
    Advance(3, 0.1);
    // Comparing two truth values for inequality means exactly one is there: the other must still
    // wait after three more seconds. Which of them comes first is left open.
    EXPECT_NE(Find("ScratchCardPopup") != nullptr, Find("DiroScreen") != nullptr);
}

TEST_F(TurnsJourney, WhatWasAskedForDoesNotLieOnAScreenThatHasComeSince) {
    Tap("MenuButton");
    Tap("Menu/Settings");
    WaitFor("SettingsPopup");
    Offer("wot");
    Order("wot", R"({"day": 3})");
    Order("popup", R"({"id": 6})");
    ExpectNone({"WOTScreen", "SingleOffer"});
    Tap("SettingsPopup/Panel/Close");
    WaitFor("WOTScreen");
    // The closed settings free the stage for one of the two. The offer has to stay away as long as
    // the wheel is open.
    ExpectNone({"SingleOffer"});
}

TEST_F(TurnsJourney, ATierDoesNotWaitBehindAnOfferThatWaitsItself) {
    Offer("levelup");
    Open();
    // Uses up the turns that may follow one another, so the offer queued next has to wait. The
    // tier must not be stuck behind it.
    Get<App::Turns>().Take(App::Turns::MostInARow);
    ComeUnasked();
    Order("change", R"({"Level": 3})"); // the next one opens no machine, whose card would come first
    Order("tierUp");
    WaitFor("Card/Star/NewLevel");
    WaitFor("TierUpPopup", 7);
    Tap("Beat/Continue");
    // The offer was overtaken but not dropped, so it still comes in the end.
    Tap("RegularOffer/Board/Close");
}

TEST_F(TurnsJourney, TheStoreDoesNotOpenForWhoIsJustGivenCoins) {
    // One lost spin takes its bet from these few coins and also brings the next level. The store
    // must stay shut although the round itself has left the player short.
    SitDownWith(R"({"Coins": 100, "Level": 1, "Xp": 299})");
    Spin("lose");
    WaitFor("Card/Star/NewLevel");
    ExpectNone({"StoreScreen"}, 12);
    ExpectServersBalance();
}

TEST_F(TurnsJourney, ARunThatHasLostAllCoinsLeadsToTheStoreOnce) {
    SitDownWith(R"({"Coins": 100})");
    Force("small"); // less than the next bet
    Session().SlotEngineAPI().SetAutoSpinCount(10);
    WaitFor("StoreScreen/Close");
    Advance(1, 0.1);
    Tap("StoreScreen/Close");
    WaitUntilGone("StoreScreen");
    ExpectNone({"StoreScreen"}, 8);
    // Ten spins were set, but the run has to end at the first one the player cannot pay, without
    // asking the server.
    EXPECT_EQ(Requests("SES_SPIN"), 1);
    Tap("Bar/Spin"); // who asks is told again
    Tap("StoreScreen/Close");
}

TEST_F(TurnsJourney, TheMachineStaysSilentUnderAGameWhenAPopupOnItCloses) {
    Open();
    Advance(2, 0.1);
    const float music = Mixer::Level("SlotMusicVolume");
    Order("diro", R"({"pots": "c"})");
    Tap("DiroInfoPopup/Panel/Play");
    const float silence = Mixer::Level("SlotMusicVolume");
    // If the game did not lower the music, the comparison at the end would prove nothing, so the
    // test stops here.
    ASSERT_LT(silence, music);
    Get<App::IPopupManager>().ShowPopup("RateUsPopup");
    Tap("Rate/NotNow");
    WaitUntilGone("RateUsPopup");
    Advance(2, 0.1);
    EXPECT_EQ(Mixer::Level("SlotMusicVolume"), silence);
}

}
