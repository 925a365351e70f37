#include "server/core/Game.h"

#include <fstream>
#include <sstream>

namespace Server {

namespace {

std::map<std::string_view, Commands::Handler>& CommandTable() {
    static std::map<std::string_view, Commands::Handler> commands;
    return commands;
}
std::vector<LoginPart::Handler>& LoginParts() {
    static std::vector<LoginPart::Handler> parts;
    return parts;
}

}

Commands::Commands(std::initializer_list<std::pair<std::string_view, Handler>> handlers) {
    for (auto& [name, handler] : handlers)
        if (!CommandTable().emplace(name, handler).second)
            throw std::logic_error("two handlers for " + std::string(name));
}
Commands::Handler Commands::Find(std::string_view name) {
    auto found = CommandTable().find(name);
    return found == CommandTable().end() ? nullptr : found->second;
}

LoginPart::LoginPart(Handler handler) {
    LoginParts().push_back(handler);
}
const std::vector<LoginPart::Handler>& LoginPart::All() {
    return LoginParts();
}

Game::Game(const std::string& database, std::string dataFolder, uint64_t seed)
    : players(database), _dataFolder(std::move(dataFolder)), _random(seed ? seed : std::random_device()()) {}

int64_t Game::Now() const {
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::seconds>(now).count() + timeShift;
}

int64_t Game::Random(int64_t least, int64_t most) {
    return std::uniform_int_distribution(least, most)(_random);
}

std::string Game::RandomText() {
    std::random_device random;
    return fmt::format("{:08x}{:08x}{:08x}{:08x}", random(), random(), random(), random());
}

std::string Game::File(const std::string& name) const {
    std::stringstream text;
    text << std::ifstream(_dataFolder + "/" + name).rdbuf();
    return text.str();
}

JsonView Game::Facts(const std::string& name) {
    auto found = _facts.find(name);
    if (found == _facts.end()) {
        std::string text = File(name + ".json");
        if (text.empty()) throw std::runtime_error("the server has no data file " + name + ".json");
        found = _facts.emplace(name, Json::Parse(text, true)).first;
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

void Request::Answer(KeyValueObject answer) {
    messages.insert(messages.begin(), {&visitor, command, std::move(answer)});
}

void Request::Push(std::string_view command, KeyValueObject news) {
    messages.push_back({&visitor, std::string(command), std::move(news)});
}

void Request::TellRoom(std::string_view command, KeyValueObject news) {
    for (Visitor* other : game.InRoom(visitor.machine))
        if (other != &visitor) messages.push_back({other, std::string(command), news});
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
