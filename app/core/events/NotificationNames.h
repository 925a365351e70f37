// What features that do not know each other say over the event bus. A name and its payload's type belong together: who
// subscribes to a name with another type hears nothing. Events of a single feature stand with that feature.
#pragma once

#include "app/core/events/AudioConstants.h"
#include "runtime/net/ServerClient.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace App {

struct ChatMessageModel;
struct MachineData;
struct SpinEndModel;
struct SpinSessionResponse_Jackpot;
struct UIFaderData;
enum class HourlyBonusState : int;

namespace NotificationNames {

// --- sent and heard
inline constexpr BusEvent<bool> OnRoomKeepAlive{"ON_ROOM_KEEP_ALIVE"}; // while something covers the machine for long
inline constexpr BusEvent<std::shared_ptr<const MachineData>> LoadNewMachine{"LoadNewMachine"};
inline constexpr BusEvent<> ShowPaytable{"SHOW_PAYTABLE"};
inline constexpr BusEvent<> SpinInMachine{"SpinInMachine"};                          // spins the open machine once
inline constexpr BusEvent<> LowerToValidBet{"LowerToValidBet"};                      // if the coins do not cover it
inline constexpr BusEvent<SpinEndModel> OnUserSpinEnded{"ON_USER_SPIN_ENDED"};       // after all games of the spin
inline constexpr BusEvent<bool> OnUserSpinEnded_BeforeRequest{"ON_USER_SPIN_ENDED"}; // false: the next one is asked for
inline constexpr BusEvent<> CleanSocialPanel{"CLEAN_SOCIAL_PANEL"};
inline constexpr BusEvent<ServerClient::Message> c_ParseGetPopups{"ParseGetPopups"};
inline constexpr BusEvent<int32_t> c_DailyRushCloseAnimEnd{"DAILY_RUSH_CLOSE_ANIM_END"};
inline constexpr BusEvent<std::vector<HourlyBonusState>> HourlyBonusStateEvent{"UserDataManager/HourlyBonusStateEvent"};
inline constexpr BusEvent<std::string> DailySpinClick{"DailySpinClick"};
inline constexpr BusEvent<std::string> WheelSpinFinised{"WheelSpinFinised"};
inline constexpr BusEvent<> c_OnScratchCardPlayScratchedSound{"OnScratchCardPlayScratchedSound"};
inline constexpr BusEvent<> c_OnScratchCardCellScratchStart{"OnScratchCardCellScratchStart"};
inline constexpr BusEvent<> c_OnScratchCardCellFullyScratched{"OnScratchCardCellFullyScratched"};
inline constexpr BusEvent<> c_OnAllScratchCardCellsFullyScratched{"OnAllScratchCardCellsFullyScratched"};
inline constexpr BusEvent<std::string> OnLotteryInfoPopupMachineClicked{"ON_LOTTERY_INFO_POPUP_MACHINE_CLICKED"};

// --- sent, but nobody hears them
inline constexpr BusEvent<bool> AdjustBetIndex{"AdjustBetIndex"};
inline constexpr BusEvent<bool> StopSpin{"STOP_SPIN"};
inline constexpr BusEvent<bool> OnUserSingleSpinEnded{"ON_USER_SINGLE_SPIN_ENDED"};
inline constexpr BusEvent<SpinSessionResponse_Jackpot> JackpotWon{"JACKPOT_WON"};
inline constexpr BusEvent<ChatMessageModel> ChatMessage{};
inline constexpr BusEvent<bool> c_HasPopupConfigured{"HAS_POPUP_CONFIGURED"};
inline constexpr BusEvent<bool> OnMachineLoopEnd{"On_Machine_LoopEnd"};
inline constexpr BusEvent<int64_t> OnBetChanged{"OnBetChanged"}; // by a tester's tool; IBetService tells the bet

// --- heard, but nobody sends them: what hangs on them alone does not happen
inline constexpr BusEvent<AudioRequestPayload> OnUserSpinStarted_Music{"ON_USER_SPIN_STARTED_MUSIC"};
inline constexpr BusEvent<AudioRequestPayload> RegularWinStarted_Music_First{"REGULAR_WIN_STARTED_MUSIC_FIRST"};
inline constexpr BusEvent<AudioRequestPayload> RegularWinStarted_Music_Second{"REGULAR_WIN_STARTED_MUSIC_SECOND"};
inline constexpr BusEvent<AudioRequestPayload> BigWinStarted_Music{"BIG_WIN_STARTED_MUSIC"};
inline constexpr BusEvent<AudioRequestPayload> FreeSpinStart_Music{"FREE_SPIN_START_MUSIC"};
inline constexpr BusEvent<AudioRequestPayload> OnAutoSpin_Music{"ON_AUTO_SPIN_MUSIC"};
inline constexpr BusEvent<int32_t> OnAutoSpin{"ON_AUTO_SPIN"};
inline constexpr BusEvent<bool> OnUserSpinStarted{"ON_USER_SPIN_STARTED"};
inline constexpr BusEvent<std::string> OnUserGotFreeSpin{"ON_USER_GOT_FREESPIN"};
inline constexpr BusEvent<bool> StopingSpin{"STOPING_SPIN"};
inline constexpr BusEvent<bool> BigWinStarted{"BIG_WIN_STARTED"};
inline constexpr BusEvent<bool> BigWinFinished{"BIG_WIN_FINISHED"};
inline constexpr BusEvent<bool> FreeSpinStart{"FREE_SPIN_START"};
inline constexpr BusEvent<bool> FreeSpinEnd{"FREE_SPIN_END"};
inline constexpr BusEvent<bool> FreeSpinExit{"FREE_SPIN_EXIT"};
inline constexpr BusEvent<bool> RoomBonusStart{"RoomBonusStart"};
inline constexpr BusEvent<bool> RoomBonusCompleted{"ROOM_BONUS_COMPLETED"};
inline constexpr BusEvent<bool> c_CommunityBonus{"COMMUNITY_BONUS_SHOW_HIDE"};
inline constexpr BusEvent<int32_t> SetBetIndex{"SetBetIndex"};
inline constexpr BusEvent<UIFaderData> TriggerFadeInOut{"TRIGGER_FADE_IN_OUT"};
inline constexpr BusEvent<int64_t> LotteryCurrentTicketsChanged{"LotteryCurrentTicketsChanged"};

// --- reserved: nobody sends or hears them
inline constexpr BusEvent<bool> TopBarShowBonus{"TopBarShowBonus"};
inline constexpr BusEvent<> BonusLevelStart{"BonusLevelStart"}, BonusLevelEnd{"BonusLevelEnd"};
inline constexpr BusEvent<> LevelUpPopupStart{"LevelUpPopupStart"}, LevelUpPopupEnd{"LevelUpPopupEnd"};
inline constexpr BusEvent<> c_JackpotPopupFinished{"JackpotPopupFinished"}, c_UpdatedJPValues{"UpdatedJPValues"};

}

}
