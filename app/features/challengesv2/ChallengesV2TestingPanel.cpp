// For testers: the real slots and their manager, fed by hand with what a server might say. It sends nothing, and a
// challenge that is completed here plays its animation and leaves without paying.
#include "app/core/shortcuts/Saturating.h"
#include "app/features/challengesv2/ChallengesV2CompletionHelper.h"
#include "app/machine/access/IMachineDownloadManager.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/ui/popups/Popup.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Dropdown.h"
#include "runtime/ui/TextInput.h"

#include <charconv>

namespace App {

namespace {

// The smallest and the largest bet are the current one, so whatever the tester sets is a legal bet
// by definition.
struct HandSetBet : IBetService {
    const Property<double>& CurrentBet() const override { return bet; }
    double MinBet() const override { return bet.Value(); }
    double MaxBet() const override { return bet.Value(); }

    Property<double> bet{100};
};

// A machine that is open, and never spins.
struct HandSetMachine : ISlotMachineManager {
    // The whole state of an open machine is set here, because none of the overrides below moves
    // the loading state on.
    HandSetMachine() {
        ActiveMachineId().Set(1);
        IsInMachine().Set(true);
        MachineLoadingState().Set(MachineLoadingState::Ready);
        HasMachineFullyFinishedLoading().Set(true);
    }
    // Changes the id and nothing else: the loading state stays Ready, so listeners see a switch
    // without a loading phase.
    void LoadMachine(MachinePtr machine, bool) override { ActiveMachineId().Set(machine->Id); }
    void EnterIntoFirstMachine() override {}
    void MachineScreenLoaded() override {}
    void SeatTaken() override {}
    void MachineReady() override {}
    std::shared_ptr<void> HoldSilence() override { return nullptr; }
    bool IsSilenceHeld() const override { return false; }
};

// The entire text must be one whole number that fits 64 bits. "250" gives 250 and "-5" gives -5,
// while an empty field, "250x", "2.5" and " 5" give none, as from_chars skips no blanks and the
// end must be reached.
std::optional<int64_t> NumberIn(const TextInput& input) {
    const std::string& text = input.Value();
    int64_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

}

NAMED_ENUM(ChallengeDebugTarget, ChallengeGet, ChallengeUpdate)

class ChallengesV2RequestSimulator : public Component {
public:
    // Keeps a bare pointer to the container, which the panel owns, so the panel has to create it
    // first. The options are set before ShowPreset, which looks the preset up by the selected
    // text.
    void Init(Container& container) {
        _container = &container;
        _jsonInput = Object().GetInChildren<TextInput>(true);
        _templateDropdown = Object().GetInChildren<Dropdown>(true);
        std::vector<std::string> names;
        for (auto& [name, text] : _jsonPresets)
            names.push_back(name);
        _templateDropdown->SetOptions(names);
        _templateDropdown->onValueChanged.Add(*this, [this](int) { ShowPreset(); });
        ShowPreset();
    }

private:
    // The dropdown's options are the keys of this same map, so the selected text is found as long
    // as there is at least one preset. Choosing a preset overwrites what was typed into the field.
    void ShowPreset() { _jsonInput->SetValue(*_jsonPresets.at(_templateDropdown->SelectedText())); }

    // Hands the text, as it stands in the field, to one of the response services of the panel's
    // own container, so edits to a preset count. A target outside the enum falls through the
    // switch to the log.
    void PrepareAndOpenIndicator() {
        switch (_challengeDebugTarget) {
        case ChallengeDebugTarget::ChallengeGet:
            return _container->Resolve<ChallengeDataResponseService>().Deserialize(_jsonInput->Value());
        case ChallengeDebugTarget::ChallengeUpdate:
            return _container->Resolve<ChallengeUpdateResponseService>().Deserialize(_jsonInput->Value());
        }
        Log::Error("There is no challenge debug target {}", int(_challengeDebugTarget));
    }

