/*
 * Registers two view samples, the popup and the indicator, that can be opened without a server
 * that deals missions. Each resolves the data manager, lets DealMissions watch its data, and then
 * shows its view. Empty answers are filled in place from SampleDay and announced again.
 */
#include "app/features/dailyrush/DailyRushPopup.h"
#include "app/features/dailyrush/IDailyRushDataManager.h"
#include "app/ui/ViewSample.h"

namespace App {

namespace {

constexpr std::string_view SampleDay = R"({
  "new_missions_timer": 40000, "golden_rush_active_level": 2, "golden_rush_points": 70,
  "regular_missions": [
    {"id": 1, "status": "COMPLETED", "text": "Spin [target_value] times", "target": 15},
    {"id": 2, "status": "IN_PROGRESS", "text": "Win [target_value] coins", "target": 250000, "current_progress": 160000,
     "coin_reward": 20000, "gold_rush_points_reward": 25, "additional_rewards": {"lottery_tickets": 2}},
    {"id": 3, "text": "Play [target_value] free spins", "target": 8, "coin_reward": 60000, "gold_rush_points_reward": 40}],
  "golden_rush": [
    {"points_needed_for_reward": 21, "coin_reward": 20000, "status": "COMPLETED"},
    {"points_needed_for_reward": 101, "coin_reward": 40000}, {"points_needed_for_reward": 140, "coin_reward": 200000}]})";

// Where the server deals no missions, its answers are filled before anybody reads them.
void DealMissions(IDailyRushDataManager& manager) {
    // The reference cast throws std::bad_cast if the manager is not also an Owner.
    manager.DailyRushData.WhereNotNull().Subscribe(dynamic_cast<Owner&>(manager), [&manager](const auto& data) {
        // This also ends the cycle: the Notify below comes back here, finds the data filled and
        // returns.
        if (!data->IsEmpty()) return;
        *data = FromJson<DailyAndGoldRushData>(Json::Parse(SampleDay));
        // Set from the present time, so the level still has 29 hours to run whenever the sample is
        // opened.
        data->GoldenRushEndLevelTime = (Time::UtcNow() + std::chrono::hours(29)).time_since_epoch().count();
        // Put off with a delay of 0, so that the second notification does not start inside the one
        // being handled.
        After(dynamic_cast<Owner&>(manager), 0, [&manager] { manager.DailyRushData.Notify(); });
    });
}

const ViewSample samples[] = {{DailyRushPopup::Key,
                               [](Container& services) {
                                   DealMissions(services.Resolve<IDailyRushDataManager>());
                                   DailyRushPopup::Open(services.Resolve<IPopupManager>());
                               }},
                              {"dailyrush/FeatureIndicator", [](Container& services) {
                                   DealMissions(services.Resolve<IDailyRushDataManager>());
                                   ViewSample::PlaceAlone("dailyrush/FeatureIndicator");
                               }}};

}

}
