/*
 * Drives a ServerClient against a real websocket server on a thread of its own, with or without
 * TLS. Listen writes the client's events as words into one string, and Hear lets frames pass and
 * takes that string away, so a test reads as what is done and what is then heard. The peer sends
 * most commands back as they came, while KICK, DROP and GARBAGE make it end or spoil the
 * connection. Peers are declared before their clients and so destroyed after them, as a peer's
 * destructor waits for the connection it serves to end.
 */
#include "runtime/net/ServerClient.h"
#include "runtime/data/ServerMessages.h"
#include "tests/Fixture.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <filesystem>
#include <thread>

using namespace Runtime;
using namespace ServerMessages;
namespace asio = boost::asio;
namespace beast = boost::beast;

namespace {

// One connection after the other: answers each request with its own parameters, and does as a few commands say.
class GamePeer {
public:
    // The thread uses the other members at once, so _thread has to stay the last one declared.
    explicit GamePeer(asio::ssl::context* tls = nullptr) : _tls(tls), _thread([this] { Run(); }) {}
    ~GamePeer() {
        // Set before the connection below, which only wakes the thread from accept; the thread
        // then sees the flag and leaves.
        _isStopping = true;
        asio::io_context io;
        boost::system::error_code ignored;
        asio::ip::tcp::socket(io).connect(_acceptor.local_endpoint(), ignored);
        _thread.join();
    }
    int Port() const { return _acceptor.local_endpoint().port(); }
    std::atomic<int> opened = 0;

private:
    void Run() {
        while (!_isStopping) {
            asio::ip::tcp::socket socket = _acceptor.accept();
            if (_isStopping) return;
            // A client that leaves makes the read in Serve throw. Caught inside the loop, that
            // ends one connection and the next can be accepted.
            try {
                if (_tls) {
                    // The websocket speaks through TLS, so the TLS handshake has to be done before
                    // Serve accepts the websocket.
                    beast::websocket::stream<asio::ssl::stream<asio::ip::tcp::socket>> stream(std::move(socket), *_tls);
                    stream.next_layer().handshake(asio::ssl::stream_base::server);
                    Serve(stream);
                } else {
                    beast::websocket::stream<asio::ip::tcp::socket> stream(std::move(socket));
                    Serve(stream);
                }
            } catch (const std::exception&) { // it has left
            }
        }
    }
    template <class Stream>
    void Serve(Stream& stream) {
        stream.accept();
        stream.binary(true);
        // Counted after the websocket handshake, so a client that fails there leaves it at 0.
        ++opened;
        auto write = [&](const KeyValueObject& message) { stream.write(asio::buffer(Encode(message))); };
        auto answer = [&](std::string_view type) { return KeyValueObject().Put(Key::Type, type); };
        for (;;) {
            beast::flat_buffer frame;
            stream.read(frame);
            auto message = Decode({static_cast<const char*>(frame.data().data()), frame.size()});
            std::string type, command, zone;
            message.Read(Key::Type, type);
            message.Read(Key::Command, command);
            message.Read(Key::Zone, zone);
            // Types are looked at before commands. The user number 1 << 40 doesn't fit in 32 bits,
            // so an id cut short on the way would be noticed.
            if (type == Type::Login && zone != "Casino")
                write(answer(Type::LoginError).Put(Key::Text, "no such zone"));
            else if (type == Type::Login)
                write(answer(Type::Login).Put(Key::User, int64_t(1) << 40).Put(Key::Session, "s-1"));
            else if (type == Type::Logout)
                write(answer(Type::Logout));
            else if (type == Type::RoomMessage)
                write(answer(Type::Response).Put(Key::Command, "CHAT"));
            else if (command == "KICK")
                stream.close({beast::websocket::close_code::normal, "kick"});
            else if (command == "DROP")
                return;
            else {
                // 8 bytes are one control byte and seven letters, without the literal's closing
                // zero. The usual answer still follows.
                if (command == "GARBAGE") stream.write(asio::buffer("\x07garbage", 8));
                write(message.Put(Key::Type, Type::Response));
            }
        }
    }

    asio::ssl::context* _tls;
    asio::io_context _io;
    // Port 0 lets the system choose a free one, which Port() then tells.
    asio::ip::tcp::acceptor _acceptor{_io, {asio::ip::address_v4::loopback(), 0}};
    std::atomic<bool> _isStopping = false;
    std::thread _thread;
};

class ServerClientTest : public Tests::WorldTest {
protected:
    // Writes what arrives.
    void Listen(ServerClient& client) {
        // The listeners below hold copies of this lambda, as they are called after Listen has
        // returned.
        auto write = [this](std::string text) { heard += (heard.empty() ? "" : " ") + text; };
        client.OnConnection().Subscribe(owner, [=](bool success) { write(success ? "connected" : "unreachable"); });
        client.OnLost().Subscribe(owner, [=](const std::string& reason) { write("lost:" + reason); });
        client.OnLoginError().Subscribe(owner, [=](const std::string& text) { write("refused:" + text); });
        client.OnLogin().Subscribe(owner, [=](int64_t user) { write("user:" + std::to_string(user)); });
        client.OnLogout().Subscribe(owner, [=] { write("logout"); });
        client.OnMessage().Subscribe(owner, [=](const ServerClient::Message& message) {
            write(message.command + message.parameters.Read().ToJson().View().Write());
        });
    }
    std::string Hear(int frames = 1) {
        Frames(frames);
        // Empties the string, so each call tells only what came since the last.
        return std::exchange(heard, {});
    }

