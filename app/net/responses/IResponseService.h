// What the game server says to one command, as a typed stream.
//
//     Injected<IResponseService<ParseXpResponse>> _xpResponses;
//     _xpResponses->OnReceived().Subscribe(*this, &PlayerProfileManager::OnXp);
#pragma once

#include "app/net/models/BaseResponse.h"
#include "runtime/streams/Observable.h"

namespace App {

// Subscribers hear of answers on the main thread, in the order in which the server sent them, whatever their size.
template <class T>
class IResponseService {
public:
    virtual ~IResponseService() = default;
    virtual const Observable<T>& OnReceived() const = 0;
};

}
