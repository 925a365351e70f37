#include "runtime/net/Http.h"
#include "tests/Fixture.h"

#include <boost/asio.hpp>

#include <filesystem>
#include <fstream>
#include <mutex>
#include <thread>

using namespace Runtime;
namespace asio = boost::asio;

namespace {

// Answers each request with the text that stands for its path, byte by byte as given.
class WebPeer {
public:
    WebPeer() {
        _thread = std::thread([this] { Run(); });
    }
    ~WebPeer() {
        _isStopping = true;
        asio::io_context io;
        boost::system::error_code ignored;
        asio::ip::tcp::socket(io).connect(_acceptor.local_endpoint(), ignored);
        _thread.join();
    }
    std::string Address(std::string_view path) const {
        return fmt::format("http://127.0.0.1:{}{}", _acceptor.local_endpoint().port(), path);
    }
    static std::string Answer(std::string_view status, std::string_view body, std::string_view headers = {}) {
        return fmt::format("HTTP/1.1 {}\r\nContent-Length: {}\r\nConnection: close\r\n{}\r\n{}", status, body.size(),
                           headers, body);
    }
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
            std::size_t head = asio::read_until(*socket, asio::dynamic_buffer(request), "\r\n\r\n", error);
            if (error) continue;
            std::size_t length = 0;
            if (auto at = request.find("Content-Length: "); at != request.npos)
                length = std::stoul(request.substr(at + 16));
            if (request.size() < head + length)
                asio::read(*socket, asio::dynamic_buffer(request),
                           asio::transfer_exactly(head + length - request.size()), error);
            std::string answer;
            {
                std::lock_guard lock(_mutex);
                answer = _answers[request.substr(request.find(' ') + 1, request.find(" HTTP") - request.find(' ') - 1)];
                _request = request;
            }
            asio::write(*socket, asio::buffer(answer), error);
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

class HttpTest : public Tests::WorldTest {
protected:
    // What came, or why nothing did.
    std::string Outcome(const Async<std::string>& answer) {
        std::string outcome = "nothing";
        answer.Then(
            owner, [&](const std::string& text) { outcome = text; },
            [&](const AsyncError& error) {
                constexpr std::string_view kinds[] = {"other",   "missing",   "broken",
                                                      "network", "timed out", "cancelled"};
                outcome = kinds[std::size_t(error.kind)];
            });
        EXPECT_EQ(outcome, "nothing") << "arrives in a later frame";
        Frames(2);
        return outcome;
    }

    WebPeer peer;
    Owner owner;
};

}

TEST_F(HttpTest, OnlyAGoodAnswerIsASuccess) {
    using Peer = WebPeer;
    peer.Set("/good", Peer::Answer("200 OK", "hello"));
    struct Case {
        std::string_view what;
        std::string answer, outcome;
        double timeout = 5;
    };
    for (auto& [what, answer, outcome, timeout] : {
             Case{"created", Peer::Answer("201 Created", "new"), "new"},
             Case{"not there", Peer::Answer("404 Not Found", "sorry"), "missing"},
             Case{"an error page", Peer::Answer("500 Oops", "{\"json\":1}"), "network"},
             Case{"redirected", Peer::Answer("302 Found", "", "Location: /good\r\n"), "hello"},
             Case{"redirected to a file", Peer::Answer("302 Found", "", "Location: file:///etc/hostname\r\n"),
                  "broken"},
             Case{"a redirection to nowhere", Peer::Answer("304 Not Modified", ""), "network"},
             Case{"cut off", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf", "network"},
             Case{"stalled", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n~", "timed out", 0.2},
         }) {
        peer.Set("/case", answer);
        EXPECT_EQ(Outcome(Http::Get(owner, peer.Address("/case"), {.timeout = timeout})), outcome) << what;
    }
    EXPECT_EQ(Outcome(Http::Get(owner, "file:///etc/hostname")), "broken");
    EXPECT_EQ(Outcome(Http::Get(owner, "http://127.0.0.1:1/")), "network") << "nobody there";
}

TEST_F(HttpTest, PostsABodyWithHeaders) {
    peer.Set("/log", WebPeer::Answer("200 OK", "thanks"));
    std::string body("a\0b", 3);
    EXPECT_EQ(Outcome(Http::Post(owner, peer.Address("/log"), body, {.headers = {{"Content-Type", "text/x-log"}}})),
              "thanks");
    auto request = peer.LastRequest();
    EXPECT_TRUE(request.starts_with("POST /log ")) << request;
    EXPECT_TRUE(request.ends_with("\r\n\r\n" + body)) << request;
    EXPECT_NE(request.find("Content-Type: text/x-log\r\n"), std::string::npos) << request;
    EXPECT_EQ(Http::Escape("SM-G 960/F+ü"), "SM-G%20960%2FF%2B%C3%BC");
}

TEST_F(HttpTest, AFileAppearsWhenItIsWhole) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::temp_directory_path() / fmt::format("http-test-{}", getpid());
    const std::string file = (folder / "new" / "bundle").string();
    auto content = [&] {
        std::ifstream in(file);
        return std::string(std::istreambuf_iterator(in), {});
    };
    peer.Set("/bundle", WebPeer::Answer("200 OK", "first"));
    EXPECT_EQ(Outcome(Http::Download(owner, peer.Address("/bundle"), file)), file);
    EXPECT_EQ(content(), "first");

    for (std::string answer : {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf",
                               "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf~", "HTTP/1.1 404 No\r\n\r\npage"}) {
        peer.Set("/bundle", answer);
        EXPECT_NE(Outcome(Http::Download(owner, peer.Address("/bundle"), file, {.timeout = 0.2})), file);
        EXPECT_EQ(content(), "first") << answer;
    }
    EXPECT_EQ(std::distance(fs::directory_iterator(folder / "new"), {}), 1) << "no parts are left";
    fs::remove_all(folder);
}

TEST_F(HttpTest, ARequestEndsWithItsOwner) {
    peer.Set("/slow", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n~");
    auto requester = std::make_unique<Owner>();
    auto answer = Http::Get(*requester, peer.Address("/slow"));
    requester.reset();
    EXPECT_EQ(Outcome(answer), "cancelled");
}