    Owner owner;
    std::string heard;
};

}

TEST_F(ServerClientTest, SpeaksWithTheServer) {
    GamePeer peer;
    ServerClient client;
    Listen(client);
    // Not kept for later: no echo of it is heard once the connection stands.
    client.Send("TOO_EARLY");
    client.Connect("127.0.0.1", peer.Port());
    EXPECT_FALSE(client.IsConnected());
    EXPECT_EQ(Hear(), "connected");
    EXPECT_TRUE(client.IsConnected());

    struct Case {
        std::string_view what;
        std::function<void()> does;
        std::string_view hears;
    };
    // All on one connection and in this order: the good login follows a refused one, which
    // therefore must not end the connection.
    for (auto& [what, does, hears] : {
             Case{"refused", [&] { client.Login("Bank", {}); }, "refused:no such zone"},
             Case{"login", [&] { client.Login("Casino", KeyValueObject().Put("device_id", "d")); },
                  "user:1099511627776"},
             Case{"in order",
                  [&] {
                      client.Send("SES_SPIN", KeyValueObject().Put("bet", int64_t(5)));
                      client.Send("ROOM_KEEP_ALIVE");
                  },
                  "SES_SPIN{\"bet\":5} ROOM_KEEP_ALIVE{}"},
             Case{"room message", [&] { client.SendRoomMessage("hi"); }, "CHAT{}"},
             Case{"logout", [&] { client.Logout(); }, "logout"},
         }) {
        does();
        EXPECT_EQ(heard, "") << what;
        EXPECT_EQ(Hear(), hears) << what;
    }
    // The token given at login can still be read after the logout.
    EXPECT_EQ(client.SessionToken(), "s-1");
}

