// What the server last said of the daily wheel.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Property.h"

#include <memory>

namespace App {

struct GetHourlyWheelResponse;
struct SpinHourlyWheelResponse;

struct IDailySpinDataManager {
    Property<bool> IsActive{true};
    Property<std::shared_ptr<const GetHourlyWheelResponse>> WheelSettings;
    Property<std::shared_ptr<const SpinHourlyWheelResponse>> WheelResult;
};

}
