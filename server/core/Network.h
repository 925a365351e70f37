// One port on this machine for HTTP and for the game connection: one KeyValueObject a binary WebSocket frame. All calls
// come from, and belong on, the server's own thread.
#pragma once

#include "runtime/data/KeyValueObject.h"

#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Server {

using namespace Runtime;

// To one client. It answers nothing any more once the client has gone.
class Connection {
public:
    virtual ~Connection() = default;
    virtual void Send(std::string bytes) = 0;          // as it stands; who lets too much pile up is dropped
    virtual void Close(std::string reason) = 0;        // after what was sent before
    virtual void Drop() = 0;                           // at once, without a word
    virtual void Stall(std::chrono::milliseconds) = 0; // stays open, but silent and deaf
    virtual void AllowSilence() = 0;                   // from now on
    void Send(const KeyValueObject& message) { Send(Encode(message)); }
};

struct WebRequest {
    std::string path; // without the query, "%20" and its like resolved
    std::string body;
    bool isPost = false;
    bool isFromWebPage = false; // or may be, since it is not meant for localhost, where no page stands
};
struct WebAnswer {
    int status = 200;
    std::string body, type = "text/plain; charset=utf-8";
};

class NetworkUser {
public:
    virtual ~NetworkUser() = default;
    virtual void OnMessage(const std::shared_ptr<Connection>& client, const KeyValueObject& message) = 0;
    virtual void OnGone(const std::shared_ptr<Connection>& client) = 0;
    virtual void OnSecond() = 0;
    virtual WebAnswer OnWebRequest(const WebRequest& request) = 0;
};

class Network {
public:
    using Delay = std::function<std::chrono::milliseconds()>; // before each answer leaves

    // Port 0: any free one. Who says nothing whole for `patience`, or for longest while many do, is hung up on, unless
    // that is allowed.
    Network(NetworkUser& user, int port, Delay delay, std::chrono::seconds patience);
    ~Network();
    void Stop(); // nothing is called any more; connections must be let go of before the end
    int Port() const;
    // From another thread: runs there, and returns when it has.
    void Run(const std::function<void()>& action);
    // From another thread: returns when every client has taken in what it was sent, or has learnt of its end. Stalled
    // ones do not count, and one that does not read is given up after some seconds.
    void WaitUntilHeard();
    // Nobody can connect for a while.
    void Refuse(std::chrono::milliseconds time);

private:
    struct Data;
    std::unique_ptr<Data> _data;
};

}
