#include "server/features/accounts/Accounts.h"

#include "server/core/Schedule.h"
#include "server/features/purchases/Purchases.h"
#include "server/slots/seat/Seat.h"

namespace Server {

struct AccountRecord {
    bool HadSignUpBonus = false, HasMerged = false;
    int64_t DaysUsedUntil = 0; // for coins that later merges have brought
};
JSON_FIELDS(AccountRecord, JSON_KEYS(AccountRecord, HadSignUpBonus, HasMerged, DaysUsedUntil))

namespace {

constexpr std::string_view Feature = "accounts";

enum class SignUp { // what the client knows as action_type; Apple's are the same, further on
    FreshAccount = 0,
    WithoutMerge = 1,
    WithMerge = 2,
    Error = 3
};
constexpr int AppleAction = 4;

struct Provider {
    std::string_view kind, tokenKey;
    int firstAction;
};
constexpr Provider Providers[] = {{"facebook", "fb_token", 0}, {"apple", "apple_token", AppleAction}};
constexpr std::string_view Device = "device", FormerId = "former_id";

struct Proof {
    const Provider* provider = nullptr;
    std::string token;
};
Proof FindProof(const KeyValueObject& parameters) {
    for (const Provider& provider : Providers)
        if (auto* token = parameters.Get<std::string>(provider.tokenKey); token && !token->empty())
            return {&provider, *token};
    return {};
}

int64_t AddPlayer(Game& game, std::string_view kind, std::string_view proof) {
    JsonView welcome = game.Facts("economy")["welcome"];
    Player player;
    player.Name = fmt::format("Guest{}", game.Random(1000, 9999));
    player.CreatedAt = game.Now();
    player.Coins = welcome["coins"].Integer();
    player.Gems = welcome["gems"].Integer();
    const int64_t id = game.players.Add(player);
    game.players.Recognise(id, kind, proof);
    return id;
}

AccountRecord RecordOf(const Player& player) {
    return player.Recall<AccountRecord>(Feature);
}

bool MovesWhole(const Player& guest) {
    return !LedgerOf(guest).empty() && !RecordOf(guest).HasMerged;
}

// What every newcomer is given stays behind, or each fresh guest would be worth that much to an account. Who has bought
// coins takes all along the first time, and never ends with less.
int64_t CoinsThatMove(Game& game, const Player& account, const Player& guest) {
    if (MovesWhole(guest)) return guest.Coins;
    const JsonView economy = game.Facts("economy");
    int64_t given = economy["welcome"]["coins"].Integer();
    if (HadSignUpBonus(account) && HadSignUpBonus(guest)) given += economy["facebookBonus"].Integer();
    GivenTwicePart::RunAll(game, account, guest, given);
    if (!LedgerOf(guest).empty()) given = std::min(given, account.Coins);
    return std::max<int64_t>(guest.Coins - given, 0);
}

struct Joined {
    int64_t coins = 0, daysUsedUntil = 0;
};

// Who has lost the newcomers' gifts need not merge, so luck with them would make an account rich, guest by guest. After
// the first merge the poorer of two therefore brings what it has bought, and no more than playing does in the days that
// it has been there, each of which counts for one guest only.
Joined JoinCoins(Game& game, const Player& account, const Player& guest) {
    constexpr int64_t Longest = 30 * Day;
    const AccountRecord kept = RecordOf(account), brought = RecordOf(guest);
    const int64_t both = account.Coins + CoinsThatMove(game, account, guest);
    const int64_t used = std::max(kept.DaysUsedUntil, brought.DaysUsedUntil);
    if (!(kept.HasMerged || brought.HasMerged) || MovesWhole(guest)) return {both, used};

    const auto& [poorer, richer] = std::minmax(account, guest, [](auto& a, auto& b) { return a.Coins < b.Coins; });
    int64_t free = richer.Coins;
    for (const Purchase& purchase : LedgerOf(poorer))
        free += purchase.Coins;
    const int64_t now = game.Now(), aDay = std::max<int64_t>(game.Facts("economy")["mergedCoinsADay"].Integer(), 1);
    const int64_t unused = std::max({used, richer.CreatedAt - Day, now - Longest});
    const int64_t most = std::min(now - unused, now - poorer.CreatedAt + Day) * aDay / Day;
    const int64_t earned = std::clamp<int64_t>(both - free, 0, most);
    return {std::min(both, free) + earned, unused + earned * Day / aDay};
}

// After the first merge, what a lucky guest's rounds still hold counts as its coins too.
Player GuestFor(const Player& account, const Request& request) {
    Player guest = request.player;
    if (HasMerged(account) || HasMerged(guest)) Seat::EndAllRounds(guest);
    return guest;
}

// From now on there is one player with what both had.
void Merge(Request& request, int64_t other) {
    Player merged = request.game.players.Load(other);
    const Player guest = GuestFor(merged, request);
    const Joined joined = JoinCoins(request.game, merged, guest);
    merged.Coins = joined.coins;
    merged.Gems += guest.Gems;
    merged.VipPoints += guest.VipPoints;
    if (std::pair(guest.Level, guest.Xp) > std::pair(merged.Level, merged.Xp))
        std::tie(merged.Level, merged.Xp) = std::pair(guest.Level, guest.Xp);
    merged.HighestWin = std::max(merged.HighestWin, guest.HighestWin);
    merged.Machine = guest.Machine;
    MergePart::RunAll(request.game, merged, guest);
    merged.Remember(Feature,
                    AccountRecord{HadSignUpBonus(merged) || HadSignUpBonus(guest), true, joined.daysUsedUntil});
    for (auto& [feature, record] : guest.Features)
        if (!merged.Features.contains(feature)) merged.Features[feature] = record;
    for (auto& [name, time] : guest.Alarms)
        if (!merged.Alarms.contains(name)) merged.Alarms[name] = time;
    if (Visitor* elsewhere = request.game.FindVisitor(other)) request.game.outbox.kicks.push_back(elsewhere);
    request.game.players.Replace(guest.Id, other);
    request.game.players.Recognise(other, FormerId, std::to_string(guest.Id));
    request.player = merged;
    request.visitor.player = other;
}

std::optional<int64_t> FindOther(const Request& request, const Proof& proof) {
    const auto known = request.game.players.Find(proof.provider->kind, proof.token);
    return known == request.player.Id ? std::nullopt : known;
}

// None where either of two that merge has had it.
int64_t SignUpBonus(const Request& request, const Provider& provider, std::optional<int64_t> other) {
    const bool isPaid = HadSignUpBonus(request.player) || (other && HadSignUpBonus(request.game.players.Load(*other)));
    return isPaid || provider.firstAction ? 0 : request.game.Facts("economy")["facebookBonus"].Integer();
}

void CheckAccount(Request& request) {
    const Proof proof = FindProof(request.parameters);
    if (!proof.provider) return request.Answer(KeyValueObject().Put("success", false).Put("is_exist", false));
    const auto other = FindOther(request, proof);
    int64_t lost = 0, gifts = 0;
    if (other) {
        const Player account = request.game.players.Load(*other), guest = GuestFor(account, request);
        lost = account.Coins + guest.Coins - JoinCoins(request.game, account, guest).coins;
        gifts = guest.Coins - CoinsThatMove(request.game, account, guest);
    }
    request.Answer(KeyValueObject()
                       .Put("success", true)
                       .Put("is_exist", other.has_value())
                       .Put("coins_lost", lost)
                       .Put("loses_winnings", lost > gifts)
                       .Put("coin_bonus", SignUpBonus(request, *proof.provider, other)));
}

// Also once more, when the answer was lost or the player has signed out since.
void LinkAccount(Request& request) {
    const Proof proof = FindProof(request.parameters);
    const Provider* provider = proof.provider;
    if (!provider) return request.Answer(KeyValueObject().Put("action_type", int(SignUp::Error)));
    const auto other = FindOther(request, proof);
    const int64_t bonus = SignUpBonus(request, *provider, other);
    if (other)
        Merge(request, *other);
    else
        request.game.players.Recognise(request.player.Id, provider->kind, proof.token);
    request.player.Coins += bonus;
    auto record = request.player.Recall<AccountRecord>(Feature);
    record.HadSignUpBonus |= bonus > 0;
    request.player.Remember(Feature, record);
    request.visitor.token = request.game.RandomText();
    request.Answer(
        KeyValueObject()
            .Put("action_type", provider->firstAction + int(other ? SignUp::WithMerge : SignUp::WithoutMerge))
            .Put("coin_bonus", bonus)
            .Put("auth_token", request.visitor.token));
}

const Commands commands{
    {"PROVIDER_CHECK", CheckAccount},
    {"PROVIDER_SIGN_UP", LinkAccount},
};

}

std::optional<int64_t> PlayerNow(Game& game, int64_t id) {
    return game.players.Has(id) ? id : game.players.Find(FormerId, std::to_string(id));
}

bool HadSignUpBonus(const Player& player) {
    return RecordOf(player).HadSignUpBonus;
}

bool HasMerged(const Player& player) {
    return RecordOf(player).HasMerged;
}

int64_t FindPlayer(Game& game, const KeyValueObject& loginParameters) {
    std::string_view kind = Device;
    std::string proof;
    if (auto [provider, token] = FindProof(loginParameters); provider) {
        kind = provider->kind;
        proof = token;
    } else
        loginParameters.Read("device_id", proof);
    if (proof.empty()) return 0;
    auto known = game.players.Find(kind, proof);
    return known ? *known : AddPlayer(game, kind, proof);
}

}
