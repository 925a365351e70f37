// Mini games, the board of the blast event, and the lottery.
#pragma once

#include "app/net/models/BaseResponse.h"
#include "app/net/recovery/IRecoveryManager.h"
#include "runtime/data/Json.h"
#include "runtime/data/NamedEnum.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace App {

// --- mini games

struct UpgradeOffer {
    int64_t PopupId = 0;
    std::string ModeId;
    double Multiplier = 0;
    double Price = 0;
    std::string Icon;
};

struct MiniGameData {
    int EndOffer = 0;
    std::string ModeId;
    std::optional<App::UpgradeOffer> UpgradeOffer;
    double Multiplier = 0; // of the prizes
    std::vector<double> Prizes;
    int Picks = 0;
    std::vector<double> FakePrizes; // shown as missed
    std::string Theme;
    std::string TemplateId;
    std::string MiniGameId;
    int Items = 0;
    bool RevealMissedRewards = false;
    std::string RewardType;
};

// The device keeps its game's id until that is completed.
struct GetMiniGameDataResponse : BaseResponse, IRecoverable {
    bool ShouldRecover() const override { return false; }
    std::any RecoveryData() const override { return {}; }
    std::string RepoDataToSave() const override { return MiniGameData ? MiniGameData->MiniGameId : ""; }
    void Recovered() override {}

    std::shared_ptr<App::MiniGameData> MiniGameData;
};

struct CollectMiniGameResponse : BaseResponse {
    std::string MiniGameId;
    int64_t NewBalanceAfterGame = 0;
};

struct SendMiniGameResponse : BaseResponse {
    std::vector<std::string> MiniGameIds;
};

// --- blast event

struct BoardAssetsData {
    std::string Communications, Ui, BigTutorial, CoinPopup, SmallTutorial, Items, Board, BlastPopup;
};

struct BoardItem {
    int PlaceId = 0; // from 1
    bool IsPicked = false;
};

struct BlastData {
    int64_t TimeLeft = 0; // seconds; the event runs while there are some
    int64_t AvailablePicks = 0;
    App::BoardAssetsData BoardAssetsData;
    int64_t ActiveBoard = 0; // from 1
    double BoardPrize = 0;
    std::vector<BoardItem> BoardItems;
    int64_t TotalBoards = 0;
    int PopupOfferId = 0;
    std::string Theme = "blast_default";
    bool IsEnergyProgressBlocked = false;
    int MinLevel = 0;
};

struct BlastResponse : BaseResponse {
    std::shared_ptr<BlastData> Data;
};

struct BlastProgressResponse : BaseResponse {
    float EnergyProgress = 0; // 0 to 1
    int WonPicks = 0;
    bool IsEnergyProgressBlocked = false;
    std::optional<double> MinBlastBet; // an event may begin at a machine
};

struct BlastItemCollectResponse : BaseResponse {
    bool Win = false; // the gem
    bool RequestNewBlast = false;
    double CoinsReward = 0;
    double TotalCoins = 0;
};

// --- lottery

struct LotteryMachineData {
    std::string Name; // client name
    int64_t SymbolAmount = 0;
    std::string MachineAsset;
    std::string SymbolAsset;
    std::string SymbolName;
};

struct LotteryData {
    bool IsLotteryActive = false;
    double MinBet = 0;
    int64_t TimeTillNextMilestone = 0; // seconds
    std::vector<int64_t> Prizes;       // first place first
    std::string Rules;
    int64_t NextRewardStep = 0;
    int64_t EndTime = 0; // seconds left
    std::vector<LotteryMachineData> Machines;
    int64_t CurrentTickets = 0;
    int64_t CurrentRewardStep = 0;
};

struct LotteryInfoResponse : BaseResponse {
    std::shared_ptr<LotteryData> Data;
};

NAMED_ENUM(LotteryResultsPopupType, NO_PRIZE, LOW_PRIZE, TOP_PRIZE)

struct LotteryWinnerData {
    std::string Name;
    double WinAmount = 0;
    std::string Avatar; // a number or a picture's link
};

struct LotteryResultsData {
    LotteryResultsPopupType PopupType = LotteryResultsPopupType::NO_PRIZE;
    double LotteryReward = 0;
    double TotalBalance = 0;
    std::optional<LotteryWinnerData> TopWinner;
    int64_t WinPosition = 0;
    std::string Avatar;
    bool IsForCurrentLottery = false;
    bool IsTest = false; // never from the server: it is shown at once, and pays nothing
};

struct LotteryResultsResponse : BaseResponse {
    std::shared_ptr<LotteryResultsData> Data;
};

}
