// What every answer of the game server has. The models beside this file are plain records: their members read and write
// JSON as runtime/data/JsonFields.h says, and readers never change them.
#pragma once

#include "app/Runtime.h"

#include <optional>
#include <string>

namespace App {

struct BaseResponse {
    virtual ~BaseResponse() = default; // who gets answers of many kinds looks what they can do
    std::optional<std::string> Error;  // none: the command succeeded
};

// Of commands whose arrival says everything.
struct EmptyResponse : BaseResponse {};

}
