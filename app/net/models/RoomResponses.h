// A machine's room: taking a seat, and the others who play there.
#pragma once

#include "app/net/models/BaseResponse.h"
#include "runtime/data/NamedEnum.h"

#include <cstdint>
#include <vector>

namespace App {

struct JoinRoomResponse_MachineInfo {
    std::vector<double> Bets;
    double RecommendedBet = 0;
};

struct JoinRoomResponse_PredefinedSpins {
    std::string Name;
    std::string Mode;
};

// Settings texts for the engine.
struct JoinRoomResponse_GlobalConfig {
    std::string Global;
    std::string Theme;
    std::string Format;
};

// An interrupted spin.
struct JoinRoomResponse_RecoveryData {
    std::vector<std::string> RecoveryRawData; // its answers as JSON, each a whole SpinSessionResponse
    int TotalPlayed = 0;
    int64_t TotalWon = 0;
    int ChoiceSelectedIndex = 0; // 0 when no choice was made
    bool IsReadyToCollect = false;
};

// What joining a machine or a provider's game says about the blast event.
struct IBlastJoinData {
    std::optional<double> MinBlastBet;
    std::optional<float> EnergyProgress; // none: the event does not run there
    bool IsEnergyProgressBlocked = false;
};

struct JoinRoomResponse : BaseResponse, IBlastJoinData {
    bool IsNewEngine = false;
    std::string PlayerExternalUrl;
    int PlayerSeatId = 0;
    std::optional<JoinRoomResponse_MachineInfo> MachineInfo; // none: the player did not get in
    std::vector<JoinRoomResponse_PredefinedSpins> PredefinedSpins;
    std::string SlotConfig;
    JoinRoomResponse_GlobalConfig GlobalConfig;
    std::string GameStateJson;
    std::optional<JoinRoomResponse_RecoveryData> RecoveryData;
};

struct LeaveRoomResponse : BaseResponse {
    bool IsOk = false;
};

NAMED_ENUM(RoomWinType, SmallWin, BigWin, FS, Lose, Bonus, Jackpot)

// Another player's spin.
struct RoomSpinResponse : BaseResponse {
    int64_t Seat = 0;
    int64_t WinAmount = 0;
    RoomWinType WinType = RoomWinType::Lose;
};

struct RoomPlayer {
    std::string Name;
    int64_t Seat = 0;
    std::string AvatarUrl;
    std::string FacebookId;
    std::string FacebookImage;
    int AvatarId = 0;
    bool IsMe = false;
};

struct RoomStatusResponse : BaseResponse {
    std::optional<std::vector<RoomPlayer>> Players;
};

NAMED_ENUM(RoomActionType, Enter, Exit)

struct EnterExitResponse : BaseResponse {
    int64_t Seat = 0;
    RoomActionType Action = RoomActionType::Enter;
    RoomPlayer Player;
};

struct ChatResponse : BaseResponse {
    std::string MessageId; // of a prepared text or an emoji
    int64_t SenderId = 0;  // the seat
};

}
