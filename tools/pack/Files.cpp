/*
 * Reads and writes whole files, clears a folder of what is no longer wanted, and spreads numbered
 * jobs over threads. Writing leans on reading: a file of the right size is read back and compared
 * before it is replaced.
 */
#include "tools/pack/Files.h"

#include <atomic>
#include <exception>
#include <fstream>
#include <iterator>
#include <mutex>
#include <thread>
#include <vector>

namespace Pack {

std::string ReadFile(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    std::string content{std::istreambuf_iterator<char>(stream), {}};
    if (!stream) throw SourceError(file, "cannot be read");
    return content;
}

void WriteFile(const fs::path& file, std::string_view content) {
    std::error_code none;
    // The size comes first, so a file is read only when it could be the same; a missing one gives
    // an error here and is written.
    if (fs::file_size(file, none) == content.size() && !none && ReadFile(file) == content) return;
    fs::create_directories(file.parent_path());
    static std::atomic<int> count = 0; // two may write the same file side by side
    fs::path temporary = file;
    temporary += "." + std::to_string(++count) + ".new";
    std::ofstream stream(temporary, std::ios::binary);
    stream.write(content.data(), std::streamsize(content.size()));
    // Closing flushes, so a full disk shows in the check below, before the rename replaces the old
    // file.
    stream.close();
    if (!stream) throw SourceError(temporary, "cannot be written");
    fs::rename(temporary, file);
}

void RemoveOthers(const fs::path& folder, const std::set<std::string>& wanted) {
    // Collected first, since removing files during the walk could change what the iterator meets.
    std::vector<fs::path> others;
    for (auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && !wanted.contains(entry.path().lexically_relative(folder).generic_string()))
            others.push_back(entry.path());
    for (auto& file : others)
        fs::remove(file);
}

void InParallel(std::size_t count, const std::function<void(std::size_t)>& work) {
    std::atomic<std::size_t> next = 0;
    std::exception_ptr failure;
    std::mutex failing;
    auto run = [&] {
        for (std::size_t index; (index = next++) < count;) {
            try {
                work(index);
            } catch (...) {
                std::lock_guard lock(failing);
                if (!failure) failure = std::current_exception();
                // The other threads then find no more work; jobs already begun still run to their
                // end.
                next = count;
            }
        }
    };
    std::vector<std::jthread> threads;
    std::size_t cores = std::max(1u, std::thread::hardware_concurrency());
    // The calling thread works too: 8 cores and 3 jobs start 2 threads.
    for (std::size_t i = 1; i < std::min(cores, count); ++i)
        threads.emplace_back(run);
    run();
    // Joins the threads; only then can `failure` be read without the lock.
    threads.clear();
    if (failure) std::rethrow_exception(failure);
}

}
