/*
 * Carries out HTTP requests on a background thread and delivers their results on the main thread.
 * A request becomes a Transfer, which Send ties to its owner and puts into a queue under a lock.
 * The network thread takes it from there, prepares a libcurl handle and drives it together with
 * the others until Finish turns the outcome into text, a file or an error. Cancelling merely sets
 * a flag and wakes the thread; the end still comes through the same path, so the result's source
 * is settled then too.
 */
#include "runtime/net/Http.h"

#include "runtime/core/World.h"
#include "runtime/net/Curl.h"

#include <curl/curl.h>
#include <fmt/format.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <thread>

namespace Runtime::Http {

namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;
using Kind = AsyncError::Kind;

namespace {

constexpr long MaxRedirects = 10;
// Limits a download to about 100 progress messages, however often libcurl reports.
constexpr float ProgressStep = 0.01f;

// One request. Its members belong to the network thread while it runs; `done` is called on the main thread.
struct Transfer {
    std::string url;
    Options options;
    std::optional<std::string> body; // of a POST
    fs::path file;                   // none: received into memory
    std::function<void(std::string, std::exception_ptr)> done;
    std::function<void(float)> progress;
    std::unique_ptr<World::Pending> pending;

    // Set from outside the network thread while that one reads it, hence atomic.
    std::atomic<bool> isCancelled = false;

    std::string received;
    // Counted as OnData gets them, after decompression, so a small packed reply cannot grow past
    // the limit unnoticed.
    int64_t unpacked = 0; // bytes
    fs::path partFile;
    std::ofstream part;
    curl_slist* headers = nullptr;
    std::array<char, CURL_ERROR_SIZE> message{};
    Clock::time_point lastByte = Clock::now();
    curl_off_t bytes = 0;
    float told = 0;
    bool hasStalled = false;

    bool IsTooLarge() const { return unpacked > options.largest; }
};

// Returning another number than size makes libcurl stop with CURLE_WRITE_ERROR. KindOf later tells
// a reply that is too large from a file that could not be written.
std::size_t OnData(char* data, std::size_t, std::size_t size, void* user) noexcept {
    auto& transfer = *static_cast<Transfer*>(user);
    try {
        transfer.unpacked += int64_t(size);
        if (transfer.IsTooLarge()) return 0;
        if (transfer.file.empty())
            transfer.received.append(data, size);
        else if (!transfer.part.write(data, std::streamsize(size)))
            return 0;
        return size;
    } catch (...) {
        return 0;
    }
}

// Anything but 0 aborts the transfer with CURLE_ABORTED_BY_CALLBACK. Libcurl also calls this while
// no data comes, which is what lets cancelling and stalls be noticed.
int OnProgress(void* user, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) noexcept {
    auto& transfer = *static_cast<Transfer*>(user);
    if (transfer.isCancelled) return 1;
    // Requests into memory have a limit for their whole duration instead, and report no progress.
    if (transfer.file.empty()) return 0;
    if (now != transfer.bytes) {
        transfer.bytes = now;
        transfer.lastByte = Clock::now();
    }
    // Measured from the last change in the byte count, not from the start: with a timeout of 30
    // seconds a download may take ten minutes, as long as no gap exceeds 30.
    transfer.hasStalled =
        std::chrono::duration<double>(Clock::now() - transfer.lastByte).count() > transfer.options.timeout;
    // The total is 0 while the size is unknown, and then nothing is told. After 0.50 the next
    // message comes at 0.51 or later.
    if (float part = total > 0 ? float(now) / float(total) : 0; part >= transfer.told + ProgressStep) {
        transfer.told = part;
        try {
            // Takes a copy of the function, because the transfer may be gone when the main thread
            // gets to it.
            PostToMain([tell = transfer.progress, part] { tell(part); });
        } catch (...) {
            return 1;
        }
    }
    return transfer.hasStalled;
}

// All requests run on one thread.
class Network {
public:
    static Network& Get() {
        static Network network;
        return network;
    }

    void Start(std::shared_ptr<Transfer> transfer) {
        // The lock guards _waiting alone. The wakeup ends the thread's poll, or its next one if it
        // is not polling yet, so a new request does not wait for the interval to pass.
        std::lock_guard lock(_mutex);
        _waiting.push_back(std::move(transfer));
        curl_multi_wakeup(_multi);
    }
    void Wake() { curl_multi_wakeup(_multi); }

private:
    Network() {
        StartCurl();
        _multi = curl_multi_init();
        // Started last, since Run uses the handle at once.
        _thread = std::thread([this] { Run(); });
    }
    // The order matters: the flag first, so that the woken thread sees it, and the cleanup only
    // after the join, because the thread uses _multi until its end.
    ~Network() {
        _isStopping = true;
        Wake();
        _thread.join();
        curl_multi_cleanup(_multi);
    }

