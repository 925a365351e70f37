/*
 * Makes a controller for a feature, with the installer's own object as the view's parent, and
 * binds it in the container under the given id.
 */
#include "app/features/indicators/IndicatorsInstaller.h"

#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(IndicatorsInstaller, Installer, _defaultSprite, _viewTemplate)
OPTIONAL_REFERENCES(IndicatorsInstaller, _viewTemplate)

void IndicatorsInstaller::BindIndicator(std::string id, IndicatorController::Feature feature) {
    Container& container = GetContainer();
    container.BindInstance(container.Make<IndicatorController>(Object(), std::move(feature), _viewTemplate))
        .WithId(std::move(id));
}

}
