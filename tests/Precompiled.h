#pragma once

#include "runtime/Precompiled.h"

#include <gtest/gtest.h>
