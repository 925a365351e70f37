/*
 * Registers tests at run time that show one view each and take its picture. The variable VIEW
 * decides which: unset means none, empty means all samples, and otherwise it names the view.
 * AddViews has to be called before gtest runs the tests.
 */
#include "tests/journeys/Views.h"

#include "app/net/data/MachineDataManager.h"
#include "app/ui/ViewSample.h"
#include "game/Show.h"
#include "tests/journeys/AppJourney.h"

namespace {

using namespace Tests;

class OneView : public AppJourney {
public:
    explicit OneView(std::string view) : _view(std::move(view)) { endsWithServersBalance = false; }

    void TestBody() override {
        OfferWhatItShows(GameServer(), _view);
        EnterLobby();
        ASSERT_TRUE(ShowView(Get<Container>(), GameServer(), _view)) << "there is no view " << _view;
        Advance(Get<App::IMachineDataManager>().GetMachineData(_view) ? 15 : 3);
        Picture("shown");
    }

private:
    std::string _view;
};

void Add(std::string view) {
    std::string name = view;
    std::ranges::replace(name, '/', '_');
    // The name is captured by copy, because the test is created long after Add has returned.
    testing::RegisterTest("Views", name.c_str(), nullptr, nullptr, __FILE__, __LINE__,
                          [view]() -> AppJourney* { return new OneView(view); });
}

}

void Tests::AddViews() {
    const char* wanted = std::getenv("VIEW");
    if (!wanted) return;
    if (*wanted) return Add(wanted);
    for (const auto& [view, sample] : App::ViewSample::All())
        Add(std::string(view));
}
