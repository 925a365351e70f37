/*
 * Turns calls into key-value messages for a link, and what the link's thread has queued into
 * events for subscribers. Connect gives each connection its own inbox, which stays registered with
 * the frame system until it is closed. Write leaves a marker in that inbox and then hands the
 * bytes to the link. Deliver empties the inbox in the Messages step, stops at a marker of the
 * running frame and passes the other items to the client. Messages written while not connected are
 * dropped with a warning.
 */
#include "runtime/net/ServerClient.h"

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/data/ServerMessages.h"
#include "runtime/net/ServerLink.h"

namespace Runtime {

using namespace ServerMessages;

namespace {

constexpr double FlushSeconds = 1;

class ServerInboxes final : public FrameSystem {
public:
    ServerInboxes() { World::Get().Join(FrameStep::Messages, *this); }
    void Add(std::shared_ptr<ServerInbox> inbox) { _inboxes.push_back(std::move(inbox)); }
    void OnStep(FrameStep) override {
        // A handler may call Connect, which appends to this vector: the index survives a
        // reallocation, and the fixed count leaves the new inbox for the next step.
        for (std::size_t i = 0, count = _inboxes.size(); i < count; ++i)
            std::shared_ptr(_inboxes[i])->Deliver();
        std::erase_if(_inboxes, [](auto& inbox) { return !inbox->IsOpen(); });
    }

private:
    std::vector<std::shared_ptr<ServerInbox>> _inboxes;
};

}

void ServerInbox::Add(Item item) {
    std::lock_guard lock(_mutex);
    // Markers in a row become one: with nothing between them, the later frame holds back what
    // follows long enough for both.
    if (std::holds_alternative<Sent>(item) && !_items.empty() && std::holds_alternative<Sent>(_items.back()))
        _items.back() = std::move(item);
    else
        _items.push_back(std::move(item));
}

void ServerInbox::Deliver() {
    while (_client) {
        Item item;
        {
            std::lock_guard lock(_mutex);
            if (_items.empty()) return;
            // With a marker of frame 7 in front, everything behind it waits while the frame count
            // is 7; in frame 8 the marker is taken out, matches no branch below and is gone.
            if (auto* sent = std::get_if<Sent>(&_items.front()); sent && sent->frame == Time::FrameCount()) return;
            item = std::move(_items.front());
            _items.pop_front();
        }
        // The lock is released by now, because a handler may write, and Write adds a marker under
        // the same mutex. A handler that disconnects clears _client, which ends the loop.
        World::CallScope scope;
        if (auto* connected = std::get_if<bool>(&item))
            _client->Receive(*connected);
        else if (auto* lost = std::get_if<Lost>(&item))
            _client->ReceiveLoss(lost->reason);
        else if (auto* message = std::get_if<KeyValueBytes>(&item))
            _client->Receive(*message);
    }
}

ServerClient::ServerClient() = default;
ServerClient::~ServerClient() {
    Disconnect();
}

void ServerClient::Connect(std::string host, int port) {
    // Items of the former connection stay in its closed inbox and cannot mix with the new ones.
    Disconnect();
    _state = State::Connecting;
    _inbox = std::make_shared<ServerInbox>(*this);
    World::Get().System<ServerInboxes>().Add(_inbox);
    _link = ServerLink::Open(std::move(host), port, _inbox);
}

void ServerClient::Disconnect() {
    _state = State::Idle;
    _sessionToken.clear();
    if (auto inbox = std::exchange(_inbox, nullptr)) inbox->Close();
    if (auto link = std::exchange(_link, nullptr)) link->Close();
}

void ServerClient::Login(std::string_view zone, KeyValueObject parameters) {
    Write(
        KeyValueObject().Put(Key::Type, Type::Login).Put(Key::Zone, zone).Put(Key::Parameters, std::move(parameters)));
}

void ServerClient::Logout() {
    Write(KeyValueObject().Put(Key::Type, Type::Logout));
}

void ServerClient::Send(std::string_view command, KeyValueObject parameters) {
    Write(KeyValueObject()
              .Put(Key::Type, Type::Request)
              .Put(Key::Command, command)
              .Put(Key::Parameters, std::move(parameters)));
}

void ServerClient::SendRoomMessage(std::string_view text) {
    Write(KeyValueObject().Put(Key::Type, Type::RoomMessage).Put(Key::Text, text));
}

void ServerClient::Flush() {
    if (_link) _link->Flush(FlushSeconds);
}

void ServerClient::Write(KeyValueObject message) {
    if (!IsConnected()) {
        auto* command = message.Get<std::string>(Key::Command);
        return Log::Warning("not connected, so nobody hears {}",
                            command ? *command : *message.Get<std::string>(Key::Type));
    }
    // The marker must be in the inbox before the bytes leave: an answer that overtook it could be
    // delivered in the frame that asked.
    _inbox->Add(ServerInbox::Sent{Time::FrameCount()});
    std::unique_ptr<World::Pending> pending;
    if (World::Get().waitsForPending) pending = std::make_unique<World::Pending>("an answer of the game server");
    _link->Write(Encode(message), std::move(pending));
}

void ServerClient::Receive(bool connected) {
    _state = connected ? State::Connected : State::Idle;
    _connection.OnNext(connected);
}

void ServerClient::ReceiveLoss(const std::string& reason) {
    _state = State::Idle;
    _lost.OnNext(reason);
}

void ServerClient::Receive(const KeyValueBytes& bytes) {
    // Answers are left in their bytes: a long one must not hold up the frame.
    const JsonView answer = bytes;
    if (answer[Key::Type].Text() == Type::Response && answer[Key::Command].IsText())
        return _message.OnNext({std::string(answer[Key::Command].Text()), bytes.Inner(Key::Parameters)});

    const KeyValueObject message = bytes.Read();
    std::string type, text;
    message.Read(Key::Type, type, true);
    if (type == Type::Response)
        message.Read(Key::Command, text, true); // the log says what is wrong with it
    else if (type == Type::Login) {
        int64_t user = 0;
        message.Read(Key::User, user);
        // The token is stored before the event, so that a handler of OnLogin can already use it.
        message.Read(Key::Session, _sessionToken);
        _login.OnNext(user);
    } else if (type == Type::LoginError) {
        message.Read(Key::Text, text);
        _loginError.OnNext(text);
    } else if (type == Type::Logout)
        _logout.OnNext();
    else
        Log::Warning("the game server says something unknown: {}", type);
}

}
