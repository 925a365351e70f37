/*
 * Keeps named values as a JSON object in memory and saves them as one text through a Store, a pair
 * of load and save functions. Load returns the saved versions in the order to try them, and an
 * empty text given to save means that nothing shall stay stored. Changes end in MarkChanged, which
 * may ask saveSoon for a save. Save then writes before it returns, whereas SavingElsewhere hands
 * the text to the Writer and returns the work for another thread.
 */
#include "runtime/data/Settings.h"

#include "runtime/core/Log.h"

#include <fcntl.h>
#include <libsecret/secret.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <condition_variable>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <optional>
#include <system_error>

namespace Runtime {

namespace {

constexpr const char* AppFolder = "lumaveil";

// One letter tells a decimal from a whole number: both look alike in JSON.
constexpr std::string_view TextKind = "t", IntegerKind = "i", DecimalKind = "f";

// Call it directly after the failed call, before something else changes errno.
[[noreturn]] void ThrowErrno(const std::string& what) {
    throw std::system_error(errno, std::generic_category(), what);
}

// Owns one descriptor; -1 stands for one that could not be opened or is already closed.
struct File {
    int descriptor;
    ~File() {
        if (descriptor >= 0) close(descriptor);
    }
    void Close() {
        // The descriptor is forgotten before the result is looked at, so the destructor does not
        // close it again when this throws.
        if (close(std::exchange(descriptor, -1))) ThrowErrno("close");
    }
};

// A rename survives a power cut only once the folder is synced too. Errors are ignored, as the new
// file is already in place.
void SyncFolder(const std::string& path) {
    auto folder = std::filesystem::path(path).parent_path().string();
    File file{open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)};
    if (file.descriptor >= 0) fsync(file.descriptor);
}

// Until it is closed; other processes that ask for it wait.
File LockFolder(const std::string& path) {
    File folder{open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)};
    // The folder is locked and not the file, because each save puts a new file under the name and
    // a lock would stay with the old one.
    flock(folder.descriptor, LOCK_EX);
    return folder;
}

// A file that cannot be opened adds nothing, so the first start yields an empty list.
void AppendFile(std::vector<std::string>& versions, const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (file) versions.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
}

const SecretSchema& Schema() {
    static const SecretSchema schema = [] {
        SecretSchema schema{};
        schema.name = "lumaveil.Settings";
        schema.flags = SECRET_SCHEMA_NONE;
        schema.attributes[0] = {"name", SECRET_SCHEMA_ATTRIBUTE_STRING};
        return schema;
    }();
    return schema;
}

// True when there was no error. Machines without a keyring are common, so this is no fault.
bool Worked(GError* error) {
    if (!error) return true;
    Log::Info("no keyring here ({}): a file that only the user can read takes its place", error->message);
    g_error_free(error);
    return false;
}

}

// Writes beside the target and renames at the end, so that path holds either the whole old content
// or the whole new one. Failures throw std::system_error and leave the old file as it was.
void WriteFileSafely(const std::string& path, std::string_view content, bool onlyForUser) {
    const std::string temporary = path + ".new";
    File file{open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, onlyForUser ? 0600 : 0644)};
    if (file.descriptor < 0) ThrowErrno(temporary);
    // The mode passed to open counts only when the file is created.
    if (onlyForUser && fchmod(file.descriptor, 0600)) ThrowErrno(temporary); // it may have been left by a crash
    while (!content.empty()) {
        // write may take fewer bytes than it was given; the rest goes into the next round.
        ssize_t written = write(file.descriptor, content.data(), content.size());
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) ThrowErrno(temporary);
        content.remove_prefix(std::size_t(written));
    }
    // Has to come before the rename, or a power cut could leave the name on a file without its
    // content.
    if (fsync(file.descriptor)) ThrowErrno(temporary);
    file.Close();
    if (std::rename(temporary.c_str(), path.c_str())) ThrowErrno(path);
    SyncFolder(path);
}

