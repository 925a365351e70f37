// The popups that the operator has for a player (crm.json), and the gifts that come with them.
//
//     curl localhost:PORT/control/popup -d '{"id": 6}'             or with what is to differ: "with": {"timer": 5}
//     curl localhost:PORT/control/bonusCode -d '{"code": "LUMAVEIL"}'
//     curl localhost:PORT/control/missedBonus -d '{"coins": 5000}' for the next start
#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/features/bonuscodes/BonusCodes.h"
#include "server/features/diro/Diro.h"
#include "server/features/minigames/MiniGames.h"
#include "server/features/profile/Progress.h"
#include "server/features/purchases/Purchases.h"
#include "server/slots/Machines.h"

#include <algorithm>
#include <set>

namespace Server {

namespace {

// The first four are triggers. The last three begin the keys of gifts, as in "goal:NAME:offer_1",
// "code:NAME" and "popup:NAME", and so keep gifts of different origin apart.
constexpr std::string_view Feature = "crm", ById = "popup_id_only", ByCode = "deeplink", LowBalance = "low_balance",
                           OutOfCoins = "out_of_coins", GoalGift = "goal:", CodeGift = "code:", PopupGift = "popup:";
// Kept in State::Shown beside the names of popups, so that all popups which invite to this game
// share one rest.
const std::string DiroInvitation = "game:diro";
constexpr std::string_view OfferKeys[] = {"offer_1", "offer_2", "offer_3"};

struct State {
    // Until the first spin, popups that nobody asked for are held back.
    bool HasSpun = false;
    int64_t LastUnasked = 0, TimesAsked = 0;
    OrderedMap<std::string, int64_t> Shown; // when, by the popup's name
    // An entry means that the goal is running. It begins when the popup is told, and from then on
    // the popup is no longer due by itself.
    OrderedMap<std::string, int64_t> Goals; // how far, by the popup's name
    // Entries stay after the coins are collected; that is how a code or a goal pays only once.
    OrderedMap<std::string, int64_t> Gifts; // when they were promised, by their key
};
JSON_FIELDS(State, JSON_KEYS(State, HasSpun, LastUnasked, TimesAsked, Shown, Goals, Gifts))

const PlayerRecord<State> Kept{Feature, TakeLarger};

// JSON does not say which kind of number the client expects, and the server learns its own address late.
KeyValue OnTheWire(Game& game, std::string_view key, JsonView value) {
    // The key decides the type: a price of 5 goes out as a decimal, "game_id" as a 32-bit number
    // and any other as a 64-bit one. Items of an array have no key and so get the general
    // treatment.
    static const std::set<std::string_view> decimals{"price", "was_price", "total_value", "was_value", "multiplier"},
        files{"bg_img", "second_img", "btn_img", "cbtn_img", "cover_image", "video_url", "url", "icon"};
    constexpr std::string_view ServerWord = "{server}";
    if (value.IsObject()) {
        KeyValueObject object;
        for (auto& [name, member] : value.Entries())
            object.Put(name, OnTheWire(game, name, member));
        return object;
    }
    if (value.IsArray()) {
        KeyValueArray items;
        for (auto& [none, item] : value.Entries())
            items.push_back(OnTheWire(game, {}, item));
        return items;
    }
    if (value.IsBool()) return value.Bool();
    if (value.IsNumber() && decimals.contains(key)) return value.Number();
    if (value.IsNumber()) return key == "game_id" ? KeyValue(int32_t(value.Integer())) : KeyValue(value.Integer());
    const std::string text(value.Text());
    // A file is named without its folder, so "a.webp" becomes the server's address with
    // "/promos/a.webp". Any other text may begin with "{server}" and has just that word replaced.
    if (files.contains(key)) return game.address + "/promos/" + text;
    return text.starts_with(ServerWord) ? game.address + text.substr(ServerWord.size()) : text;
}

std::string KeyOfCode(JsonView gift) { // keys are logged, codes are not
    // Built from the gift's name, so two codes with the same name share one gift, and a player
    // gets it once.
    return std::string(CodeGift).append(gift["name"].Text());
}

// One player's popups, for the time of one request.
class Popups {
public:
    explicit Popups(Request& request)
        : _request(request), _facts(request.game.Facts("crm")), _state(request.player.Recall(Kept)) {}
    // Promise writes the coins to the player at once but their date only to _state. Without this
    // call the gift would look new and could be promised again.
    void Keep() { _request.player.Remember(Kept, _state); }

