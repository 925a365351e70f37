// A testers' panel that names one of the server's predefined spins for the next request. Players never see it.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"

#include <string>

namespace Runtime {
class Button;
class Dropdown;
}

namespace App {

class PredefinedSpinsUIManager : public Component {
public:
    void ToggleTool();
    void Close();
    void DisableTool(bool usable);
    std::string GetSelectedSpin() const; // "Reg" is the ordinary one
    void ResetToDefault();
    void ClearTool(); // of the toggles of a machine's modes

protected:
    void Start() override;

private:
    Ref<Button> CloseBtn;
    Ref<SceneObject> SpinsContainer, ModesToggelsGroup;
    Ref<Dropdown> SpinsDropdown;
};

}
