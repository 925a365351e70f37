/*
 * Serves HTTP and websockets on the loopback address, all on one thread that runs the io_context.
 * Accept starts a Serve for each socket, which answers web requests until one asks for an upgrade;
 * then a GameConnection takes the stream over, with Run reading and Write sending side by side.
 * Their state has no locks, so other threads must come in through Network::Run. Marks from
 * UnderWay count what clients still have to take in, and WaitUntilHeard blocks on that count from
 * outside.
 */
#include "server/core/Network.h"

#include "runtime/core/Log.h"
#include "runtime/data/ServerMessages.h"

#include <boost/asio/as_tuple.hpp>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/basic_stream.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <sys/resource.h>

#include <atomic>
#include <charconv>
#include <condition_variable>
#include <deque>
#include <future>
#include <thread>

namespace Server {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::ip::tcp;
using Clock = std::chrono::steady_clock;
using boost::system::error_code;

namespace {

constexpr auto Quietly = asio::as_tuple(asio::use_awaitable); // gives errors instead of throwing them
constexpr std::size_t LargestMessage = 1 << 20;
constexpr std::size_t MostWaiting = 16 << 20; // bytes, for one client
constexpr std::size_t MostStrangers = 256;    // a process may often open no more than 1024 files
constexpr rlim_t FilesOfOurOwn = 128;         // that may be open beside all connections
constexpr auto Patience = std::chrono::seconds(5);
constexpr auto PauseAfterFailure = std::chrono::milliseconds(100); // no more files may be open: some will close

// The system gives each new file the lowest free number.
bool LeavesRoomForFiles(int newest) {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    // With a limit of 1024, file 895 is still accepted (895 + 128 = 1023) and 896 is not.
    return rlim_t(newest) + FilesOfOurOwn < files.rlim_cur;
}

// Counts what clients have not taken in yet.
class UnderWay {
public:
    using Mark = std::shared_ptr<void>; // counts while it lives
    // The pointer owns nothing: its deleter only counts down when the last copy goes. So this
    // object has to outlive its marks.
    Mark Add() {
        ++_count;
        return {this, [](UnderWay* self) { self->Remove(); }};
    }
    bool IsAny() const { return _count > 0; }
    void Wait() {
        std::unique_lock lock(_mutex);
        // Gives up after Patience, so that one deaf client cannot hold the caller for good.
        if (!_none.wait_for(lock, Patience, [this] { return !IsAny(); }))
            Log::Warning("server: a client does not listen");
    }

private:
    void Remove() {
        // Without the lock, the count could reach zero just after a waiter has looked and before
        // it sleeps, and the waiter would miss the call. Add needs none, since counting up ends no
        // wait.
        std::lock_guard lock(_mutex);
        if (--_count == 0) _none.notify_all();
    }

    std::atomic<int> _count = 0;
    std::mutex _mutex;
    std::condition_variable _none;
};

// Who is connected, but is no player and has asked for nothing yet. The oldest makes room for the newest, so that
// players are served however many there are.
class Strangers {
public:
    using Place = std::shared_ptr<void>; // kept while it lives
    // Numbers only grow, so the first entry of the map is the oldest: the 257th stranger sends the
    // first one away. Its entry is taken out before its function is called, and when its place is
    // given back later, the erase finds nothing and does no harm.
    Place Take(std::function<void()> leave) {
        const int64_t number = ++_last;
        _places[number] = std::move(leave);
        if (_places.size() > MostStrangers) _places.extract(_places.begin()).mapped()();
        return {this, [number](Strangers* self) { self->_places.erase(number); }};
    }

private:
    std::map<int64_t, std::function<void()>> _places;
    int64_t _last = 0;
};

// Hangs up, and keeps the mark until the other side has done so too.
asio::awaitable<void> HangUp(tcp::socket given, UnderWay::Mark) {
    // Ends our sending side first, then reads and throws away what still comes until the other
    // side closes or fails. The one second is for all reads together, not for each. The unnamed
    // mark lives in the coroutine's frame and goes with it.
    beast::basic_stream<tcp> stream(std::move(given));
    error_code error;
    stream.socket().shutdown(tcp::socket::shutdown_send, error);
    stream.expires_after(std::chrono::seconds(1));
    for (std::array<char, 4096> rest; !error;)
        error = std::get<0>(co_await stream.async_read_some(asio::buffer(rest), Quietly));
}

// Lets no byte through while a connection is stalled.
class StallPolicy {
public:
    // The time is shared with the connection, which can thus stall a stream that already owns its
    // policy. Rates are not measured: either nothing passes or everything does.
    explicit StallPolicy(std::shared_ptr<Clock::time_point> until) : _until(std::move(until)) {}

private:
    friend class beast::rate_policy_access;
    std::size_t Allowed() const { return Clock::now() < *_until ? 0 : std::numeric_limits<std::size_t>::max(); }
    std::size_t available_read_bytes() const noexcept { return Allowed(); }
    std::size_t available_write_bytes() const noexcept { return Allowed(); }
    void transfer_read_bytes(std::size_t) const noexcept {}
    void transfer_write_bytes(std::size_t) const noexcept {}
    void on_timer() const noexcept {}

