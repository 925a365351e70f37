/*
 * Brings the files of remote bundles to this machine, checks them and reads them back, each stored
 * under the hash of its content. Fetch starts one Transfer per bundle, which later callers join;
 * Run queues the files, several RunLane routines empty the queue, and FetchFile retries and
 * chooses between disk and memory. Watch follows the transfers frame by frame for one caller. The
 * table `exceptions` overrides the disk for single hashes. A bundle's isKnownHere remembers that
 * it is complete, so code that drops one of its files must reset it.
 */
#include "runtime/assets/Downloads.h"

#include "runtime/core/Log.h"
#include "runtime/data/Hash.h"
#include "runtime/device/Files.h"
#include "runtime/net/Http.h"

#include <unistd.h>

#include <filesystem>
#include <mutex>
#include <set>

namespace Runtime {

namespace fs = std::filesystem;

namespace {

constexpr double StallSeconds = 15;                  // without a byte
constexpr double MemorySeconds = 120;                // for a whole file
constexpr int Attempts = 3;                          // for a file that arrives damaged
constexpr int Lanes = 4;                             // files at a time
constexpr auto KeptUnlisted = std::chrono::days(14); // another server may still list them

fs::path Folder() {
    return fs::path(Files::CacheFolder()) / "bundles";
}

fs::path PathOfHash(const std::string& hash) {
    // Files of equal content share one place on disk, whichever bundle lists them.
    return Folder() / hash;
}

std::string AddressOf(const Bundle& bundle, std::string_view path) {
    std::string address = bundle.place + "/" + Http::Escape(bundle.name);
    while (!path.empty()) {
        auto part = path.substr(0, path.find('/'));
        // Parts are escaped one by one so that the slashes between them stay slashes.
        address += "/" + Http::Escape(part);
        path.remove_prefix(std::min(path.size(), part.size() + 1));
    }
    return address;
}

// Where the disk's word does not count, by hash: content that it did not take, or none for a damaged file.
class Exceptions {
public:
    using Content = std::shared_ptr<const std::string>;

