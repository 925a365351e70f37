/*
 * Sends HTTP requests to a small server on this machine and checks what the requester hears. A
 * test sets the raw answer for a path, starts the request and then lets frames pass, as results
 * are expected in a later frame than the call. Outcome turns success and failure alike into one
 * string, so a table can list a text or a kind of error in the same column. Requests and listeners
 * hang on an Owner, and the last test ends one early to see its request cancelled.
 */
#include "runtime/net/Http.h"
#include "runtime/draw/Picture.h"
#include "runtime/draw/Sprite.h"
#include "tests/Fixture.h"
#include "tests/runtime/net/WebPeer.h"

#include <filesystem>
#include <fstream>

using namespace Runtime;
using Tests::WebPeer;
using namespace std::literals;

namespace {

class HttpTest : public Tests::WorldTest {
protected:
    // What came, or why nothing did.
    std::string Outcome(const Async<std::string>& answer) {
        // Stays "nothing" when neither callback runs, so an answer that never comes can be told
        // from an error.
        std::string outcome = "nothing";
        answer.Then(
            owner, [&](const std::string& text) { outcome = text; },
            [&](const AsyncError& error) {
                // The error's kind is the index here: the words must keep the order of
                // AsyncError::Kind, or failures go by the wrong names.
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
    std::string elsewhere = peer.Address("/good");
    elsewhere.replace(elsewhere.find("127.0.0.1"), 9, "0.0.0.0"); // it answers there too
    struct Case {
        std::string_view what;
        std::string answer, outcome;
        double timeout = 5;
    };
    // The sv suffix takes the length from the literal; converted from a plain pointer, the text
    // would end at its first zero byte.
    constexpr std::string_view ThousandLetters =
        "\x1f\x8b\x08\0\0\0\0\0\x02\x03\x4b\x4c\x1c\x05\xa3\x60\x14\x0c\x77\0\0"
        "\x03\xda\x38\x9a\xe8\x03\0\0"sv;
    for (auto& [what, answer, outcome, timeout] : {
             Case{"created", Peer::Answer("201 Created", "new"), "new"},
             Case{"not there", Peer::Answer("404 Not Found", "sorry"), "missing"},
             Case{"an error page", Peer::Answer("500 Oops", "{\"json\":1}"), "network"},
             Case{"redirected", Peer::Answer("302 Found", "", "Location: /good\r\n"), "hello"},
             Case{"redirected to a file", Peer::Answer("302 Found", "", "Location: file:///etc/hostname\r\n"),
                  "broken"},
             Case{"redirected in the clear to what may be another machine",
                  Peer::Answer("302 Found", "", fmt::format("Location: {}\r\n", elsewhere)), "network"},
             Case{"a redirection to nowhere", Peer::Answer("304 Not Modified", ""), "network"},
             Case{"much in a small parcel", Peer::Answer("200 OK", ThousandLetters, "Content-Encoding: gzip\r\n"),
                  "broken"},
             Case{"cut off", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf", "network"},
             Case{"stalled", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n~", "timed out", 0.2},
         }) {
        peer.Set("/case", answer);
        // The small parcel has 29 bytes on the way, far below the limit of 500, so a check of the
        // received size alone would let it through.
        EXPECT_EQ(Outcome(Http::Get(owner, peer.Address("/case"), {.timeout = timeout, .largest = 500})), outcome)
            << what;
    }
    EXPECT_EQ(Outcome(Http::Get(owner, "file:///etc/hostname")), "broken");
    EXPECT_EQ(Outcome(Http::Get(owner, "http://192.0.2.1/")), "broken") << "in the clear, to another machine";
    EXPECT_EQ(Outcome(Http::Get(owner, "http://127.0.0.1:1/")), "network") << "nobody there";
}

TEST_F(HttpTest, PostsABodyWithHeaders) {
    peer.Set("/log", WebPeer::Answer("200 OK", "thanks"));
    // Without the 3 the string would end before its zero byte and hold just "a".
    std::string body("a\0b", 3);
    EXPECT_EQ(Outcome(Http::Post(owner, peer.Address("/log"), body, {.headers = {{"Content-Type", "text/x-log"}}})),
              "thanks");
    // The peer stores a request before it answers, so once "thanks" has come, this is the one just
    // posted.
    auto request = peer.LastRequest();
    EXPECT_TRUE(request.starts_with("POST /log ")) << request;
    EXPECT_TRUE(request.ends_with("\r\n\r\n" + body)) << request;
    EXPECT_NE(request.find("Content-Type: text/x-log\r\n"), std::string::npos) << request;
    // Escaping goes by UTF-8 bytes: ü becomes two of them, %C3%BC, while the hyphen stays.
    EXPECT_EQ(Http::Escape("SM-G 960/F+ü"), "SM-G%20960%2FF%2B%C3%BC");
}

TEST_F(HttpTest, AFileAppearsWhenItIsWhole) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::temp_directory_path() / fmt::format("http-test-{}", getpid());
    // The test doesn't make the folder "new", so the download has to.
    const std::string file = (folder / "new" / "bundle").string();
    auto content = [&] {
        std::ifstream in(file);
        return std::string(std::istreambuf_iterator(in), {});
    };
    peer.Set("/bundle", WebPeer::Answer("200 OK", "first"));
    EXPECT_EQ(Outcome(Http::Download(owner, peer.Address("/bundle"), file)), file);
    EXPECT_EQ(content(), "first");

    // Three failures: closed after 4 of 100 bytes, held open by the "~" until the timeout of 0.2,
    // and an error status. None may touch the file from before.
    for (std::string answer : {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf",
                               "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf~", "HTTP/1.1 404 No\r\n\r\npage"}) {
        peer.Set("/bundle", answer);
        EXPECT_NE(Outcome(Http::Download(owner, peer.Address("/bundle"), file, {.timeout = 0.2})), file);
        EXPECT_EQ(content(), "first") << answer;
    }
    EXPECT_EQ(std::distance(fs::directory_iterator(folder / "new"), {}), 1) << "no parts are left";
    fs::remove_all(folder);
}

TEST_F(HttpTest, APictureBecomesATexture) {
    auto png = Picture(3, 2, Color::White()).EncodePng();
    peer.Set("/face", WebPeer::Answer("200 OK", {reinterpret_cast<const char*>(png.data()), png.size()}));
    peer.Set("/page", WebPeer::Answer("200 OK", "<html>"));
    auto face = Http::GetPicture(owner, peer.Address("/face")), page = Http::GetPicture(owner, peer.Address("/page"));
    Frames(3);
    EXPECT_EQ(face.Value()->Width(), 3);
    // The page comes with a good status but isn't a picture, which counts as broken, not as a
    // network error.
    EXPECT_EQ(AsAsyncError(page.Error()).kind, AsyncError::Kind::Broken);
}

TEST_F(HttpTest, ARequestEndsWithItsOwner) {
    peer.Set("/slow", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n~");
    auto requester = std::make_unique<Owner>();
    auto answer = Http::Get(*requester, peer.Address("/slow"));
    // The answer is stalled, so the request is still under way here. Outcome listens through the
    // fixture's own owner, which is left to hear of the end.
    requester.reset();
    EXPECT_EQ(Outcome(answer), "cancelled");
}