    std::shared_ptr<Clock::time_point> _until;
};

using Stream = beast::basic_stream<tcp, asio::any_io_executor, StallPolicy>;
using Request = http::request<http::string_body>;

class GameConnection final : public Connection, public std::enable_shared_from_this<GameConnection> {
public:
    // _written never expires: it serves as a signal, and its cancel wakes whoever waits for it.
    // When too many strangers come, the function given to Take closes the socket, which ends the
    // pending read with an error.
    GameConnection(Stream stream, std::shared_ptr<Clock::time_point> stalledUntil, NetworkUser& user,
                   const Network::Delay& delay, UnderWay& underWay, Strangers& strangers, std::chrono::seconds patience)
        : _stream(std::move(stream)), _stalledUntil(std::move(stalledUntil)), _user(user), _delay(delay),
          _underWay(underWay), _wake(_stream.get_executor()),
          _written(_stream.get_executor(), Clock::time_point::max()),
          _place(strangers.Take([this] { beast::get_lowest_layer(_stream).close(); })) {
        EndAfterSilence(patience);
    }

    // Queues the message and wakes Write. The order of sending is kept whatever the delays are: a
    // message due in 50 ms behind one due in 80 ms leaves after 80. A client that lets more than
    // MostWaiting bytes pile up is dropped.
    void Send(std::string bytes) override {
        if (_isGone) return;
        _waitingBytes += bytes.size();
        if (_waitingBytes > MostWaiting) return Drop();
        _waiting.push_back({std::move(bytes), Clock::now() + _delay()});
        MarkUnheard();
        _wake.cancel();
    }
    // Write sends what is queued before it closes with this reason.
    void Close(std::string reason) override {
        _closeReason = std::move(reason);
        MarkUnheard();
        _wake.cancel();
    }
    void Drop() override {
        auto& socket = beast::get_lowest_layer(_stream).socket();
        error_code isClosed;
        // Taking the handle out aborts the reads and writes under way, and HangUp ends the socket
        // on its own. A second Drop finds the socket closed and starts nothing. HangUp's mark is
        // added before the others are let go below, so the count does not touch zero in between.
        if (const auto handle = socket.release(isClosed); !isClosed)
            asio::co_spawn(_stream.get_executor(), HangUp({_stream.get_executor(), tcp::v4(), handle}, _underWay.Add()),
                           [](std::exception_ptr) {});
        _isGone = true;
        _unheard = _asked = nullptr;
        _wake.cancel();
        _written.cancel();
    }
    void Stall(std::chrono::milliseconds time) override {
        *_stalledUntil = Clock::now() + time;
        // Nobody shall wait for a client that is stalled on purpose. MarkUnheard adds no new marks
        // until the time is over.
        _unheard = _asked = nullptr;
    }
    // From here on the client may be quiet for as long as it likes, and newer strangers no longer
    // push it out.
    void AllowSilence() override {
        EndAfterSilence(beast::websocket::stream_base::none());
        _place = nullptr;
    }

