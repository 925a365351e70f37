// Texts that follow the game being shown. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::TextManager {

class SetGameResultsIndexSignal : public Signal<int> {};
class StopDisplayingTextSignal : public Signal<> {};

// One for each place that shows texts. Nothing in the engine sends or hears these: UI::DisplayTextSignal names the
// place.
class BBTopText : public Signal<std::string> {};
class BBBottomText : public Signal<std::string> {};
class BBLargeText : public Signal<std::string> {};
class BBBetLabelText : public Signal<std::string> {};
class BBBetAmountText : public Signal<std::string> {};
class BBWinAmountText : public Signal<std::string> {};
class ExtendedTopText : public Signal<std::string> {};
class ExtendedBottomText : public Signal<std::string> {};
class CollectionMinorText : public Signal<std::string> {};
class CollectionMajorText : public Signal<std::string> {};
class JackpotMinorText : public Signal<std::string> {};
class JackpotMajorText : public Signal<std::string> {};
class WheelMultiplier : public Signal<std::string> {};
class WheelWinAmount : public Signal<std::string> {};
class GetCollectionLocations : public Signal<std::function<void(Vec3, Vec3)>> {}; // answer

}