Settings::Store Settings::FileStore(std::string path, bool onlyForUser) {
    const std::string older = path + ".old";
    auto load = [path, older] {
        std::vector<std::string> versions;
        AppendFile(versions, path);
        AppendFile(versions, older);
        return versions;
    };
    auto save = [path, older, onlyForUser](const std::string& text) {
        const File lock = LockFolder(std::filesystem::path(path).parent_path()); // two games may save at once
        // A hard link cannot be made over an existing name, so the older version goes first.
        std::filesystem::remove(older);
        if (text.empty()) {
            std::filesystem::remove(path);
            std::filesystem::remove(path + ".new"); // left by a crash or a full disk
            return;
        }
        std::error_code none; // there is no older version the first time
        // The link keeps the present content reachable as ".old" while path never goes missing. A
        // file only for the user gets no such second copy.
        if (!onlyForUser) std::filesystem::create_hard_link(path, older, none);
        WriteFileSafely(path, text, onlyForUser);
    };
    return {load, save};
}

Settings::Store Settings::KeyringStore(std::string name, Store withoutKeyring) {
    auto load = [name, withoutKeyring] {
        GError* error = nullptr;
        char* secret = secret_password_lookup_sync(&Schema(), nullptr, &error, "name", name.c_str(), nullptr);
        auto versions = withoutKeyring.load();
        // Worked comes first so that an error is freed in any case. Without an error the secret
        // may still be null, when nothing is stored under the name.
        if (Worked(error) && secret) versions.insert(versions.begin(), secret);
        secret_password_free(secret);
        return versions;
    };
    auto save = [name, withoutKeyring](const std::string& text) {
        GError* error = nullptr;
        if (text.empty())
            secret_password_clear_sync(&Schema(), nullptr, &error, "name", name.c_str(), nullptr);
        else
            secret_password_store_sync(&Schema(), SECRET_COLLECTION_DEFAULT, name.c_str(), text.c_str(), nullptr,
                                       &error, "name", name.c_str(), nullptr);
        // The text ends up in one place: once the keyring has it, the empty text removes the file,
        // otherwise the file takes it.
        withoutKeyring.save(Worked(error) ? std::string() : text);
    };
    return {load, save};
}

// Worked out once, at the first call. With XDG_DATA_HOME unset or empty and HOME=/home/me it is
// /home/me/.local/share/lumaveil. A folder that cannot be made is only logged.
const std::string& Settings::Folder() {
    static const std::string folder = [] {
        const char* data = std::getenv("XDG_DATA_HOME");
        const char* home = std::getenv("HOME");
        auto base = data && *data ? std::filesystem::path(data)
                                  : std::filesystem::path(home && *home ? home : ".") / ".local/share";
        std::error_code error;
        std::filesystem::create_directories(base / AppFolder, error);
        if (error) Log::Error("cannot make the folder {}: {}", (base / AppFolder).string(), error.message());
        return (base / AppFolder).string();
    }();
    return folder;
}

Settings& Settings::Plain() {
    static Settings settings(FileStore(Folder() + "/settings.json"), true);
    return settings;
}

Settings& Settings::Protected() {
    static Settings settings(KeyringStore("Lumaveil", FileStore(Folder() + "/protected.json", true)), true);
    return settings;
}

Settings& Settings::OfAccount() {
    static Settings settings(FileStore(Folder() + "/account.json"), true);
    return settings;
}

void Settings::DeleteEverything() {
    for (Settings* settings : {&Plain(), &Protected(), &OfAccount()}) {
        // DeleteAll marks a change even when there was nothing to delete, so Save passes on the
        // empty text that removes what is stored.
        settings->DeleteAll();
        settings->Save();
    }
}

// Writes on any thread, one at a time, until the newest text is saved.
class Settings::Writer {
public:
    explicit Writer(std::function<void(const std::string&)> save) : _save(std::move(save)) {}