    asio::awaitable<void> Run(Request request) {
        // Keeps the connection alive while this coroutine runs, even if the user lets go of it.
        auto self = shared_from_this();
        _stream.read_message_max(LargestMessage);
        _stream.binary(true);
        _stream.control_callback([this](beast::websocket::frame_type kind, beast::string_view payload) {
            // Only the pong to the latest ping counts. After pings 3 and 4, the answer "3" says
            // nothing of the messages sent between them.
            if (kind == beast::websocket::frame_type::pong && payload == std::to_string(_pings)) _asked = nullptr;
        });
        auto [refused] = co_await _stream.async_accept(request, Quietly);
        if (refused) co_return;
        // Starts only now, because nothing may be written before the handshake is done. What was
        // queued earlier goes out then.
        asio::co_spawn(_stream.get_executor(), Write(self), [](std::exception_ptr) {});
        for (;;) {
            beast::flat_buffer frame;
            auto [error, size] = co_await _stream.async_read(frame, Quietly);
            if (error || _isGone) break;
            // A bad message costs only itself: it is logged, and reading goes on.
            try {
                _user.OnMessage(self, Decode({static_cast<const char*>(frame.data().data()), size}));
            } catch (const std::exception& unreadable) {
                Log::Warning("server: a message cannot be read: {}", unreadable.what());
            }
            // Who asks for a sign of life gets it after the answers.
            while (!_isGone && !_waiting.empty() && _waiting.front().due <= Clock::now())
                co_await _written.async_wait(Quietly);
        }
        const auto leaving = _underWay.Add(); // the others hear of it
        // Comes before OnGone, so that the user hears of a connection that is already gone.
        Drop();
        _user.OnGone(self);
    }

private:
    struct Outgoing {
        std::string bytes;
        Clock::time_point due;
    };

    void EndAfterSilence(beast::websocket::stream_base::duration time) {
        // Ten seconds for the handshake, then the given time without a sign from the client. The
        // false keeps Beast from sending pings of its own, whose pongs would keep a silent client
        // connected.
        _stream.set_option(beast::websocket::stream_base::timeout{std::chrono::seconds(10), time, false});
    }
    void MarkUnheard() {
        // One mark stands for all messages up to the next ping, so a second one is not needed
        // while the first is held.
        if (!_isGone && !_unheard && Clock::now() >= *_stalledUntil) _unheard = _underWay.Add();
    }

    // The one place that writes messages, pings and the close frame, since a websocket stream
    // allows one write at a time. The unnamed parameter keeps the connection alive. Each turn
    // looks at everything afresh, so being woken for nothing does no harm.
    asio::awaitable<void> Write(std::shared_ptr<GameConnection>) {
        while (!_isGone) {
            if (_waiting.empty() && _closeReason) {
                co_await _stream.async_close({beast::websocket::close_code::normal, *_closeReason}, Quietly);
                break;
            }
            if (_waiting.empty() && _unheard) {
                // The mark moves over instead of being renewed, so the count stays up. Messages
                // queued while the ping is on its way get a new mark, and with it a later ping.
                _asked = std::exchange(_unheard, nullptr);
                const beast::websocket::ping_data number(std::to_string(++_pings).c_str());
                co_await _stream.async_ping(number, Quietly);
                continue;
            }
            // With nothing queued it sleeps until Send, Close or Drop cancels the timer.
            auto due = _waiting.empty() ? Clock::time_point::max() : _waiting.front().due;
            if (due > Clock::now()) {
                _wake.expires_at(due);
                co_await _wake.async_wait(Quietly);
                continue;
            }
            // The buffer points into the front message, which therefore stays in the queue until
            // it is written. Send may add behind it, as a deque does not move its elements then.
            auto [error, size] = co_await _stream.async_write(asio::buffer(_waiting.front().bytes), Quietly);
            if (error) break;
            _waitingBytes -= _waiting.front().bytes.size();
            _waiting.pop_front();
            // Lets Run look again whether answers that are due still wait.
            _written.cancel();
        }
        // Run may be waiting for answers that will not be written any more. It wakes, sees this
        // and ends.
        _isGone = true;
        _written.cancel();
    }

