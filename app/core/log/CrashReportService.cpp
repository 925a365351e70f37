/*
 * Lets only exceptions through, writes them to the log and sends them to analytics as JSON. A
 * missing stack trace is filled in first, so both get the same one.
 */
#include "app/core/log/CrashReportService.h"

#include "app/core/start/Services.h"
#include "app/core/texts/RichText.h"
#include "app/net/analytics/IBIManager.h"
#include "runtime/core/Log.h"
#include "runtime/data/Json.h"

#include <execinfo.h>

namespace App {

REGISTER_SERVICE(App, CrashReportService)

namespace {

std::string CurrentStackTrace() {
    std::array<void*, 32> calls;
    const int count = backtrace(calls.data(), int(calls.size()));
    // One allocated block holds the pointers and the texts, so a single free releases them all. It
    // is null if memory runs out, and the trace then stays empty.
    const std::unique_ptr<char*, decltype(&std::free)> names(backtrace_symbols(calls.data(), count), &std::free);
    std::string trace;
    // Starts at 1 to leave out the frame of this function itself.
    for (int i = 1; names && i < count; ++i)
        trace.append(names.get()[i]).append("\n");
    return trace;
}

}

void CrashReportService::LogErrorCallback(std::string_view condition, std::string stackTrace, LogType type) {
    if (type != LogType::Exception) return;
    if (stackTrace.empty()) stackTrace = CurrentStackTrace();
    Log::Error("{}\nType = Exception, Condition = {}\nStackTrace = {}",
               Utils_StringHexCodes::Color("CrashReportService:", {0, 1, 1}), condition, stackTrace);
    Json report = Json::Object();
    report.Set("message", Json::Of(condition));
    report.Set("trace", Json::Of(stackTrace));
    // Sent as a number, so reordering LogType changes what is reported.
    report.Set("type", Json::Of(int(type)));
    _biManager->SendBIEvent(BiCommands::CrashedEvent, "", report.View().Write());
}

}
