// The large button of each kind of game. It only says what the finger does; its manager decides what that means and
// which pictures it wears. The app derives its own spin button from SpinButton.
#pragma once

#include "engine/core/signals/FreeSpinButtonManager.h"
#include "engine/core/signals/SpinButtonManager.h"
#include "engine/core/signals/WheelSpinButtonManager.h"
#include "engine/hud/SimpleButton.h"

namespace KVR::SlotEngine::Client {

template <class Down, class UpAsButton, class Up>
class ManagedButton : public SimpleButton {
protected:
    void OnMouseDown() override { SignalHub::Global().Dispatch<Down>(); }
    void OnMouseUpAsButton() override { SignalHub::Global().Dispatch<UpAsButton>(); }
    void OnMouseUp() override { SignalHub::Global().Dispatch<Up>(); }
};

class SpinButton : public ManagedButton<Project::SpinButtonManager::SpinButtonDownEvent,
                                        Project::SpinButtonManager::SpinButtonUpAsButtonEvent,
                                        Project::SpinButtonManager::SpinButtonUpEvent> {
protected:
    void Awake() override;
};

class FreeSpinButton : public ManagedButton<Project::FreeSpinButtonManager::SpinButtonDownEvent,
                                            Project::FreeSpinButtonManager::SpinButtonUpAsButtonEvent,
                                            Project::FreeSpinButtonManager::SpinButtonUpEvent> {
protected:
    void Awake() override;
};

class WheelSpinButton : public ManagedButton<Project::WheelSpinButtonManager::SpinButtonDownEvent,
                                             Project::WheelSpinButtonManager::SpinButtonUpAsButtonEvent,
                                             Project::WheelSpinButtonManager::SpinButtonUpEvent> {
protected:
    void OnEnable() override;
};

}
