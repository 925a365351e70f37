// Recent log lines for testers, who can send them to the log service. Nothing collects them yet.
#pragma once

#include "app/Runtime.h"
#include "app/core/config/HostsConfig.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"

namespace App {

class LogsCollectorManager : public Owner {
public:
    enum class LogType { Error, Assert, Warning, Log, Exception };
    struct LogEntry {
        Utc Time;
        std::string Condition, StackTrace;
        LogType Type;
    };

    void ProcessLogEntry(std::string condition, std::string stackTrace, LogType type);
    void ClearOld(); // what is three minutes old
    const std::vector<LogEntry>& LogEntries() const { return _logEntries; }

    // The log service has no agreed format for them: nobody is called back.
    void SendRecentToServer(const std::function<void(std::string_view)>&) {}
    // Tells "COPIED" when the uploaded file's address is in the clipboard, otherwise "ERROR".
    Routine Upload(std::string payload, std::function<void(std::string_view)> onResult);

private:
    Injected<HostsConfig> _hosts;
    std::vector<LogEntry> _logEntries;
};

// The button for that, on a debug view.
class LogsCollectorAccessor : public Component {
public:
    void SendToServer();

private:
    Routine Show(std::string result);

    Ref<Text> _label;
    Injected<LogsCollectorManager> _logsCollectorManager;
    bool _locked = false;
};

}