    // Replaces a text that is still waiting: only the newest one matters.
    void SetNext(std::string text) {
        std::lock_guard lock(_mutex);
        _next = std::move(text);
    }
    void Write() noexcept {
        // Waits out a running save, then writes whatever is still left, so the latest text has
        // been tried when this returns.
        std::unique_lock lock(_mutex);
        _isFree.wait(lock, [this] { return !_isWriting; });
        WriteAll(lock);
    }
    // Who writes already takes the newest text too: a slow disk or keyring holds up one thread, not every worker.
    void WriteElsewhere() noexcept {
        std::unique_lock lock(_mutex);
        if (!_isWriting) WriteAll(lock);
    }

private:
    // Called with the lock held. It is released during the slow save so that SetNext never waits
    // for the disk, and _isWriting keeps other writers out meanwhile.
    void WriteAll(std::unique_lock<std::mutex>& lock) {
        _isWriting = true;
        while (auto text = std::exchange(_next, std::nullopt)) {
            lock.unlock();
            const bool isSaved = TrySave(*text);
            lock.lock();
            // After a failure a newer text is tried at once. Without one the failed text is put
            // back and the loop ends, to be tried again at the next call.
            if (isSaved || _next) continue;
            _next = std::move(text); // for the next attempt
            break;
        }
        _isWriting = false;
        _isFree.notify_all();
    }
    bool TrySave(const std::string& text) {
        // Nothing may escape from here, since Write and WriteElsewhere are noexcept and would end
        // the program.
        try {
            _save(text);
            return true;
        } catch (const std::exception& error) {
            Log::Error("cannot save the settings: {}", error.what());
            return false;
        }
    }

    const std::function<void(const std::string&)> _save;
    std::mutex _mutex;
    std::condition_variable _isFree;
    bool _isWriting = false;
    // None means there is nothing to write; an empty string is a real order to remove what is
    // stored.
    std::optional<std::string> _next;
};

Settings::Settings(Store store, bool savesItself)
    : _writer(std::make_shared<Writer>(std::move(store.save))), _values(Json::Object()), _savesItself(savesItself) {
    // The first version that reads as an object wins. If none does, the settings start out empty.
    for (const std::string& text : store.load())
        try {
            Json values = Json::Parse(text);
            // Valid JSON such as "[]" is refused here too, and the next version gets its turn.
            if (!values.View().IsObject()) throw JsonError("not an object");
            _values = std::move(values);
            return;
        } catch (const JsonError& error) {
            Log::Error("cannot read the saved settings, trying the version before: {}", error.what());
        }
}

bool Settings::Has(std::string_view key) const {
    return _values[key].Exists();
}

std::string Settings::Text(std::string_view key, std::string_view fallback) const {
    // Each value lies in an object under the letter of its kind, as in {"volume": {"i": 5}}, so a
    // key set as another kind gives the fallback.
    return std::string(_values[key][TextKind].Text(fallback));
}
int32_t Settings::Integer(std::string_view key, int32_t fallback) const {
    return int32_t(_values[key][IntegerKind].Integer(fallback));
}
float Settings::Decimal(std::string_view key, float fallback) const {
    return float(_values[key][DecimalKind].Number(double(fallback)));
}

void Settings::SetText(std::string_view key, std::string_view value) {
    Json entry;
    entry.Set(TextKind, Json::Of(value));
    Set(key, std::move(entry));
}
void Settings::SetInteger(std::string_view key, int32_t value) {
    Json entry;
    entry.Set(IntegerKind, Json::Of(int64_t(value)));
    Set(key, std::move(entry));
}
void Settings::SetDecimal(std::string_view key, float value) {
    Json entry;
    entry.Set(DecimalKind, Json::OfFloat(value));
    Set(key, std::move(entry));
}

void Settings::Set(std::string_view key, Json value) {
    // Setting the same value again causes no save.
    if (_values[key].Write() == value.View().Write()) return;
    _values.Set(key, std::move(value));
    MarkChanged();
}

void Settings::Delete(std::string_view key) {
    if (!Has(key)) return;
    _values.Remove(key);
    MarkChanged();
}

void Settings::DeleteAll() {
    _values = Json::Object();
    MarkChanged();
}

void Settings::MarkChanged() {
    // Must be set before saveSoon runs, because SavingElsewhere returns nothing to do without it.
    _changed = true;
    if (_savesItself && saveSoon) saveSoon(*this);
}

void Settings::Save() noexcept {
    // Called only to hand over the newest text; the returned work is dropped, as the next line
    // writes here.
    SavingElsewhere();
    _writer->Write(); // waits for what is being written elsewhere, and tries again what failed
}

std::function<void()> Settings::SavingElsewhere() {
    if (!std::exchange(_changed, false)) return nullptr;
    // The text is made on the calling thread, so the writing thread never touches _values.
    _writer->SetNext(_values.View().Count() ? _values.View().Write(true) : std::string());
    // The work shares the Writer, so it can still run after these settings are gone.
    return [writer = _writer] { writer->WriteElsewhere(); };
}

}
