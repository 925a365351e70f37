// The names of analytics events. One that ends in a dot begins a name: the caller appends a detail.
#pragma once

#include <string_view>

namespace App::BiCommands {

// --- start and login
inline constexpr std::string_view AppOpen = "app.open";
// PrivacyPopup sends this as an automatic event when it starts.
inline constexpr std::string_view PrivacyPopupOpen = "privacy.popup.open";
// Sent as a user event on each press of the agreeing button, repeated presses included, though the
// approval itself goes out once.
inline constexpr std::string_view PrivacyPopupConfirm = "privacy.popup.click";
// SmartfoxBI sends this and the next as a pair after the connection is back, and adds a blank to
// each, so "connection.lost " is what enters the queue. Whatever compares queued names must reckon
// with that blank.
inline constexpr std::string_view ConnectionLost = "connection.lost";
inline constexpr std::string_view ConnectionRecovered = "connection.recovered";
inline constexpr std::string_view LoginOpen = "create.login.open";
// This name and the two below differ in their last part alone. They are complete as they stand, as
// none ends in a dot.
inline constexpr std::string_view LoginClickGuest = "create.login.click.guest";
inline constexpr std::string_view LoginClickFacebook = "create.login.click.fb";
inline constexpr std::string_view LoginClickApple = "create.login.click.apple";
// With the detail "50" this becomes "loader.running.50". The joined text may be a temporary, as
// BIManager copies it into its queue.
inline constexpr std::string_view LoaderRunningProgress = "loader.running.";
inline constexpr std::string_view LoaderFinished = "loader.finished";
inline constexpr std::string_view ClickSupport = "create.login.click.support";
// Also the beginning of the Facebook retry and close names below, so a search by prefix finds
// those too; match the whole text to count failures alone. The Apple names are built the same way.
inline constexpr std::string_view LoginFBFailed = "create.login.failed.fb";
inline constexpr std::string_view LoginAppleFailed = "create.login.failed.apple";
inline constexpr std::string_view LoginFBRetry = "create.login.failed.fb.retry";
inline constexpr std::string_view LoginAppleRetry = "create.login.failed.apple.retry";
inline constexpr std::string_view LoginFBClose = "create.login.failed.fb.close";
inline constexpr std::string_view LoginAppleFaileClose = "create.login.failed.apple.close";
// The softer kind of update has names of its own in the lobby group, under "lobby.softupdate.", so
// the two can be counted apart.
inline constexpr std::string_view ForceUpdatePopup = "force.update.popup.open";
inline constexpr std::string_view ForceUpdateClick = "force.update.popup.click";

// --- lobby
inline constexpr std::string_view LobbyOpen = "lobby.reached";
// The detail follows the dot directly: "3" gives "lobby.openmachine.3".
inline constexpr std::string_view lobbyOpenMachine = "lobby.openmachine.";
inline constexpr std::string_view CrmOpen = "lobby.crmdialog.open";
inline constexpr std::string_view CrmClick = "lobby.crmdialog.click";
inline constexpr std::string_view CrmClose = "lobby.crmdialog.close";
// The text says click where the constant says open. The text is what gets sent, so renaming the
// constant changes no data, while editing the text starts a new event.
inline constexpr std::string_view ProfileOpen = "lobby.profile.click";
inline constexpr std::string_view ProfileClose = "lobby.profile.close";
inline constexpr std::string_view SoftUpdateOpen = "lobby.softupdate.open";
inline constexpr std::string_view SoftUpdateClick = "lobby.softupdate.click";

// --- store
inline constexpr std::string_view OpenStore = "store.open";
inline constexpr std::string_view CloseStore = "store.close";
inline constexpr std::string_view StoreBonusClicked = "store.bonus.click";
inline constexpr std::string_view StoreBonusCollected = "store.bonus.collect";
// Incomplete without its detail, unlike the bonus names above.
inline constexpr std::string_view StoreOfferClick = "store.offer.click.";
// Differs from the next in the final dot alone. This one is sent as it stands and the next needs a
// detail; a detail "x" put after this one would run into the word, as "purchaseinprogressx".
inline constexpr std::string_view PurchaseInProgress = "store.offer.purchaseinprogress";
inline constexpr std::string_view PurchseProg = "store.offer.purchaseinprogress.";
// The ending ".imp" belongs to the name, and nothing is appended to it.
inline constexpr std::string_view PurchaseCancell = "store.offer.purchasecanceled.imp";
inline constexpr std::string_view PurchaseSucc = "store.offer.purchasesuccess";
inline constexpr std::string_view PurchaseFailed = "store.offer.purchasefailed";
inline constexpr std::string_view PurchaseRecoveryStarted = "store.offer.purchaserecoverystarted";

// --- machines
inline constexpr std::string_view MachineLoadingStart = "machine.loading.start";
inline constexpr std::string_view MachineLoadingEnd = "machine.loading.end";
// Takes a detail, as in "machine.loading.runtime.12"; the start and end names above take none.
inline constexpr std::string_view MachineLoadingRuntimeSEC = "machine.loading.runtime.";
inline constexpr std::string_view MachineReady = "machine.ready";
inline constexpr std::string_view MachineSpin = "machine.spin";

// --- features
inline constexpr std::string_view OpenDailyWheel = "feature.dailywheel.open";
inline constexpr std::string_view SpinDailyWheel = "feature.dailywheel.spin";
inline constexpr std::string_view SpinFastForwardDailyWheel = "feature.dailywheel.spinfastforward";
inline constexpr std::string_view CloseDailyWheel = "feature.dailywheel.close";
inline constexpr std::string_view CollectDailyWheel = "feature.dailywheel.collect";
inline constexpr std::string_view HourlyBonusOpen = "feature.hourlybonus.open";
inline constexpr std::string_view HourlyBonusCollected = "feature.hourlybonus.collect";
// The scratch names lie under the hourly bonus prefix, so a filter on "feature.hourlybonus." takes
// in both groups.
inline constexpr std::string_view ScratchBonusOpen = "feature.hourlybonus.scratch.click";
inline constexpr std::string_view ScratchAll = "feature.hourlybonus.scratch.scratchall";
inline constexpr std::string_view UserScratchStart = "feature.hourlybonus.scratch.start.scratch";
inline constexpr std::string_view UserScratchEnd = "feature.hourlybonus.scratch.end.scratch";
// The doubled "scratch.scratch" belongs to this name and the next; the collect name after them has
// the word once.
inline constexpr std::string_view ScratchResultOpen = "feature.hourlybonus.scratch.scratch.result.open";
inline constexpr std::string_view ScratchResultClick = "feature.hourlybonus.scratch.scratch.result.click";
inline constexpr std::string_view ScratchResultCollect = "feature.hourlybonus.scratch.collect";
// The lottery names join words with underscores, and dots still separate the parts.
inline constexpr std::string_view LotteryLobbyClick = "feature.lottery.lobby_click";
inline constexpr std::string_view LotteryInfoPopupShown = "feature.lottery.info_pop_up";
inline constexpr std::string_view LotteryInfoPopupMachineClicked = "feature.lottery.info_pop_up_machine_tile_click";
inline constexpr std::string_view LotteryInfoPopupRulesTabClicked = "feature.lottery.click_rules";
inline constexpr std::string_view LotteryIndicatorClicked = "feature.lottery.click_machine_indicator";
inline constexpr std::string_view LotteryIndicatorShown = "feature.lottery.open_machine_indicator";
inline constexpr std::string_view LotteryIndicatorInfoPopupClicked = "feature.lottery.machine_indicator_info_pop_up";
inline constexpr std::string_view LotteryUserWonTickets = "feature.lottery.user_won_tickets";
inline constexpr std::string_view LotteryResultsPopupCollectClicked = "feature.lottery.results_pop_up_collect_click";
inline constexpr std::string_view LotteryResultsPopupGoPlayClicked = "feature.lottery.results_pop_up_goplay_click";
inline constexpr std::string_view FatureRateappOpen = "feature.rateapp.open";
inline constexpr std::string_view FeatureRateappRate = "feature.rateapp.rate";
inline constexpr std::string_view FeatureRateappClose = "feature.rateapp.close";
inline constexpr std::string_view FeatureRateappThankyou = "feature.rateapp.thank_you";
inline constexpr std::string_view FeatureRateappTextbox = "feature.rateapp.text_box";
inline constexpr std::string_view FeatureRateappCompleted = "feature.rateapp.completed";

// --- messages
inline constexpr std::string_view MessageOopsOpen = "message.oops.open";
inline constexpr std::string_view MessageOopsClose = "message.oops.close";
inline constexpr std::string_view MessageNoConnectionOpen = "message.no.connection.open";
inline constexpr std::string_view MessageNoConnectionClose = "message.no.connection.close";
inline constexpr std::string_view MessageStillPlayingOpen = "message.still.playing.open";
inline constexpr std::string_view MessageStillPlayingClose = "message.still.playing.close";
inline constexpr std::string_view MessageStillPlayingSpin = "message.still.playing.spin";
// In this group dots part the words of a message as well: "youve.been.away" is one message, and
// the part after it tells what happened to it.
inline constexpr std::string_view MessageYouveBeenAwayOpen = "message.youve.been.away.open";
inline constexpr std::string_view MessageYouveBeenAwayClose = "message.youve.been.away.close";
// Has no group prefix and no dots, so filters by prefix miss it.
inline constexpr std::string_view CrashedEvent = "CrashedEvent";

}
