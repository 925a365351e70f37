// Talks to a game server on the bare wire, without the app.
#pragma once

#include "runtime/net/ServerClient.h"
#include "server/core/GameServer.h"
#include "tests/Fixture.h"

#include <filesystem>

namespace Tests {

using Server::GameServer;

// Gives a test its servers' database and its players. A Guest is a real client on the local port
// that stores what it hears; SignIn connects it, Ask waits for an answer, and Listen gathers what
// comes unasked.
class ServerFixture : public WorldTest {
protected:
    ~ServerFixture() override {
        // The name holds only the process id, so the next test in this process would find the
        // players of this one.
        for (const std::string& file : DatabaseFiles())
            std::filesystem::remove(file);
    }

    std::vector<std::string> DatabaseFiles() const { // also its copies
        // Gathered first, so that callers remove files only after the walk through the directory
        // is over.
        std::vector<std::string> files;
        for (auto& file : std::filesystem::directory_iterator(std::filesystem::temp_directory_path()))
            if (file.path().string().starts_with(database)) files.push_back(file.path().string());
        return files;
    }

    // A player's end of the wire, with all that it was told.
    struct Guest {
        ServerClient client;
        Owner owner;
        std::vector<std::pair<std::string, Json>> heard;
        std::string lost, refused;

        JsonView Last(std::string_view command) const {
            // From the newest back. The index is tested before it is lowered, so an empty list
            // ends the loop at once.
            for (std::size_t i = heard.size(); i-- > 0;)
                if (heard[i].first == command) return heard[i].second;
            return {};
        }
        std::string Commands() {
            std::string commands;
            // Takes the list away, so the next call tells only what came since. Use Last before
            // this.
            for (auto& [command, answer] : std::exchange(heard, {}))
                commands += (commands.empty() ? "" : " ") + command;
            return commands;
        }
    };

    std::unique_ptr<Guest> SignIn(GameServer& server, KeyValueObject proof, std::string_view zone = "Lumaveil") {
        auto guest = std::make_unique<Guest>();
        // The handlers keep this reference. It stays good when the pointer is returned, as the
        // Guest itself doesn't move.
        Guest& heard = *guest;
        heard.client.OnMessage().Subscribe(heard.owner, [&heard](const ServerClient::Message& message) {
            heard.heard.emplace_back(message.command, message.parameters.Read().ToJson());
        });
        heard.client.OnLost().Subscribe(heard.owner, [&heard](const std::string& reason) { heard.lost = reason; });
        heard.client.OnLoginError().Subscribe(heard.owner, [&heard](const std::string& why) { heard.refused = why; });
        heard.client.Connect("127.0.0.1", server.Port());
        Frames();
        heard.client.Login(zone, std::move(proof));
        Frames(2);
        return guest;
    }
    std::unique_ptr<Guest> SignIn(GameServer& server, std::string_view device) {
        return SignIn(server, KeyValueObject().Put("device_id", device));
    }
    JsonView Ask(Guest& guest, std::string_view command, KeyValueObject parameters = {}) {
        // Otherwise an earlier answer to the same command could pass for this one. Whatever came
        // unasked is dropped too.
        guest.heard.clear();
        guest.client.Send(command, std::move(parameters));
        Frames(2);
        return guest.Last(command);
    }
    // Everybody gets what the server has to say unasked.
    void Listen(GameServer& server) {
        // The server finishes its work first, so that the frames after it can bring the results to
        // the guests.
        server.Settle();
        Frames();
    }
    static Json Order(GameServer& server, std::string_view name, std::string_view parameters = "{}") {
        return server.Order(name, Json::Parse(parameters));
    }
    static int64_t Coins(GameServer& server, std::size_t player = 0) {
        return server.Order("players")["players"][player]["Coins"].Integer();
    }

    // For a server that is started twice.
    const std::string database =
        (std::filesystem::temp_directory_path() / fmt::format("players-{}", getpid())).string();
};

}
