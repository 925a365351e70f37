/*
 * Runs each connection on one thread that both reads and writes, with a WebSocket stream on top of
 * a libcurl connection. Run connects, then reads until something throws, and reports the result
 * and later the loss to the inbox. Callers queue bytes and wake the thread: a read that finds
 * nothing calls WriteWaiting, which sends the queue, and then sleeps until the socket, a wake-up
 * or a timeout ends the wait. Pings serve two ends: one kind probes a silent server, the other
 * tells when the answers to earlier messages have come. Closing sets a flag that the next wait
 * notices.
 */
#include "runtime/net/ServerLink.h"

#include "runtime/core/Log.h"
#include "runtime/data/ServerMessages.h"
#include "runtime/net/Curl.h"
#include "runtime/net/ServerClient.h"

#include <boost/asio/io_context.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket/stream.hpp>
#include <curl/curl.h>

#include <atomic>
#include <condition_variable>
#include <thread>

namespace Runtime {

namespace asio = boost::asio;
namespace beast = boost::beast;
using boost::system::error_code;
using Clock = std::chrono::steady_clock;

namespace {

constexpr auto ConnectTimeout = std::chrono::seconds(10);
constexpr std::size_t MostReadAhead = 64 << 20; // bytes
constexpr auto AnswerPing = "answered";         // comes back after the answers to what was written before

// The bytes below the WebSocket, encrypted or not. Its reads wait, and meanwhile let the connection write.
class Channel {
public:
    Channel(Clock::duration patience, std::function<void()> whileWaiting)
        : patience(patience), _whileWaiting(std::move(whileWaiting)) {
        StartCurl();
        _poll = curl_multi_init();
    }
    ~Channel() {
        Disconnect();
        curl_multi_cleanup(_poll);
    }
    Channel(const Channel&) = delete;