    beast::websocket::stream<Stream> _stream;
    std::shared_ptr<Clock::time_point> _stalledUntil;
    NetworkUser& _user;
    const Network::Delay& _delay;
    UnderWay& _underWay;
    std::deque<Outgoing> _waiting; // the front one stays while it is written
    std::size_t _waitingBytes = 0;
    // A ping follows the messages: its pong tells that the client has taken them in.
    UnderWay::Mark _unheard, _asked;
    int64_t _pings = 0;
    std::optional<std::string> _closeReason;
    // Write sleeps on the first, Run on the second.
    asio::steady_timer _wake, _written;
    Strangers::Place _place; // until it is a player's
    bool _isGone = false;
};

// To browsers 127.0.0.1 and localhost are two sites, and neither reads what the other one says. The server's pages
// stand at the first only, and take no orders from there.
bool IsForLocalhost(const Request& request) {
    // The port is cut off: "localhost:8080" becomes "localhost". Without a Host header the text is
    // empty and fits nothing.
    const beast::string_view host = request[http::field::host];
    return beast::iequals(host.substr(0, host.find(':')), "localhost");
}
bool IsForThisServer(const Request& request) { // a page's name can be made to point here
    const beast::string_view host = request[http::field::host];
    return host.substr(0, host.find(':')) == "127.0.0.1" || IsForLocalhost(request);
}
bool IsFromWebPage(const Request& request) {
    const beast::string_view site = request["Sec-Fetch-Site"]; // "none": an address that the user typed
    return request.count(http::field::origin) > 0 || (!site.empty() && site != "none");
}

// Turns "%2F" into "/". What does not parse stays as it is, such as "%zz" or a "%4" at the end,
// and so does a plus sign.
std::string Unescape(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        int code = 0;
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(&text[i + 1], &text[i + 3], code, 16).ptr == &text[i + 3]) {
            plain += char(code);
            i += 2;
        } else
            plain += text[i];
    }
    return plain;
}

}

struct Network::Data {
    Data(NetworkUser& user, int port, Delay delay, std::chrono::seconds patience)
        : user(user), delay(std::move(delay)), patience(patience),
          acceptor(io, {asio::ip::address_v4::loopback(), uint16_t(port)}) {}

    asio::awaitable<void> Accept() {
        for (asio::steady_timer pause(io);;) {
            auto [error, socket] = co_await acceptor.async_accept(Quietly);
            if (error == asio::error::operation_aborted) co_return;
            if (error) {
                // Accepting would fail again at once, and without the pause this loop would keep
                // the only thread busy.
                pause.expires_after(PauseAfterFailure);
                co_await pause.async_wait(Quietly);
                continue;
            }
            // The socket goes out of scope here, which closes it.
            if (Clock::now() < refuseUntil || !LeavesRoomForFiles(socket.native_handle())) continue;
            socket.set_option(tcp::no_delay(true), error); // it may have gone already
            // An exception ends its own connection and is logged. The server goes on.
            asio::co_spawn(io, Serve(std::move(socket)), [](std::exception_ptr failure) {
                try {
                    if (failure) std::rethrow_exception(failure);
                } catch (const std::exception& error) {
                    Log::Error("server: {}", error.what());
                }
            });
        }
    }

    asio::awaitable<void> CountSeconds() {
        for (asio::steady_timer timer(io);;) {
            // Counted from the end of the last call, so slow work in OnSecond makes the ticks
            // drift.
            timer.expires_after(std::chrono::seconds(1));
            co_await timer.async_wait(Quietly);
            try {
                user.OnSecond();
            } catch (const std::exception& error) { // the next second comes all the same
                Log::Error("server: {}", error.what());
            }
        }
    }

