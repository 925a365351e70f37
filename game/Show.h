// One view inside the running app, to look at it while it is made.
#pragma once

#include "runtime/streams/Container.h"

#include <string_view>

struct Options;

namespace Server {
class GameServer;
}

// Over the kit's background, without the app: for widgets. False when there is no such template.
bool Stage(std::string_view key);

// Before the player signs in: the features that the view's sample names.
void OfferWhatItShows(Server::GameServer& server, std::string_view view);

// A sample, a popup, a screen, a machine by its client name, or any template, for a player who stands in the lobby, and
// gets the level that it takes. False when there is none of that name.
bool ShowView(Runtime::Container& services, Server::GameServer& server, std::string_view view);

int ShowInApp(const Options& options);
