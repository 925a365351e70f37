// A key that nothing reads is passed over in silence, so a misspelt one only lacks its effect.
#include "tests/server/MachineFiles.h"
#include "tests/server/ServerData.h"

#include <gtest/gtest.h>

#include <set>

namespace Tests {
namespace {

using Words = std::set<std::string, std::less<>>;

// Their keys are names that the data itself gives.
const Words listsOfNames{"codes",        "en",      "events",          "fields",     "game_modes",
                         "jackpot_list", "letters", "set_prize_table", "symbol_list"};

// Those that stand in quotes or in JSON_KEYS.
Words KeysThatAreReadIn(std::initializer_list<const char*> folders) {
    // Goes through each source as a row of words made of letters, digits and underscores. A word
    // counts if a quote stands directly on both sides, so the parts of a longer quoted text do
    // not. Only .cpp files are read, in all folders below the given ones.
    Words keys;
    for (const char* folder : folders)
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            if (file.path().extension() != ".cpp") continue;
            std::ostringstream code;
            code << std::ifstream(file.path()).rdbuf();
            const std::string text = code.str();
            bool isList = false;
            for (std::size_t begin = 0, end = 0; end < text.size(); ++end) {
                if (std::isalnum(static_cast<unsigned char>(text[end])) || text[end] == '_') continue;
                const std::string_view word(text.data() + begin, end - begin);
                const bool isQuoted = begin > 0 && text[begin - 1] == '"' && text[end] == '"';
                if (isList || isQuoted) keys.emplace(word);
                // Updated after the word is stored: in JSON_KEYS(Coins, Name) the macro's name
                // itself is left out, while Name is still taken although the bracket behind it
                // ends the list.
                isList = text[end] != ')' && (isList || word == "JSON_KEYS");
                begin = end + 1;
            }
        }
    return keys;
}

// Walks down the data and goes on after a failure, so one run names all unread keys. The list is
// the key under which json stands.
void ExpectOnly(const Words& keys, JsonView json, const std::string& path, std::string_view list = {}) {
    for (auto& [key, value] : json.Entries()) {
        if (!json.IsObject()) {
            // An array passes its own key on, so objects in an array under "fields" are treated
            // like an object there.
            ExpectOnly(keys, value, path, list);
            continue;
        }
        // Keys that begin with a digit, such as a machine's number, are names too. What stands
        // below a name is still checked.
        const bool isName = listsOfNames.contains(list) || std::isdigit(static_cast<unsigned char>(key[0]));
        if (!isName && !keys.contains(key)) ADD_FAILURE() << path << ": nothing reads the key \"" << key << '"';
        ExpectOnly(keys, value, fmt::format("{}, {}", path, key), key);
    }
}

TEST(DataFiles, HaveNoKeyThatNothingReads) {
    // The two kinds of data get different sets, so a key in a machine's file is not excused
    // because a feature reads one of that name. The paths are relative, so the test has to run in
    // the project's folder.
    const Words features = KeysThatAreReadIn({"server", "app"}),
                machines = KeysThatAreReadIn({"server/slots", "engine"});
    for (const auto& file : std::filesystem::directory_iterator("server/data"))
        if (file.path().extension() == ".json")
            ExpectOnly(features, ServerData(file.path().stem()), file.path().filename());
    for (const std::string& name : MachineNames())
        ExpectOnly(machines, ReadMachine(name), name + ".json");
}

}
}
