/*
 * Ties the game to the network: client messages, web requests and orders come in here, and their
 * changes are committed to the database before anything is sent. Attempt and Give both work
 * through Commit, which undoes everything when the work throws, and afterwards empty the outbox.
 * Timed jobs are run before and after each message or order. The game's state is worked on by the
 * network's thread, so the public methods that change it hand their work over to that thread.
 */
#include "server/core/GameServer.h"

#include "server/core/Orders.h"
#include "server/core/WebCalls.h"
#include "server/core/WebFiles.h"
#include "server/features/accounts/Accounts.h"
#include "server/features/room/Room.h"

#include "runtime/core/Log.h"
#include "runtime/data/ServerMessages.h"

#include <atomic>

namespace Server {

using namespace ServerMessages;

namespace {

constexpr std::string_view ControlPath = "/control/";
constexpr std::string_view OnlyLooks = "players"; // the order that changes nothing
constexpr std::string_view EchoPath = "/ip";      // tells callers their address

KeyValueObject OfType(std::string_view type) {
    return KeyValueObject().Put(Key::Type, type);
}

// JSON, in which players are stored and clients read, has no place for other bytes.
bool IsAllText(const KeyValueObject& message) {
    try {
        // Written as JSON and read back: bytes that are not valid text make the reading fail.
        const JsonDocument trial(message.ToJson().View().Write());
        return true;
    } catch (const JsonError&) {
        return false;
    }
}

}

// The game and everything that serves it, used from the network's thread as long as that runs. The
// network calls it through the methods of NetworkUser.
struct GameServer::Data final : NetworkUser {
    explicit Data(const Settings& settings)
        : game(settings), files({settings.data + "/web", settings.bundles}),
          schedule(game,
                   [this](std::string_view what, const std::function<void()>& work) { return Attempt(what, work); }),
          nextDue(schedule.NextTime()),
          network(
              *this, settings.port,
              [this, fastest = settings.fastestAnswer, slowest = settings.slowestAnswer] {
                  // With no slowest time there is no delay, and no random number is drawn.
                  // Otherwise the delay uses up numbers from the game's own generator.
                  return std::chrono::milliseconds(slowest > 0 ? game.Random(fastest, slowest) : 0);
              },
              std::chrono::seconds(settings.longestSilence)) {}

    ~Data() {
        // The thread has to stop first, since it uses the visitors and faults that are cleared
        // next.
        network.Stop();
        game.visitors.clear();
        faults = {};
        Attempt("the end", [this] { schedule.KeepTime(); });
    }

    void OnMessage(const std::shared_ptr<Connection>& client, const KeyValueObject& message) override {
        if (!IsAllText(message)) throw WireError("its text is not UTF-8");
        // Jobs that fell due earlier come first, so that the command finds the state they leave.
        // The second call below takes care of what has become due since.
        RunWhatIsDue();
        Visitor& visitor = VisitorOf(client);
        std::string type, text;
        message.Read(Key::Type, type, true);
        auto* given = message.Get<KeyValueObject>(Key::Parameters);
        // The request keeps only a reference to its parameters, so the empty ones are a member and
        // not a temporary object.
        const KeyValueObject& parameters = given ? *given : none;
        if (type == Type::Login) {
            message.Read(Key::Zone, text);
            Login(visitor, text, parameters);
        } else if (type == Type::Logout) {
            Leave(visitor);
            client->Send(OfType(Type::Logout));
        } else if (type == Type::Request && message.Read(Key::Command, text, true)) {
            Do(visitor, text, parameters);
        } else if (type == Type::RoomMessage && message.Read(Key::Text, text, true)) {
            // Chat takes the same way as any other command, with its text as a parameter.
            Do(visitor, "CHAT", KeyValueObject().Put("chat_message", text));
        }
        RunWhatIsDue();
    }

    void OnGone(const std::shared_ptr<Connection>& client) override {
        // VisitorOf also makes an entry for a client that has never said anything. The next line
        // removes it again.
        Leave(VisitorOf(client));
        std::erase_if(game.visitors, [&](auto& visitor) { return visitor->connection == client; });
    }

    void OnSecond() override {
        // When the settings bring a clock, time does not pass by itself. What is due is then run
        // by messages, orders and Settle.
        if (game.settings.now) return;
        for (auto& visitor : game.visitors)
            if (PlaysElsewhere(*visitor)) Kick(*visitor);
        // Only where somebody plays: in the older of two games nobody would hear of it. The next login catches up.
        if (std::ranges::any_of(game.visitors, [](auto& visitor) { return visitor->player != 0; })) RunWhatIsDue();
    }

    WebAnswer OnWebRequest(const WebRequest& request) override {
        if (request.path.starts_with(ControlPath)) return Control(request);
        if (request.path == EchoPath) return {.body = "127.0.0.1"};
        if (request.isPost) {
            // The status 0 means that no part has taken the request, which then goes on to the
            // files. A part that throws has its changes undone, and the caller gets 500.
            WebAnswer answer{.status = 0};
            if (!Attempt(request.path, [&] { WebCallPart::RunAll(game, request, answer); })) return {.status = 500};
            if (answer.status != 0) return answer;
        }
        return files.Get(
            request.path,
            {{"{host}", "127.0.0.1"}, {"{port}", std::to_string(network.Port())}, {"{zone}", std::string(Zone)}});
    }

