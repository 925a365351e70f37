/*
 * Finds the stage template for a game's data, instantiates it below this object and hands it the
 * data. The theme is announced in between, when the stage exists but its game has not started.
 * Null data is ignored, while an unknown Id throws.
 */
#include "app/features/duckshooter/TemplateLoader.h"

#include "app/features/duckshooter/DuckShooterEvents.h"
#include "app/features/duckshooter/TemplateInitiator.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace App {

EXPOSE(TemplateLoader, Component, _templateStorage)

void TemplateLoader::LoadMiniGame(const MiniGameData* data) {
    if (data) LoadTemplate(*data);
}

void TemplateLoader::LoadTemplate(const MiniGameData& data) {
    TemplateInitiator& stage = ChooseTemplate(data.TemplateId);
    EventsManager::Instance().Publish(CommonGameEvents::OnThemeLoaded, {data.TemplateId});
    stage.SetMiniGameData(data);
}

TemplateInitiator& TemplateLoader::ChooseTemplate(const std::string& templateId) {
    // An entry without a prefab, or without a TemplateInitiator on its root, is passed over, so a
    // later one with the same Id can still serve.
    for (const TemplateInfo& info : _templateStorage->templates)
        if (info.templateId == templateId && info.templatePrefab)
            if (auto* original = info.templatePrefab->Root().Get<TemplateInitiator>())
                return Instantiate(*original, {&Object()});
    throw std::invalid_argument(fmt::format("Can't find template with Id {} in template storage", templateId));
}

}
