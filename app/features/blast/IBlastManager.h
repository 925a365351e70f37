// The blast event: spins fill a bar that gives picks on a board.
#pragma once

#include "app/Runtime.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/models/MiniGameResponses.h"
#include "runtime/streams/Property.h"

namespace App {

class IBlastManager {
public:
    static constexpr std::string_view PlayBITriggerMainScreen = "main_screen", PlayBITriggerSlot = "slot_machine",
                                      PlayBITriggerTooltip = "tooltip", TutorialBiActionName = "blast_tutorial";
    using TriggerType = IBIManager::TriggerType;

    virtual ~IBlastManager() = default;

    virtual void Play() = 0; // opens the board, in a machine once that rests
    virtual void Buy() = 0;  // more picks
    void ToggleTestPanel() {}
    virtual void LogBi(std::string_view action, std::string_view trigger = {},
                       TriggerType type = TriggerType::TRIGGER_TYPE_AUTOMATIC) = 0;
    void LogPlayButtonBi(std::string_view trigger, TriggerType type = TriggerType::TRIGGER_TYPE_AUTOMATIC) {
        LogBi("click_play_button", trigger, type);
    }

    // When the rules came by themselves on this device; empty before that.
    virtual std::string InfoPopupShowTime() const = 0;
    virtual void SetInfoPopupShowTime(std::string_view time) = 0;
    bool IsLastBoard() const { return BlastData.Value() && ActiveBoard.Value() == BlastData.Value()->TotalBoards; }

    // Only the manager writes these.
    Property<bool> IsActive, IsActiveInSlotMachine;
    Property<std::shared_ptr<App::BlastData>> BlastData; // the last of a running event
    Property<double> MinBet;                             // that fills the bar in the open machine
    Property<float> EnergyProgress;                      // 0 to 1
    Property<bool> IsEnergyProgressBlocked;
    Property<int64_t> ExtraTurns; // picks held
    Property<int64_t> Timer;      // seconds left
    Property<int64_t> ActiveBoard;
    Property<double> BoardPrize;
};

}
