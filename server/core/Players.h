// The players' rows in the server's database.
#pragma once

#include "server/core/Player.h"

#include <functional>
#include <memory>
#include <optional>

namespace Server {

class DatabaseFile;

class Players {
public:
    // An empty name: forgotten at the end. Of a damaged or lost file the newest copy that can be read takes the place;
    // one is kept at each start.
    explicit Players(const std::string& file);
    ~Players();

    // What is kept for all players under RecoveryNews, until they have been told.
    enum Recovery { Untouched, FromCopy, Anew };
    static constexpr std::string_view RecoveryNews = "recovery";

    // All of it or, when it throws, nothing.
    void Transaction(const std::function<void()>& work);
    void Try(const std::function<void()>& work); // within one: nothing of it is kept
    bool HasChanges() const;                     // within one: there is something to write

    bool Has(int64_t id);
    std::vector<int64_t> All();
    Player Load(int64_t id);
    void Store(const Player& player);     // throws what could not be loaded again
    int64_t Add(const Player& player);    // its id
    void Replace(int64_t id, int64_t by); // who was recognised as the one is the other now
    // For good: once the transaction has succeeded, no file holds anything of the player, neither a copy nor what a
    // damaged database has left. If the game ends before that, the next start sees to it.
    void Delete(int64_t id);

    // What a player is recognised by: a device, or an account elsewhere. A proof such as a token is kept as a
    // fingerprint only.
    std::optional<int64_t> Find(std::string_view kind, std::string_view proof);
    void Recognise(int64_t id, std::string_view kind, std::string_view proof);

    // Each session ends the one before, also one in another game that shares the file.
    void SignIn(int64_t id, std::string_view session);
    bool IsSignedIn(int64_t id, std::string_view session);

    // What may count only once, whoever comes with it: it outlives the player. Kept as a fingerprint too.
    bool IsUsed(std::string_view kind, std::string_view proof);
    void Use(std::string_view kind, std::string_view proof);

    // What belongs to no single player.
    std::string LoadCommon(std::string_view name); // empty when there is none
    void StoreCommon(std::string_view name, std::string_view state);
    void RemoveCommon(std::string_view name);
    std::vector<std::string> CommonNames(std::string_view beginning);

private:
    struct Data;
    void Open(const std::string& file);
    bool IsReadable(const DatabaseFile& file); // and open now; throws what is not the file's fault
    void KeepCopy(const DatabaseFile& file);
    void WriteCopy(const std::string& emptyFile);
    void Remove(int64_t id);
    void WipeTraces(const DatabaseFile* file = nullptr); // if it is open already

    const std::string _path;
    std::unique_ptr<Data> _data;
    bool _hasTraces = false; // of a player who was deleted
    int _changesBefore = 0;  // what the database had counted as the running transaction began
};

}
