// The file of a database, which its owner alone can read, and copies of it in case it is damaged.
#pragma once

#include <string>

namespace Server {

class DatabaseFile {
public:
    explicit DatabaseFile(std::string path) : _path(std::move(path)) {}

    bool Exists() const;
    void Protect() const; // makes it if need be
    // The damaged file is put aside, and the newest copy that has not been tried yet takes its place. False: none is
    // left, and there is no file now.
    bool TakeCopy();
    // The path of an empty file for the newest copy; the oldest one makes room.
    std::string MakeRoomForCopy() const;

private:
    std::string Copy(int age) const;

    std::string _path;
    int _tried = 0;
};

}