    asio::awaitable<void> Serve(tcp::socket socket) {
        // Starts at the clock's zero, which has passed: not stalled.
        auto stalledUntil = std::make_shared<Clock::time_point>();
        Stream stream(StallPolicy(stalledUntil), std::move(socket));
        // The buffer outlives each request, because a read may already have taken in the start of
        // the next one.
        for (beast::flat_buffer buffer;;) {
            Request request;
            stream.expires_after(patience);
            // Whoever sends no request counts as a stranger and may be closed by newer ones. Once
            // the request is there, the place is given back, so nobody is cut off while being
            // answered.
            Strangers::Place place = strangers.Take([&stream] { stream.close(); });
            auto [error, size] = co_await http::async_read(stream, buffer, request, Quietly);
            if (error) co_return;
            place = nullptr;
            // The websocket has a timeout of its own, and the stream's would cut into it.
            stream.expires_never();
            if (beast::websocket::is_upgrade(request)) {
                // An upgrade for another path, from a web page or under another host name gets no
                // answer, only a closed socket.
                if (request.target() != beast::string_view(ServerMessages::Path) || IsFromWebPage(request) ||
                    !IsForThisServer(request))
                    co_return;
                co_await std::make_shared<GameConnection>(std::move(stream), stalledUntil, user, delay, underWay,
                                                          strangers, patience)
                    ->Run(std::move(request));
                co_return;
            }
            const std::string_view target(request.target().data(), request.target().size());
            // The query is cut off before unescaping: "/a%20b?x=1" becomes "/a b". An escaped
            // question mark thus stays part of the path.
            WebAnswer answer = user.OnWebRequest({Unescape(target.substr(0, target.find('?'))),
                                                  std::move(request.body()), request.method() == http::verb::post,
                                                  IsFromWebPage(request) || !IsForLocalhost(request)});
            if (answer.type.starts_with("text/html") && IsForLocalhost(request))
                answer = {.status = 404, .body = "Pages are at 127.0.0.1.\n"};
            http::response<http::string_body> response(http::status(answer.status), request.version());
            response.set(http::field::content_type, answer.type);
            response.keep_alive(request.keep_alive());
            response.body() = std::move(answer.body);
            // Sets the length from the body, so it must come before the body is cleared: a HEAD
            // answer tells the length that a GET would bring.
            response.prepare_payload();
            if (request.method() == http::verb::head) response.body().clear();
            auto [failed, written] = co_await http::async_write(stream, response, Quietly);
            if (failed || !response.keep_alive()) co_return;
        }
    }

    NetworkUser& user;
    const Delay delay;
    const std::chrono::seconds patience;
    UnderWay underWay; // these two outlive the connections
    Strangers strangers;
    // Its destructor destroys coroutines that still wait, and their marks and places call back
    // into the two objects above. Those must therefore stay declared before it.
    asio::io_context io{1};
    tcp::acceptor acceptor;
    Clock::time_point refuseUntil;
    std::thread thread;
};

Network::Network(NetworkUser& user, int port, Delay delay, std::chrono::seconds patience) {
    try {
        _data = std::make_unique<Data>(user, port, std::move(delay), patience);
    } catch (const boost::system::system_error& error) {
        throw std::runtime_error(fmt::format("nobody can listen on port {}: {}", port, error.code().message()));
    }
    // Both only begin to run when the thread below runs the io_context.
    asio::co_spawn(_data->io, _data->Accept(), [](std::exception_ptr) {});
    asio::co_spawn(_data->io, _data->CountSeconds(), [](std::exception_ptr) {});
    _data->thread = std::thread([this] { _data->io.run(); });
}

Network::~Network() {
    Stop();
}

void Network::Stop() {
    _data->io.stop();
    // A second call, as by the destructor after Stop, finds nothing to join. The network's own
    // thread cannot call this, as it would wait for itself.
    if (_data->thread.joinable()) _data->thread.join();
}

int Network::Port() const {
    return _data->acceptor.local_endpoint().port();
}

// Runs the action on the network's thread and waits for it. What it throws is thrown here again.
// Called from that thread itself, or after Stop, it would wait forever.
void Network::Run(const std::function<void()>& action) {
    std::packaged_task<void()> task(action);
    auto done = task.get_future();
    asio::post(_data->io, [&] { task(); });
    done.get();
}

void Network::WaitUntilHeard() {
    if (_data->underWay.IsAny()) _data->underWay.Wait();
}

// Connections that stand already are kept; Accept closes new ones until the time is over. A later
// call replaces the time, even by a shorter one.
void Network::Refuse(std::chrono::milliseconds time) {
    _data->refuseUntil = Clock::now() + time;
}

}