    JsonView Find(int64_t id) const {
        for (auto& [none, popup] : _facts["popups"].Entries())
            if (popup["popup_id"].Integer() == id) return popup;
        return {};
    }

    std::map<int64_t, JsonView> All() const {
        std::map<int64_t, JsonView> all;
        for (auto& [none, popup] : _facts["popups"].Entries())
            all.emplace(popup["popup_id"].Integer(), popup);
        // The first popup wins where two have the same number, as it does in Find.
        return all;
    }

    // The trigger is what the client has asked with; by it, it knows whether the player waits for the popup.
    KeyValueObject Tell(JsonView popup, std::string_view trigger) {
        // Declared outside the condition because popup becomes a view of it and is used until the
        // end.
        Json withGames;
        if (const JsonView extras = popup["extra_benefits"]; extras["mini_games"].Exists()) {
            withGames = Json(popup);
            // Done on a copy, as the facts are shared by all players while the ids of the games
            // belong to this one.
            withGames.Set("extra_benefits", WithMiniGameIds(_request, NameOf(popup), extras));
            popup = withGames;
        }
        auto told = std::get<KeyValueObject>(OnTheWire(_request.game, {}, popup).value);
        told.Put("triggers", std::vector{std::string(trigger)});
        // The countdown runs in fixed periods common to all players: with 3600 and a clock 600
        // into the period, 3000 are left. It never shows 0.
        if (const int64_t lasts = popup["lasts"].Integer()) told.Put("timer", lasts - Now() % lasts);
        // Entries without a price are not for sale; PayGoals reads the same three keys as the
        // steps of a goal.
        for (std::string_view key : OfferKeys)
            if (popup[key]["price"].Exists()) told.Put(key, ForSale(popup, key, *told.Get<KeyValueObject>(key)));
        // Telling the popup starts its goal. One that is running keeps its count.
        if (popup["goal"].Exists() && !_state.Goals.contains(NameOf(popup))) _state.Goals[NameOf(popup)] = 0;
        if (popup["game"].Text() == "diro" && HasRested(_state.Shown, DiroInvitation, popup["rest"].Integer(Never))) {
            _state.Shown[DiroInvitation] = Now();
            InviteToDiro(_request);
        }
        if (!popup["gift"].Exists()) return told;
        const std::string key = GiftOf(popup);
        // Without a "rest" the gift is promised once and never again; with one it comes back after
        // that time.
        if (HasRested(_state.Gifts, key, popup["rest"].Integer(Never))) Promise(key, popup["gift"].Integer());
        // When the coins are already collected the player sees the popup for used gifts instead.
        return Owed(key) ? WithGift(std::move(told), key) : TellGone(trigger);
    }

    // Whoever asks by its number gets a gift, a goal or a game no sooner than who waits for it.
    KeyValueObject ForId(JsonView popup) {
        const bool gives = popup["gift"].Exists() || popup["goal"].Exists() || popup["game"].Exists();
        // A goal that has begun or a gift not yet collected can be opened again, even if the
        // player no longer meets the popup's conditions.
        const bool isOpen = _state.Goals.contains(NameOf(popup)) || Owed(GiftOf(popup));
        return !gives || isOpen || IsMeantForPlayer(popup) ? Tell(popup, ById) : TellGone(ById);
    }

