/*
 * Reads and writes whole files. Read works on the caller's thread, Write on a worker, which fills
 * a file of another name and then renames it to the wanted one. Exists and Delete ignore errors of
 * the file system, while Read and the work of Write throw.
 */
#include "runtime/device/Files.h"

#include <fmt/format.h>

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace Runtime::Files {

namespace fs = std::filesystem;

std::string CacheFolder() {
    if (const char* cache = std::getenv("XDG_CACHE_HOME"); cache && *cache == '/')
        return std::string(cache) + "/lumaveil";
    if (const char* home = std::getenv("HOME"); home && *home) return std::string(home) + "/.cache/lumaveil";
    return (fs::temp_directory_path() / "lumaveil").string();
}

bool Exists(const std::string& file) {
    std::error_code unknown;
    return fs::is_regular_file(file, unknown);
}

std::string Read(const std::string& file) {
    std::error_code fault;
    const auto size = fs::file_size(file, fault);
    std::ifstream stream(file, std::ios::binary);
    // After a fault the size is the largest number there is, so it must not become the length.
    std::string content(fault ? 0 : size, '\0');
    if (fault || !stream.read(content.data(), std::streamsize(size)))
        throw AsyncError(AsyncError::Kind::Missing, file + " cannot be read");
    return content;
}

Async<bool> Write(std::string file, std::string content) {
    std::string what = "write " + file;
    return OnWorker(std::move(what), [file = std::move(file), content = std::move(content)] {
        static std::atomic<int> count = 0;
        // The number gives each write of this process a file of its own, so two workers saving the
        // same file do not mix their bytes.
        std::string unfinished = fmt::format("{}.{}.new", file, ++count);
        fs::create_directories(fs::path(file).parent_path());
        std::ofstream stream(unfinished, std::ios::binary);
        stream.write(content.data(), std::streamsize(content.size()));
        // Closing flushes what is buffered, so a full disk shows in the stream's state before the
        // old file is replaced.
        stream.close();
        if (!stream) {
            Delete(unfinished);
            throw std::runtime_error(file + " cannot be written");
        }
        fs::rename(unfinished, file);
        return true;
    });
}

void Delete(const std::string& file) {
    std::error_code missing;
    fs::remove(file, missing);
}

}
