#include "server/core/DatabaseFile.h"

#include <fmt/format.h>

#include <ctime>
#include <filesystem>
#include <fstream>

namespace Server {

namespace fs = std::filesystem;

namespace {

constexpr int Copies = 3;
constexpr auto Companions = {"-wal", "-shm"}; // of a database in use, or of one that was when the game ended

void MakeOwnersAlone(const std::string& path) {
    if (!fs::exists(path)) std::ofstream{path};
    std::error_code notOurs;
    fs::permissions(path, fs::perms::owner_read | fs::perms::owner_write, notOurs);
}

}

bool DatabaseFile::Exists() const {
    return fs::exists(_path);
}

void DatabaseFile::Protect() const {
    MakeOwnersAlone(_path);
    for (const std::string ending : Companions)
        if (fs::exists(_path + ending)) MakeOwnersAlone(_path + ending);
}

std::string DatabaseFile::Copy(int age) const {
    return fmt::format("{}.copy-{}", _path, age);
}

bool DatabaseFile::TakeCopy() {
    const std::string aside = fmt::format("{}.damaged-{}", _path, std::time(nullptr));
    if (_tried == 0) fs::rename(_path, aside);
    fs::remove(_path);
    for (const std::string ending : Companions)
        if (fs::exists(_path + ending)) fs::rename(_path + ending, aside + ending);
    while (++_tried <= Copies)
        if (fs::exists(Copy(_tried))) return fs::copy_file(Copy(_tried), _path);
    return false;
}

std::string DatabaseFile::MakeRoomForCopy() const {
    for (int age = Copies; age > 1; --age)
        if (fs::exists(Copy(age - 1))) fs::rename(Copy(age - 1), Copy(age));
    MakeOwnersAlone(Copy(1));
    return Copy(1);
}

}