    void Run() {
        while (!_isStopping) {
            Begin();
            int running = 0;
            curl_multi_perform(_multi, &running);
            int left = 0;
            while (CURLMsg* message = curl_multi_info_read(_multi, &left))
                if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
            curl_multi_poll(_multi, nullptr, 0, running ? 50 : 1000, nullptr); // 50 ms: to notice a stall
        }
        // Requests still in the queue are taken in as well, so that they and the running ones all
        // get an end, reported as cancelled.
        Begin();
        while (!_running.empty())
            Finish(_running.begin()->first, CURLE_ABORTED_BY_CALLBACK);
    }

    void Begin() {
        std::vector<std::shared_ptr<Transfer>> waiting;
        {
            std::lock_guard lock(_mutex);
            // Swapped out under the lock and prepared without it, so callers of Start never wait
            // for files being opened.
            waiting.swap(_waiting);
        }
        for (auto& transfer : waiting) {
            CURL* handle = MakeCurl(transfer->url);
            // Entered before Prepare, because Finish looks the transfer up here even when
            // preparing fails.
            _running[handle] = transfer;
            if (!Prepare(handle, *transfer))
                Finish(handle, CURLE_WRITE_ERROR);
            else
                curl_multi_add_handle(_multi, handle);
        }
    }

    // False if the part file cannot be opened. Libcurl keeps plain pointers to the transfer's
    // buffers and body, so the transfer must outlive the handle; _running and then Finish hold it
    // that long.
    static bool Prepare(CURL* handle, Transfer& transfer) {
        auto set = [&](CURLoption option, auto value) { curl_easy_setopt(handle, option, value); };
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, MaxRedirects);
        set(CURLOPT_FAILONERROR, 1L);
        set(CURLOPT_ACCEPT_ENCODING, "");
        set(CURLOPT_ERRORBUFFER, transfer.message.data());
        // At least 1, because libcurl does not take 0 as a short limit: 0.0004 seconds would be
        // cut to 0 and lift the limit on the whole request.
        const long milliseconds = std::max(1L, long(transfer.options.timeout * 1000));
        set(CURLOPT_CONNECTTIMEOUT_MS, milliseconds);
        if (transfer.file.empty()) set(CURLOPT_TIMEOUT_MS, milliseconds);
        if (transfer.body) {
            set(CURLOPT_POST, 1L);
            set(CURLOPT_POSTFIELDS, transfer.body->data());
            set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(transfer.body->size()));
        }
        for (auto& [name, value] : transfer.options.headers)
            transfer.headers = curl_slist_append(transfer.headers, fmt::format("{}: {}", name, value).c_str());
        set(CURLOPT_HTTPHEADER, transfer.headers);
        set(CURLOPT_WRITEFUNCTION, &OnData);
        set(CURLOPT_WRITEDATA, &transfer);
        set(CURLOPT_XFERINFOFUNCTION, &OnProgress);
        set(CURLOPT_XFERINFODATA, &transfer);

        if (transfer.file.empty()) return true;
        // Gives each download its own part file, such as a.zip.part0 and a.zip.part1, even if two
        // have the same destination. It lies beside the destination, so that renaming it stays
        // within one directory.
        static std::atomic<unsigned> number = 0;
        transfer.partFile = transfer.file;
        transfer.partFile += fmt::format(".part{}", number++);
        // Not looked at: if the directory could not be made, opening the file fails below.
        std::error_code error;
        if (transfer.file.has_parent_path()) fs::create_directories(transfer.file.parent_path(), error);
        transfer.part.open(transfer.partFile, std::ios::binary);
        // Time spent in the queue shall not count as a stall.
        transfer.lastByte = Clock::now();
        return transfer.part.is_open();
    }

    void Finish(CURL* handle, CURLcode result) {
        auto transfer = std::move(_running.extract(handle).mapped());
        long status = 0;
        // Must come before the cleanup, which ends the handle; the headers are freed after it, as
        // the handle still refers to them.
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        curl_multi_remove_handle(_multi, handle);
        curl_easy_cleanup(handle);
        curl_slist_free_all(transfer->headers);

        std::exception_ptr error;
        // Asked first, since a cancelled transfer may have ended with any result, even success.
        if (transfer->isCancelled)
            error = Error(*transfer, Kind::Cancelled, "cancelled");
        else if (result != CURLE_OK)
            error = Error(*transfer, KindOf(*transfer, result, status), Text(*transfer, result));
        else if (status < 200 || status > 299)
            error = Error(*transfer, Kind::Network, fmt::format("status {}", status));
        // Keep runs after errors too, to remove the part. Its own failure is reported only if
        // nothing went wrong before.
        if (!transfer->file.empty() && !Keep(*transfer, !error) && !error)
            error = Error(*transfer, Kind::Other, "the file cannot be written");
        // The function holds the Request, which holds this transfer in turn. Moving it into the
        // task breaks that circle, so both can be freed once it has run.
        PostToMain([done = std::move(transfer->done), received = std::move(transfer->received), error]() mutable {
            done(std::move(received), error);
        });
        transfer->pending.reset(); // after the result is on its way
    }

