// One WebSocket connection on its own thread, and what it received for the main thread.
#pragma once

#include "runtime/core/World.h"
#include "runtime/data/KeyValueObject.h"

#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <variant>

namespace Runtime {

class ServerClient;

// Filled on the connection's thread, emptied once a frame.
class ServerInbox {
public:
    struct Lost {
        std::string reason;
    };
    struct Sent { // what comes after it waits for another frame
        int64_t frame;
    };
    using Item = std::variant<bool, Lost, Sent, KeyValueBytes>; // bool: connected or not

    explicit ServerInbox(ServerClient& client) : _client(&client) {}
    void Add(Item item); // any thread
    void Deliver();
    void Close() { _client = nullptr; } // nothing more arrives
    bool IsOpen() const { return _client; }

private:
    ServerClient* _client;
    std::mutex _mutex;
    std::deque<Item> _items;
};

// For the main thread.
class ServerLink {
public:
    static std::shared_ptr<ServerLink> Open(const std::string& host, int port, std::shared_ptr<ServerInbox> inbox);
    virtual ~ServerLink() = default;

    // `answer` lives until the server has answered.
    virtual void Write(std::string bytes, std::unique_ptr<World::Pending> answer) = 0;
    virtual void Flush(double seconds) = 0;
    virtual void Close() = 0;
};

}
