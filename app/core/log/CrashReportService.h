// Tells the game's analytics of exceptions that nobody caught.
#pragma once

#include "app/core/log/LogsCollectorManager.h"
#include "runtime/streams/Container.h"

namespace App {

class IBIManager;

class CrashReportService {
public:
    using LogType = LogsCollectorManager::LogType;

    // Only exceptions are reported. Without a stack trace, it is the caller's.
    void LogErrorCallback(std::string_view condition, std::string stackTrace, LogType type);

private:
    Injected<IBIManager> _biManager;
};

}
