// The plan of docs/screen.md, with every feature at its place.
#include "app/ui/popups/IPopupManager.h"
#include "runtime/draw/Camera.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;

namespace {

class ScreenPlanJourney : public RoadJourney {
protected:
    void SetUp() override {
        EnterLobby();
        Order("change", R"({"Level": 60})");
        CloseApp();
        OfferAllFeatures();
        Order("offer", R"({"tutorials": false, "crm": false})");
        EnterLobby();
    }
    void Settle(int seconds) {
        for (int i = 0; i < seconds; ++i) {
            Get<App::IPopupManager>().HideAll();
            Advance(1, 0.1);
        }
    }
};

}

TEST_F(ScreenPlanJourney, Look) {
    Settle(8);
    Order("chest");
    Settle(1);
    Picture("lobby");
    Open();
    Picture("enter");
    Settle(8);
    Picture("machine");
    Tap("MoreBet");
    Advance(1, 0.1);
    Picture("bet");
}
