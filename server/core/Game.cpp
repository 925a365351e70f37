/*
 * Carries out commands and actions for players and gives them the game's data. Run loads the
 * player, lets the action work on a Request, stores the player and hands the messages to the
 * outbox. Nothing is sent here: whoever called Run empties the outbox once all has ended well.
 * When the action throws, Run stores nothing and the request's messages are gone with it.
 */
#include "server/core/Game.h"

#include <fstream>
#include <sstream>

namespace Server {

namespace {

std::map<std::string_view, Commands::Handler>& CommandTable() {
    // Inside a function, so that it exists as soon as the first Commands object needs it, in
    // whatever order those are built. The keys are views, so the names have to live as long as the
    // table.
    static std::map<std::string_view, Commands::Handler> commands;
    return commands;
}

}

Commands::Commands(std::initializer_list<std::pair<std::string_view, Handler>> handlers) {
    for (auto& [name, handler] : handlers)
        if (!CommandTable().emplace(name, handler).second)
            throw std::logic_error("two handlers for " + std::string(name));
}
bool Commands::Has(std::string_view name) {
    return CommandTable().contains(name);
}
void Commands::Run(Request& request) {
    AskPart::RunAll(request);
    // This throws for an unknown name, so callers ask Has first.
    CommandTable().at(request.command)(request);
}

Game::Game(Settings given)
    : settings(std::move(given)), clock(settings.now), players(settings.database),
      _random(settings.seed ? settings.seed : std::random_device()()) {}

int64_t Game::Now() const {
    return _jobTime ? *_jobTime : clock.Now();
}

int64_t Game::Random(int64_t least, int64_t most) {
    return std::uniform_int_distribution(least, most)(_random);
}

std::string Game::RandomText() {
    // Not taken from _random, whose numbers a fixed seed would repeat. Four numbers give 32
    // hexadecimal digits.
    std::random_device random;
    return fmt::format("{:08x}{:08x}{:08x}{:08x}", random(), random(), random(), random());
}

std::string Game::File(const std::string& name) const {
    std::ifstream file(settings.data + "/" + name);
    if (!file && errno != ENOENT) throw std::system_error(errno, std::generic_category(), name);
    std::stringstream text;
    text << file.rdbuf();
    return text.str();
}

JsonView Game::Facts(const std::string& name) {
    auto found = _facts.find(name);
    if (found == _facts.end()) {
        const std::string file = name + ".json", text = File(file);
        if (text.empty()) throw std::runtime_error("the server has no data file " + file);
        // Parsed once and kept. The view looks into the map's entry, which later files do not
        // move, so changed data files are not seen until a restart.
        found = _facts.emplace(name, ReadFile(file, [&] { return Json::Parse(text, true); })).first;
    }
    return found->second;
}

std::vector<Visitor*> Game::InRoom(int64_t machine) {
    std::vector<Visitor*> there;
    for (auto& visitor : visitors)
        if (visitor->player && machine && visitor->machine == machine) there.push_back(visitor.get());
    return there;
}

Visitor* Game::FindVisitor(int64_t player) {
    for (auto& visitor : visitors)
        if (player && visitor->player == player) return visitor.get();
    return nullptr;
}

void Game::ActFor(int64_t player, const Action& action) {
    // Somebody who is away has no connection, and Run drops messages without one.
    Visitor absent{.player = player};
    Visitor* there = FindVisitor(player);
    Run(there ? *there : absent, "", {}, action);
}

void Game::ActForEverybodyThere(const Action& action) {
    for (auto& visitor : visitors)
        if (visitor->player) Run(*visitor, "", {}, action);
}

void Game::ActForAllOthers(const Request& request, const Action& action) {
    for (int64_t id : players.All())
        if (id != request.player.Id) ActFor(id, action);
}

void Game::Run(Visitor& visitor, std::string_view command, const KeyValueObject& parameters, const Action& action) {
    // Each Run stores its whole copy of the player at the end, so of two at once the later would
    // overwrite the earlier.
    if (std::ranges::find(_askers, visitor.player, &Player::Id) != _askers.end())
        throw std::logic_error("a request of this player is running, whose end would undo what another one does");
    Player player = players.Load(visitor.player);
    Request request(*this, visitor, player, command, parameters);
    _askers.push_back(&player);
    // Its deleter also runs when the action throws, so the player does not stay among the askers.
    const std::shared_ptr<void> whileRunning(nullptr, [this](void*) { _askers.pop_back(); });
    action(request);
    // When the action has set the visitor's player to 0, nothing is stored.
    if (visitor.player) players.Store(player);
    visitor.nextAlarm = player.NextAlarm();
    for (Message& message : request.messages)
        if (message.to) outbox.messages.push_back(std::move(message));
}

void Request::Answer(KeyValueObject answer) {
    // Put in front, so the client hears it before what was pushed earlier in the same request.
    messages.insert(messages.begin(), {visitor.connection, command, std::move(answer)});
}

void Request::Push(std::string_view command, KeyValueObject news) {
    messages.push_back({visitor.connection, std::string(command), std::move(news)});
}

void Request::TellRoom(std::string_view command, KeyValueObject news) {
    for (Visitor* other : game.InRoom(visitor.machine))
        if (other != &visitor) messages.push_back({other->connection, std::string(command), news});
}

std::string Request::Text(std::string_view key) const {
    std::string text;
    parameters.Read(key, text);
    return text;
}

int64_t Request::Number(std::string_view key, int64_t fallback) const {
    parameters.Read(key, fallback);
    return fallback;
}

}