    Json Give(std::string_view name, JsonView parameters) {
        auto handler = Orders::Find(name);
        if (!handler) throw std::invalid_argument(fmt::format("the server knows no order \"{}\"", name));
        RunWhatIsDue();
        OrderCall call{game, network, faults, schedule, parameters};
        // Not through Attempt: an error has to reach whoever gave the order, and the outbox is
        // emptied only when there was none.
        Commit([&] { handler(call); });
        EmptyOutbox();
        RunWhatIsDue();
        return std::move(call.result);
    }

    void RunWhatIsDue() {
        schedule.RunWhatIsDue();
        // Kept in an atomic because Settle compares it from another thread.
        nextDue = schedule.NextTime();
    }

    Game game;
    Faults faults;
    WebFiles files;
    Schedule schedule;
    std::atomic<int64_t> nextDue;
    Network network; // the last one: its thread uses the others

private:
    static constexpr std::string_view Zone = "Lumaveil";

    Visitor& VisitorOf(const std::shared_ptr<Connection>& client) {
        for (auto& visitor : game.visitors)
            if (visitor->connection == client) return *visitor;
        // Each visitor lies on the heap of its own, so references to it stay valid when the list
        // grows.
        auto visitor = std::make_shared<Visitor>();
        visitor->connection = client;
        return *game.visitors.emplace_back(std::move(visitor));
    }

    void Login(Visitor& visitor, std::string_view zone, const KeyValueObject& parameters) {
        if (!faults.bar.empty())
            return visitor.connection->Send(OfType(Type::LoginError).Put(Key::Text, std::exchange(faults.bar, {})));
        if (zone != Zone)
            return visitor.connection->Send(
                OfType(Type::LoginError).Put(Key::Text, fmt::format("There is no zone called {}.", zone)));
        int64_t player = 0;
        const std::string token = game.RandomText();
        if (!Attempt("a login", [&] {
                player = FindPlayer(game, parameters);
                // The new token takes the place of the old one, by which PlaysElsewhere notices an
                // older session, also in another game on the same database.
                if (player) game.players.SignIn(player, token);
            }))
            return;
        if (!player)
            return visitor.connection->Send(
                OfType(Type::LoginError).Put(Key::Text, "This device does not say who it is."));
        // This also clears the player of this connection. Somebody who signs in twice on one
        // connection is therefore not found below and does not kick himself.
        Leave(visitor);
        if (Visitor* elsewhere = game.FindVisitor(player)) Kick(*elsewhere);
        visitor.player = player;
        visitor.token = token;
        visitor.connection->AllowSilence();
        visitor.connection->Send(OfType(Type::Login).Put(Key::User, player).Put(Key::Session, visitor.token));
        // The client hears that it is signed in before ZONE_LOGIN runs as an ordinary command.
        Do(visitor, "ZONE_LOGIN", parameters);
    }

    // Who has signed in last plays, also of two games on one database.
    bool PlaysElsewhere(const Visitor& visitor) {
        return visitor.player && !game.players.IsSignedIn(visitor.player, visitor.token);
    }

    void Kick(Visitor& visitor) {
        // Leaving comes first, while the visitor still knows the player and the machine to stand
        // up from.
        Leave(visitor);
        visitor.connection->Close("kick");
    }

    // The player's machine stays held for the next login.
    void Leave(Visitor& visitor) {
        if (visitor.machine)
            Attempt("leaving", [&] { // unless the account has ended in another game here
                if (game.players.Has(visitor.player)) game.Run(visitor, "LEAVE_ROOM", none, StandUp);
            });
        // All but the connection is reset, even when standing up has failed. The client may sign
        // in again on it.
        visitor = {.connection = visitor.connection};
    }

    void Do(Visitor& visitor, const std::string& command, const KeyValueObject& parameters) {
        // Neither an unknown command nor one from nobody gets an answer; they are only logged.
        if (!Commands::Has(command)) return Log::Error("server: {} is unknown", command);
        if (!visitor.player) return Log::Warning("server: {} from nobody", command);
        Attempt(command, [&] {
            // Only noted here, as this runs inside a transaction. EmptyOutbox does the kick after
            // the commit.
            if (PlaysElsewhere(visitor)) return game.outbox.kicks.push_back(&visitor);
            game.Run(visitor, command, parameters, Commands::Run);
            // An answer that is lost on purpose: the command's changes stay, but its messages are
            // thrown away and the connection is dropped.
            if (faults.lost <= 0) return;
            --faults.lost;
            game.outbox.messages.clear();
            visitor.connection->Drop();
        });
    }

