// Hands the app an answer that a tester has written, as if the server had sent it.
#include "app/net/responses/ResponseService.h"
#include "runtime/data/Settings.h"
#include "runtime/templates/Expose.h"
#include "runtime/ui/TextInput.h"

namespace App {

namespace {

// The preset's number is appended, so preset 2 keeps its type under
// SIMULATE_RESPONSE_TYPE_PRESET_2. Changing either prefix leaves presets that testers have already
// stored out of reach.
const std::string ResponseTypeKey = "SIMULATE_RESPONSE_TYPE_PRESET_";
const std::string ResponseContentKey = "SIMULATE_RESPONSE_CONTENT_PRESET_";

}

class SimulateResponseTestToolWindow : public Component {
public:
    void SimulateSendServer() {
        ServerClient::Message message{_simulateServerType->Value(), {}};
        try {
            // The typed JSON is turned into the byte form that a message carries, so the response
            // service reads it like any other. Text that can't be parsed or converted throws, and
            // then nothing is handed on.
            message.parameters = KeyValueBytes(KeyValueObject::FromJson(Json::Parse(_simulateServerContent->Value())));
        } catch (const std::exception& error) {
            return Log::Warning("The simulated response is not a JSON object: {}", error.what());
        }
        // Outside the try, so an error thrown while the response is handled is not reported as bad
        // JSON.
        _responseService->OnResponseReceived(message);
    }
    void SavePreset(int preset) {
        Settings::Plain().SetText(ResponseTypeKey + std::to_string(preset), _simulateServerType->Value());
        Settings::Plain().SetText(ResponseContentKey + std::to_string(preset), _simulateServerContent->Value());
        // Saved once, after both halves of the preset have been set.
        Settings::Plain().Save();
    }
    void LoadPreset(int preset) {
        _simulateServerType->SetValue(Settings::Plain().Text(ResponseTypeKey + std::to_string(preset)));
        _simulateServerContent->SetValue(Settings::Plain().Text(ResponseContentKey + std::to_string(preset)));
    }

private:
    Ref<TextInput> _simulateServerType, _simulateServerContent;
    Injected<ResponseService> _responseService;
};
EXPOSE(SimulateResponseTestToolWindow, Component, _simulateServerType, _simulateServerContent, SimulateSendServer,
       SavePreset, LoadPreset)

}
