// Requests to web servers. Only https, or http on this machine, redirects included; only an answer from 200 to 299 is a
// success.
//
//     std::string text = co_await Http::Get(*this, address);
//
// A request ends with its owner. Failures are AsyncErrors: Missing (404), Network (unreachable, refused or another bad
// answer), TimedOut, Cancelled, Broken (an address or a picture that cannot be read), Other (a file that cannot be
// written).
#pragma once

#include "runtime/core/Async.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Runtime {

class Texture;

namespace Http {

struct Options {
    double timeout = 30; // seconds for all of it; for a file: without a byte
    std::vector<std::pair<std::string, std::string>> headers;
    int64_t largest = 16 << 20; // bytes, once unpacked; what is larger is Broken
};

Async<std::string> Get(Owner& owner, std::string url, Options options = {});
Async<std::string> Post(Owner& owner, std::string url, std::string body, Options options = {});
Async<std::shared_ptr<Texture>> GetPicture(Owner& owner, std::string url, Options options = {});
// The file appears under its name when it is whole. Gives the name; Progress() moves along.
Async<std::string> Download(Owner& owner, std::string url, std::string file, Options options = {});

// A part of an address, with everything but letters, digits and "-._~" encoded.
std::string Escape(std::string_view part);

}
}
