/*
 * Hands each line to the newest Capture, to every Tail and to one spdlog logger, which writes to
 * standard error and, after ToFile, to a rotating file. Captures and tails enter themselves in
 * shared lists when they are made and leave them when they end. One mutex guards these lists and
 * the lines they collect.
 */
#include "runtime/core/Log.h"

#include "runtime/core/LogFiles.h"
#include "runtime/core/LogTail.h"

#include <spdlog/sinks/rotating_file_sink.h>
#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

#include <filesystem>
#include <mutex>
#include <utility>
#include <vector>

namespace Runtime::Log {

struct Capture::Data {
    std::vector<std::pair<Level, std::string>> lines;
};

namespace {

// 2 MiB a file, so the current one and two old ones take about 6 MiB.
constexpr std::size_t FileSize = 2 << 20;
constexpr std::size_t OldFiles = 2;

std::mutex mutex;
std::vector<Capture::Data*> captures; // the newest takes everything
std::vector<Tail*> tails;

spdlog::logger& Logger() {
    // Never destroyed: what ends after it may still have something to say.
    static auto* logger = [] {
        auto* made = new spdlog::logger("game", std::make_shared<spdlog::sinks::stderr_color_sink_mt>());
        made->set_pattern("%H:%M:%S.%e %^%L%$ %v");
        made->flush_on(spdlog::level::warn);
        return made;
    }();
    return *logger;
}

spdlog::level::level_enum ToSpd(Level level) {
    constexpr spdlog::level::level_enum levels[] = {spdlog::level::debug, spdlog::level::info, spdlog::level::warn,
                                                    spdlog::level::err};
    // Indexed by Level, so both must keep the same order.
    return levels[int(level)];
}

}

void Write(Level level, std::string_view message) {
    std::lock_guard lock(mutex);
    if (!captures.empty()) captures.back()->lines.emplace_back(level, message);
    for (Tail* tail : tails)
        tail->Add(level, message);
    // Standard error is the first sink, so a second one means that ToFile was called. While a
    // capture lives, the logger gets the line only if there is a file.
    const bool hasFile = Logger().sinks().size() > 1;
    if (captures.empty() || hasFile) Logger().log(ToSpd(level), message);
}

void SetLevel(Level least) {
    Logger().set_level(ToSpd(least));
}

bool Writes(Level level) {
    std::lock_guard lock(mutex);
    // Captures and tails take lines of every level; SetLevel limits the logger alone.
    return !captures.empty() || !tails.empty() || Logger().should_log(ToSpd(level));
}

void ToFile(std::string_view path) {
    std::lock_guard lock(mutex);
    // Opened before the logger is touched: if this throws, the logger stays as it was.
    auto file = std::make_shared<spdlog::sinks::rotating_file_sink_mt>(std::string(path), FileSize, OldFiles);
    file->set_pattern("%Y-%m-%d %H:%M:%S.%e %L %v");
    Logger().sinks().front()->set_level(spdlog::level::err);
    Logger().sinks().push_back(std::move(file));
    Logger().flush_on(spdlog::level::info); // it is never closed
}

void ClearFiles() {
    std::lock_guard lock(mutex);
    std::error_code missing;
    for (auto& sink : Logger().sinks())
        if (auto* file = dynamic_cast<spdlog::sinks::rotating_file_sink_mt*>(sink.get())) {
            // Lines still in the buffer would otherwise land in the emptied file later.
            file->flush();
            std::filesystem::resize_file(file->filename(), 0, missing); // it goes on at the end, wherever that is
            for (std::size_t age = 1; age <= OldFiles; ++age)
                std::filesystem::remove(file->calc_filename(file->filename(), age), missing);
        }
}

Tail::Tail(std::size_t length) : _length(length) {
    std::lock_guard lock(mutex);
    tails.push_back(this);
}

Tail::~Tail() {
    std::lock_guard lock(mutex);
    std::erase(tails, this);
}

// Write calls this with the mutex held, so it must not lock again.
void Tail::Add(Level level, std::string_view message) {
    if (_lines.size() >= _length) _lines.pop_front();
    _lines.push_back({level, std::string(message)});
    ++_count;
}

std::deque<Tail::Line> Tail::Lines() const {
    std::lock_guard lock(mutex);
    return _lines;
}

Capture::Capture() : _data(new Data) {
    std::lock_guard lock(mutex);
    captures.push_back(_data);
}

Capture::~Capture() {
    std::lock_guard lock(mutex);
    std::erase(captures, _data);
    delete _data;
}

bool Capture::Has(std::string_view part) const {
    // No lock here: Text takes it, and the mutex is not recursive.
    return Text().find(part) != std::string::npos;
}

int Capture::Count(Level level) const {
    std::lock_guard lock(mutex);
    return int(
        std::count_if(_data->lines.begin(), _data->lines.end(), [&](auto& line) { return line.first == level; }));
}

std::string Capture::Text() const {
    std::lock_guard lock(mutex);
    std::string text;
    // An error "disk full" becomes "ERROR disk full"; other levels have no prefix.
    for (auto& [level, line] : _data->lines)
        text += (level == Level::Error ? "ERROR " : "") + line + "\n";
    return text;
}

}
