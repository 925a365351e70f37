// The player's messages: the letters of inbox.json, each sent when it is due, and kept until it is used, closed or
// over.
#include "server/features/inbox/Inbox.h"

#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/core/Texts.h"
#include "server/features/bonuscodes/BonusCodes.h"
#include "server/features/diro/Diro.h"
#include "server/features/minigames/MiniGames.h"
#include "server/features/room/Room.h"
#include "server/features/scratchcard/ScratchCards.h"

namespace Server {

// What a letter says and does is looked up by its Kind in the facts each time, so a change there
// reaches letters that were already sent.
struct InboxLetter {
    std::string Kind, GameId;
    int64_t EndsAt = Never;
    bool IsSeen = false;
    int64_t Coins = 0; // that it tells of
};
// LastSent outlives the letters: it keeps a kind that was used or closed from being sent again
// before its next time.
struct Mailbox {
    OrderedMap<std::string, InboxLetter> Letters; // by id
    OrderedMap<std::string, int64_t> LastSent;    // by kind
};
JSON_FIELDS(InboxLetter, JSON_KEYS(InboxLetter, Kind, GameId, EndsAt, IsSeen, Coins))
JSON_FIELDS(Mailbox, JSON_KEYS(Mailbox, Letters, LastSent))

namespace {

constexpr std::string_view Feature = "inbox";

// The numbers are those that the facts write as an action's "type", so the order must stay. The
// same goes for the games below and "mini_game".
enum Action { GoSpin, Play, Claim, Popup, DeepLink, None };
constexpr int Diro = 0, ScratchCard = 1, Funfair = 2;

int64_t ActionOf(JsonView facts) {
    return facts["action"]["type"].Integer(None);
}

// Letters that bring something of their own come together. Of those that everybody gets on a day, like its gift, there
// is one, and none where either has taken it.
void TakeLetters(Merge& merge, Mailbox& box, Mailbox& other) {
    const JsonView kinds = merge.game.Facts("inbox")["letters"];
    // A game, a promised bonus or booked coins belong to one letter alone, so dropping such a
    // letter would lose something.
    const auto isOwn = [&](const InboxLetter& letter) {
        const int64_t action = ActionOf(kinds[letter.Kind]);
        return action == Play || action == DeepLink || letter.Coins > 0;
    };
    // Takes the letter's duration off its end to find the day on which it was sent. Sent in hour
    // 30 for 48 hours, it ends in hour 78, and (78 - 48) / 24 gives day 1.
    const auto day = [&](const InboxLetter& letter) {
        return (letter.EndsAt - kinds[letter.Kind]["lastsHours"].Integer() * Hour) / Day;
    };
    const auto has = [&](const Mailbox& mail, const InboxLetter& letter) {
        return std::ranges::any_of(
            mail.Letters, [&](auto& one) { return one.second.Kind == letter.Kind && day(one.second) == day(letter); });
    };
    // Sent on that day but no longer in the box: the player has used or closed it, or it ran out.
    const auto hasTaken = [&](const Mailbox& mail, const InboxLetter& letter) {
        const auto last = mail.LastSent.find(letter.Kind);
        return last != mail.LastSent.end() && last->second / Day == day(letter) && !has(mail, letter);
    };
    // Both loops go by this copy. The first erases from the box itself, and the second must not
    // mistake a letter that was just erased or added for one that the box had before.
    const Mailbox before = box;
    for (auto& [id, letter] : before.Letters)
        if (!isOwn(letter) && hasTaken(other, letter)) box.Letters.erase(id);
    for (auto& [id, letter] : other.Letters)
        if (isOwn(letter) || !(has(before, letter) || hasTaken(before, letter))) box.Letters[id] = letter;
    // Comes last, because hasTaken reads the times of both boxes as they were.
    TakeLarger(merge, box.LastSent, other.LastSent);
}

const PlayerRecord<Mailbox> Kept{Feature, TakeLetters};

// The mailbox of a request's player, for as long as the request works on it.
class Inbox {
public:
    // Works on a copy of the mailbox, so whoever changes it has to call Store at the end.
    explicit Inbox(Request& request) : _request(request), _box(request.player.Recall(Kept)) {}