    // All of it or, when it throws, nothing.
    void Commit(const std::function<void()>& work) {
        // Handlers change visitors directly, for example their seat, and the database's
        // transaction does not cover that. So their values are copied here.
        std::vector<Visitor> before;
        for (auto& visitor : game.visitors)
            before.push_back(*visitor);
        try {
            game.players.Transaction([&] {
                work();
                // In the same transaction, so that the stored clock never lags behind the changes
                // stored with it.
                if (game.players.HasChanges()) schedule.KeepTime();
            });
        } catch (...) {
            game.outbox = {};
            // Put back by position, which needs the list to be as long and in the same order as
            // before. So the work must not add or remove visitors.
            for (std::size_t i = 0; i < before.size(); ++i)
                *game.visitors[i] = before[i];
            throw;
        }
    }

    // For work whose caller can go on without it: an error is logged and gives false. The outbox
    // is emptied only after the commit, so no client hears of something that was undone.
    bool Attempt(std::string_view what, const std::function<void()>& work) {
        try {
            Commit(work);
        } catch (const std::exception& error) {
            Log::Error("server: {} failed: {}", what, error.what());
            return false;
        }
        EmptyOutbox();
        return true;
    }

    void EmptyOutbox() {
        // Taken out before anything is sent, because a kick may run LEAVE_ROOM through Attempt,
        // which empties the outbox again within this call.
        auto [messages, kicks] = std::exchange(game.outbox, {});
        for (auto& message : messages)
            Send(message);
        // The kicks come after the messages, so that a kicked client is still sent what was meant
        // for it.
        for (Visitor* visitor : kicks)
            Kick(*visitor);
    }

    void Send(Message& message) {
        // Held back here, the message uses up none of the faults below.
        if (faults.withheld) return faults.withheld->push_back(std::move(message));
        // Each forced answer replaces one message: the first with its command. The loop has to end
        // after the erase, which makes its iterator invalid.
        for (auto forced = faults.forced.begin(); forced != faults.forced.end(); ++forced)
            if (forced->command == message.command) {
                message.command = std::move(forced->as);
                message.parameters = std::move(forced->answer);
                faults.forced.erase(forced);
                break;
            }
        // Told after the replacement, so it sees what the client is to get, but before the bytes
        // are cut or doubled.
        if (game.settings.onSend) game.settings.onSend(message.command, message.parameters);
        std::string bytes = Encode(Runtime::KeyValueObject()
                                       .Put(Key::Type, Type::Response)
                                       .Put(Key::Command, message.command)
                                       .Put(Key::Parameters, std::move(message.parameters)));
        if (faults.unreadable > 0) {
            --faults.unreadable;
            // Of 200 bytes the first 100 are sent, so the client gets a message that breaks off.
            bytes.resize(bytes.size() / 2);
        }
        if (faults.twice > 0) {
            --faults.twice;
            // This one is sent as a copy because the bytes are still needed for the second time
            // below.
            message.to->Send(bytes);
        }
        message.to->Send(std::move(bytes));
    }

    WebAnswer Control(const WebRequest& request) {
        const std::string_view name = std::string_view(request.path).substr(ControlPath.size());
        // A page that is open in a browser can reach localhost as well, so this is checked before
        // the name or the body is looked at.
        if (request.isFromWebPage)
            return {.status = 403, .body = "Web pages give no orders, others do at localhost.\n"};
        // Only the order that changes nothing may come by GET.
        if (!request.isPost && name != OnlyLooks) return {.status = 405, .body = "Orders come by POST.\n"};
        try {
            // No body means no parameters, and handlers then get an empty object.
            Json parameters = request.body.empty() ? Json::Object() : Json::Parse(request.body, true);
            Json result = Give(name, parameters);
            return {.body = result.View().Write(true) + "\n", .type = "application/json"};
        } catch (const std::exception& error) {
            // An unknown order, wrong JSON and an error in the handler all end here, and their
            // text is the answer.
            return {.status = 400, .body = std::string(error.what()) + "\n"};
        }
    }

    const KeyValueObject none;
};

GameServer::GameServer(Settings settings) : _data(std::make_unique<Data>(settings)) {
    // Set only now, as the port is asked of the network, which has to be built first.
    _data->game.address = Address();
    Log::Info("server: on port {}", Port());
}
GameServer::~GameServer() = default;

int GameServer::Port() const {
    return _data->network.Port();
}

std::string GameServer::Address() const {
    return fmt::format("http://127.0.0.1:{}", Port());
}

Json GameServer::Order(std::string_view name, JsonView parameters) {
    // Static, so that the view which is handed on has something to look into.
    static const Json none = Json::Object();
    Json result;
    // The order is carried out on the network's thread, where it cannot meet a client's message
    // halfway. The result is filled by reference.
    _data->network.Run([&] { result = _data->Give(name, parameters.Exists() ? parameters : none.View()); });
    return result;
}

void GameServer::Settle() {
    // The other thread is troubled only when something is due. Both values can be read from here:
    // the clock has its own lock and nextDue is atomic.
    if (_data->game.clock.Now() >= _data->nextDue) _data->network.Run([this] { _data->RunWhatIsDue(); });
    _data->network.WaitUntilHeard();
}

int64_t GameServer::SkippedSeconds() const {
    // The lead and not just what was skipped: it also contains the time made up since the
    // computer's clock was set back.
    return _data->game.clock.Lead();
}

}
