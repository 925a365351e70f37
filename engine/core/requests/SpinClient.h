// Gets spin results for the spin cycle: the app is asked for them, or, when it has not said how, a spin server. Sits
// beside SlotDefinitionFile, which knows the machine and who is to be asked.
#pragma once

#include "engine/core/signals/Types.h"
#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

class SlotDefinitionFile;

class SpinClient : public Component {
public:
    std::string testSpinName; // a spin that the spin server has prepared

protected:
    void Awake() override;

private:
    void RequestSpin(int gameId);
    void RequestSubGame(int gameId, const SpinResultPtr& result);
    void AskApp(int gameId, const std::string& content);
    Routine AskServer(int gameId, std::string subGame);
    Async<std::string> Send(const std::string& subGame, double timeout);
    Routine UpdateGameState();
    std::string SpinContent() const;
    std::string GetPath() const;
    std::string Parameters(std::string_view more = {}) const;

    void OnRecover(int gameId, const RecoveryData& data, const OrderedMap<std::string, std::string>& additionalData,
                   const std::function<void(bool)>& answer);
    void OnSetSpinMode(const std::string& mode);

    SlotDefinitionFile& File() const;

    int64_t betAmount = 0;
    std::string spinResultText;              // the last one, for testers
    double spinResultMaxConnectionTime = 15; // seconds, of the spin server
    bool forceScatterPrize = false, forceBigSymbolWins = false, forceExpandingWildWins = false;
    Owner _requests; // end with their machine
};

}
