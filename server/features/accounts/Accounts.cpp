/*
 * Finds the player behind a login and ties provider accounts to players, merging two of them when
 * the account already belongs to another. PROVIDER_CHECK foretells what PROVIDER_SIGN_UP would do.
 * Both go through FindProof, FindOther, SignUpBonus and JoinCoins, so a change to one of these
 * alters forecast and deed alike. After a merge the request goes on as the other player, while the
 * old id stays findable as a former one.
 */
#include "server/features/accounts/Accounts.h"

#include "server/features/purchases/Purchases.h"

namespace Server {

struct AccountRecord {
    bool HadSignUpBonus = false;
};
JSON_FIELDS(AccountRecord, JSON_KEYS(AccountRecord, HadSignUpBonus))

namespace {

const PlayerRecord<AccountRecord> Kept{"accounts", AddUp};

enum class SignUp { // what the client knows as action_type; Apple's are the same, further on
    FreshAccount = 0,
    WithoutMerge = 1,
    WithMerge = 2,
    Error = 3
};
// Added to a SignUp value: a merge is told as 2 for the first provider and as 4 + 2 = 6 for this
// one. SignUpBonus also takes a firstAction other than 0 to mean that no bonus is paid.
constexpr int AppleAction = 4;

struct Provider {
    std::string_view kind, tokenKey;
    int firstAction;
};
constexpr Provider Providers[] = {{"facebook", "fb_token", 0}, {"apple", "apple_token", AppleAction}};
constexpr std::string_view Device = "device", FormerId = "former_id";
constexpr std::string_view MadeUpName = "Guest"; // with a number, until players choose their own

struct Proof {
    const Provider* provider = nullptr;
    std::string token;
};
// An empty token counts as none. If both tokens are sent, the order of Providers decides.
Proof FindProof(const KeyValueObject& parameters) {
    for (const Provider& provider : Providers)
        if (auto* token = parameters.Get<std::string>(provider.tokenKey); token && !token->empty())
            return {&provider, *token};
    return {};
}

int64_t AddPlayer(Game& game, std::string_view kind, std::string_view proof) {
    JsonView welcome = game.Facts("economy")["welcome"];
    Player player;
    player.Name = fmt::format("{}{}", MadeUpName, game.Random(1000, 9999));
    player.CreatedAt = game.Now();
    player.Coins = welcome["coins"].Integer();
    player.Gems = welcome["gems"].Integer();
    const int64_t id = game.players.Add(player);
    game.players.Recognise(id, kind, proof);
    return id;
}

// The larger balance goes on. The other one comes along but for what every newcomer is given; of bought coins all.
int64_t JoinCoins(Game& game, const Player& account, const Player& guest) {
    // With 1000 given to newcomers and balances of 5000 and 1500, the result is 5500 if the poorer
    // one bought nothing. If it bought 1200, those count instead of the 500 and the result is
    // 6200. A poorer balance of 300 without purchases adds 0, never less, because the minimum is
    // then 0.
    const auto& [poorer, richer] = std::minmax(account, guest, [](auto& a, auto& b) { return a.Coins < b.Coins; });
    int64_t bought = 0;
    for (const Purchase& purchase : LedgerOf(poorer))
        bought += purchase.Coins;
    const int64_t given = game.Facts("economy")["welcome"]["coins"].Integer();
    return richer.Coins + std::max(std::min(poorer.Coins, bought), poorer.Coins - given);
}

// One player with what both had.
Player Joined(Game& game, Player account, const Player& guest) {
    account.Coins = JoinCoins(game, account, guest);
    account.Gems += guest.Gems;
    account.VipPoints += guest.VipPoints;
    // Level and Xp are compared and taken as a pair, since Xp belongs to its level: level 5 with
    // 10 beats level 4 with 900.
    if (std::pair(guest.Level, guest.Xp) > std::pair(account.Level, account.Xp))
        std::tie(account.Level, account.Xp) = std::pair(guest.Level, guest.Xp);
    account.HighestWin = std::max(account.HighestWin, guest.HighestWin);
    // The guest is the one playing now, so the guest's machine and preferences win over those of
    // the account.
    account.Machine = guest.Machine;
    account.CreatedAt = std::min(account.CreatedAt, guest.CreatedAt);
    for (auto& [name, isOn] : guest.Preferences)
        account.Preferences[name] = isOn;
    if (account.Email.empty()) account.Email = guest.Email;
    // A name that still begins like a made-up one gives way to the guest's, and so does an
    // untouched avatar.
    if (account.Name.starts_with(MadeUpName)) account.Name = guest.Name;
    if (account.AvatarId == Player().AvatarId) account.AvatarId = guest.AvatarId;
    Merge{game, account, guest}.JoinRecords();
    return account;
}

void BecomeOne(Request& request, int64_t other) {
    // The joined player is worked out first, while both can still be read. The old id is needed
    // for Replace and for the former id, so request.player is overwritten only after these.
    const Player joined = Joined(request.game, request.game.players.Load(other), request.player);
    if (Visitor* elsewhere = request.game.FindVisitor(other)) request.game.outbox.kicks.push_back(elsewhere);
    request.game.players.Replace(request.player.Id, other);
    request.game.players.Recognise(other, FormerId, std::to_string(request.player.Id));
    request.player = joined;
    request.visitor.player = other;
}

// Nobody is found when the token is unknown or already belongs to whoever asks, so linking twice
// does not merge players with themselves.
std::optional<int64_t> FindOther(const Request& request, const Proof& proof) {
    const auto known = request.game.players.Find(proof.provider->kind, proof.token);
    return known == request.player.Id ? std::nullopt : known;
}

// None where either of two that merge has had it.
int64_t SignUpBonus(const Request& request, const Provider& provider, std::optional<int64_t> other) {
    const bool isPaid = HadSignUpBonus(request.player) || (other && HadSignUpBonus(request.game.players.Load(*other)));
    return isPaid || provider.firstAction ? 0 : request.game.Facts("economy")["facebookBonus"].Integer();
}

// Some that were left behind are paid then.
int64_t CoinsAtLogin(const Request& request, Player player) {
    // The login is played through on copies of visitor and player, so those of the real request
    // keep their values.
    Visitor visitor = request.visitor;
    visitor.player = player.Id;
    Request login(request.game, visitor, player, "", request.parameters);
    KeyValueObject told;
    LoginPart::RunAll(login, told);
    return player.Coins;
}

void CheckAccount(Request& request) {
    const Proof proof = FindProof(request.parameters);
    if (!proof.provider) return request.Answer(KeyValueObject().Put("success", false).Put("is_exist", false));
    const auto other = FindOther(request, proof);
    int64_t kept = 0, lost = 0;
    if (other) {
        const Player account = request.game.players.Load(*other);
        request.game.players.Try([&] { kept = CoinsAtLogin(request, Joined(request.game, account, request.player)); });
        // What the merge leaves behind: with 5000 and 1500 joined to 5500, 1000 are lost. Coins
        // that a login would add show up in coins_kept only.
        lost = account.Coins + request.player.Coins - JoinCoins(request.game, account, request.player);
    }
    request.Answer(KeyValueObject()
                       .Put("success", true)
                       .Put("is_exist", other.has_value())
                       .Put("coins_kept", kept)
                       .Put("coins_lost", lost)
                       .Put("coin_bonus", SignUpBonus(request, *proof.provider, other)));
}

// Also once more, when the answer was lost or the player has signed out since.
void LinkAccount(Request& request) {
    const Proof proof = FindProof(request.parameters);
    const Provider* provider = proof.provider;
    if (!provider) return request.Answer(KeyValueObject().Put("action_type", int(SignUp::Error)));
    const auto other = FindOther(request, proof);
    // Worked out before the merge, while the two players can still be asked separately whether
    // they had it. The coins are added afterwards, so that they land on the joined balance.
    const int64_t bonus = SignUpBonus(request, *provider, other);
    if (other)
        BecomeOne(request, *other);
    else
        request.game.players.Recognise(request.player.Id, provider->kind, proof.token);
    request.player.Coins += bonus;
    // Remembered only when something was paid, so linking a provider without a bonus first does
    // not use it up.
    if (bonus > 0) request.player.Remember(Kept, {true});
    request.visitor.token = request.game.RandomText();
    // After a merge this is the id of the other player, for whom the new token has to count.
    request.game.players.SignIn(request.player.Id, request.visitor.token);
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
    // An id that still exists is returned as it is; former ids are searched only for one that is
    // gone.
    return game.players.Has(id) ? id : game.players.Find(FormerId, std::to_string(id));
}

bool HadSignUpBonus(const Player& player) {
    return player.Recall(Kept).HadSignUpBonus;
}

int64_t FindPlayer(Game& game, const KeyValueObject& loginParameters) {
    std::string_view kind = Device;
    std::string proof;
    // With a provider token the device id is not even read. An unknown token therefore makes a new
    // player who is recognised by that token, not by the device.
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
