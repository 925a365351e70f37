// How a player comes to play with a Facebook account.
#pragma once

#include "app/net/accounts/IFacebookService.h"

namespace App {

class IFacebookAuthManager {
public:
    virtual ~IFacebookAuthManager() = default;
    // For the login screen: as soon as Facebook is ready.
    virtual void Login(FacebookLoginHandler onSuccess, FacebookLoginHandler onFailure) = 0;
    virtual void HandleLoginScreenResponse(const FacebookLoginResult& response) = 0;
    // Links the account to the player who is playing, with all its popups, and logs in anew.
    virtual void Connect() = 0;
};

}