    void Connect(const std::string& url) {
        const auto start = Clock::now();
        std::array<char, CURL_ERROR_SIZE> message{};
        _connection = MakeCurl(url);
        curl_easy_setopt(_connection, CURLOPT_CONNECT_ONLY, 1L);
        // The stream's handshake is an HTTP/1.1 upgrade, so curl must not agree on HTTP/2 with the
        // server.
        curl_easy_setopt(_connection, CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
        curl_easy_setopt(_connection, CURLOPT_CONNECTTIMEOUT_MS,
                         long(std::chrono::milliseconds(ConnectTimeout).count()));
        curl_easy_setopt(_connection, CURLOPT_ERRORBUFFER, message.data());
        curl_easy_setopt(_connection, CURLOPT_XFERINFOFUNCTION, &IsClosing);
        curl_easy_setopt(_connection, CURLOPT_XFERINFODATA, this);
        CURLcode result = curl_easy_perform(_connection);
        // The buffer is a local array, so curl must forget it before this method returns.
        curl_easy_setopt(_connection, CURLOPT_ERRORBUFFER, static_cast<char*>(nullptr));
        if (result != CURLE_OK) throw std::runtime_error(message[0] ? message.data() : curl_easy_strerror(result));
        curl_easy_getinfo(_connection, CURLINFO_ACTIVESOCKET, &_socket);
        _lastByte = Clock::now();
        // The handshake gets what is left of the ten seconds, but no more than the patience.
        // Connected after 3 s with a patience of 8 s: the earlier of 10 s and 11 s, so 7 s remain.
        _handshakeEnd = std::min(start + ConnectTimeout, _lastByte + patience);
    }
    void EndHandshake() { _handshakeEnd = Clock::time_point::max(); }
    void Disconnect() { curl_easy_cleanup(std::exchange(_connection, nullptr)); }
    // Any thread.
    void Close() {
        // The flag comes first, so that the woken thread finds it set. A wake-up sent while
        // nothing polls is kept for the next poll, so it is not lost between the check in Wait and
        // the poll.
        _isClosing = true;
        Wake();
    }
    void Wake() { curl_multi_wakeup(_poll); }
    Clock::duration Silence() const { return Clock::now() - _lastByte; }
    const Clock::duration patience; // after half of it the server is asked for a sign of life

    // What a WebSocket stream asks of the layer below.
    using executor_type = asio::io_context::executor_type;
    executor_type get_executor() { return _io.get_executor(); }
    template <class Buffers>
    std::size_t read_some(const Buffers& buffers, error_code& error) {
        asio::mutable_buffer first = *asio::buffer_sequence_begin(buffers);
        return Read(first.data(), first.size(), error);
    }
    template <class Buffers>
    std::size_t write_some(const Buffers& buffers, error_code& error) {
        for (auto at = asio::buffer_sequence_begin(buffers), end = asio::buffer_sequence_end(buffers); at != end; ++at)
            if (asio::const_buffer part = *at; part.size() > 0) return Write(part.data(), part.size(), error);
        return 0;
    }
    template <class Buffers>
    std::size_t read_some(const Buffers& buffers) {
        return OrThrow([&](error_code& error) { return read_some(buffers, error); });
    }
    template <class Buffers>
    std::size_t write_some(const Buffers& buffers) {
        return OrThrow([&](error_code& error) { return write_some(buffers, error); });
    }
    // The stream calls this when a WebSocket connection ends. There is nothing to do here, because
    // End disconnects.
    friend void teardown(beast::role_type, Channel&, error_code& error) { error = {}; }

private:
    static int IsClosing(void* user, curl_off_t, curl_off_t, curl_off_t, curl_off_t) noexcept {
        return static_cast<Channel*>(user)->_isClosing;
    }
    template <class F>
    static std::size_t OrThrow(F transfer) {
        error_code error;
        std::size_t size = transfer(error);
        if (error) throw boost::system::system_error(error);
        return size;
    }

    std::size_t Read(void* data, std::size_t size, error_code& error) {
        for (;;) {
            // These bytes were received earlier than what the socket still holds, so they go
            // first.
            if (_ahead.size() > 0) {
                const std::size_t count = asio::buffer_copy(asio::buffer(data, size), _ahead.data());
                _ahead.consume(count);
                if (_ahead.size() == 0) _ahead.shrink_to_fit();
                return count;
            }
            std::size_t count = 0;
            CURLcode result = Receive(data, size, count);
            if (result == CURLE_OK && count > 0) return count;
            // No bytes without an error mean that the other side has ended the connection.
            // CURLE_AGAIN just means that nothing has come yet, and only then do the time limits
            // count.
            if (result == CURLE_OK)
                error = asio::error::eof;
            else if (result != CURLE_AGAIN)
                error = asio::error::connection_reset;
            else if (Silence() > patience || Clock::now() > _handshakeEnd)
                error = asio::error::timed_out;
            if (error) return 0;
            _whileWaiting();
            // Writing may just have read ahead; polling now would wait for bytes that are already
            // here.
            if (_ahead.size() == 0 && !Wait(CURL_WAIT_POLLIN, error)) return 0;
        }
    }
    CURLcode Receive(void* data, std::size_t size, std::size_t& count) {
        const CURLcode result = curl_easy_recv(_connection, data, size, &count);
        if (count > 0) _lastByte = Clock::now();
        return result;
    }
    // A server may read no more until it is rid of its answers. False: nothing more can be taken.
    bool ReadAhead() {
        constexpr std::size_t Portion = 1 << 16;
        while (_ahead.size() < MostReadAhead) {
            std::size_t count = 0;
            const CURLcode result = Receive(_ahead.prepare(Portion).data(), Portion, count);
            // False at the end of the stream, too: such a socket stays readable, and Write,
            // polling for input, would never rest. The next Read meets the end or the error
            // itself.
            if (result != CURLE_OK || count == 0) return result == CURLE_AGAIN;
            _ahead.commit(count);
        }
        return false;
    }
    std::size_t Write(const void* data, std::size_t size, error_code& error) {
        for (auto start = Clock::now();;) {
            std::size_t count = 0;
            CURLcode result = curl_easy_send(_connection, data, size, &count);
            if (result == CURLE_OK) return count;
            if (result != CURLE_AGAIN)
                error = asio::error::connection_reset;
            else if (Clock::now() - start > patience)
                error = asio::error::timed_out;
            if (error || !Wait(ReadAhead() ? CURL_WAIT_POLLOUT | CURL_WAIT_POLLIN : CURL_WAIT_POLLOUT, error)) return 0;
        }
    }
    bool Wait(short event, error_code& error) {
        if (_isClosing) {
            error = asio::error::operation_aborted;
            return false;
        }
        curl_waitfd socket{_socket, event, 0};
        // A timeout also gives true: the caller tries again and checks its own limits. With a
        // patience of 8 s a wait lasts at most about 1 s, so pings and limits get their turn in a
        // quiet connection.
        curl_multi_poll(_poll, &socket, 1,
                        int(std::chrono::duration_cast<std::chrono::milliseconds>(patience / 8).count()), nullptr);
        return true;
    }

    std::function<void()> _whileWaiting;
    asio::io_context _io; // the stream above wants to have one
    CURL* _connection = nullptr;
    CURLM* _poll; // only waits, and can be woken
    curl_socket_t _socket = CURL_SOCKET_BAD;
    Clock::time_point _lastByte, _handshakeEnd;
    beast::flat_buffer _ahead; // what came while a write had to wait
    std::atomic<bool> _isClosing = false;
};

class Link final : public ServerLink {
public:
    Link(std::string host, int port, std::shared_ptr<ServerInbox> inbox)
        : _host(std::move(host)), _port(port), _inbox(std::move(inbox)),
          _stream(std::chrono::milliseconds(int64_t(ServerClient::patience * 1000)), [this] { WriteWaiting(); }) {}

