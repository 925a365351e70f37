// The slot definition and the requests for spin results. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::SDF {

class ConfigureMachineSignal : public Signal<> {};        // the machine stands, but the app has not configured it yet
class SetGameStateSignal : public Signal<std::string> {}; // JSON
class GetSpinResultSignal : public Signal<int, std::function<void()>> {}; // gameId, whenRequested
class GetSpinResultSubGameSignal : public Signal<int, SpinResultPtr> {};  // gameId, spinResult
class BetChangedSignal : public Signal<int64_t> {};
class LogSpinResultSignal : public Signal<> {};        // the last one
class LoadLevelSignal : public Signal<std::string> {}; // sdfFileName
// How the app asks for spins. Without data the engine uses its own spin client.
class InitializeSignal : public Signal<SpinRequestAction, std::shared_ptr<Client::SDF::SpinRequestData>> {};
// sdfFileName, sdfText, settingsText
class SetLevelDataSignal : public Signal<std::string, std::string, std::vector<std::string>> {};
// gameId, recoveryData, additionalData, answer: whether it succeeded
class RecoverAndSetGameResultSignal
    : public Signal<int, RecoveryData, OrderedMap<std::string, std::string>, std::function<void(bool)>> {};
// The definition was read: SlotManager brings the machine up.
class DefinitionLoadedSignal : public Signal<SlotDefinitionFile&> {};
// A restored game state holds the bet at this amount, because of stuck symbols or flags.
class LockBetOnGameLoadSignal : public Signal<int64_t, bool, bool> {}; // lockedBet, byStuckSymbols, byFlags

}