    // Set in the template, so two simulators in the same panel can feed different services.
    ChallengeDebugTarget _challengeDebugTarget = ChallengeDebugTarget::ChallengeGet;
    OrderedMap<std::string, Asset<std::string>> _jsonPresets; // by name
    TextInput* _jsonInput = nullptr;
    Dropdown* _templateDropdown = nullptr;
    Container* _container = nullptr; // the panel's
};
EXPOSE(ChallengesV2RequestSimulator, Component, _challengeDebugTarget, _jsonPresets, PrepareAndOpenIndicator)

class ChallengesV2DEBUG : public Component {
public:
    // The bet is resolved by its concrete type, since the tester has to write to it. The machine
    // manager's own interface is enough for setting an id.
    void Init(Container& container) {
        _betService = &container.Resolve<HandSetBet>();
        _slotMachineManager = &container.Resolve<ISlotMachineManager>();
        const auto machine = _slotMachineManager->ActiveMachineId().Value();
        _betInput->SetValue(std::to_string(Saturating::Whole(_betService->bet.Value())));
        _currentMachineInput->SetValue(machine ? std::to_string(*machine) : "");
    }

private:
    // A text that is no whole number leaves the bet as it was.
    void OnSetBetSize() {
        if (const auto bet = NumberIn(*_betInput)) _betService->bet.Set(double(*bet));
    }

    // Unlike with the bet, an unreadable text has a meaning here: it sets the active machine to
    // none, which shows how slots behave outside a machine. The field is then emptied to match.
    void OnSetMachineId() {
        const auto machine = NumberIn(*_currentMachineInput);
        _slotMachineManager->ActiveMachineId().Set(machine);
        if (!machine) _currentMachineInput->SetValue("");
    }

    Ref<TextInput> _betInput, _currentMachineInput;
    HandSetBet* _betService = nullptr;
    ISlotMachineManager* _slotMachineManager = nullptr;
};
EXPOSE(ChallengesV2DEBUG, Component, _betInput, _currentMachineInput, OnSetBetSize, OnSetMachineId)

class ChallengesV2TestingPanel : public Popup {
    static constexpr float FromTheRight = 100, SlotDistance = 200;

    // The order matters: the simulators and the bet fields resolve from the container, so it comes
    // first, and the slots come last because their components are injected from it once it has
    // started.
    void Start() override {
        CreateContainer();
        for (auto* simulator : Object().GetAllInChildren<ChallengesV2RequestSimulator>(true))
            simulator->Init(*_own);
        Object().GetInChildren<ChallengesV2DEBUG>(true)->Init(*_own);
        _own->Start();
        CreateIndicators();
    }

    // Pictures, sounds and the machines' names are the app's.
    void CreateContainer() {
        Container& own = _own.emplace(_app.Get());
        own.Bind<HandSetBet>().As<HandSetBet, IBetService>();
        own.Bind<HandSetMachine>().As<ISlotMachineManager>();
        // Bound to none on purpose, so that these are not taken from the app's container. The
        // widgets test such pointers before use; a click on a slot with a popup, for one, sends
        // nothing without a request service.
        own.BindNone<IRequestService, IPopupManager, IMachineDownloadManager, ISlotMachineInterruptService,
                     PreventMachineExitService, SmartfoxConnectionState, SlotEngineController>();
        // Bound in the panel's container, so what is typed here reaches the slots of this panel
        // and not those of the app.
        BindServices({"ChallengeDataResponseService", "ChallengeUpdateResponseService",
                      "ChallengeCollectResponseService", "ChallengesV2Manager", "ChallengesV2CompletionHelper"},
                     own);
    }

    void CreateIndicators() {
        CreateIndicator(*_challengesSingleIndicatorPrefab, SlotDistance);
        CreateIndicator(*_challengesSingleIndicatorPrefab, 0);
        CreateIndicator(*_challengesMultiIndicatorPrefab, -SlotDistance);
    }

    // Anchored to the middle of the stage's right edge and moved 100 to the left. With heights
    // 200, 0 and -200 the two single slots stand above the carousel.
    void CreateIndicator(const Template& original, float height) {
        SceneObject& indicator = Instantiate(original, {.parent = _stage.Get(), .container = &*_own});
        RectLayout rect = indicator.Rect();
        rect.anchorMin = rect.anchorMax = {1, 0.5f};
        rect.anchoredPosition = {-FromTheRight, height};
        indicator.SetRect(rect);
    }

    Asset<Template> _challengesSingleIndicatorPrefab, _challengesMultiIndicatorPrefab;
    Ref<SceneObject> _stage;
    Injected<Container> _app;
    // Empty until Start. The simulators and the bet fields keep pointers into it, so it must not
    // be replaced while they live.
    std::optional<Container> _own;
};
EXPOSE(ChallengesV2TestingPanel, Popup, _challengesSingleIndicatorPrefab, _challengesMultiIndicatorPrefab, _stage)

}