    void Write(std::string bytes, std::unique_ptr<World::Pending> answer) override {
        std::lock_guard lock(_mutex);
        // End sets _isDone and clears the queue under the same lock, so nothing can be queued
        // after that and wait forever.
        if (_isDone) return;
        _waiting.push_back({std::move(bytes), std::move(answer)});
        _stream.next_layer().Wake();
    }
    void Flush(double seconds) override {
        std::unique_lock lock(_mutex);
        // The front message leaves the queue only after it was written, so an empty queue means
        // that all of it went to curl.
        _written.wait_for(lock, std::chrono::duration<double>(seconds), [&] { return _isDone || _waiting.empty(); });
    }
    void Close() override { _stream.next_layer().Close(); }

    bool IsDone() const { return _isDone; }
    void Run() noexcept {
        std::string reason;
        try {
            Connect();
            // The result goes into the inbox before the Pending ends, so that whoever waited finds
            // it there. The loss further down is likewise added before End releases its Pendings.
            _inbox->Add(true);
            _connecting.reset();
        } catch (const std::exception& error) {
            Log::Warning("no connection to {}: {}", _host, error.what());
            _inbox->Add(false);
            _connecting.reset();
            return End();
        }
        try {
            for (_isOpen = true;;) {
                beast::flat_buffer frame;
                _stream.read(frame);
                Receive({static_cast<const char*>(frame.data().data()), frame.size()});
            }
        } catch (const boost::system::system_error& error) {
            // If the server closed with a reason, that text is passed on; otherwise, for instance
            // after a timeout, it is the error's own.
            auto& given = _stream.reason().reason;
            reason = given.empty() ? error.code().message() : std::string(given.data(), given.size());
        } catch (const std::exception& error) {
            reason = error.what();
        }
        _inbox->Add(ServerInbox::Lost{reason});
        End();
    }

private:
    struct Outgoing {
        std::string bytes;
        std::unique_ptr<World::Pending> answer;
    };

    void Connect() {
        // An IPv6 address needs brackets before a port: "::1" and 8080 become "[::1]:8080".
        const std::string host = _host.find(':') == _host.npos ? _host : "[" + _host + "]";
        const std::string place = fmt::format("{}:{}", host, _port);
        // Nothing crosses a network in the clear.
        _stream.next_layer().Connect((IsThisMachine(_host) ? "http://" : "https://") + place);
        _stream.control_callback([this](beast::websocket::frame_type kind, beast::string_view payload) {
            if (kind == beast::websocket::frame_type::pong && payload == AnswerPing) _pinged.clear();
        });
        _stream.binary(true);
        _stream.handshake(place, beast::string_view(ServerMessages::Path));
        _stream.next_layer().EndHandshake();
    }
    // Somebody may be waiting for what cannot be read: only a new login brings both sides in step again.
    void Receive(std::string_view bytes) {
        try {
            _inbox->Add(KeyValueBytes(bytes));
        } catch (const std::exception& error) {
            Log::Error("a message of the game server cannot be read: {}", error.what());
            throw std::runtime_error("unreadable message");
        }
    }

