/*
 * Plays a web server that sends prepared bytes, one connection after the other on a thread of its
 * own. The test's thread sets answers by path and reads the last request, with a mutex around
 * both. Answers go out as they stand, so they can be cut short or malformed, and one that ends in
 * "~" leaves its connection open.
 */
#include "tests/runtime/net/WebPeer.h"

#include <boost/asio.hpp>
#include <fmt/format.h>

#include <atomic>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

namespace Tests {

namespace asio = boost::asio;

class WebPeer::Server {
public:
    Server() {
        _thread = std::thread([this] { Run(); });
    }
    ~Server() {
        // The flag comes first. The connection below then wakes accept and closes without a
        // request, so the loop goes round and ends.
        _isStopping = true;
        asio::io_context io;
        boost::system::error_code ignored;
        asio::ip::tcp::socket(io).connect(_acceptor.local_endpoint(), ignored);
        _thread.join();
    }
    int Port() const { return _acceptor.local_endpoint().port(); }
    void Set(std::string path, std::string answer) {
        std::lock_guard lock(_mutex);
        _answers[std::move(path)] = std::move(answer);
    }
    std::string LastRequest() {
        std::lock_guard lock(_mutex);
        return _request;
    }

private:
    void Run() {
        while (!_isStopping) {
            auto socket = std::make_shared<asio::ip::tcp::socket>(_acceptor.accept());
            boost::system::error_code error;
            std::string request;
            // May read past the blank line: head counts up to its end, while the request may
            // already hold some of the body.
            std::size_t head = asio::read_until(*socket, asio::dynamic_buffer(request), "\r\n\r\n", error);
            if (error) continue;
            std::size_t length = 0;
            if (auto at = request.find("Content-Length: "); at != request.npos)
                length = std::stoul(request.substr(at + 16));
            // With a head of 60, a body of 3 and 61 bytes read, 60 + 3 - 61 = 2 are still to come.
            if (request.size() < head + length)
                asio::read(*socket, asio::dynamic_buffer(request),
                           asio::transfer_exactly(head + length - request.size()), error);
            std::string answer;
            {
                std::lock_guard lock(_mutex);
                auto path = request.substr(request.find(' ') + 1, request.find(" HTTP") - request.find(' ') - 1);
                // The path with its query is tried first, then without it. An unknown path gets an
                // empty answer.
                answer = _answers[_answers.contains(path) ? path : path.substr(0, path.find('?'))];
                _request = request;
            }
            asio::write(*socket, asio::buffer(answer), error);
            // Kept until the server ends; otherwise the socket would close with this round.
            if (answer.ends_with('~')) _stalled.push_back(socket); // the rest never comes
        }
    }

    asio::io_context _io;
    asio::ip::tcp::acceptor _acceptor{_io, {asio::ip::address_v4::loopback(), 0}};
    std::mutex _mutex;
    std::map<std::string, std::string> _answers;
    std::string _request;
    std::vector<std::shared_ptr<asio::ip::tcp::socket>> _stalled;
    std::atomic<bool> _isStopping = false;
    std::thread _thread;
};

WebPeer::WebPeer() : _server(std::make_unique<Server>()) {}
WebPeer::~WebPeer() = default;

std::string WebPeer::Address(std::string_view path) const {
    return fmt::format("http://127.0.0.1:{}{}", _server->Port(), path);
}

std::string WebPeer::Answer(std::string_view status, std::string_view body, std::string_view headers) {
    // Each header must bring its own line end, as the one after them closes the head.
    return fmt::format("HTTP/1.1 {}\r\nContent-Length: {}\r\nConnection: close\r\n{}\r\n{}", status, body.size(),
                       headers, body);
}

void WebPeer::Set(std::string path, std::string answer) {
    _server->Set(std::move(path), std::move(answer));
}

std::string WebPeer::LastRequest() {
    return _server->LastRequest();
}

}
