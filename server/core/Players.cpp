/*
 * Stores players and common values as JSON text in SQLite, beside hashed signs that lead to a
 * player and hashed proofs that are used up. Construction opens the file, checks it, and falls
 * back on copies until one can be read or a new database is begun. From then on, changes that
 * belong together go through Transaction, and rows are reached through short-lived Statements that
 * borrow from a pool of prepared ones. Deleting a player leaves a mark in the database until
 * copies and file have been rewritten.
 */
#include "server/core/Players.h"

#include "runtime/core/Log.h"
#include "runtime/data/Hash.h"
#include "server/core/DatabaseFile.h"

#include <sqlite3.h>
#include <unistd.h>

namespace Server {

namespace {

constexpr std::string_view Traces = "traces"; // kept while files may hold some of a deleted player
constexpr std::string_view Session = "session";

// Runs at each opening, so a repeat must change nothing. The cascade on signs works only with
// foreign_keys on, which SQLite forgets with each connection. AUTOINCREMENT keeps the id of a
// removed player from being given out again.
constexpr auto Schema =
    "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON;"
    "CREATE TABLE IF NOT EXISTS players (id INTEGER PRIMARY KEY AUTOINCREMENT, state TEXT NOT NULL);"
    "CREATE TABLE IF NOT EXISTS signs (kind TEXT, sign TEXT, player INTEGER NOT NULL"
    " REFERENCES players ON DELETE CASCADE, PRIMARY KEY (kind, sign)) WITHOUT ROWID;"
    "CREATE TABLE IF NOT EXISTS used (kind TEXT, sign TEXT, PRIMARY KEY (kind, sign)) WITHOUT ROWID;"
    "CREATE TABLE IF NOT EXISTS common (name TEXT PRIMARY KEY, state TEXT NOT NULL) WITHOUT ROWID;"
    // Where they stood before they outlived their players.
    "INSERT OR IGNORE INTO used SELECT kind, sign FROM signs WHERE kind IN ('receipt', 'payment');";

// Parses only so that bad JSON throws; the text is passed on as it came.
std::string_view Readable(std::string_view state) {
    const JsonDocument trial(state);
    return state;
}

}

struct Players::Data {
    // Statements must be finalized before the database can really close.
    ~Data() {
        for (auto& [sql, statement] : prepared)
            sqlite3_finalize(statement);
        sqlite3_close_v2(database);
    }

    void Check(int result) const {
        if (result != SQLITE_OK) throw std::runtime_error(fmt::format("database: {}", sqlite3_errmsg(database)));
    }
    // The last error is no damage: the file is fine, but out of reach.
    bool IsKeptFromFile(const std::string& file) const {
        // Reads the connection's last error, so ask before another call on it replaces that.
        const int error = sqlite3_errcode(database);
        for (int reason : {SQLITE_PERM, SQLITE_BUSY, SQLITE_LOCKED, SQLITE_NOMEM, SQLITE_IOERR, SQLITE_FULL,
                           SQLITE_CANTOPEN, SQLITE_AUTH})
            if (error == reason) return true;
        // Read-only although the file may be written counts as damage.
        return error == SQLITE_READONLY && access(file.c_str(), W_OK) != 0;
    }
    void Run(const char* sql) const { Check(sqlite3_exec(database, sql, nullptr, nullptr, nullptr)); }

    // Runs a statement, and hands over its first row if it has one.
    struct Statement {
        // Takes the statement out of the pool, so the same SQL used again meanwhile gets one of
        // its own. The pool's keys are views: sql must be a literal.
        Statement(const Data& data, const char* sql) : data(data), sql(sql) {
            if (auto known = data.prepared.extract(sql))
                handle = known.mapped();
            else
                data.Check(sqlite3_prepare_v2(data.database, sql, -1, &handle, nullptr));
        }
        // If an equal statement has come back to the pool first, this one is surplus and is
        // finalized. Bindings survive the reset, so each use has to bind all its parameters again.
        ~Statement() {
            sqlite3_reset(handle);
            if (!data.prepared.emplace(sql, handle).second) sqlite3_finalize(handle);
        }
        Statement(const Statement&) = delete;

        Statement& With(std::string_view text) {
            // Parameters are numbered from 1 in the order of the calls. SQLite takes its own copy,
            // because the binding stays with the pooled statement after the text is gone.
            data.Check(sqlite3_bind_text(handle, ++count, text.data(), int(text.size()), SQLITE_TRANSIENT));
            return *this;
        }
        Statement& With(int64_t number) {
            data.Check(sqlite3_bind_int64(handle, ++count, number));
            return *this;
        }
        // True while there is a row. Statements that write do their work here too, so one without
        // Step does nothing.
        bool Step() {
            int result = sqlite3_step(handle);
            if (result != SQLITE_ROW && result != SQLITE_DONE) data.Check(result);
            return result == SQLITE_ROW;
        }
        // A view of the first column, valid only until the next Step or the end of the Statement.
        std::string_view Text() const {
            return {reinterpret_cast<const char*>(sqlite3_column_text(handle, 0)),
                    std::size_t(sqlite3_column_bytes(handle, 0))};
        }