    // Three answers: nullopt means ask the disk, a null pointer means the file counts as missing,
    // and a string is the content itself. The pointer is copied under the lock, so the content
    // outlives a Remove by another thread.
    std::optional<Content> Find(const std::string& hash) {
        std::lock_guard lock(_mutex);
        auto found = _files.find(hash);
        return found == _files.end() ? std::nullopt : std::optional(found->second);
    }
    void Set(const std::string& hash, Content content) {
        std::lock_guard lock(_mutex);
        _files[hash] = std::move(content);
    }
    void Remove(const std::string& hash) {
        std::lock_guard lock(_mutex);
        _files.erase(hash);
    }
    void Clear() {
        std::lock_guard lock(_mutex);
        _files.clear();
    }

private:
    std::mutex _mutex;
    std::map<std::string, Content> _files;
} exceptions;

bool IsHere(const Bundle::File& file) {
    if (auto content = exceptions.Find(file.hash)) return *content != nullptr;
    std::error_code missing;
    // Compares the size alone, which is cheap enough to ask often. The hash is checked on arrival
    // and in ReadIntact.
    return fs::file_size(PathOfHash(file.hash), missing) == std::uintmax_t(file.size) && !missing;
}

// None for a damaged file, which is thrown away.
std::optional<std::string> ReadIntact(const Bundle& bundle, std::string_view path, const std::string& hash) {
    // A null entry falls through to the disk, where the hash decides.
    if (auto content = exceptions.Find(hash); content && *content) return **content;
    try {
        if (std::string content = Files::Read(PathOfHash(hash)); HashOf(content) == hash) return content;
    } catch (const AsyncError&) { // it has gone
    }
    Log::Warning("The download of {}/{} is damaged, and comes again", bundle.name, path);
    Files::Delete(PathOfHash(hash));
    // With this entry IsHere says no even if the delete did not take and a file of the right size
    // is still there.
    exceptions.Set(hash, nullptr);
    bundle.isKnownHere = false;
    return {};
}

}

Downloads::~Downloads() {
    // The table is global to this file and would otherwise carry its content over to a later
    // Downloads.
    exceptions.Clear();
}

std::string Downloads::Read(const CatalogueEntry& entry) {
    // Local bundles are read straight from their folder, without a hash check; remote content is
    // hashed each time it is read from disk.
    if (!entry.home->isRemote) return Files::Read(fs::path(entry.home->place) / entry.bundle / entry.file);
    if (auto content = ReadIntact(*entry.home, entry.file, entry.hash)) return std::move(*content);
    throw Damaged(AsyncError::Kind::Broken, "its download is damaged");
}

void Downloads::Check(const Bundle& bundle) {
    if (!NeedsCheck(bundle)) return;
    static std::mutex oneAtATime; // a second check would throw away what the first has fetched again
    std::lock_guard lock(oneAtATime);
    // Asked again under the lock, since another thread may have finished the check while this one
    // waited.
    if (!NeedsCheck(bundle)) return;
    // A file that is not here is not read at all; a damaged one is deleted by ReadIntact, so the
    // next Fetch brings it again.
    for (auto& [path, file] : bundle.files)
        if (!Runtime::IsHere(file) || !ReadIntact(bundle, path, file.hash)) bundle.isKnownHere = false;
    bundle.isChecked = true;
}

bool Downloads::IsHere(const Bundle& bundle) {
    if (!bundle.isRemote || bundle.isKnownHere) return true;
    // The qualified name picks the function for one file, as the member of the same name hides it.
    // Only a yes is remembered; after a no the files are looked at again.
    bundle.isKnownHere = std::ranges::all_of(bundle.files, [](auto& file) { return Runtime::IsHere(file.second); });
    return bundle.isKnownHere;
}

int64_t Downloads::SizeOf(const Bundle& bundle) {
    int64_t size = 0;
    for (auto& [path, file] : bundle.files)
        size += file.size;
    return size;
}

int64_t Downloads::SizeLeft(const Bundle& bundle) {
    if (!bundle.isRemote) return 0;
    int64_t size = 0;
    bool isWhole = true;
    for (auto& [path, file] : bundle.files)
        if (!Runtime::IsHere(file)) size += file.size, isWhole = false;
    // Sets the flag both ways, so a call also refreshes what IsHere will answer.
    bundle.isKnownHere = isWhole;
    return size;
}

void Downloads::Clear(const Bundle& bundle) {
    if (!bundle.isRemote) return;
    std::error_code ignored;
    for (auto& [path, file] : bundle.files) {
        fs::remove(PathOfHash(file.hash), ignored);
        // Content held in memory has to go as well, or IsHere would still find the file.
        exceptions.Remove(file.hash);
    }
    bundle.isKnownHere = false;
}

void Downloads::ClearAll(const Catalogue& catalogue) {
    std::error_code ignored;
    fs::remove_all(Folder(), ignored);
    exceptions.Clear();
    for (auto& bundle : catalogue.Bundles())
        bundle->isKnownHere = false;
}

void Downloads::ClearOld(std::shared_ptr<const Catalogue> catalogue) {
    // The lambda holds the catalogue, which keeps the bundles alive while the worker reads them.
    auto clear = [catalogue] {
        std::set<std::string> listed;
        for (auto& bundle : catalogue->Bundles())
            for (auto& [path, file] : bundle->files)
                listed.insert(file.hash);
        std::error_code none, ignored;
        // If the folder does not exist, the error code makes this an empty walk instead of an
        // exception.
        for (auto& entry : fs::directory_iterator(Folder(), none)) {
            bool isOld = entry.last_write_time(ignored) < fs::file_time_type::clock::now() - KeptUnlisted;
            // Left-over ".new" files match no listed hash, so they go too once they are old
            // enough.
            if (isOld && !listed.contains(entry.path().filename().string())) fs::remove(entry.path(), ignored);
        }
    };
    RunOnWorker("clear old downloads", clear, [](std::exception_ptr) {});
}

bool Downloads::IsAddress(std::string_view place) {
    return place.starts_with("http://") || place.starts_with("https://");
}

void Downloads::FetchCatalogue(const std::string& address,
                               std::function<void(const std::string&, std::exception_ptr)> done) {
    Http::Get(_work, address + "/catalogue.json")
        .Then(
            _work, [done](const std::string& text) { done(text, nullptr); },
            [done, address](const AsyncError& error) {
                Log::Warning("Cannot read the catalogue of {}: {}", address, error.what());
                done({}, std::make_exception_ptr(error));
            });
}

Async<bool> Downloads::Fetch(const Bundle& bundle) {
    if (auto running = _transfers.find(&bundle); running != _transfers.end()) return running->second->done.Result();
    // Entered in the table before Run starts, because Run erases it at its end. The local pointer
    // keeps the transfer valid for the last line even if Run finishes at once.
    auto transfer = _transfers[&bundle] = std::make_shared<Transfer>();
    StartRoutine(_work, Run(transfer, &bundle));
    return transfer->done.Result();
}

Routine Downloads::Run(std::shared_ptr<Transfer> transfer, const Bundle* bundle) {
    // Equal sizes mean that nothing is here yet, so there are no files of an earlier run to hash.
    if (SizeLeft(*bundle) == SizeOf(*bundle)) bundle->isChecked = true; // each file is, as it arrives
    std::set<std::string> hashes;                                       // files of the same content come once
    for (auto& [path, file] : bundle->files) {
        // Repeated content counts as here at once, so that the progress can reach the total. Two
        // paths with the same 100 bytes: one is queued, the other adds 100, and the end is 200, as
        // in SizeOf.
        if (Runtime::IsHere(file) || !hashes.insert(file.hash).second) {
            transfer->here += file.size;
            continue;
        }
        transfer->waiting.push_back(
            {AddressOf(*bundle, path), file.hash, file.size, Async<std::string>::Source().Result()});
    }
    for (int lane = 0; lane < Lanes; ++lane)
        StartRoutine(_work, RunLane(transfer));
    // RunLane itself raises the count, so this wait relies on StartRoutine running each lane up to
    // its first pause before it returns.
    while (transfer->lanes > 0)
        co_await NextFrame();

    // Leaves the table before the result is told, so a Fetch made in answer to it starts afresh
    // instead of joining a finished transfer.
    _transfers.erase(bundle);
    SizeLeft(*bundle); // notes whether it is whole: it may have been cleared meanwhile
    if (transfer->error)
        transfer->done.Fail(transfer->error);
    else
        transfer->done.Succeed(true);
}

// Files side by side, since most are small.
Routine Downloads::RunLane(std::shared_ptr<Transfer> transfer) {
    ++transfer->lanes;
    try {
        // An error in one lane lets the others finish their current file and take no more. It is
        // stored, not thrown on, for Run to report.
        while (!transfer->waiting.empty() && !transfer->error) {
            File file = std::move(transfer->waiting.back());
            transfer->waiting.pop_back();
            co_await FetchFile(transfer, std::move(file));
        }
    } catch (...) {
        transfer->error = std::current_exception();
    }
    --transfer->lanes;
}

Routine Downloads::FetchFile(std::shared_ptr<Transfer> transfer, File file) {
    bool isRight = false, hasDisk = true;
    // Broken content is tried again, up to three times. An error of kind Other is taken as trouble
    // with the disk: the same attempt goes on in memory, and so do later ones. Other kinds, such
    // as Network, end the file, and so does whatever FetchToMemory throws.
    for (int attempt = 0; attempt < Attempts && !isRight; ++attempt) {
        try {
            if (hasDisk) co_await FetchToDisk(transfer.get(), file, &isRight);
        } catch (...) {
            const auto kind = AsAsyncError(std::current_exception()).kind;
            if (kind == AsyncError::Kind::Broken) continue;
            if (kind != AsyncError::Kind::Other) throw;
            // The fetch to memory has to wait until after the handler, since C++ allows no
            // co_await inside a catch block.
            hasDisk = false;
        }
        if (!hasDisk) co_await FetchToMemory(file, &isRight);
    }
    if (!isRight) throw AsyncError(AsyncError::Kind::Broken, file.address + " is not what the catalogue says");
    // Moves the file from arriving to here without a pause in between, so Bytes never counts it
    // twice or not at all.
    std::erase_if(transfer->arriving, [&](const File& one) { return one.hash == file.hash; });
    transfer->here += file.size;
}

Routine Downloads::FetchToDisk(Transfer* transfer, File file, bool* isRight) {
    fs::create_directories(Folder());
    std::string whole = PathOfHash(file.hash).string();
    // Process id and counter give each attempt a file of its own. The plain hash name appears only
    // after the content has matched, so IsHere does not take a half-written file for a finished
    // one.
    std::string unchecked = fmt::format("{}.{}.{}.new", whole, getpid(), ++_fileCount);
    file.arrival = Http::Download(_work, file.address, unchecked, {.timeout = StallSeconds, .largest = file.size});
    // Replaces the record of an earlier attempt, which would otherwise count towards the progress
    // as well.
    std::erase_if(transfer->arriving, [&](const File& one) { return one.hash == file.hash; });
    transfer->arriving.push_back(file);
    co_await file.arrival;
    *isRight = co_await OnWorker("check " + file.address, [hash = file.hash, whole, unchecked] {
        bool matches = HashOf(Files::Read(unchecked)) == hash;
        if (matches)
            fs::rename(unchecked, whole);
        else
            fs::remove(unchecked);
        return matches;
    });
    // Lifts a null entry left by ReadIntact; otherwise the good file would still count as missing.
    if (*isRight) exceptions.Remove(file.hash);
}

Routine Downloads::FetchToMemory(File file, bool* isRight) {
    const Http::Options options{.timeout = MemorySeconds, .largest = file.size};
    auto content = std::make_shared<const std::string>(co_await Http::Get(_work, file.address, options));
    *isRight =
        co_await OnWorker("check " + file.address, [content, hash = file.hash] { return HashOf(*content) == hash; });
    // From here on IsHere and ReadIntact use this copy in place of the disk, until it is cleared
    // or a later download to disk replaces it.
    if (*isRight) exceptions.Set(file.hash, std::move(content));
}

int64_t Downloads::Transfer::Bytes() const {
    // With 300 bytes here and a file of 200 half arrived, this gives 400.
    double bytes = double(here);
    for (const File& file : arriving)
        bytes += double(file.arrival.Progress()) * double(file.size);
    return int64_t(bytes);
}

Async<Assets::DownloadProgress> Downloads::Fetch(std::vector<const Bundle*> bundles, Owner& owner,
                                                 std::function<void(const Assets::DownloadProgress&)> onProgress) {
    Async<Assets::DownloadProgress>::Source source;
    // A label may also stand in a bundle that came long ago: that one is no part of the progress.
    auto isHere = [](const Bundle* bundle) { return IsHere(*bundle); };
    // With one bundle of 500 here and one of 200 to come, progress runs from 0 to 200, not from
    // 500 to 700. If all are here the list stays, so the result still carries their sizes.
    if (bundles.size() > 1 && !std::all_of(bundles.begin(), bundles.end(), isHere)) std::erase_if(bundles, isHere);
    StartRoutine(_work, Watch(std::move(bundles), &owner, std::move(onProgress), source));
    return source.Result();
}

Routine Downloads::Watch(std::vector<const Bundle*> bundles, Ref<Owner> owner,
                         std::function<void(const Assets::DownloadProgress&)> onProgress,
                         Async<Assets::DownloadProgress>::Source done) {
    // No real count is -1, so the first tell gets through even at 0 bytes.
    Assets::DownloadProgress told{-1, 0};
    auto tell = [&] {
        Assets::DownloadProgress now = ProgressOf(bundles);
        if (now.bytes == told.bytes) return;
        told = now;
        done.SetProgress(now.Fraction());
        // Once the owner has gone its callback is skipped, while the transfer goes on.
        if (owner && onProgress) Guarded(owner.Get(), "a download's progress", [&] { onProgress(now); });
    };
    try {
        // Bundles come one after another, but each report covers all of them.
        for (const Bundle* bundle : bundles) {
            if (IsHere(*bundle)) continue;
            auto arrival = Fetch(*bundle);
            for (; !arrival.IsDone(); co_await NextFrame())
                tell();
            // Already done at this point; waiting on it throws a failure into the handler below.
            co_await arrival;
        }
        // Reports the last bytes, and fills `told` when nothing had to be fetched.
        tell();
        done.Succeed(told);
    } catch (...) {
        done.Fail(std::current_exception());
    }
}

Assets::DownloadProgress Downloads::ProgressOf(const std::vector<const Bundle*>& bundles) const {
    Assets::DownloadProgress progress;
    for (const Bundle* bundle : bundles) {
        int64_t size = SizeOf(*bundle);
        progress.total += size;
        auto transfer = _transfers.find(bundle);
        // A running transfer knows its partial files; for the rest the disk is asked, file by
        // file.
        progress.bytes += transfer != _transfers.end() ? transfer->second->Bytes() : size - SizeLeft(*bundle);
    }
    return progress;
}

}
