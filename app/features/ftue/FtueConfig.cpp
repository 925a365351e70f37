/*
 * Names the fields through which JSON and the FTUE structs are matched, from the small structs up
 * to FtueConfig, which holds the list of steps. The keys repeat the member names, so renaming a
 * member also changes the key that the config file must use. A field added to a struct needs its
 * name here too.
 */
#include "app/features/ftue/FtueConfig.h"

#include "runtime/templates/FieldTypes.h"

namespace App {

JSON_FIELDS(FtueBiEventData, JSON_KEYS(FtueBiEventData, Trigger, Action, TriggerType))
JSON_FIELDS(FtueHighlightObjectData, JSON_KEYS(FtueHighlightObjectData, Type, ShowPointer, PointerShowingDelay))
JSON_FIELDS(FtueTutorialStepData,
            JSON_KEYS(FtueTutorialStepData, DialogText, DialogTextKey, FormatText, HasDimmer,
                      EnableColliderBlockerAtStart, DisableColliderBlockerAtEnd, HideDimmerOnEnd, HideFairyOnEnd,
                      FinishByTap, FinishTime, WaitTime, DialogPositionOnScreen, DialogFairyScale, FairyLookingLeft,
                      HighlightObjectData, WaitForSpinningToEnd, StartBiEventData, CompleteBiEventData))
JSON_FIELDS(FtueTutorialConfig, JSON_KEYS(FtueTutorialConfig, Tutorials))
JSON_FIELDS(FtueStepData,
            JSON_KEYS(FtueStepData, ID, Type, State, ShouldHaveCompletedIds, OnCompleteGoToNextStep, ForceToGoToState,
                      TutorialConfig, Popup, CompleteOnPopupClose, ActionType, StartBiEventData, CompleteBiEventData))
JSON_FIELDS(FtueConfig, JSON_KEYS(FtueConfig, Steps))

}
