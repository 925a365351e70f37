// What the server's own web pages ask of it, by POST. The feature whose path it is answers; all is one transaction.
#pragma once

#include "server/core/Game.h"

namespace Server {

using WebCallPart = Part<struct AtWebCall, Game&, const WebRequest&, WebAnswer&>;

}