    KeyValueArray ForTrigger(std::string_view trigger) {
        KeyValueArray told;
        if (trigger == "app_open_lobby") TellRecovery(told);
        // Each goal gift that waits gets a popup of its own when the player comes back from a
        // machine.
        if (trigger == "enter_lobby_exit_slot")
            for (auto& [key, time] : _state.Gifts)
                if (key.starts_with(GoalGift) && Owed(key))
                    told.push_back(WithGift(TellOwn("goalPopup", trigger), key));
        // Choose is called only if nothing else is told, because it marks its popup as shown.
        if (const JsonView popup = told.empty() ? Choose(trigger) : JsonView(); popup.Exists())
            told.push_back(Tell(popup, trigger));
        return told;
    }

    KeyValueObject ForCode(const std::string& code) {
        const JsonView gift = _facts["codes"][code];
        const std::string key = KeyOfCode(gift);
        // The same code again shows the gift while its coins wait, and the popup for used ones
        // afterwards. An unknown code promises nothing and ends there too.
        if (gift.Exists() && !_state.Gifts.contains(key)) Promise(key, gift["coins"].Integer());
        return Owed(key) ? WithGift(TellOwn("giftPopup", ByCode), key) : TellGone(ByCode);
    }

    void Promise(const std::string& key, int64_t coins) {
        _state.Gifts[key] = Now();
        PromiseBonus(_request.player, key, coins);
    }

    void TellMissed(KeyValueObject& login) {
        std::string missed;
        // Login has room for one gift, so the last one in the map that is still owed is told; the
        // others remain promised.
        for (auto& [key, time] : _state.Gifts)
            if (Owed(key)) missed = key;
        if (missed.empty()) return;
        login.Put("missed_popup", KeyValueObject()
                                      .Put("bonus_id", missed)
                                      .Put("bonus", double(Owed(missed)))
                                      .Put("popup_id", _facts["giftPopup"].Integer()));
        for (auto& [none, popup] : _facts["popups"].Entries())
            if (GiftOf(popup) == missed) _state.Shown[NameOf(popup)] = Now(); // the same gift needs no second popup
    }

    void Count(const PlayedSpin& spin) {
        _state.HasSpun = true;
        if (_state.Goals.empty()) return;
        // A goal of "wins" adds up the coins won; any other adds 1 for each spin with at least the
        // lowest bet. That is 1 if not given, so spins without a bet do not count.
        for (auto& [none, popup] : _facts["popups"].Entries())
            if (auto goal = _state.Goals.find(NameOf(popup)); goal != _state.Goals.end())
                PayGoals(popup, goal->second +=
                                popup["goal"].Text() == "wins" ? spin.win : spin.bet >= popup["minBet"].Integer(1));
    }

private:
    static std::string NameOf(JsonView popup) { return std::string(popup["popup_name"].Text()); }
    static std::string GiftOf(JsonView popup) { return std::string(PopupGift) + NameOf(popup); }
    int64_t Now() const { return _request.game.Now(); }
    int64_t Owed(const std::string& key) const { return PromisedBonus(_request.player, key); }

    bool HasRested(const OrderedMap<std::string, int64_t>& times, const std::string& key, int64_t rest) const {
        const auto last = times.find(key);
        // What has never happened counts as rested, whatever the rest.
        return last == times.end() || Now() - last->second >= rest;
    }

    // Who asks gets them in turn. Who does not is left alone until the first spin, and between two popups.
    JsonView Choose(std::string_view trigger) {
        std::vector<JsonView> fitting;
        for (auto& [none, popup] : _facts["popups"].Entries())
            for (auto& [none, name] : popup["triggers"].Entries())
                if (name.Text() == trigger) fitting.push_back(popup);
        if (fitting.empty()) return {};
        // The player asks for these, so neither pauses nor conditions apply: with 3 fitting popups
        // and TimesAsked at 5 the third one is told, and the next time the first.
        if (trigger == "whats_hot") return fitting[_state.TimesAsked++ % fitting.size()];
        if (!Offers(_request.game, Feature)) return {};
        const bool isWelcome = _state.HasSpun && Now() - _state.LastUnasked >= _facts["pause"].Integer();
        // A popup for low coins does not wait for the first spin or the pause, since it matters
        // just then. Its own conditions still hold, and the first one due in the order of the
        // facts is taken.
        for (JsonView popup : fitting)
            if (IsDue(popup) && (isWelcome || popup["belowCoins"].Exists())) {
                // The first date holds back all unasked popups for the pause, the second this one
                // for its own rest.
                _state.LastUnasked = _state.Shown[NameOf(popup)] = Now();
                return popup;
            }
        return {};
    }