    // Runs inside a read that waits; the stream's two directions have nothing in common.
    void WriteWaiting() {
        // Reads during the handshake wait, too, and a message sent in between would break it.
        if (!_isOpen) return;
        for (;;) {
            Outgoing* next = nullptr;
            {
                std::lock_guard lock(_mutex);
                if (_waiting.empty()) break;
                // The pointer stays valid without the lock: push_back on a deque moves no
                // elements, and only this thread removes any. So a slow network does not block
                // callers of Write.
                next = &_waiting.front();
            }
            _stream.write(asio::buffer(next->bytes));
            if (next->answer) _unanswered.push_back(std::move(next->answer));
            std::lock_guard lock(_mutex);
            _waiting.pop_front();
            _written.notify_all();
        }
        // One such ping is under way at a time. If A and B were written, it covers both; C,
        // written before the pong, stays in _unanswered until _pinged is empty, and then gets a
        // ping of its own.
        if (!_unanswered.empty() && _pinged.empty()) {
            _pinged.swap(_unanswered);
            _stream.ping(AnswerPing);
        } else if (_stream.next_layer().Silence() > _stream.next_layer().patience / 2 &&
                   Clock::now() - _lastPing > _stream.next_layer().patience / 4) {
            // With a patience of 8 s, these pings begin after more than 4 s of silence and are
            // more than 2 s apart, and Read gives up after 8 s. Any byte received, a pong too,
            // starts the count again.
            _lastPing = Clock::now();
            _stream.ping({});
        }
    }
    void End() noexcept {
        _unanswered.clear();
        _pinged.clear();
        _stream.next_layer().Disconnect();
        std::lock_guard lock(_mutex);
        _isDone = true;
        _waiting.clear();
        _written.notify_all();
    }

    const std::string _host;
    const int _port;
    std::shared_ptr<ServerInbox> _inbox;
    beast::websocket::stream<Channel, false> _stream;
    bool _isOpen = false;
    std::unique_ptr<World::Pending> _connecting = std::make_unique<World::Pending>("the connection to " + _host);
    std::vector<std::unique_ptr<World::Pending>> _unanswered, _pinged; // what a test's next frame waits for
    Clock::time_point _lastPing;

    std::mutex _mutex;
    std::condition_variable _written;
    std::deque<Outgoing> _waiting; // the front one stays while it is written
    std::atomic<bool> _isDone = false;
};

// The threads of all connections; a closed one may still wait for the network for a while.
class Threads {
public:
    void Start(std::shared_ptr<Link> link) {
        std::erase_if(_running, [](auto& running) {
            if (!running.first->IsDone()) return false;
            // A thread must be joined before its object is destroyed, or the program terminates.
            // Once IsDone is true, Run has almost nothing left to do, so this hardly holds up the
            // caller.
            running.second.join();
            return true;
        });
        // The thread shares ownership of the link, so the client may let go of its pointer after
        // Close while Run still uses it.
        _running.emplace_back(link, std::thread([link] { link->Run(); }));
    }
    ~Threads() {
        // All are told to close before the first join, so that their waits overlap instead of
        // adding up.
        for (auto& [link, thread] : _running)
            link->Close();
        for (auto& [link, thread] : _running)
            thread.join();
    }

private:
    std::vector<std::pair<std::shared_ptr<Link>, std::thread>> _running;
};

}

std::shared_ptr<ServerLink> ServerLink::Open(const std::string& host, int port, std::shared_ptr<ServerInbox> inbox) {
    StartCurl(); // before the threads, so that it ends after them
    static Threads threads;
    auto link = std::make_shared<Link>(host, port, std::move(inbox));
    threads.Start(link);
    return link;
}

}
