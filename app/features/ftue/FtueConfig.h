// The steps of the first-time experience, as the file Configs/FtueConfig lists them.
#pragma once

#include "app/net/analytics/IBIManager.h"
#include "runtime/assets/Config.h"
#include "runtime/core/Math.h"
#include "runtime/data/NamedEnum.h"

namespace App {

NAMED_ENUM(FtueStepType, Tutorial, Popup, Action)
NAMED_ENUM(FtueStateType, Lobby, Slot, SpinStart, SpinEnd, NewMaxBet)
NAMED_ENUM(FtueId, WelcomeBonus, EnterFirstMachine, FirstPlay, SpinAgain, MaxBet, LegendaryWin, KeepSpinning)
NAMED_ENUM(FtueActionType, OpenFirstSlot)
NAMED_ENUM(FtueHighlightObjectType, Custom, SpinButton, BetUp, BetDown)

struct FtueBiEventData {
    std::string Trigger, Action;
    IBIManager::TriggerType TriggerType = IBIManager::TriggerType::TRIGGER_TYPE_AUTOMATIC;
};

struct FtueHighlightObjectData {
    FtueHighlightObjectType Type = FtueHighlightObjectType::Custom;
    bool ShowPointer = false;
    float PointerShowingDelay = 0;
};

// One line of the fairy. It ends after its time if it has one, otherwise by a tap or by the highlighted button.
struct FtueTutorialStepData {
    std::string DialogText;    // empty: the fairy is hidden
    std::string DialogTextKey; // a text of the server that takes its place
    bool FormatText = false;   // "[MaxBet]" becomes the highest bet
    bool HasDimmer = false, EnableColliderBlockerAtStart = false, DisableColliderBlockerAtEnd = false;
    bool HideDimmerOnEnd = false, HideFairyOnEnd = false;
    bool FinishByTap = false;
    std::optional<float> FinishTime, WaitTime; // seconds; the second is a pause after its end
    Vec2 DialogPositionOnScreen;               // zero, as the scale: it stays as it is
    Vec3 DialogFairyScale;
    bool FairyLookingLeft = false;
    std::optional<FtueHighlightObjectData> HighlightObjectData;
    bool WaitForSpinningToEnd = false;
    std::optional<FtueBiEventData> StartBiEventData, CompleteBiEventData;
};

struct FtueTutorialConfig {
    std::vector<FtueTutorialStepData> Tutorials;
};

struct FtueStepData {
    FtueId ID = FtueId::WelcomeBonus;
    FtueStepType Type = FtueStepType::Tutorial;
    FtueStateType State = FtueStateType::Lobby; // in which it may start
    std::vector<FtueId> ShouldHaveCompletedIds;
    bool OnCompleteGoToNextStep = false;
    bool ForceToGoToState = false; // when it is the next one and nothing can start, the player is taken there
    FtueTutorialConfig TutorialConfig;
    std::string Popup;
    bool CompleteOnPopupClose = false;
    FtueActionType ActionType = FtueActionType::OpenFirstSlot;
    std::optional<FtueBiEventData> StartBiEventData, CompleteBiEventData;
};

struct FtueConfig {
    std::vector<FtueStepData> Steps;
};

}

template <>
struct Runtime::AssetType<App::FtueConfig> : Runtime::ConfigAsset<App::FtueConfig> {};