        const Data& data;
        const std::string_view sql;
        sqlite3_stmt* handle = nullptr;
        int count = 0;
    };

    sqlite3* database = nullptr;
    mutable std::map<std::string_view, sqlite3_stmt*> prepared; // those that are not in use
};

Players::Players(const std::string& path) : _path(path) {
    if (path.empty()) {
        Open(":memory:");
        return;
    }
    DatabaseFile file(path);
    // An empty file that has copies is a lost database, not a new one.
    const bool isNew = file.IsEmpty() && !file.HasCopies();
    Recovery recovery = Untouched;
    // Each failure puts another copy in place and tries again, until none is left. A file that
    // passes stays open, so _data is still empty below only for a new database or after Anew.
    while (!isNew && recovery != Anew && !IsReadable(file))
        recovery = file.TakeCopy() ? FromCopy : Anew;
    if (!_data) Open(file.Protected());
    // As JSON this is a plain number: 1 for FromCopy, 2 for Anew.
    if (recovery != Untouched) StoreCommon(RecoveryNews, std::to_string(recovery));
    // The mark is still there when an earlier run ended, or failed, before it had wiped
    // everything.
    if (!LoadCommon(Traces).empty()) WipeTraces(&file);
    if (!isNew) KeepCopy(file);
}
Players::~Players() = default;

void Players::Open(const std::string& file) {
    _data = std::make_unique<Data>();
    _data->Check(sqlite3_open(file.c_str(), &_data->database));
    // Set before the schema runs, so that this too waits up to two seconds for another's lock.
    sqlite3_busy_timeout(_data->database, 2000);
    _data->Run(Schema);
}

bool Players::IsReadable(const DatabaseFile& file) {
    if (file.IsEmpty()) return false; // the database would take it for a new one
    const std::string path = file.Protected();
    try {
        Open(path);
        if (Data::Statement check(*_data, "PRAGMA integrity_check"); check.Step() && check.Text() != "ok")
            throw std::runtime_error(fmt::format("database: {}", check.Text()));
        // An intact file can still hold a state that no longer loads, so each one is tried.
        for (Data::Statement all(*_data, "SELECT state FROM players"); all.Step();)
            FromJson<Player>(JsonDocument(all.Text()));
        for (Data::Statement all(*_data, "SELECT state FROM common"); all.Step();)
            Readable(all.Text());
        return true;
    } catch (const std::exception& error) {
        // A locked file or a full disk must not make an older copy replace good data, so the error
        // goes on to the caller.
        if (_data->IsKeptFromFile(path)) throw;
        Log::Error("server: {} is damaged: {}", path, error.what());
        // Closes the file before a copy takes its place.
        _data.reset();
        return false;
    }
}

void Players::KeepCopy(const DatabaseFile& file) {
    try {
        file.KeepCopy(std::bind_front(&Players::WriteCopy, this));
    } catch (const std::exception& error) {
        Log::Warning("server: there is no new copy of the database: {}", error.what());
    }
}

void Players::WriteCopy(const std::string& emptyFile) {
    // SQLite accepts only a missing or empty target here, and no open transaction.
    Data::Statement(*_data, "VACUUM INTO ?").With(emptyFile).Step();
}

// The copies first: one of them may have to take the database's place.
void Players::WipeTraces(const DatabaseFile* file) {
    try {
        std::optional<DatabaseFile> opened;
        if (!file) file = &opened.emplace(_path);
        file->RenewCopies(std::bind_front(&Players::WriteCopy, this));
        // VACUUM rebuilds the file without what deleted rows left in it; the checkpoint then
        // empties the write-ahead log, which may still hold old pages.
        _data->Run("VACUUM; PRAGMA wal_checkpoint(TRUNCATE)");
        // Last, so that any failure above leaves the mark for the next start.
        RemoveCommon(Traces);
    } catch (const std::exception& error) {
        Log::Warning("server: traces of a deleted player are left until the next start: {}", error.what());
    }
}

void Players::Transaction(const std::function<void()>& work) {
    // Takes the write lock now, so that a conflict shows before the work begins.
    _data->Run("BEGIN IMMEDIATE");
    _changesBefore = sqlite3_total_changes(_data->database);
    try {
        work();
        _data->Run("COMMIT");
    } catch (...) {
        // Not through Run, which could throw an error of its own in place of the one passed on
        // below.
        sqlite3_exec(_data->database, "ROLLBACK", nullptr, nullptr, nullptr);
        _hasTraces = false;
        throw;
    }
    if (std::exchange(_hasTraces, false)) WipeTraces();
}

void Players::Try(const std::function<void()>& work) {
    // If the work throws, nothing is undone here; that is left to the surrounding Transaction.
    _data->Run("SAVEPOINT trial");
    work();
    _data->Run("ROLLBACK TO trial");
}

bool Players::HasChanges() const {
    return sqlite3_total_changes(_data->database) != _changesBefore;
}

bool Players::Has(int64_t id) {
    Data::Statement find(*_data, "SELECT 1 FROM players WHERE id = ?");
    return find.With(id).Step();
}

std::vector<int64_t> Players::All() {
    std::vector<int64_t> ids;
    for (Data::Statement all(*_data, "SELECT id FROM players"); all.Step();)
        ids.push_back(sqlite3_column_int64(all.handle, 0));
    return ids;
}

Player Players::Load(int64_t id) {
    Data::Statement find(*_data, "SELECT state FROM players WHERE id = ?");
    if (!find.With(id).Step()) throw std::runtime_error(fmt::format("there is no player {}", id));
    auto player = FromJson<Player>(JsonDocument(find.Text()));
    // The id is not in the JSON; the row's key is the only place that has it.
    player.Id = id;
    return player;
}

void Players::Store(const Player& player) {
    // An unchanged state matches no row, so it is not counted as a change by HasChanges.
    Data::Statement(*_data, "UPDATE players SET state = ?1 WHERE id = ?2 AND state <> ?1")
        .With(Readable(ToJson(player).View().Write()))
        .With(player.Id)
        .Step();
}

int64_t Players::Add(const Player& player) {
    Data::Statement(*_data, "INSERT INTO players (state) VALUES (?)").With(ToJson(player).View().Write()).Step();
    return sqlite3_last_insert_rowid(_data->database);
}

void Players::Remove(int64_t id) {
    Data::Statement(*_data, "DELETE FROM players WHERE id = ?").With(id).Step();
}

void Players::Delete(int64_t id) {
    Remove(id);
    if (_path.empty()) return;
    // Written in the same transaction as the removal, so both are kept or neither. The flag below
    // makes Transaction wipe after its COMMIT, since VACUUM cannot run inside one.
    StoreCommon(Traces, "true");
    _hasTraces = true;
}

void Players::Replace(int64_t id, int64_t by) {
    // Must come before Remove, or the cascade would take the signs along.
    Data::Statement(*_data, "UPDATE signs SET player = ? WHERE player = ?").With(by).With(id).Step();
    Remove(id);
}

std::optional<int64_t> Players::Find(std::string_view kind, std::string_view proof) {
    Data::Statement find(*_data, "SELECT player FROM signs WHERE kind = ? AND sign = ?");
    if (!find.With(kind).With(Runtime::HashOf(proof)).Step()) return std::nullopt;
    return sqlite3_column_int64(find.handle, 0);
}

bool Players::IsUsed(std::string_view kind, std::string_view proof) {
    Data::Statement find(*_data, "SELECT 1 FROM used WHERE kind = ? AND sign = ?");
    return find.With(kind).With(Runtime::HashOf(proof)).Step();
}

void Players::Use(std::string_view kind, std::string_view proof) {
    Data::Statement(*_data, "INSERT OR IGNORE INTO used (kind, sign) VALUES (?, ?)")
        .With(kind)
        .With(Runtime::HashOf(proof))
        .Step();
}

std::string Players::LoadCommon(std::string_view name) {
    Data::Statement find(*_data, "SELECT state FROM common WHERE name = ?");
    return find.With(name).Step() ? std::string(find.Text()) : "";
}

void Players::StoreCommon(std::string_view name, std::string_view state) {
    Data::Statement(*_data, "INSERT OR REPLACE INTO common (name, state) VALUES (?, ?)")
        .With(name)
        .With(Readable(state))
        .Step();
}

void Players::RemoveCommon(std::string_view name) {
    Data::Statement(*_data, "DELETE FROM common WHERE name = ?").With(name).Step();
}

std::vector<std::string> Players::CommonNames(std::string_view beginning) {
    std::vector<std::string> names;
    // Compares literally, where LIKE would treat % and _ as wildcards.
    Data::Statement all(*_data, "SELECT name FROM common WHERE substr(name, 1, length(?1)) = ?1");
    for (all.With(beginning); all.Step();)
        names.emplace_back(all.Text());
    return names;
}

void Players::Recognise(int64_t id, std::string_view kind, std::string_view proof) {
    // A sign belongs to one player at a time: if another had it, it moves to this id.
    Data::Statement(*_data, "INSERT OR REPLACE INTO signs (kind, sign, player) VALUES (?, ?, ?)")
        .With(kind)
        .With(Runtime::HashOf(proof))
        .With(id)
        .Step();
}

void Players::SignIn(int64_t id, std::string_view session) {
    // Signs are keyed by kind and hash, so without this the old session would stay valid beside
    // the new one.
    Data::Statement(*_data, "DELETE FROM signs WHERE kind = ? AND player = ?").With(Session).With(id).Step();
    Recognise(id, Session, session);
}

bool Players::IsSignedIn(int64_t id, std::string_view session) {
    // An unknown session finds nothing, which equals no id.
    return Find(Session, session) == id;
}

}