    void Send(const std::string& kind, std::string gameId = {}, int64_t coins = 0);
    void Remove(const std::string& id);
    void Refresh(); // removes what is over, and sends what is due
    void MarkSeen(const std::string& id);
    void TellAll();
    void Store();

    JsonView Facts(const std::string& id) const; // null for a letter that it lacks
    KeyValueObject Count() const;

    bool isQuiet = false; // the whole list follows

private:
    JsonView Kinds() const { return _request.game.Facts("inbox")["letters"]; }
    bool IsOver(const std::string& id, const InboxLetter& letter) const;
    int64_t NextTime(std::string_view kind) const; // when the next letter of this kind is due
    Json Message(const std::string& id) const;

    Request& _request;
    Mailbox _box;
};

bool Plays(JsonView facts, int game) {
    return ActionOf(facts) == Play && facts["action"]["mini_game"].Integer() == game;
}

// Also null for a letter whose kind the facts no longer have; IsOver then counts it as over.
JsonView Inbox::Facts(const std::string& id) const {
    auto letter = _box.Letters.find(id);
    return letter == _box.Letters.end() ? JsonView() : Kinds()[letter->second.Kind];
}

KeyValueObject Inbox::Count() const {
    auto isNew = [](auto& letter) { return !letter.second.IsSeen; };
    return KeyValueObject().Put("new_messages_count",
                                int32_t(std::count_if(_box.Letters.begin(), _box.Letters.end(), isNew)));
}

Json Inbox::Message(const std::string& id) const {
    // The id must be in the box, as this is not checked. Send stores the letter before it asks for
    // the message, and TellAll goes through the letters themselves.
    const InboxLetter& letter = _box.Letters.find(id)->second;
    const JsonView facts = Facts(id);
    Json message(facts["message"]);
    auto setPicture = [&](std::string_view key, std::string_view file) {
        if (!file.empty()) message.Set(key, Json::Of(fmt::format("{}/inbox/{}", _request.game.address, file)));
    };
    message.Set("uuid", Json::Of(id));
    message.Set("text", Json::Of(WithNumber(message["text"].Text(), letter.Coins)));
    setPicture("image_url", facts["icon"].Text());
    setPicture("background_url", facts["background"].Text());
    setPicture("new_tag_url", letter.IsSeen ? "" : "inbox-new.webp");
    // The client gets milliseconds here, while the times in the record are seconds. A letter
    // without an end gets no timer.
    if (letter.EndsAt != Never) message.Set("timer", Json::Of(_request.game.SecondsUntil(letter.EndsAt) * 1000));
    if (ActionOf(facts) == None) return message;

    Json action(facts["action"]);
    if (!letter.GameId.empty()) action.Set("game_id", Json::Of(letter.GameId));
    // Send promised the bonus under the letter's own id, so the link carries that id back as
    // "bonus_id".
    if (ActionOf(facts) == DeepLink) {
        Json link(facts["action"]["missed_popup"]);
        link.Set("bonus_id", Json::Of(id));
        action.Set("missed_popup", std::move(link));
    }
    message.Set("action", std::move(action));
    return message;
}

// Grants whatever the letter brings, then stores the letter and tells of it. An order and a due
// date both come through here, so an ordered letter also moves the next due time of its kind.
void Inbox::Send(const std::string& kind, std::string gameId, int64_t coins) {
    const JsonView facts = Kinds()[kind], action = facts["action"];
    // Checked before anything is granted, so an unknown kind leaves no bonus or game behind.
    if (facts.IsNull()) throw std::invalid_argument("there is no such letter: " + kind);
    const int64_t now = _request.game.Now(), hours = facts["lastsHours"].Integer();
    const std::string id = fmt::format("{}-{}", kind, _request.game.RandomText());
    if (ActionOf(facts) == DeepLink) PromiseBonus(_request.player, id, action["missed_popup"]["bonus"].Integer());
    if (Plays(facts, Diro)) gameId = InviteToDiro(_request);
    // Worked out before the card and the mini game, which are given the same end as their letter.
    const int64_t endsAt = hours > 0 ? now + hours * Hour : Never;
    if (Plays(facts, ScratchCard)) gameId = DealScratchCard(_request, endsAt);
    // A game id that the caller passed is kept here, whereas an invitation to Diro and a scratch
    // card replace it with their own.
    if (Plays(facts, Funfair) && gameId.empty()) gameId = GrantMiniGame(_request, {.EndsAt = endsAt});
    _box.Letters[id] = {.Kind = kind, .GameId = gameId, .EndsAt = endsAt, .Coins = coins};
    _box.LastSent[kind] = now;
    // The count is taken after the letter is in the box and so includes it.
    if (!isQuiet) _request.Push("ADD_INBOX_MESSAGE", Count().Put("message", KeyValueObject::FromJson(Message(id))));
}

void Inbox::Remove(const std::string& id) {
    if (!_box.Letters.contains(id)) return;
    _box.Letters.erase(id);
    if (!isQuiet) _request.Push("REMOVE_INBOX_MESSAGE", Count().Put("uuid", id));
}

// A letter goes when its time is up, and also when the thing it brought is used elsewhere: its
// game is no longer open, its bonus is no longer promised, or its card can only be told as an
// error. Letters with other actions go by time alone.
bool Inbox::IsOver(const std::string& id, const InboxLetter& letter) const {
    const JsonView facts = Facts(id);
    if (facts.IsNull() || letter.EndsAt <= _request.game.Now()) return true;
    if (Plays(facts, Diro)) return !IsDiroGameOpen(_request.player, letter.GameId);
    if (ActionOf(facts) == DeepLink) return PromisedBonus(_request.player, id) == 0;
    if (Plays(facts, Funfair)) return !IsMiniGameOpen(_request.player, letter.GameId);
    return Plays(facts, ScratchCard) && TellScratchCard(_request.player, letter.GameId).ToJson()["error"].IsText();
}

int64_t Inbox::NextTime(std::string_view kind) const {
    const JsonView facts = Kinds()[kind];
    // A kind without a "level" is never due by itself; it comes through LeaveReceipt or an order.
    if (_request.player.Level < facts["level"].Integer(Never)) return Never;
    // A kind may depend on another feature as well. Without one, the inbox is simply asked for
    // twice.
    if (!Offers(_request.game, Feature) || !Offers(_request.game, facts["feature"].Text(Feature))) return Never;
    auto last = _box.LastSent.find(kind);
    if (last == _box.LastSent.end()) return _request.game.Now();
    // From that day's beginning: who comes a little earlier each day misses none.
    const int64_t days = facts["everyDays"].Integer(), lastDay = last->second - last->second % Day;
    // Sent on day 5 at 20:00 with everyDays 1, it is due on day 6 at 0:00. Without everyDays a
    // kind comes just once.
    return days > 0 ? lastDay + days * Day : Never;
}

void Inbox::Refresh() {
    // A copy, because Remove erases from the box while the loop runs.
    const auto letters = _box.Letters;
    for (auto& [id, letter] : letters)
        if (IsOver(id, letter)) Remove(id);
    // One letter for each kind at most, however many days were missed, since Send sets LastSent to
    // now.
    for (auto& [kind, facts] : Kinds().Entries())
        if (NextTime(kind) <= _request.game.Now()) Send(std::string(kind));
}

void Inbox::MarkSeen(const std::string& id) {
    if (_box.Letters.contains(id)) _box.Letters[id].IsSeen = true;
}

void Inbox::TellAll() {
    Json messages = Json::Array(), list = Count().ToJson();
    for (auto& [id, letter] : _box.Letters)
        messages.Add(Message(id));
    list.Set("messages", std::move(messages));
    _request.Push("GET_INBOX_MESSAGES", KeyValueObject::FromJson(list));
}

void Inbox::Store() {
    // As long as nothing was ever sent, no record is made. TellMessages relies on this when it
    // asks whether the player has one.
    if (_box.LastSent.empty()) return;
    // The alarm is set for whatever comes first, the end of a letter or the next one due, and
    // RefreshInbox then does the work and sets the following alarm through this method.
    int64_t next = Never;
    for (auto& [id, letter] : _box.Letters)
        next = std::min(next, letter.EndsAt);
    for (auto& [kind, facts] : Kinds().Entries())
        next = std::min(next, NextTime(kind));
    if (next != Never) _request.player.Alarms[std::string(Feature)] = next;
    _request.player.Remember(Kept, _box);
}

void TellMessages(Request& request, KeyValueObject&) {
    Inbox inbox(request);
    inbox.isQuiet = true;
    inbox.Refresh();
    inbox.Store();
    // Asked after Store, so a box that was just made counts. A player who has a record gets the
    // list even when the inbox is no longer offered.
    if (request.player.Has(Kept) || Offers(request.game, Feature)) inbox.TellAll();
}

void View(Request& request) {
    Inbox inbox(request);
    const Json parameters = request.parameters.ToJson();
    for (auto& [none, id] : parameters["ids"].Entries())
        inbox.MarkSeen(std::string(id.Text()));
    request.Answer(inbox.Count());
    inbox.Store();
}

void PayClaim(Request& request) {
    Inbox inbox(request);
    const std::string id = request.Text("uuid");
    const JsonView facts = inbox.Facts(id);
    // An id that the box lacks has null facts and thus the action None. A second claim of the same
    // letter ends here, because the first has removed it.
    if (ActionOf(facts) != Claim)
        return request.Answer(KeyValueObject().Put("uuid", id).Put("error", "There is nothing to claim"));
    request.player.Coins += facts["action"]["reward"]["coins"].Integer();
    request.Answer(KeyValueObject().Put("uuid", id));
    inbox.Remove(id);
    inbox.Store();
}

void Close(Request& request) {
    Inbox inbox(request);
    const std::string id = request.Text("uuid");
    request.Answer(KeyValueObject().Put("uuid", id));
    // The answer is the same either way, but a letter that is not closable stays in the box.
    if (inbox.Facts(id)["message"]["is_closable"].Bool()) inbox.Remove(id);
    inbox.Store();
}

void UseInvitation(Request& request, const Machine&, KeyValueObject&) {
    Inbox inbox(request);
    const std::string id = request.Text("inbox_scheduler_id");
    // Joining a machine uses up just the kind of letter that sends the player to spin. Any other
    // id leaves the box as it is.
    if (ActionOf(inbox.Facts(id)) == GoSpin) inbox.Remove(id);
    inbox.Store();
}

void OrderLetter(OrderCall& call) {
    call.game.ActForEverybodyThere([&](Request& request) {
        Inbox inbox(request);
        // A "game_id" lets a letter open a game that exists already, for the kinds where Send
        // keeps it.
        inbox.Send(std::string(call.parameters["kind"].Text("gift")), std::string(call.parameters["game_id"].Text()));
        inbox.Store();
    });
}

const LoginPart login{TellMessages};
const JoinPart join{UseInvitation};
const SpinPart spin{[](Request& request, const PlayedSpin&, KeyValueObject&) { RefreshInbox(request); },
                    SpinPart::Late};
const Alarms alarms{{Feature, RefreshInbox}};
const Commands commands{
    {"VIEW_INBOX_MESSAGES", View}, {"CLAIM_INBOX_MESSAGES", PayClaim}, {"CLOSE_INBOX_MESSAGES", Close}};
const Orders orders{{"inbox", OrderLetter}};

}

void RefreshInbox(Request& request) {
    Inbox inbox(request);
    inbox.Refresh();
    inbox.Store();
}

void LeaveReceipt(Request& request, const std::string& kind, int64_t coins) {
    if (!Offers(request.game, Feature)) return;
    Inbox inbox(request);
    // Nothing is pushed now, because the login tells the whole list afterwards.
    inbox.isQuiet = true;
    inbox.Send(kind, {}, coins);
    inbox.Store();
}

}
