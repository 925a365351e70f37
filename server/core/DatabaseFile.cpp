/*
 * Holds a database file under a lock and keeps three numbered copies of it, of which the first is
 * the newest. New contents go to one unfinished file, are synced and only then renamed into place,
 * so a game that is killed on the way leaves the older copies whole. TakeCopy can be called again
 * and again: _tried remembers how far it has gone, and each call falls back to an older copy.
 */
#include "server/core/DatabaseFile.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <unistd.h>

#include <ctime>
#include <filesystem>
#include <fstream>
#include <system_error>

namespace Server {

namespace fs = std::filesystem;

namespace {

constexpr int Copies = 3;
// The database and, while it is in use or when its game was killed, its companions. They would spoil another one that
// takes its place.
constexpr auto Endings = {"", "-wal", "-shm", "-journal"};

void MakeOwnersAlone(const std::string& path) {
    std::error_code notOurs; // or not there
    fs::permissions(path, fs::perms::owner_read | fs::perms::owner_write, notOurs);
}

// Before it takes the place of another one.
void Sync(const std::string& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    const bool isSynced = file >= 0 && fsync(file) == 0;
    // Kept at once, as close may change errno.
    const int fault = errno;
    if (file >= 0) close(file);
    if (!isSynced) throw std::system_error(fault, std::generic_category(), path);
}

}

DatabaseFile::DatabaseFile(std::string path)
    : _path(std::move(path)), _lock(open((_path + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    // This waits until the other holder has closed it. The lock has a file of its own because the
    // database is renamed and replaced, and a lock on it would go away with the old file.
    if (_lock < 0 || flock(_lock, LOCK_EX)) throw std::system_error(errno, std::generic_category(), _path + ".lock");
}

DatabaseFile::~DatabaseFile() {
    // Closing gives the lock free.
    close(_lock);
}

bool DatabaseFile::IsEmpty() const {
    return !fs::exists(_path) || fs::is_empty(_path);
}

bool DatabaseFile::HasCopies() const {
    for (int age = 1; age <= Copies; ++age)
        if (fs::exists(Copy(age))) return true;
    return false;
}

std::string DatabaseFile::Protected() const {
    // Made empty first, so that its permissions are narrowed before anything is written to it.
    if (!fs::exists(_path)) std::ofstream{_path};
    for (const std::string ending : Endings)
        MakeOwnersAlone(_path + ending);
    return _path;
}

std::string DatabaseFile::Copy(int age) const {
    return fmt::format("{}.copy-{}", _path, age);
}
std::string DatabaseFile::Unfinished() const {
    return _path + ".copy-new";
}
std::string DatabaseFile::Aside() const {
    return _path + ".damaged-";
}

bool DatabaseFile::TakeCopy() {
    const bool isTried = _tried > 0; // what is there is a copy itself
    // Numbers without a file are passed over: with the second copy missing, _tried goes from 1 to
    // 3, and then to 4, which means none is left.
    while (++_tried <= Copies && !fs::exists(Copy(_tried))) {
    }
    const bool isAnyLeft = _tried <= Copies;
    // Copied before the old file is moved, so a full disk throws while that is still in its place.
    if (isAnyLeft) fs::copy_file(Copy(_tried), Unfinished(), fs::copy_options::overwrite_existing);
    const std::string aside = Aside() + std::to_string(std::time(nullptr));
    // The first time, the damaged database is put aside. Later the file here came from a copy that
    // still exists, so it can go.
    for (const std::string ending : Endings)
        if (isTried)
            fs::remove(_path + ending);
        else if (fs::exists(_path + ending))
            fs::rename(_path + ending, aside + ending);
    if (isAnyLeft) fs::rename(Unfinished(), _path);
    return isAnyLeft;
}

void DatabaseFile::WriteUnfinished(const Write& write) const {
    fs::remove(Unfinished()); // left by a game that was killed
    std::ofstream{Unfinished()};
    MakeOwnersAlone(Unfinished());
    try {
        write(Unfinished());
        Sync(Unfinished());
    } catch (...) {
        // A half-written file must not stay. The copies have not been touched yet.
        fs::remove(Unfinished());
        throw;
    }
}

void DatabaseFile::KeepCopy(const Write& write) const {
    WriteUnfinished(write);
    // From the oldest down: the second replaces the third, then the first becomes the second. The
    // other way round, one copy would overwrite them all.
    for (int age = Copies; age > 1; --age)
        if (fs::exists(Copy(age - 1))) fs::rename(Copy(age - 1), Copy(age));
    fs::rename(Unfinished(), Copy(1));
}

void DatabaseFile::RenewCopies(const Write& write) const {
    for (int age = 1; age <= Copies; ++age) {
        // Only copies that exist are replaced, each by newly written contents, so their number
        // stays the same.
        if (!fs::exists(Copy(age))) continue;
        WriteUnfinished(write);
        fs::rename(Unfinished(), Copy(age));
    }
    // Made absolute because a bare file name has no parent directory to go through, and so that
    // the beginnings can be compared.
    const fs::path aside = fs::absolute(Aside());
    for (auto& file : fs::directory_iterator(aside.parent_path()))
        if (file.path().string().starts_with(aside.string())) fs::remove(file);
}

}
