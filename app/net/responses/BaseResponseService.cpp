/*
 * Turns server messages and tester texts into models on one worker lane and gives each result back
 * to its service. Deserialize and LogAnswer wrap their input in an Answer and queue it; Work logs
 * and reads it, then Finish passes on the model or reports that there is none. What Work needs
 * from the service is copied when the Answer is built, so Work itself does not touch the service.
 * One lane serves all commands, so a slow answer holds back those behind it.
 */
#include "app/net/responses/BaseResponseService.h"

#include "app/net/WithoutSecrets.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/core/Async.h"
#include "runtime/core/Log.h"

namespace App {

namespace {

// Only LogResponse skips these. An answer whose service has a property name is also logged by
// Work, and that line does not look here.
constexpr std::array<std::string_view, 3> QuietCommands = {ServerCommands::RoomKeepAlive, "GET_GLOBAL_JACKPOT",
                                                           "GET_JACKPOTS"};

// All that the server says is read here, so that a newer answer never overtakes an older one. It ends with the world,
// and so does what it has not delivered.
struct AnswerLane final : FrameSystem {
    // The lane needs no work per frame. It is a system only so that the world owns it.
    void OnStep(FrameStep) override {}
    WorkerLane lane{"answers of the game server"};
};
WorkerLane& Lane() {
    return World::Get().System<AnswerLane>().lane;
}

void LogResponse(std::string_view command, JsonView payload) {
    if (std::find(QuietCommands.begin(), QuietCommands.end(), command) != QuietCommands.end()) return;
    // Asked before the payload is written out, so that a silent log costs no serialization.
    if (!Log::Writes(Log::Level::Info)) return;
    static thread_local std::string line; // keeps its memory
    line.assign("<Color=#FF00FFFF>Response</Color>: <Color=#00FFFFFF>").append(command).append("</Color> - ");
    if (payload.Count() == 0)
        line += "<Color=#FF0000FF>EMPTY JSON!</Color>";
    else {
        line += "<Color=#FFEB04FF>";
        payload.WriteTo(line);
        line = WithoutSecrets(std::move(line));
        line += "</Color>";
    }
    Log::Write(Log::Level::Info, line);
}

}

// One answer on its way from the wire, or from a tester's text, to its service.
class Answer final : public WorkerLane::Job {
public:
    Answer(ResponseServiceBase* service, ServerClient::Message message)
        : _service(service), _message(std::move(message)) {
        // With no service, _read stays null: Work only logs, Read makes no model and Finish
        // returns at once.
        if (!service) return;
        _read = service->_read;
        _propertyName = service->_propertyName;
    }
    Answer(ResponseServiceBase& service, std::string json) : Answer(&service, ServerClient::Message()) {
        _json = std::move(json);
        _isText = true;
    }

    void Work() noexcept override {
        // Work is noexcept, so an exception that left it would end the program. One caught here
        // leaves _model empty, and Finish then calls OnUnreadable.
        try {
            if (!_isText) {
                LogResponse(_message.command, _message.parameters);
                // With no key to wrap around it, the payload is read as it came, without a detour
                // through text.
                if (_propertyName.empty()) return Read(_message.parameters);
            }
            const std::string text = Text();
            if (!_propertyName.empty()) Log::Info("{}", WithoutSecrets(text));
            Read(JsonDocument(text));
        } catch (const std::exception& error) {
            Log::Error("{}",
                       WithoutSecrets(fmt::format("Response deserialization error: {} \n {}", error.what(), Text())));
        }
    }
    void Finish() override {
        if (!_service) return;
        if (_model)
            _service->DeserializationDone(_model);
        else
            _service->OnUnreadable();
    }

private:
    void Read(JsonView payload) {
        if (_read) _model = _read(payload);
    }
    // What the model is read from.
    std::string Text() const {
        const std::string payload = _isText ? _json : JsonView(_message.parameters).Write();
        // With the property name "data", the payload {"a":1} becomes {"data":{"a":1}}. A tester's
        // text is wrapped in the same way, so it must be given without the key.
        return _propertyName.empty() ? payload : fmt::format("{{\"{}\":{}}}", _propertyName, payload);
    }

    Ref<ResponseServiceBase> _service;
    ResponseServiceBase::ReadModel _read = nullptr;
    std::string_view _propertyName;
    ServerClient::Message _message;
    std::string _json; // instead of a message
    bool _isText = false;
    std::shared_ptr<BaseResponse> _model;
};

void ResponseServiceBase::Deserialize(const ServerClient::Message& message) {
    Lane().Run(std::make_unique<Answer>(this, message));
}

void ResponseServiceBase::Deserialize(std::string json) {
    Lane().Run(std::make_unique<Answer>(*this, std::move(json)));
}

// Takes the lane too, so that its log line keeps its place among the other answers.
void LogAnswer(const ServerClient::Message& message) {
    Lane().Run(std::make_unique<Answer>(nullptr, message));
}

}
