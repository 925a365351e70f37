// What ./play shows without a display.
#include "game/Tour.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"

#include <gtest/gtest.h>

TEST(TourJourney, ANewPlayerWinsAndFindsTheCoinsInTheLobby) {
    // Whatever earlier tests have stored would make this a returning player, so it is deleted
    // before the tour starts.
    Runtime::Settings::DeleteEverything();
    EXPECT_NO_THROW(Tour({}, "build/journeys/TourJourney").Run());
    Runtime::Device::SetNetworkReachable(std::nullopt);
}
