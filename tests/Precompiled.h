#pragma once

#include "game/Precompiled.h"

#include <gtest/gtest.h>
