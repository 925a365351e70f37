/*
 * Reads the sources of the program's modules as text and fails for each include that points the
 * wrong way. A table of rules says which folders may not include what; one function collects the
 * offending lines of a rule, and the test reports them with the rule's reason. The module folders
 * are looked up relative to the working directory.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

namespace {
// An empty folder stands for all modules and an empty files for every ending.
struct Rule {
    std::string_view folder, files, mayNotInclude, because;
};

// In the server's rule (?!...) makes exceptions: "runtime/data/" and "runtime/core/Log.h" are
// allowed, the rest of runtime is not.
constexpr Rule rules[] = {
    {"runtime", "", "engine/|app/|server/|game/", "the runtime knows no casino"},
    {"engine", "", "app/|server/|game/", "the engine reports to the app through signals"},
    {"app", "", "server/|game/", "the client meets the server on the wire only"},
    {"server", "", "engine/|app/|game/|runtime/(?!data/|core/Log.h)",
     "the server knows the wire, never the client's classes"},
    {"", ".h", "boost/|SDL|GL|EGL/|spdlog/|pango|cairo|AL/|curl/|sqlite3|openssl/",
     "a library's headers slow every file that includes them down; they belong into source files"},
};

std::vector<std::string> IncludesAgainst(const Rule& rule) {
    const std::regex forbidden("^#include [<\"](" + std::string(rule.mayNotInclude) + ").*");
    std::vector<std::string> found;
    for (const char* module : {"runtime", "engine", "app", "server", "game"}) {
        if ((!rule.folder.empty() && rule.folder != module) || !std::filesystem::exists(module)) continue;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(module)) {
            if (!entry.is_regular_file() || !entry.path().string().ends_with(rule.files)) continue;
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);)
                if (line.starts_with("#include") && std::regex_match(line, forbidden))
                    found.push_back(entry.path().string() + ": " + line);
        }
    }
    return found;
}
}

TEST(Includes, PointOneWay) {
    for (const Rule& rule : rules)
        for (const std::string& line : IncludesAgainst(rule))
            ADD_FAILURE() << line << "\n" << rule.because;
}
