// Whole files, hashed, and work side by side.
#pragma once

#include <filesystem>
#include <functional>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Pack {

namespace fs = std::filesystem;

// What is wrong with a source; the message starts with the file's name.
struct SourceError : std::runtime_error {
    SourceError(const fs::path& file, const std::string& what) : runtime_error(file.string() + ": " + what) {}
};

std::string ReadFile(const fs::path& file);
// Under a temporary name first, so that a break leaves the old file. One that is the same already stays untouched.
void WriteFile(const fs::path& file, std::string_view content);

// Removes every file below the folder except these (paths inside it, with '/').
void RemoveOthers(const fs::path& folder, const std::set<std::string>& wanted);

// Calls `work` with 0 to count - 1, on all cores. The first exception ends it and is thrown on.
void InParallel(std::size_t count, const std::function<void(std::size_t)>& work);

}
