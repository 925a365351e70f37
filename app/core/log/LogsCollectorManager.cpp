/*
 * Keeps log entries with their times and uploads them as text at the press of a button. The
 * button's component locks itself, hands the manager a callback and shows the word that comes
 * back, then unlocks. Upload calls back after a failure as well, or the button would stay locked.
 */
#include "app/core/log/LogsCollectorManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "runtime/data/JsonFields.h"
#include "runtime/device/Device.h"
#include "runtime/net/Http.h"
#include "runtime/templates/Expose.h"

namespace App {

REGISTER_SERVICE(App, LogsCollectorManager)
EXPOSE(LogsCollectorAccessor, Component, _label, SendToServer)

namespace {

constexpr std::chrono::minutes KeptFor(3);
constexpr double ResultShown = 5; // seconds

struct LogsUploadResponse {
    std::string Message, Url;
};
JSON_FIELDS(LogsUploadResponse, Optional("message", &LogsUploadResponse::Message),
            Optional("file_url", &LogsUploadResponse::Url))

}

void LogsCollectorManager::ProcessLogEntry(std::string condition, std::string stackTrace, LogType type) {
    _logEntries.push_back({Time::UtcNow(), std::move(condition), std::move(stackTrace), type});
}

void LogsCollectorManager::ClearOld() {
    const Utc oldest = Time::UtcNow() - KeptFor;
    // At 12:10:00 an entry of 12:07:00 goes and one of 12:07:01 stays.
    std::erase_if(_logEntries, [&](const LogEntry& entry) { return entry.Time <= oldest; });
}

// The payload is taken by value, so the routine has its own copy while it waits for the server.
Routine LogsCollectorManager::Upload(std::string payload, std::function<void(std::string_view)> onResult) {
    // Stays "ERROR" unless the try block runs to its end; both words are literals, so the view
    // stays valid.
    std::string_view result = "ERROR";
    try {
        Http::Options options;
        options.headers = {{"Content-Type", "application/json"}, {"x-api-key", _hosts->LogServiceKey}};
        const std::string text = co_await Http::Post(*this, _hosts->LogService + "/upload-log", payload, options);
        const auto response = FromJson<LogsUploadResponse>(Json::Parse(text));
        if (!response.Url.empty()) Device::SetClipboard(response.Url);
        InnerLog(*this, "{}", text);
        result = "COPIED";
    } catch (const std::exception& error) {
        Log::Error("the log cannot be uploaded: {}", error.what());
    }
    onResult(result);
}

void LogsCollectorAccessor::SendToServer() {
    // Tests and sets in one step: presses during an upload, or while its result is shown, do
    // nothing.
    if (std::exchange(_locked, true)) return;
    _label->SetText("sending");
    // The result is copied into a string because Show goes on after this callback has returned.
    _logsCollectorManager->SendRecentToServer(
        Bound(*this, [this](std::string_view result) { StartRoutine(Show(std::string(result))); }));
}

Routine LogsCollectorAccessor::Show(std::string result) {
    _label->SetText(result);
    co_await Seconds(ResultShown);
    _label->SetText("UPLOAD");
    _locked = false;
}

}
