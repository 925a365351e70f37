// What `new` was asked for since the start, by every thread: a steady frame asks for nothing.
#pragma once

#include <cstdint>

int64_t AllocationCount();
