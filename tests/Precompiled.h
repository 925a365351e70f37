#pragma once

#include "app/Precompiled.h"

#include <gtest/gtest.h>