    bool IsMeantForPlayer(JsonView popup) const {
        return Offers(_request.game, popup["game"].Text(Feature)) &&
               _request.player.Coins < popup["belowCoins"].Integer(Never) &&
               _request.player.Level >= popup["level"].Integer();
    }

    bool IsDue(JsonView popup) const {
        const int64_t rest = popup["rest"].Integer();
        // Both the popup and its gift must have rested, because a gift can also be promised when
        // the popup is asked for by number.
        return IsMeantForPlayer(popup) && !_state.Goals.contains(NameOf(popup)) &&
               HasRested(_state.Shown, NameOf(popup), rest) && HasRested(_state.Gifts, GiftOf(popup), rest);
    }

    // The player's tier raises them as it does the store's, with which they are compared.
    KeyValueObject ForSale(JsonView popup, std::string_view key, KeyValueObject told) {
        const JsonView offer = popup[key], extras = popup["extra_benefits"];
        const int64_t coins = Improved(_request.game, _request.player, "coinPackages", offer["total_value"]),
                      was = Improved(_request.game, _request.player, "coinPackages", offer["was_value"]),
                      vip = Improved(_request.game, _request.player, "vipPoints", offer["vip"]);
        // The extras come from the popup as Tell has prepared it, so the offer is issued with the
        // same game ids that the client is shown.
        const IssuedOffer issued = IssueOffer(_request, {.Feature = std::string(Feature),
                                                         .Name = fmt::format("{}.{}", NameOf(popup), key),
                                                         .Price = offer["price"].Number(),
                                                         .Coins = coins,
                                                         .VipPoints = vip,
                                                         .Extras = extras.Exists() ? Json(extras) : Json::Object()});
        // Overwrites the plain figures from the facts with the improved ones. The totals go out as
        // decimals, as OnTheWire sends them.
        return told.Put("total_value", double(coins))
            .Put("was_value", double(was))
            .Put("vip", vip)
            .Put("product_id", issued.ProductId)
            .Put("genKey", issued.Key);
    }

    void TellRecovery(KeyValueArray& told) {
        const int recovery = _request.game.Recall<int>(Players::RecoveryNews);
        if (recovery == Players::Untouched) return;
        told.push_back(TellOwn(recovery == Players::FromCopy ? "restoredPopup" : "lostPopup", "app_open_lobby"));
        // The news belongs to the game and not to a player, so it is told once, to whoever opens
        // the lobby first.
        _request.game.Remember(Players::RecoveryNews, int(Players::Untouched));
    }

    void PayGoals(JsonView popup, int64_t reached) {
        for (std::string_view step : OfferKeys) {
            const std::string key = std::string(GoalGift) + NameOf(popup) + ":" + std::string(step);
            // The step's "price_txt" is read as the number to reach and its "btn_txt" as the
            // coins. With steps at 100 and 250, reaching 260 at once promises both; the entry in
            // Gifts keeps later spins from promising them again.
            if (reached >= popup[step]["price_txt"].Integer(Never) && !_state.Gifts.contains(key))
                Promise(key, popup[step]["btn_txt"].Integer());
        }
    }

    KeyValueObject WithGift(KeyValueObject popup, const std::string& key) const {
        return popup.Put("buid", key).Put("b_coins", double(Owed(key)));
    }
    KeyValueObject TellOwn(std::string_view role, std::string_view trigger) {
        // The role is a name in the facts that holds the number of the popup to use.
        return Tell(Find(_facts[role].Integer()), trigger);
    }
    // That popup should carry no gift of its own: once collected, it would lead Tell back here.
    KeyValueObject TellGone(std::string_view trigger) { return TellOwn("usedCodePopup", trigger); }

