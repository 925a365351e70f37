/*
 * Ties the server's JSON keys to the records of mini games, the blast event and the lottery. The
 * inner records are mapped first, and the answers that carry them follow in each group. Key styles
 * differ between the groups and sometimes within one, as with blastData around snake_case fields,
 * so a key has to be copied exactly and not derived from its member's name.
 */
#include "app/net/models/MiniGameResponses.h"

#include "runtime/data/JsonFields.h"

namespace App {

// The offer sits in a std::optional inside the game, so a game without one can be told from an
// offer with a price of 0.
JSON_FIELDS(UpgradeOffer, Optional("popupId", &UpgradeOffer::PopupId), Optional("modeId", &UpgradeOffer::ModeId),
            Optional("multiplier", &UpgradeOffer::Multiplier), Optional("price", &UpgradeOffer::Price),
            Optional("icon", &UpgradeOffer::Icon))

using Game = MiniGameData;
// Game is a short name for MiniGameData, which is also the name of a member in
// GetMiniGameDataResponse. That answer hands out miniGameId as the text to save, so a game read
// without the id leaves nothing to recover by.
JSON_FIELDS(Game, Optional("endOffer", &Game::EndOffer), Optional("modeId", &Game::ModeId),
            Optional("upgradeOffer", &Game::UpgradeOffer), Optional("multiplier", &Game::Multiplier),
            Optional("prizes", &Game::Prizes), Optional("picks", &Game::Picks),
            Optional("fakePrizes", &Game::FakePrizes), Optional("theme", &Game::Theme),
            Optional("templateId", &Game::TemplateId), Optional("miniGameId", &Game::MiniGameId),
            Optional("items", &Game::Items), Optional("revealMissedRewards", &Game::RevealMissedRewards),
            Optional("rewardType", &Game::RewardType))

JSON_FIELDS_DERIVED(GetMiniGameDataResponse, BaseResponse,
                    Optional("mini_game_data", &GetMiniGameDataResponse::MiniGameData))
JSON_FIELDS_DERIVED(CollectMiniGameResponse, BaseResponse,
                    Optional("mini_game_id", &CollectMiniGameResponse::MiniGameId),
                    Optional("balance", &CollectMiniGameResponse::NewBalanceAfterGame))
JSON_FIELDS_DERIVED(SendMiniGameResponse, BaseResponse, Optional("mini_game_ids", &SendMiniGameResponse::MiniGameIds))

using Assets = BoardAssetsData;
// All eight are plain strings, and one that the server leaves out has no default other than the
// empty text.
JSON_FIELDS(Assets, Optional("communications", &Assets::Communications), Optional("ui", &Assets::Ui),
            Optional("big_tutorial", &Assets::BigTutorial), Optional("coin_popup", &Assets::CoinPopup),
            Optional("small_tutorial", &Assets::SmallTutorial), Optional("items", &Assets::Items),
            Optional("board", &Assets::Board), Optional("blast_popup", &Assets::BlastPopup))

JSON_FIELDS(BoardItem, Optional("item_place_id", &BoardItem::PlaceId), Optional("is_picked", &BoardItem::IsPicked))

using Blast = BlastData;
// Some members are named unlike their keys: board_assets fills BoardAssetsData, and minimum_level
// fills MinLevel. blocked_energy_progress is also a key of BlastProgressResponse, so a change to
// it has to be made in both places. The theme starts as "blast_default", not as an empty text.
JSON_FIELDS(Blast, Optional("time_left", &Blast::TimeLeft), Optional("available_picks", &Blast::AvailablePicks),
            Optional("board_assets", &Blast::BoardAssetsData), Optional("active_board", &Blast::ActiveBoard),
            Optional("board_prize", &Blast::BoardPrize), Optional("board_items", &Blast::BoardItems),
            Optional("total_boards", &Blast::TotalBoards), Optional("popup_offer_id", &Blast::PopupOfferId),
            Optional("theme", &Blast::Theme), Optional("blocked_energy_progress", &Blast::IsEnergyProgressBlocked),
            Optional("minimum_level", &Blast::MinLevel))

JSON_FIELDS_DERIVED(BlastResponse, BaseResponse, Optional("blastData", &BlastResponse::Data))
JSON_FIELDS_DERIVED(BlastProgressResponse, BaseResponse,
                    Optional("energy_progress_bar", &BlastProgressResponse::EnergyProgress),
                    Optional("won_picks", &BlastProgressResponse::WonPicks),
                    Optional("blocked_energy_progress", &BlastProgressResponse::IsEnergyProgressBlocked),
                    Optional("min_blast_bet", &BlastProgressResponse::MinBlastBet))
JSON_FIELDS_DERIVED(BlastItemCollectResponse, BaseResponse, Optional("blast_win", &BlastItemCollectResponse::Win),
                    Optional("request_new_blast", &BlastItemCollectResponse::RequestNewBlast),
                    Optional("coins_reward", &BlastItemCollectResponse::CoinsReward),
                    Optional("total_coins", &BlastItemCollectResponse::TotalCoins))

using Machine = LotteryMachineData;
// The key "id" fills Name, which is the machine's client name and not a number. It is to be
// compared with MachineData's ClientName, not with its Id.
JSON_FIELDS(Machine, Optional("id", &Machine::Name), Optional("symbolAmount", &Machine::SymbolAmount),
            Optional("machineAsset", &Machine::MachineAsset), Optional("symbolAsset", &Machine::SymbolAsset),
            Optional("symbolName", &Machine::SymbolName))

using Lottery = LotteryData;
// Note the capital S in timeTillNextMileStone. endTime is a count of seconds left and not a date,
// so it grows stale from the moment the answer arrives.
JSON_FIELDS(Lottery, Optional("isLotteryActive", &Lottery::IsLotteryActive), Optional("minBet", &Lottery::MinBet),
            Optional("timeTillNextMileStone", &Lottery::TimeTillNextMilestone), Optional("prizes", &Lottery::Prizes),
            Optional("rules", &Lottery::Rules), Optional("nextRewardStep", &Lottery::NextRewardStep),
            Optional("endTime", &Lottery::EndTime), Optional("machines", &Lottery::Machines),
            Optional("currentTickets", &Lottery::CurrentTickets),
            Optional("currentRewardStep", &Lottery::CurrentRewardStep))

using Winner = LotteryWinnerData;
// The avatar is read as text because it can be a number or a link. Whoever shows it has to tell
// the two apart.
JSON_FIELDS(Winner, Optional("name", &Winner::Name), Optional("winAmount", &Winner::WinAmount),
            Optional("avatar", &Winner::Avatar))

using Results = LotteryResultsData;
// IsTest is left out on purpose of the keys: an answer that sends it cannot turn it on, so results
// read from JSON keep it false. topWinner goes into a std::optional and may be missing, so it has
// to be checked before use.
JSON_FIELDS(Results, Optional("popupType", &Results::PopupType), Optional("lotteryReward", &Results::LotteryReward),
            Optional("totalBalance", &Results::TotalBalance), Optional("topWinner", &Results::TopWinner),
            Optional("winPosition", &Results::WinPosition), Optional("avatar", &Results::Avatar),
            Optional("isForCurrentLottery", &Results::IsForCurrentLottery))

JSON_FIELDS_DERIVED(LotteryInfoResponse, BaseResponse, Optional("lotteryInfo", &LotteryInfoResponse::Data))
JSON_FIELDS_DERIVED(LotteryResultsResponse, BaseResponse, Optional("lotteryResults", &LotteryResultsResponse::Data))

}
