// News that reach the player while the game is closed, and the permission for them.
#pragma once

#include "runtime/core/Async.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/streams/Observable.h"

namespace Runtime {

NAMED_ENUM(NotificationPermission, Undecided, Allowed, Denied)

namespace Notifications {

// What the system's settings say now; players may change that outside the game.
bool AreAllowed();
// The system's own question. It is shown a few times at most; after that OpenAppSettings is the only way.
Async<NotificationPermission> Ask();
// This game's page in the system's settings. False when there is none.
bool OpenAppSettings();

// Whom the sender knows this device as.
void Identify(std::string userId);
// As JSON: { "title", "text", "extras": { "bonus_code": ... } }
const Observable<std::string>& OnReceived();
const Observable<std::string>& OnOpened(); // the player has tapped it

}

}