    // Renames the part that is whole, removes any other.
    static bool Keep(Transfer& transfer, bool isWhole) {
        // Closing writes out what is still buffered, and a full disk may show only then. So the
        // stream's state is tested afterwards.
        transfer.part.close();
        std::error_code error;
        if (isWhole && transfer.part) {
            fs::rename(transfer.partFile, transfer.file, error);
            if (!error) return true;
        }
        fs::remove(transfer.partFile, error);
        return false;
    }

    // The transfer's own marks come before libcurl's result, which is ambiguous: a stall ends as
    // CURLE_ABORTED_BY_CALLBACK and would otherwise pass for a cancellation.
    static Kind KindOf(const Transfer& transfer, CURLcode result, long status) {
        if (transfer.IsTooLarge()) return Kind::Broken;
        if (transfer.hasStalled || result == CURLE_OPERATION_TIMEDOUT) return Kind::TimedOut;
        // 404 and 410 say that the thing is not there; other refusals, such as 500, count as
        // trouble with the network.
        if (result == CURLE_HTTP_RETURNED_ERROR) return status == 404 || status == 410 ? Kind::Missing : Kind::Network;
        if (result == CURLE_UNSUPPORTED_PROTOCOL || result == CURLE_URL_MALFORMAT) return Kind::Broken;
        if (result == CURLE_WRITE_ERROR) return Kind::Other;
        if (result == CURLE_ABORTED_BY_CALLBACK) return Kind::Cancelled;
        return Kind::Network;
    }
    static std::string Text(const Transfer& transfer, CURLcode result) {
        if (transfer.IsTooLarge()) return "larger than it may be";
        if (transfer.hasStalled) return "stalled";
        // Libcurl does not fill the buffer for every error; its general text stands in then.
        return transfer.message[0] ? transfer.message.data() : curl_easy_strerror(result);
    }
    // Without the query, which may hold a secret.
    static std::exception_ptr Error(const Transfer& transfer, Kind kind, const std::string& what) {
        return std::make_exception_ptr(
            AsyncError(kind, fmt::format("{}: {}", transfer.url.substr(0, transfer.url.find('?')), what)));
    }

    CURLM* _multi;
    std::mutex _mutex;
    std::vector<std::shared_ptr<Transfer>> _waiting;
    // Touched by the network thread alone, so it needs no lock.
    std::map<CURL*, std::shared_ptr<Transfer>> _running;
    std::atomic<bool> _isStopping = false;
    std::thread _thread;
};

// Lets the owner's end cancel the request.
struct Request : OwnedLink {
    Request(Owner& owner, std::shared_ptr<Transfer> transfer) : transfer(std::move(transfer)) { AttachTo(owner); }
    void OnOwnerEnded() noexcept override {
        transfer->isCancelled = true;
        Network::Get().Wake();
    }
    std::shared_ptr<Transfer> transfer;
};

Async<std::string> Send(Owner& owner, std::shared_ptr<Transfer> transfer) {
    Async<std::string>::Source source;
    transfer->pending = std::make_unique<World::Pending>(transfer->url.substr(0, transfer->url.find('?')));
    transfer->progress = [source](float part) { source.SetProgress(part); };
    // Set before Start, after which the transfer belongs to the network thread. The file name is
    // copied, since the transfer is moved away.
    transfer->done = [source, request = std::make_shared<Request>(owner, transfer),
                      file = transfer->file.string()](std::string received, std::exception_ptr error) {
        // From here on the owner's end no longer concerns this request.
        request->Detach();
        if (error)
            source.Fail(error);
        else
            source.Succeed(file.empty() ? std::move(received) : file);
    };
    Network::Get().Start(std::move(transfer));
    return source.Result();
}

std::shared_ptr<Transfer> Make(std::string url, Options options) {
    auto transfer = std::make_shared<Transfer>();
    transfer->url = std::move(url);
    transfer->options = std::move(options);
    return transfer;
}

}

Async<std::string> Get(Owner& owner, std::string url, Options options) {
    return Send(owner, Make(std::move(url), std::move(options)));
}

Async<std::string> Post(Owner& owner, std::string url, std::string body, Options options) {
    auto transfer = Make(std::move(url), std::move(options));
    transfer->body = std::move(body);
    return Send(owner, std::move(transfer));
}

Async<std::string> Download(Owner& owner, std::string url, std::string file, Options options) {
    auto transfer = Make(std::move(url), std::move(options));
    transfer->file = std::move(file);
    return Send(owner, std::move(transfer));
}

// For one part of an address, not a whole one, as separators are escaped too: "a b&c" becomes
// "a%20b%26c".
std::string Escape(std::string_view part) {
    if (part.empty()) return {}; // the library would look for its end
    const std::unique_ptr<char, void (*)(void*)> escaped(curl_easy_escape(nullptr, part.data(), int(part.size())),
                                                         curl_free);
    if (!escaped) throw std::bad_alloc();
    return escaped.get();
}

}