    Request& _request;
    JsonView _facts;
    State _state;
};

std::vector<int32_t> IdsOf(const Request& request) {
    if (auto* ids = request.parameters.Get<std::vector<int32_t>>("ids")) return *ids;
    if (request.parameters.Has("id")) return {int32_t(request.Number("id"))};
    return {};
}

// The client does not know the lowest bet of an outside table. Who cannot pay that has no lower one to play on with.
std::string OccasionOf(const Request& request) {
    const std::string trigger = request.Text("trigger");
    // At a machine the limit is 0, which no balance of 0 or more is below, so the trigger stays.
    // Elsewhere the first bet is taken as the lowest: with 100 and a balance of 80, low balance
    // becomes out of coins.
    const int64_t lowestBet = request.visitor.machine ? 0 : request.game.Facts("providers")["bets"][0].Integer();
    return std::string(trigger == LowBalance && request.player.Coins < lowestBet ? OutOfCoins : trigger);
}

// With nothing to show there is no list: the client then opens the store where that is the next best thing.
void TellPopups(Request& request) {
    Popups popups(request);
    const std::string trigger = OccasionOf(request);
    KeyValueArray told = popups.ForTrigger(trigger);
    auto popupsLeft = popups.All(); // each is told once
    for (int32_t id : IdsOf(request))
        if (const auto popup = popupsLeft.extract(id)) told.push_back(popups.ForId(popup.mapped()));
    popups.Keep();
    auto answer = KeyValueObject().Put("trigger", trigger);
    if (!told.empty()) answer.Put("popups", std::move(told));
    request.Answer(std::move(answer));
}

// Shared by the client's command and the order, which differ only in answering or pushing the
// result.
KeyValueObject Redeem(Request& request, const std::string& code) {
    Popups popups(request);
    auto answer = KeyValueObject().Put("popup", popups.ForCode(code));
    popups.Keep();
    return answer;
}

void RedeemCode(Request& request) {
    request.Answer(Redeem(request, request.Text("bonus_code")));
}

void TellMissedBonus(Request& request, KeyValueObject& login) {
    Popups popups(request);
    popups.TellMissed(login);
    popups.Keep();
}

void CountSpin(Request& request, const PlayedSpin& spin, KeyValueObject&) {
    Popups popups(request);
    popups.Count(spin);
    popups.Keep();
}

void OrderPopup(OrderCall& call) {
    call.game.ActForEverybodyThere([&](Request& request) {
        Popups popups(request);
        const JsonView found = popups.Find(call.parameters["id"].Integer());
        if (!found.Exists()) throw std::invalid_argument("there is no such popup");
        Json popup = call.parameters["with"].Exists() ? Json(call.parameters["with"]) : Json::Object();
        // The order's own fields win, and the rest comes from the facts. Choose and its conditions
        // are passed over, but Tell still decides whether a gift is due.
        popup.MergeMissing(found);
        request.Push("GET_POPUPS", KeyValueObject().Put("popup", popups.Tell(popup, "manual")));
        popups.Keep();
    });
}

void OrderBonusCode(OrderCall& call) {
    call.game.ActForEverybodyThere([&](Request& request) {
        request.Push("GET_DEEP_LINK_BONUS", Redeem(request, std::string(call.parameters["code"].Text())));
    });
}

void OrderMissedBonus(OrderCall& call) {
    call.game.ActForEverybodyThere([&](Request& request) {
        Popups popups(request);
        // Nothing is pushed here: TellMissed finds the gift at the next login. The key is fixed,
        // so a second order replaces the amount of the first.
        popups.Promise("missed", call.parameters["coins"].Integer(50'000));
        popups.Keep();
    });
}

const Commands commands{{"GET_POPUPS", TellPopups}, {"GET_DEEP_LINK_BONUS", RedeemCode}};
const LoginPart login{TellMissedBonus};
const SpinPart spin{CountSpin};
const Orders orders{{"popup", OrderPopup}, {"bonusCode", OrderBonusCode}, {"missedBonus", OrderMissedBonus}};

}

}
