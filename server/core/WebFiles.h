// What the server hands out over HTTP: files below a few folders, and nothing else.
#pragma once

#include "server/core/Network.h"

#include <utility>
#include <vector>

namespace Server {

class WebFiles {
public:
    explicit WebFiles(std::vector<std::string> folders) : _folders(std::move(folders)) {} // the first one that has it

    using Words = std::vector<std::pair<std::string, std::string>>;
    // Text files get these words replaced: the server learns its own address late.
    WebAnswer Get(const std::string& path, const Words& words) const;

private:
    std::vector<std::string> _folders;
};

}
