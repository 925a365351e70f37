// What the device keeps between runs: text, whole numbers and decimals by key.
#pragma once

#include "runtime/data/Json.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

class Settings {
public:
    // The game's own ones. Protected ones hold credentials: in the desktop's keyring, or in a file that only the user
    // can read where there is none. Their values are never written to a log.
    static Settings& Plain();
    static Settings& Protected();
    static Settings& OfAccount();   // what the next player on this device must not find
    static void DeleteEverything(); // all of them, now

    // Where the game keeps its files; made when missing.
    static const std::string& Folder();

    // A value of another kind counts as absent.
    bool Has(std::string_view key) const;
    std::string Text(std::string_view key, std::string_view fallback = {}) const;
    int32_t Integer(std::string_view key, int32_t fallback = 0) const;
    float Decimal(std::string_view key, float fallback = 0) const;

    void SetText(std::string_view key, std::string_view value);
    void SetInteger(std::string_view key, int32_t value);
    void SetDecimal(std::string_view key, float value);
    void Delete(std::string_view key);
    void DeleteAll();

    // Writes what has changed. A crash in the middle costs nothing that was saved before. Never throws: a fault is
    // logged, and the next call tries again; so does the next change of those that save themselves.
    void Save() noexcept;
    // The same for another thread, since a disk or a keyring may take its time. Empty when nothing has changed.
    std::function<void()> SavingElsewhere();

    // What holds the saved text: a file, or something safer in front of one.
    struct Store {
        std::function<std::vector<std::string>()> load; // what is there, newest first
        std::function<void(const std::string&)> save;   // empty text: nothing is to be left. Throws.
    };
    // A plain file has the version before it beside it, in case the disk loses the newest one.
    static Store FileStore(std::string path, bool onlyForUser = false);
    static Store KeyringStore(std::string name, Store withoutKeyring);

    // Where there are frames, those that save themselves do so at the end of the one that changed them.
    explicit Settings(Store store, bool savesItself = false);
    static inline void (*saveSoon)(Settings&) = nullptr;

    ~Settings() { Save(); }
    Settings(const Settings&) = delete;

private:
    class Writer;

    void Set(std::string_view key, Json value);
    void MarkChanged();

    std::shared_ptr<Writer> _writer;
    Json _values;
    bool _savesItself, _changed = false;
};

// Writes to a temporary name, then renames: a reader sees the old content or the new one, never a part. Throws
// std::system_error.
void WriteFileSafely(const std::string& path, std::string_view content, bool onlyForUser = false);

}
