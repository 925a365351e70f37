// What comes out of the indicators beside a machine: the component `RailFlyout`.
#pragma once

#include "app/Runtime.h"

namespace App {

bool IsAnyFlyoutOut();

}
