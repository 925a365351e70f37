// The file of a database, which its owner alone can read, and copies of it in case it is damaged or gone. Another game
// that wants the same one waits while this lives.
#pragma once

#include <functional>
#include <string>

namespace Server {

class DatabaseFile {
public:
    explicit DatabaseFile(std::string path);
    ~DatabaseFile();
    DatabaseFile(const DatabaseFile&) = delete;

    bool IsEmpty() const; // or not there
    bool HasCopies() const;
    std::string Protected() const; // its path; makes it if need be
    // What is there is put aside, and the newest copy that has not been tried yet takes its place. False: none is left,
    // and there is no file now.
    bool TakeCopy();
    using Write = std::function<void(const std::string& emptyFile)>;
    void KeepCopy(const Write& write) const;    // the oldest copy makes room once the new one is written
    void RenewCopies(const Write& write) const; // nothing older is left, neither in them nor aside

private:
    std::string Copy(int age) const;
    std::string Unfinished() const;
    std::string Aside() const; // what the names of damaged files begin with
    void WriteUnfinished(const Write& write) const;

    const std::string _path;
    const int _lock;
    int _tried = 0;
};

}
