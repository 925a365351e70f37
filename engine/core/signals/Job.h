// Names of the steps that wait until everything registered is done. Never dispatched.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::Job {

class GetSpinResultSignal : public Signal<> {};
class DisplayMainGameNextWins : public Signal<> {}; // before the next game
class GameResultSignal : public Signal<> {};
class DisplayPreWinsStage1Signal : public Signal<> {};
class DisplayPreWinsStage2Signal : public Signal<> {};
class DisplayPreWinsStage3Signal : public Signal<> {};
class DisplayLastWinSignal : public Signal<> {};
class DisplayWinsSignal : public Signal<> {};
class DisableIndividualReelsSignal : public Signal<> {};
class TerminateAllReelsSignal : public Signal<> {};
class AllGamesPlayedSignal : public Signal<> {};

}
