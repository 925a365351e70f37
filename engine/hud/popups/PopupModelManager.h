// The loaded machine's popup models, by game mode and name, and its answers to those who ask for one.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/hud/PopupModel.h"

#include <functional>
#include <map>

namespace KVR::SlotEngine::Client {

class PopupModelManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;

private:
    using Models = std::map<std::string, Ref<PopupModel>>;

    void GetPopupModel(int gameId, const std::string& mode, const std::string& name, const std::string& fallback,
                       const std::function<void()>& onFail);

    std::vector<std::string> popupModelPathName; // for all modes that have no models of their own
    std::map<std::string, Models> modeToPopupModelDict;
};

}
