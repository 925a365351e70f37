// Small records and enumerations that the engine's components and the app hand to each other.
#pragma once

#include "runtime/assets/Assets.h"
#include "runtime/core/Math.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/data/OrderedMap.h"

#include <cstdint>
#include <string>
#include <vector>

namespace KVR::SlotEngine::Client {

using namespace Runtime; // whose names the engine writes short

// The places of a machine's HUD that show texts.
NAMED_ENUM(TextLocationId, CLIENT_VERSION, SERVER_VERSION, BB_TOP, BB_BOTTOM, BB_LARGE, BB_BETLABEL, BB_BETAMOUNT,
           BB_WINAMOUNT, BB_EXTENDED, EXTENDED_TOP, EXTENDED_BOTTOM, MINOR_JACKPOT_COLLECTION, MAJOR_JACKPOT_COLLECTION,
           MINOR_JACKPOT_BALANCE, MAJOR_JACKPOT_BALANCE, JACKPOT_1_BALANCE, JACKPOT_2_BALANCE, JACKPOT_3_BALANCE,
           JACKPOT_4_BALANCE, JACKPOT_5_BALANCE, JACKPOT_6_BALANCE, JACKPOT_7_BALANCE, JACKPOT_8_BALANCE,
           WHEEL_MULTIPLIER, WHEEL_WINAMOUNT, WHEEL_LEFT_SPINS_COUNT, PICKEM_PICKSLEFT, PICKEM_WINAMOUNT,
           PICKEM_MULTIPLIER, RESPIN_COUNTER, BET_TIP1, BET_TIP2, MAX_BET_TIP1, MAX_BET_TIP2, MAX_BET_TIP3)

// The pictures of the spin, stop and max-bet buttons, which are localised.
NAMED_ENUM(SpriteName, SpinSpriteUp, SpinSpriteDown, StopSpinningSpriteUp, StopSpinningSpriteDown, MaxBetSpriteUp,
           MaxBetSpriteDown, SpinSpriteDisabled, StopSpinningSpriteDisabled, MaxBetSpriteDisabled)

NAMED_ENUM(SymbolAnimationDisplayStyle, SERIAL, PARALLEL, DISABLED)
NAMED_ENUM(LineDisplayStyle, SERIAL, PARALLEL, SERIAL_BLINK, PARALLEL_BLINK, DISABLED)

// How large a spin's win is; the app decides.
NAMED_ENUM(WinTypes, None, SmallWin, MediumWin, BigWin, MegaWin, LegendaryWin)

using SoundHandle = int64_t; // a sound that plays for the app; 0 is none

// What the server stored of a round that was interrupted.
struct RecoveryData {
    std::vector<std::string> recoveryRawData; // spin results as JSON, in the order played
    int choiceSelectedIndex = 0;              // from 1; 0 when no choice was made
    bool IsReadyToCollect = false;            // the round is over and only to be collected
};

// A collection's progress, and where on the screen it happens.
struct CollectionData {
    Vec3 textLocation;
    std::vector<Vec3> symbolLocations;
    int totalCollected = 0;
    int targetCollecton = 0;
};

struct PickemExitData {
    bool WonAnotherPickem = false;
    int64_t WonCoins = 0;
};

struct SymbolSoundPlayData {
    std::string Path; // none when empty
    bool IsGridWin = false;
};

// How far the part of a background that must stay visible is from its edges, as shares of its height and width.
struct SafeArea {
    float top = 0, bottom = 0, left = 0, right = 0;
};

}
