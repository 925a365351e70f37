// What is on the disk in plain words.
#pragma once

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

namespace Tests {

// All files in a folder and below it, however they are called, that have one of the words in them.
inline std::vector<std::string> FilesWith(const std::vector<std::string>& words, const std::filesystem::path& folder) {
    std::vector<std::string> found;
    for (auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        if (!file.is_regular_file()) continue;
        std::stringstream content;
        content << std::ifstream(file.path(), std::ios::binary).rdbuf();
        for (const std::string& word : words)
            if (content.str().find(word) != std::string::npos) {
                found.push_back(file.path().filename().string() + ": " + word);
                break;
            }
    }
    return found;
}

}
