// Makes the stage that a game's data names, below its own object.
#pragma once

#include "app/features/duckshooter/DuckShooterSettings.h"
#include "app/net/models/MiniGameResponses.h"
#include "runtime/core/Component.h"

namespace App {

class TemplateInitiator;

class TemplateLoader : public Component {
public:
    // These throw std::invalid_argument for a game that could never end.
    void LoadMiniGame(const MiniGameData* data);
    void LoadTemplate(const MiniGameData& data);
    TemplateInitiator& ChooseTemplate(const std::string& templateId);

private:
    Asset<TemplateStorage> _templateStorage;
};

}
