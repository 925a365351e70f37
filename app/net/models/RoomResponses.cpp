/*
 * Maps everything a machine's room says to its C++ records: the answer to joining and leaving, the
 * spins of others, the list of players, arrivals and departures, and chat. Joining is the large
 * one and gathers several smaller records mapped before it. In a chat message both keys are
 * Required, and "chat_message" holds the id of a prepared message, not free text. The "winType" of
 * a room spin is a RoomWinType, not the WinTypes of the player's own spin answer, although the key
 * is the same.
 */
#include "app/net/models/RoomResponses.h"

#include "runtime/data/JsonFields.h"

namespace App {

// RecommendedBet is a separate value and not an index into Bets; it stays 0 until it is filled.
JSON_FIELDS(JoinRoomResponse_MachineInfo, Optional("bets", &JoinRoomResponse_MachineInfo::Bets),
            Optional("recommendedBet", &JoinRoomResponse_MachineInfo::RecommendedBet))

JSON_FIELDS(JoinRoomResponse_PredefinedSpins, Optional("name", &JoinRoomResponse_PredefinedSpins::Name),
            Optional("mode", &JoinRoomResponse_PredefinedSpins::Mode))

JSON_FIELDS(JoinRoomResponse_GlobalConfig, Optional("sample_global", &JoinRoomResponse_GlobalConfig::Global),
            Optional("sample_theme", &JoinRoomResponse_GlobalConfig::Theme),
            Optional("sample_format", &JoinRoomResponse_GlobalConfig::Format))

using Recovery = JoinRoomResponse_RecoveryData;
// Each string in "recovery_raw_data" is itself JSON, so reading this record leaves the old spin
// answers still to be parsed one by one.
JSON_FIELDS(Recovery, Optional("recovery_raw_data", &Recovery::RecoveryRawData),
            Optional("total_sub_games_played", &Recovery::TotalPlayed), Optional("total_won", &Recovery::TotalWon),
            Optional("choice_selected_index", &Recovery::ChoiceSelectedIndex),
            Optional("ready_to_collect", &Recovery::IsReadyToCollect))

using Join = JoinRoomResponse;
// The first three members come from IBlastJoinData, the second base. The macro is given
// BaseResponse alone, so they are listed by hand, and a field added to IBlastJoinData needs its
// own entry here.
JSON_FIELDS_DERIVED(Join, BaseResponse, Optional("min_blast_bet", &Join::MinBlastBet),
                    Optional("energy_progress_bar", &Join::EnergyProgress),
                    Optional("blocked_energy_progress", &Join::IsEnergyProgressBlocked),
                    Optional("ses_machine", &Join::IsNewEngine), Optional("url", &Join::PlayerExternalUrl),
                    Optional("seat", &Join::PlayerSeatId), Optional("m_info", &Join::MachineInfo),
                    Optional("predefined_spins", &Join::PredefinedSpins), Optional("slot_config", &Join::SlotConfig),
                    Optional("global_config", &Join::GlobalConfig), Optional("game_state", &Join::GameStateJson),
                    Optional("recovery_data", &Join::RecoveryData))

JSON_FIELDS_DERIVED(LeaveRoomResponse, BaseResponse, Optional("ok", &LeaveRoomResponse::IsOk))

JSON_FIELDS_DERIVED(RoomSpinResponse, BaseResponse, Optional("seat", &RoomSpinResponse::Seat),
                    Optional("win", &RoomSpinResponse::WinAmount), Optional("winType", &RoomSpinResponse::WinType))

JSON_FIELDS(RoomPlayer, Optional("name", &RoomPlayer::Name), Optional("seat", &RoomPlayer::Seat),
            Optional("av", &RoomPlayer::AvatarUrl), Optional("fb_id", &RoomPlayer::FacebookId),
            Optional("fb_image", &RoomPlayer::FacebookImage), Optional("avatarId", &RoomPlayer::AvatarId),
            Optional("me", &RoomPlayer::IsMe))

JSON_FIELDS_DERIVED(RoomStatusResponse, BaseResponse, Optional("players", &RoomStatusResponse::Players))

JSON_FIELDS_DERIVED(EnterExitResponse, BaseResponse, Optional("seat", &EnterExitResponse::Seat),
                    Optional("action", &EnterExitResponse::Action), Optional("player", &EnterExitResponse::Player))

JSON_FIELDS_DERIVED(ChatResponse, BaseResponse, Required("chat_message", &ChatResponse::MessageId),
                    Required("sender_seat", &ChatResponse::SenderId))

}
