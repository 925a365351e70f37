// Draws the tester's menu: a column of categories, and the buttons of the chosen one.
#include "app/core/shortcuts/Views.h"
#include "app/features/tester/TestToolManager.h"
#include "runtime/input/EventTrigger.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

namespace {

// Plain and Selected mark the categories; Pressed and Released are for the action buttons.
// Released is slightly transparent, and nothing sets it back, so a button that has been used stays
// recognisable until its category is drawn again.
constexpr Color Plain{1, 1, 1}, Selected{0, 1, 0}, Pressed{0, 0.6f, 0}, Released{1, 1, 1, 0.8f};

}

class TestToolUIBuilder : public Component {
public:
    // Runs anew for each layout that the manager announces. The pictures are forgotten before
    // their buttons are killed, so SelectCategory never colours one from an earlier layout.
    void BuildLayout(const TestToolLayoutStructure& layout) {
        _categoryButtons.clear();
        Utils_GameObjects::KillAllChildren(*_categoriesContainer);
        Utils_GameObjects::KillAllChildren(*_buttonsContainer);
        for (auto& [name, category] : layout) {
            SceneObject& button = MakeButton(*_categoriesContainer, "Category: ", name);
            _categoryButtons.emplace_back(button.GetInChildren<Image>());
            // The category is copied into the action, so a later click does not depend on the
            // layout that was passed in. The button is held by reference, which holds because the
            // action is attached to that same button.
            auto choose = [this, &button, buttons = category] {
                SelectCategory(button);
                BuildCategory(buttons);
            };
            Listen(button, PointerEventKind::Click, choose);
            // The size is 1 only after the first button was added, so the first category opens by
            // itself and the menu does not start without actions.
            if (_categoryButtons.size() == 1) choose();
        }
    }

    void SelectCategory(SceneObject& button) {
        // All go back to plain first, so the earlier choice need not be remembered.
        for (auto& picture : _categoryButtons)
            picture->SetColor(Plain);
        button.GetInChildren<Image>()->SetColor(Selected);
    }

    void BuildCategory(const TestToolCategory& category) {
        // This list refers to buttons that the next line kills, so it is emptied together with
        // them.
        _machineOnlyButtons.clear();
        Utils_GameObjects::KillAllChildren(*_buttonsContainer);
        for (auto& [name, settings] : category) {
            SceneObject& button = MakeButton(*_buttonsContainer, "Action: ", name);
            Image& picture = *button.GetInChildren<Image>();
            Listen(button, PointerEventKind::Click, settings.ButtonAction);
            Listen(button, PointerEventKind::Down, [&picture] { picture.SetColor(Pressed); });
            Listen(button, PointerEventKind::Up, [&picture] { picture.SetColor(Released); });
            if (settings.OnlyShowInMachine) _machineOnlyButtons.emplace_back(&button);
        }
        // New buttons have to take on the current state at once, since OnMachineEnter may not fire
        // again while this category is shown.
        ShowMachineOnlyButtons();
    }

protected:
    void Awake() override {
        _testToolManager->OnLayoutDefined.Subscribe(*this, &TestToolUIBuilder::BuildLayout);
        _testToolManager->OnMachineEnter.Subscribe(*this, [this](bool isIn) {
            _inMachine = isIn;
            ShowMachineOnlyButtons();
        });
    }

private:
    SceneObject& MakeButton(SceneObject& parent, const std::string& kind, const std::string& name) {
        SceneObject& button = Instantiate(*_buttonPrefab, parent);
        button.SetName(kind + name);
        button.GetInChildren<Text>()->SetText(name);
        return button;
    }

    static void Listen(SceneObject& button, PointerEventKind kind, std::function<void()> action) {
        // An action button is given three listeners, for click, down and up. GetOrAdd puts them
        // all on one trigger.
        button.GetOrAdd<EventTrigger>().Add(kind, button, [action](const PointerEvent&) { action(); });
    }

    void ShowMachineOnlyButtons() {
        for (auto& button : _machineOnlyButtons)
            button->SetActive(_inMachine);
    }

    Ref<SceneObject> _buttonPrefab, _categoriesContainer, _buttonsContainer;
    Injected<TestToolManager> _testToolManager;
    std::vector<Ref<Image>> _categoryButtons;
    std::vector<Ref<SceneObject>> _machineOnlyButtons;
    // Remembered from the last OnMachineEnter, because categories are also built between two such
    // events. Until the first one, buttons meant for machines only stay hidden.
    bool _inMachine = false;
};
EXPOSE(TestToolUIBuilder, Component, _buttonPrefab, _categoriesContainer, _buttonsContainer)

}
