// Plays the entries of a tutorial step at a machine, one after the other.
#pragma once

#include "app/features/ftue/FtueConfig.h"
#include "runtime/core/Routine.h"

namespace App {

class FtueManager;

class FtueTutorialStepHandler : public Owner {
public:
    explicit FtueTutorialStepHandler(FtueManager& manager) : _manager(manager) {}

    void Process(const FtueStepData& step) { StartRoutine(*this, Play(&step)); }
    void Abort(); // its machine has gone

private:
    Routine Play(const FtueStepData* step);
    Routine PlayEntry(const FtueTutorialStepData* entry);
    void Show(const FtueTutorialStepData& entry);
    void End(const FtueTutorialStepData& entry);
    std::string LineOf(const FtueTutorialStepData& entry) const;
    void Highlight(const FtueHighlightObjectData& highlight);
    template <class Button, class Signal>
    void WaitForButton();
    void EnableButtons(bool enable);

    FtueManager& _manager;
    bool _isWaiting = false;
    Owner _duringEntry;
};

}
