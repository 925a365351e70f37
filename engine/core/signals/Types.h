// What the signals carry. The area of a signal is its namespace and its header: Project::UI::SpinResultSignal stands in
// signals/UI.h. Short names repeat between areas, and data files name a signal in full:
// "KVR.SlotEngine.Client.Project.UI.SpinResultSignal".
#pragma once

#include "engine/core/Records.h"
#include "runtime/core/Math.h"
#include "runtime/streams/SignalHub.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Runtime {
class SceneObject;
class SoundClip;
}

namespace KVR::SlotEngine::Client {

class FreeSpinButton;
class GridManager;
class OverlayElements;
class PaytablePopupModel;
class PickemMatchGameMidgroundElementsBase;
class PickemMatchGameOverlayElements;
class PopupModel;
class Reel;
class SlotDefinitionFile;
class SpinButton;
class StuckSymbol;
class Wheel;
class WheelSpinButton;

namespace Params {
struct GridWinAnimationParams;
struct WinningAnimationParams;
struct WinningPaylineAnimationParams;
}

// The definition and the spin results. Signals have an area of the same short name, so theirs is written Client::SDF.
namespace SDF {
struct AnticipationEffect;
struct BigWinAnimation;
struct BonusTracker;
struct CollectionEvent;
struct EnableFlagInfo;
struct GameResult;
enum class GameType : int;
struct HighlightOptions;
struct JackpotEvent;
struct PrizeData;
struct RandomWildsAnimationStyle;
struct SpinRequestData;
struct SpinResult;
struct SubGameChoice;
struct SymbolAnimation;
}

using SpinResultPtr = std::shared_ptr<SDF::SpinResult>;
using GameResultPtr = std::shared_ptr<SDF::GameResult>;
using SpinRequestAction = std::function<void(SDF::SpinRequestData&)>;
using SymbolGrid = std::vector<std::vector<Ref<SceneObject>>>; // a reel's symbols, from the top

}
