/*
 * Dresses a section in a theme: the config gives its width and the key of its art, which is
 * instantiated under TemplateContainer once loaded. An unknown theme is logged and leaves the
 * section as it was.
 */
#include "app/lobby/sections/SEMachineSection.h"

#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace App {

EXPOSE(SEMachineSection, Component, ItemsContainer, TemplateContainer, _config)

void SEMachineSection::LoadTheme(const std::string& theme) {
    const LobbySectionConfig* section = _config->Find(theme);
    if (!section) return Log::Error("No such lobby section theme: {}", theme);
    _addressablesManager->LoadAssetAsync<Template>(section->PrefabReference)
        .Then(*this, [this](const Asset<Template>& art) { Instantiate(*art, {TemplateContainer.Get()}); });
    // Does not wait for the art, so the width is right from the start; the height is kept.
    Object().SetSize({float(section->PixelWidth), Object().Size().y});
    Object().SetName("Section - " + theme);
}

}
