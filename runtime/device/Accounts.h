// Signing in with an account that the player has elsewhere.
#pragma once

#include "runtime/core/Async.h"
#include "runtime/data/NamedEnum.h"

namespace Runtime {

NAMED_ENUM(AccountProvider, Facebook, Apple)

struct Account {
    std::string id, name, email; // the last two only if the player has agreed
    std::string token;           // by which a server recognises the player: for protected settings, never for a log
};

namespace Accounts {

// Which of the apps that the build has registered with the provider it signs in to; the first, unless told before
// Start.
void SelectApp(AccountProvider provider, int index);
// Once, before the rest. Who was signed in when the game ended still is.
Async<bool> Start(AccountProvider provider);
bool IsReady(AccountProvider provider);
std::optional<Account> Current(AccountProvider provider);

// Shows the provider's own dialog. An AsyncError of kind Cancelled: the player has closed it.
Async<Account> SignIn(AccountProvider provider);
void SignOut(AccountProvider provider);
// Whether the provider still knows that account as signed in on this device.
Async<bool> IsSignedIn(AccountProvider provider, std::string accountId);

}

}