TEST_F(ServerClientTest, AnAnswerNeverArrivesInTheFrameThatAsked) {
    // Asks early in the frame, and gives the answer time to come.
    struct Asker : FrameSystem {
        Asker() { World::Get().Join(FrameStep::Input, *this); }
        void OnStep(FrameStep) override {
            if (!client) return;
            std::exchange(client, nullptr)->Send("PING");
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
        ServerClient* client = nullptr;
    };
    GamePeer peer;
    ServerClient client;
    Listen(client);
    client.Connect("127.0.0.1", peer.Port());
    Hear();
    world.System<Asker>().client = &client;
    // The answer had 100 ms to come within this frame and still has to wait for the next.
    EXPECT_EQ(Hear(), "");
    EXPECT_EQ(Hear(), "PING{}");
}

TEST_F(ServerClientTest, TellsWhyTheConnectionIsLostAndConnectsAgain) {
    GamePeer peer;
    ServerClient client;
    Listen(client);
    for (auto [command, reason] : {std::pair{"KICK", "lost:kick"}, std::pair{"DROP", "lost:"},
                                   std::pair{"GARBAGE", "lost:unreadable message"}}) {
        client.Connect("127.0.0.1", peer.Port());
        EXPECT_EQ(Hear(), "connected");
        client.Send(command);
        // Only the start is compared: DROP ends the connection without a closing message, so the
        // peer gives no reason to expect word for word.
        EXPECT_TRUE(Hear().starts_with(reason)) << command;
        EXPECT_FALSE(client.IsConnected());
    }
    client.Connect("127.0.0.1", 1);
    EXPECT_EQ(Hear(), "unreachable");
}

TEST_F(ServerClientTest, ListensWhileItHasMuchToSay) {
    constexpr int Count = 24;
    world.patience = 60; // a busy machine takes its time over so much
    GamePeer peer;
    ServerClient client;
    int answers = 0;
    client.OnMessage().Subscribe(owner, [&] { ++answers; });
    client.Connect("127.0.0.1", peer.Port());
    Frames();
    const auto megabyte = KeyValueObject().Put("text", std::string(1 << 20, 'x'));
    // The peer sends each megabyte back before it reads the next. If the client wrote all 24
    // before reading, the buffers would fill both ways and each side would wait for the other.
    for (int i = 0; i < Count; ++i)
        client.Send("ECHO", megabyte);
    Frames();
    EXPECT_EQ(answers, Count);
}

TEST_F(ServerClientTest, GivesUpOnAHandshakeThatDrips) {
    asio::io_context io;
    asio::ip::tcp::acceptor acceptor(io, {asio::ip::address_v4::loopback(), 0});
    std::jthread peer([&](std::stop_token stop) {
        asio::ip::tcp::socket socket = acceptor.accept();
        boost::system::error_code error;
        asio::write(socket, asio::buffer(std::string_view("HTTP/1.1 101 Switching Protocols\r\nPadding: ")), error);
        // The header line never ends and a byte comes about every 20 ms, so a timeout that starts
        // anew with each byte would never run out. Once the client has gone, a write fails and the
        // loop ends.
        while (!stop.stop_requested() && !error) {
            asio::write(socket, asio::buffer("x", 1), error);
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
    });
    ServerClient client;
    Listen(client);
    // Shared by all clients, so it is put back at once; the test relies on Connect taking the 0.4
    // during its call.
    const double patience = std::exchange(ServerClient::patience, 0.4);
    client.Connect("127.0.0.1", acceptor.local_endpoint().port());
    ServerClient::patience = patience;
    EXPECT_EQ(Hear(), "unreachable");
}

TEST_F(ServerClientTest, AReplacedClientDeliversNothingMore) {
    GamePeer peer;
    auto client = std::make_unique<ServerClient>();
    Listen(*client);
    client->Connect("127.0.0.1", peer.Port());
    Hear();
    // Listen subscribed earlier and still writes ONE; TWO must not follow, even with two frames to
    // do so.
    client->OnMessage().Subscribe(owner, [&] { client.reset(); }); // inside its own delivery
    client->Send("ONE");
    client->Send("TWO");
    EXPECT_EQ(Hear(2), "ONE{}");

    client = std::make_unique<ServerClient>();
    Listen(*client);
    client->Connect("127.0.0.1", peer.Port());
    EXPECT_EQ(Hear(), "connected");
    client->Send("LAST");
    client->Flush();
    // No frame passes between sending and leaving, so the echo of LAST must stay unheard.
    client->Disconnect();
    EXPECT_EQ(Hear(2), "");
}

namespace {

// A certificate that signs itself, as anybody can make one.
std::string WriteCertificate(const std::string& host, asio::ssl::context& server) {
    EVP_PKEY* key = EVP_RSA_gen(2048);
    X509* certificate = X509_new();
    // Counted from zero: 2 means version 3, the one that can carry the extension added below.
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>(host.c_str()), -1, -1,
                               0);
    // Issuer and subject are the same, so the certificate is trusted only where it is itself
    // listed.
    X509_set_issuer_name(certificate, name);
    X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, host.c_str());
    X509_add_ext(certificate, names, -1);
    X509_EXTENSION_free(names);
    // Comes after all fields are set, as the signature covers them.
    X509_sign(certificate, key, EVP_sha256());
    SSL_CTX_use_certificate(server.native_handle(), certificate);
    SSL_CTX_use_PrivateKey(server.native_handle(), key);

    std::string file = (std::filesystem::temp_directory_path() / fmt::format("peer-{}.pem", getpid())).string();
    FILE* out = fopen(file.c_str(), "w");
    // Holds the certificate without its key. The caller removes the file.
    PEM_write_X509(out, certificate);
    fclose(out);
    // The TLS context keeps its own references to both, so these can be released.
    X509_free(certificate);
    EVP_PKEY_free(key);
    return file;
}

}

// 127.0.0.1 written as one number: the client takes it for another machine.
TEST_F(ServerClientTest, AnotherMachineNeedsATrustedCertificateOfItsName) {
    // 127 * 16777216 + 1, from the bytes 127, 0, 0 and 1.
    constexpr auto host = "2130706433";
    struct Case {
        std::string_view what;
        std::string certifiedName;
        bool isTrusted;
        std::string_view hears;
    };
    for (auto& [what, certifiedName, isTrusted, hears] : {
             Case{"trusted", "IP:127.0.0.1", true, "connected"},
             Case{"signed by itself", "IP:127.0.0.1", false, "unreachable"},
             Case{"of another name", "DNS:example.org", true, "unreachable"},
         }) {
        asio::ssl::context tls(asio::ssl::context::tls_server);
        std::string file = WriteCertificate(certifiedName, tls);
        // OpenSSL takes its default trusted certificates from the file named here, so this comes
        // before the client connects.
        if (isTrusted) setenv("SSL_CERT_FILE", file.c_str(), 1);
        GamePeer peer(&tls);
        ServerClient client;
        Listen(client);
        client.Connect(host, peer.Port());
        EXPECT_EQ(Hear(), hears) << what;
        client.Disconnect();
        // Keeps the trust of one round from reaching the next, which expects to be refused.
        unsetenv("SSL_CERT_FILE");
        std::filesystem::remove(file);
    }
    // Has no TLS to offer: the client must give up instead of going on without it.
    GamePeer plain;
    ServerClient client;
    Listen(client);
    client.Connect(host, plain.Port());
    EXPECT_EQ(Hear(), "unreachable");
    EXPECT_EQ(plain.opened, 0) << "nothing is said in the clear";
}
