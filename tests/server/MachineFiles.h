// The machines that have a definition.
#pragma once

#include "runtime/data/Json.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <vector>

namespace Tests {

inline std::vector<std::string> MachineNames() {
    std::vector<std::string> names;
    for (auto& file : std::filesystem::directory_iterator("server/data/machines"))
        names.push_back(file.path().stem());
    std::sort(names.begin(), names.end());
    return names;
}

inline Runtime::Json ReadMachine(const std::string& name) {
    std::ostringstream text;
    text << std::ifstream("server/data/machines/" + name + ".json").rdbuf();
    return Runtime::Json::Parse(text.str());
}

// Of a choice, from 0: the one that leads to that kind of round.
inline std::size_t OptionWith(std::string_view kind) {
    return kind == "roaming_wilds" ? 1 : kind.starts_with("pickem") ? 2 : 0;
}

}
