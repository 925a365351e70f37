// The Wheel of Tavrens: a reward for each day in a row, gifts through a month of thirty, and a wheel that gains a wedge
// a day and is spun on the seventh. A day is decided when it is first told, and booked when it is claimed.
#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/features/blast/Blast.h"
#include "server/features/lottery/Lottery.h"
#include "server/features/minigames/MiniGames.h"
#include "server/features/profile/Profile.h"
#include "server/features/profile/Progress.h"
#include "server/features/purchases/Purchases.h"
#include "server/slots/Machines.h"

namespace Server {

struct WotWedge {
    // In a player's wheel the coins are already raised by Factor and multiplied; in the facts they
    // are neither.
    int64_t coins = 0, multiplier = 0; // 0: it has none
    bool jackpot = false;
    double weight = 0;
};
JSON_FIELDS(WotWedge, JSON_KEYS(WotWedge, coins, multiplier, jackpot, weight))

struct WotRecord {
    int64_t Streak = 0;                // days claimed in a row
    // ClaimedOn is also moved forward without a claim, when missed days are forgiven or bought
    // back.
    int64_t ClaimedOn = 0, ToldOn = 0; // days since 1970
    int64_t DoneAt = 0;                // when the player was last there and nothing was left to claim
    // A day is open from when it is decided until it is claimed. The spin is open from the claim
    // of a seventh day until the wheel is paid.
    bool IsDayOpen = false, IsSpinOpen = false, KnowsRules = false;
    // Fixed while the day is open, so a change of tier in between does not alter what was told.
    double Factor = 1; // of the player's tier when the day was decided
    std::vector<WotWedge> Wedges;
    // Counts from 1, and is drawn anew with each day that opens.
    int64_t WinningDay = 0;
    int64_t ClaimedCoins = 0; // the last claim, for whom its answer has not reached
    std::vector<std::string> ClaimedGames;
};
JSON_FIELDS(WotRecord, JSON_KEYS(WotRecord, Streak, ClaimedOn, ToldOn, DoneAt, IsDayOpen, IsSpinOpen, KnowsRules,
                                 Factor, Wedges, WinningDay, ClaimedCoins, ClaimedGames))

namespace {

constexpr std::string_view Feature = "wot";
constexpr int64_t DaysOfWeek = 7, DaysOfMonth = 30;

JsonView Facts(Game& game) {
    return game.Facts(std::string(Feature));
}

int64_t Today(Game& game) {
    return game.Now() / Day;
}

// Of the day that is open, or whose spin is.
int64_t DayOf(int64_t period, const WotRecord& wot) {
    // Claiming the seventh day has already raised the streak to 7, so an open spin takes one off:
    // (7 - 1) % 7 + 1 is still day 7. Once it is spun, 7 % 7 + 1 is day 1.
    return (wot.Streak - wot.IsSpinOpen) % period + 1;
}

int64_t MissedDays(const WotRecord& wot) {
    // Claimed on day 7 and told on day 10 makes 2 missed days. It counts up to ToldOn rather than
    // today, so midnight alone changes nothing. Forgiving can move ClaimedOn past ToldOn, hence
    // the floor of 0. Without a streak there is nothing to lose.
    return wot.IsDayOpen && wot.Streak > 0 ? std::max<int64_t>(wot.ToldOn - wot.ClaimedOn - 1, 0) : 0;
}

int64_t Raised(const WotRecord& wot, int64_t coins) {
    return std::llround(double(coins) * wot.Factor);
}

JsonView TodaysGift(Game& game, const WotRecord& wot) {
    // The gifts are keyed by the day of the month as text, and not each day need have one: Tell
    // asks whether it exists.
    return Facts(game)["gifts"][std::to_string(DayOf(DaysOfMonth, wot))];
}

int64_t WheelWin(Game& game, const WotRecord& wot) {
    const WotWedge& winner = wot.Wedges.at(std::size_t(wot.WinningDay - 1));
    // Needs the wedge of WinningDay to be there, so it is for a full wheel. A wedge's coins were
    // raised when it was drawn and are not raised again; the jackpot is raised only here and no
    // multiplier touches it.
    return winner.jackpot ? Raised(wot, Facts(game)["jackpot"].Integer()) : winner.coins;
}

// Wherever the days begin, who does is never away for two.
bool PlaysEveryDay(Game& game, const WotRecord& wot) {
    return game.Now() < wot.DoneAt + 2 * Day;
}

double RunningStreak(Game& game, const WotRecord& wot) {
    // After a claim on day 99 the streak still counts on day 100. From day 101 it counts only if
    // DoneAt is less than two days back.
    return Today(game) <= wot.ClaimedOn + 1 || PlaysEveryDay(game, wot) ? double(wot.Streak) : 0;
}

// There is one wheel, so the other one is paid. Who has claimed the day in either game has claimed it.
void TakeDay(Merge& merge, WotRecord& wot, WotRecord& other) {
    // Paid whatever comes of the day below, as the other record's wheel is not carried over.
    if (other.IsSpinOpen) merge.account.Coins += WheelWin(merge.game, other);
    wot.KnowsRules |= other.KnowsRules;
    if (other.ClaimedOn < Today(merge.game)) return;
    wot.ClaimedOn = other.ClaimedOn;
    wot.DoneAt = std::max(wot.DoneAt, other.DoneAt);
    // The wedge drawn for the closed day stays on the wheel. When the day opens again, OpenDay
    // finds the wheel long enough and adds no second one.
    wot.IsDayOpen = false;
}

const PlayerRecord<WotRecord> Kept{Feature, RunningStreak, TakeDay};

// --- deciding a day

std::vector<WotWedge> PossibleWedges(Game& game, const WotRecord& wot) {
    auto wedges = FromJson<std::vector<WotWedge>>(Facts(game)["wedges"]);
    for (WotWedge& wedge : wedges)
        wedge.coins = Raised(wot, wedge.coins);
    return wedges;
}

WotWedge DrawWedge(Game& game, const WotRecord& wot) {
    const auto wedges = PossibleWedges(game, wot);
    std::vector<double> weights;
    for (const WotWedge& wedge : wedges) {
        auto excludes = [&](auto& had) {
            return (had.jackpot && wedge.jackpot) || (had.multiplier && wedge.multiplier);
        };
        // A wheel gets at most one jackpot and one multiplier by drawing: once it has one, the
        // likes of it weigh 0. With weights 5, 3 and 2, the last a jackpot, a second jackpot
        // cannot come and the first wedge has 5 chances in 8. A plain wedge with some weight must
        // be among them.
        weights.push_back(std::ranges::any_of(wot.Wedges, excludes) ? 0 : wedge.weight);
    }
    return wedges[std::discrete_distribution<std::size_t>(weights.begin(), weights.end())(game.Chance())];
}

void AddWedge(WotRecord& wot, const WotWedge& added) {
    wot.Wedges.push_back(added);
    // A multiplier raises the wedges that are there, its own included, but not those added later:
    // 100 and 200 become 200 and 400 when a 2 is added, and a 300 that follows stays 300. The
    // floor of 1 keeps a wedge without multiplier from wiping out the coins.
    for (WotWedge& wedge : wot.Wedges)
        wedge.coins *= std::max<int64_t>(added.multiplier, 1);
}

void OpenDay(Game& game, const Player& player, WotRecord& wot) {
    wot.IsDayOpen = true;
    // Has to be set before the wedges are drawn, since their coins are raised by it.
    wot.Factor = Benefit(game, player, "wheel");
    if (DayOf(DaysOfWeek, wot) == 1) wot.Wedges.clear();
    // Adds one wedge on a usual day, but fills the whole wheel if the streak was set from outside:
    // a streak of 6 with an empty wheel draws seven.
    while (std::ssize(wot.Wedges) < DayOf(DaysOfWeek, wot))
        AddWedge(wot, DrawWedge(game, wot));
    wot.WinningDay = game.Random(1, DaysOfWeek);
}

void PaySpin(Request& request, WotRecord& wot) {
    // Closes the spin as it asks for it, so the wheel pays once however often this is called.
    if (std::exchange(wot.IsSpinOpen, false)) request.player.Coins += WheelWin(request.game, wot);
}

// A wheel that was left unspun pays when the next day begins.
void ComeToToday(Request& request, WotRecord& wot) {
    if (Today(request.game) <= wot.ClaimedOn) return;
    // Comes before OpenDay, which clears the wheel on the first day of a week.
    PaySpin(request, wot);
    // A day that is still open keeps its wedge and winning day; only ToldOn moves on. Opened on
    // day 10 after a claim on day 9 and told again on day 12, it has 2 missed days.
    if (!wot.IsDayOpen) OpenDay(request.game, request.player, wot);
    wot.ToldOn = Today(request.game);
}

// --- telling it

KeyValueObject TellReward(Game& game, const WotRecord& wot, JsonView reward) {
    // Only coins grow with the tier. The other goods are told as the facts have them, just as
    // Grant gives them.
    auto told = KeyValueObject().Put("cashAmount", Raised(wot, reward["coins"].Integer()));
    for (auto goods : {"vipPoints", "blastPicks", "lotteryTickets"})
        if (reward[goods].Exists()) told.Put(goods, reward[goods].Integer());
    const KeyValue miniGame = KeyValueObject().Put("iconURL", MiniGameIcon(game));
    return told.Put("minigame", KeyValueArray(std::size_t(reward["miniGames"].Integer()), miniGame));
}

KeyValueObject TellWedge(const WotWedge& wedge) {
    auto told = KeyValueObject().Put("jackpot", wedge.jackpot);
    // A jackpot wedge is told without an amount, which Tell gives once for the whole wheel.
    if (!wedge.jackpot) told.Put("cashAmount", wedge.coins);
    if (wedge.multiplier) told.Put("multiplier", wedge.multiplier);
    return told;
}

KeyValueObject TellGiftIcons(Game& game, std::string_view day) {
    auto url = [&](std::string_view look) { return fmt::format("{}/wot/gift-{}-{}.webp", game.address, day, look); };
    return KeyValueObject()
        .Put("rewardDay", std::stoi(std::string(day)))
        .Put("giftIconDefault", url("default"))
        .Put("giftIconActive", url("active"))
        .Put("giftIconCollected", url("collected"))
        .Put("giftIconReceived", url("received"))
        .Put("giftIconOpened", url("opened"));
}

KeyValueObject TellOffer(Request& request, int64_t missedDays) {
    JsonView terms = Facts(request.game)["keepProgress"];
    // Missing more days than there are terms takes the last: of three terms, 1 day takes the first
    // and 5 days the third. There must be at least one missed day, as 0 would lead to a place
    // before the first.
    terms = terms[std::min(std::size_t(missedDays), terms.Count()) - 1];
    const double price = terms["price"].Number();
    Offer offer{.Feature = std::string(Feature), .Price = price};
    // Travels with the offer, so that KeepProgress can pay it out if there is no progress left to
    // keep.
    offer.Extras.Set("worth", Json::Of(terms["worth"].Integer()));
    auto [product, key] = IssueOffer(request, offer);
    return KeyValueObject()
        .Put("missedDays", missedDays)
        .Put("price", price)
        .Put("offer", KeyValueObject().Put("productId", product).Put("generatedKey", key));
}

KeyValueObject Tell(Request& request, const WotRecord& wot) {
    Game& game = request.game;
    KeyValueArray days, gifts, wedges, decoys;
    for (auto& [none, reward] : Facts(game)["days"].Entries())
        days.push_back(
            KeyValueObject().Put("dayNumber", days.size() + 1).Put("rewards", TellReward(game, wot, reward)));
    for (auto& [day, gift] : Facts(game)["gifts"].Entries())
        gifts.push_back(TellGiftIcons(game, day));
    for (const WotWedge& wedge : wot.Wedges)
        wedges.push_back(KeyValueObject().Put("dayNumber", wedges.size() + 1).Put("reward", TellWedge(wedge)));
    // All wedges that the facts know, at today's amounts and without their weights.
    for (const WotWedge& wedge : PossibleWedges(game, wot))
        decoys.push_back(TellWedge(wedge));
    // The day being told is one more than the streak claimed so far. The rules wait while there
    // are missed days to settle.
    const bool explains = !wot.KnowsRules && wot.Streak + 1 == Facts(game)["explainedOnDay"].Integer();
    auto told = KeyValueObject()
                    .Put("consecutiveDayOfMonth", DayOf(DaysOfMonth, wot))
                    .Put("currentDayOfTheWeek", DayOf(DaysOfWeek, wot))
                    .Put("jackpot", KeyValueObject().Put("reward", Raised(wot, Facts(game)["jackpot"].Integer())))
                    .Put("dailyRewards", days)
                    .Put("giftIcons", gifts)
                    .Put("collectedWheelWedges", wedges)
                    .Put("dailyWedgeDummyOptions", decoys)
                    .Put("skipToSpin", wot.IsSpinOpen)
                    .Put("forceInfoPanel", explains && !MissedDays(wot));
    if (JsonView gift = TodaysGift(game, wot); gift.Exists())
        told.Put("monthlyRewardReached", TellReward(game, wot, gift));
    // The winner is told on the seventh day only, when the wheel has all its wedges.
    if (DayOf(DaysOfWeek, wot) == DaysOfWeek) told.Put("expectedWheelWin", wot.WinningDay);
    if (MissedDays(wot)) told.Put("purchaseOffer", TellOffer(request, MissedDays(wot)));
    return told;
}

void ForgiveMissedDays(Request& request, WotRecord& wot) {
    wot.DoneAt = AtLatest(request, wot.DoneAt);
    // Done at 23:00 on day 10 and back at 1:00 on day 12 is 26 hours, so ClaimedOn becomes 11 and
    // no day is missed. The larger value is taken so that a day claimed today does not open again.
    if (PlaysEveryDay(request.game, wot)) wot.ClaimedOn = std::max(wot.ClaimedOn, Today(request.game) - 1);
}

void TellAtLogin(Request& request, KeyValueObject& login) {
    if (!Offers(request.game, Feature)) return;
    auto wot = request.player.Recall(Kept);
    // Kept to notice whether an unspun wheel was paid on the way, as the client then needs the new
    // balance.
    const int64_t coins = request.player.Coins;
    ForgiveMissedDays(request, wot);
    ComeToToday(request, wot);
    // No open day here means that today is claimed already, so this visit counts as one with
    // nothing left to claim.
    if (!wot.IsDayOpen) wot.DoneAt = request.game.Now();
    request.player.Remember(Kept, wot);
    if (request.player.Coins != coins) login.Put("profile", ShortProfile(request.game, request.player));
    if (wot.IsDayOpen || wot.IsSpinOpen) login.Put("wot_data", Tell(request, wot));
}

// Who plays on over midnight is told of the new day only at the next login.
void CountSpin(Request& request, const PlayedSpin&, KeyValueObject&) {
    auto wot = request.player.Recall(Kept);
    // Spins carry DoneAt forward only while no day waits to be claimed. A gap of two days or more
    // is not closed by spinning.
    if (wot.IsDayOpen || !PlaysEveryDay(request.game, wot)) return;
    wot.DoneAt = request.game.Now();
    request.player.Remember(Kept, wot);
}

// --- commands

void Refuse(Request& request, std::string_view why) {
    request.Answer(KeyValueObject().Put("error", why));
}

void Grant(Request& request, WotRecord& wot, JsonView reward) {
    const int64_t coins = Raised(wot, reward["coins"].Integer());
    request.player.Coins += coins;
    request.player.VipPoints += reward["vipPoints"].Integer();
    // Adds up over the day's reward and the gift, which BookDay grants one after the other.
    wot.ClaimedCoins += coins;
    GrantBlastPicks(request, reward["blastPicks"].Integer());
    if (const int64_t tickets = reward["lotteryTickets"].Integer()) GrantLotteryTickets(request, tickets);
    for (int64_t left = reward["miniGames"].Integer(); left > 0; --left)
        wot.ClaimedGames.push_back(GrantMiniGame(request));
}

// It is the day that was told, also when midnight has passed since.
void BookDay(Request& request, WotRecord& wot) {
    wot.ClaimedCoins = 0;
    wot.ClaimedGames.clear();
    // Both grants come before the streak grows, because DayOf reads it and would name the next
    // day.
    Grant(request, wot, Facts(request.game)["days"][std::size_t(DayOf(DaysOfWeek, wot) - 1)]);
    Grant(request, wot, TodaysGift(request.game, wot));
    wot.IsDayOpen = false;
    // Told on day 10 and claimed after midnight, it books day 10, so day 11 can still be opened at
    // the next login.
    wot.ClaimedOn = wot.ToldOn;
    wot.DoneAt = request.game.Now();
    // The seventh claim, the fourteenth and so on open the spin.
    wot.IsSpinOpen = ++wot.Streak % DaysOfWeek == 0;
    wot.KnowsRules |= wot.Streak >= Facts(request.game)["explainedOnDay"].Integer();
}

void Claim(Request& request) {
    auto wot = request.player.Recall(Kept);
    if (wot.Wedges.empty()) return Refuse(request, "no day has been told");
    if (MissedDays(wot)) return Refuse(request, "days were missed");
    // A repeated claim grants nothing more, but is answered with the coins and games of the last
    // one, in case that answer was lost.
    if (wot.IsDayOpen) BookDay(request, wot);
    request.player.Remember(Kept, wot);
    request.Answer(KeyValueObject().Put("totalCoins", wot.ClaimedCoins).Put("minigameIds", wot.ClaimedGames));
}

void Spin(Request& request) {
    auto wot = request.player.Recall(Kept);
    if (!wot.IsSpinOpen) return Refuse(request, "no spin is open");
    PaySpin(request, wot);
    request.player.Remember(Kept, wot);
    // The wheel and its winning day stay in the record after the payment until another day opens,
    // so the win can still be read.
    request.Answer(KeyValueObject().Put("totalCoins", WheelWin(request.game, wot)));
}

// Progress that has been bought back meanwhile stays.
void GiveUp(Request& request) {
    auto wot = request.player.Recall(Kept);
    if (!wot.IsDayOpen) return;
    ForgiveMissedDays(request, wot);
    if (MissedDays(wot)) {
        // OpenDay then sees day 1 of the week, clears the wheel and draws a first wedge. With a
        // streak of 0, MissedDays is 0 too and the day can be claimed.
        wot.Streak = 0;
        OpenDay(request.game, request.player, wot);
    }
    request.player.Remember(Kept, wot);
    request.Answer(Tell(request, wot));
}

// Who has begun anew before the receipt came has nothing left to keep, and gets what that was worth.
void KeepProgress(Request& request, const Offer& offer) {
    if (offer.Feature != Feature) return;
    auto wot = request.player.Recall(Kept);
    if (!MissedDays(wot)) {
        request.player.Coins += offer.Extras.View()["worth"].Integer();
        return;
    }
    // Makes the claim look like yesterday's as seen from the day that was told, so no day is
    // missed and the streak and wheel go on.
    wot.ClaimedOn = wot.ToldOn - 1;
    request.player.Remember(Kept, wot);
}

// --- for testers and orders

// The next day is there at once, as if so many had been missed before it.
void BringNextDay(Request& request, WotRecord wot, int64_t missedDays) {
    // Read first, since ComeToToday closes the spin when it pays it.
    const bool paysSpin = wot.IsSpinOpen;
    // With 2 missed on day 100, ClaimedOn is 97 and ToldOn becomes 100. They count as missed only
    // if there is a streak.
    wot.ClaimedOn = Today(request.game) - 1 - std::clamp<int64_t>(missedDays, 0, DaysOfMonth);
    // Leaves no recent visit by which PlaysEveryDay would hold.
    wot.DoneAt = 0;
    ComeToToday(request, wot);
    request.player.Remember(Kept, wot);
    if (paysSpin) request.Push("GET_USER_PROFILE", FullProfile(request.game, request.player));
    request.Push("WOT_RESET", Tell(request, wot));
}

void BringTestersNextDay(Request& request) {
    const int64_t missedDays = request.Number("missed_days");
    if (missedDays < 0) return Refuse(request, "no number of days");
    BringNextDay(request, request.player.Recall(Kept), missedDays);
}

// {"day": 7, "missed": 1, "wedge": {"jackpot": true}, "win": 7}, each if wanted. The day counts from the streak's
// first.
void SetDay(OrderCall& call) {
    call.game.ActForEverybodyThere([told = call.parameters](Request& request) {
        auto wot = request.player.Recall(Kept);
        if (told["day"].Integer() > 0) {
            // Begins a new record, of which only KnowsRules is carried over. Day 7 means a streak
            // of 6, as the day itself is still to be claimed.
            wot = {.Streak = told["day"].Integer() - 1, .KnowsRules = wot.KnowsRules};
            OpenDay(request.game, request.player, wot);
            wot.WinningDay = std::clamp<int64_t>(told["win"].Integer(wot.WinningDay), 1, DaysOfWeek);
            if (told["wedge"].Exists()) {
                // The wanted wedge takes the place of the last one drawn, so their number still
                // fits the day. Its coins are taken as given, not raised by Factor.
                wot.Wedges.pop_back();
                AddWedge(wot, FromJson<WotWedge>(told["wedge"]));
            }
        }
        // The day prepared above is already open, so ComeToToday keeps it. Without a "day" the
        // player's own record moves on, and "wedge" and "win" have no effect.
        BringNextDay(request, wot, told["missed"].Integer());
    });
}

const Commands commands{{"COLLECT_WOT", Claim},
                        {"COLLECT_WOT_SPIN", Spin},
                        {"WOT_RESET", GiveUp},
                        {"WOT_RESET_TIME", ForTesters<BringTestersNextDay>},
                        {"WOT_MISSED_DAYS", ForTesters<BringTestersNextDay>}};
const Orders orders{{"wot", SetDay}};
const LoginPart login{TellAtLogin, LoginPart::Early};
const SpinPart spin{CountSpin};
const PurchasePart sold{KeepProgress};

}

}
