// The status strip of the tester's menu: server, connection, version, sound and fast forward.
#include "app/core/config/AppConfig.h"
#include "app/net/connection/ServerEnvironmentInfo.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "runtime/core/Clock.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Toggle.h"

namespace App {

namespace {

constexpr Color Green{0, 1, 0}, Yellow{1, 0.92156863f, 0.015686275f}, Grey{0.5f, 0.5f, 0.5f};
// Indexed by the numeric value of eServerEnvironment, so the order here must follow that enum. An
// environment added there needs its colour here as well.
constexpr Color EnvironmentColors[] = {Green, Yellow, {1, 0, 0}, {1, 1, 1}};
// The time scale while the button is held. Release sets the scale to 1, not to what it was before.
constexpr float FastForward = 5;

}

class TestToolControls : public Component {
public:
    void ToggleVersionPanel(bool isOn) {
        _versionPanelContent->SetActive(isOn);
        // Read again on each switch of the panel, as the setting may have changed elsewhere since.
        // The toggle shows the music setting alone, though ToggleSound writes both music and
        // effects.
        _soundToggle->SetOnQuietly(_userSettings->MusicEnabled.Value());
    }
    void ToggleSound(bool isOn) {
        _userSettings->MusicEnabled.Set(isOn);
        _userSettings->EffectsEnabled.Set(isOn);
    }
    void OnFastForwardBtnHold() {
        _isFast = true;
        Time::SetScale(FastForward);
    }
    void OnFastForwardBtnRelease() {
        // The flag is cleared and tested in one step, so a release without a hold leaves the time
        // scale alone. That matters because OnDisable comes through here too.
        if (std::exchange(_isFast, false)) Time::SetScale(1);
    }

protected:
    void Awake() override {
        _serverEnvironment->CurrentEnvironment().Subscribe(*this, &TestToolControls::ShowEnvironment);
        _versionPanelContent->SetActive(false);
        _clientVersionText->SetText(fmt::format("v{}", AppConfig::AppVersion));
        _connectionState->CurrentConnectionState.Subscribe(*this, [this](ConnectionState state) {
            _serverConnectionText->SetText(EnumName(state));
            _serverConnectionText->SetColor(state == ConnectionState::Connected ? Green : Yellow);
        });
    }
    // A menu that is closed while the button is held may get no release event, and the whole app
    // would go on at five times its speed.
    void OnDisable() override { OnFastForwardBtnRelease(); }

private:
    void ShowEnvironment(const std::optional<eServerEnvironment>& environment) {
        // An empty value means that no environment has been chosen yet: it gets a prompt in grey
        // and must not reach the colour table.
        _serverEnvironmentText->SetText(environment ? EnumName(*environment) : "Select environment");
        _serverEnvironmentText->SetColor(environment ? EnvironmentColors[int(*environment)] : Grey);
        // Only Stage gets the clock. An empty environment compares unequal to Stage and returns
        // here as well. The active check keeps a second notification of Stage from starting a
        // second timer.
        if (environment != eServerEnvironment::Stage || _stageUtcTime->Object().IsActive()) return;
        _stageUtcTime->Object().SetActive(true);
        // Real time keeps the clock at one tick a second while fast forward has raised the time
        // scale to 5.
        Every(
            *this, 1, [this] { ShowTime(); }, TimeKind::Real, true);
    }
    void ShowTime() {
        using namespace std::chrono;
        // Taking the start of the UTC day from the present leaves the time since midnight. At
        // 90061 seconds after the epoch, the day began at 86400, which leaves 3661 seconds:
        // 01:01:01.
        const hh_mm_ss time(Time::UtcNow() - floor<days>(Time::UtcNow()));
        _stageUtcTime->SetText(fmt::format("UTC time: {:02}:{:02}:{:02}", time.hours().count(), time.minutes().count(),
                                           time.seconds().count()));
    }

    Ref<SceneObject> _versionPanelContent;
    Ref<Text> _clientVersionText, _serverEnvironmentText, _serverConnectionText, _stageUtcTime;
    Ref<Toggle> _soundToggle;
    Injected<ServerEnvironmentInfo> _serverEnvironment;
    Injected<IUserSettingsDataManager> _userSettings;
    Injected<SmartfoxConnectionState> _connectionState;
    bool _isFast = false;
};
EXPOSE(TestToolControls, Component, _versionPanelContent, _clientVersionText, _serverEnvironmentText,
       _serverConnectionText, _soundToggle, _stageUtcTime, ToggleVersionPanel, ToggleSound, OnFastForwardBtnHold,
       OnFastForwardBtnRelease)

}
