/*
 * Registers the tutorial services with the container: the manager under its interface, for start
 * and for disposal, and the downloader and loader for start alone, both for the on_boarding
 * tutorial.
 */
#include "app/core/start/Bindings.h"

#include "app/features/tutorials/TutorialLoaders.h"
#include "app/features/tutorials/TutorialsManager.h"

namespace App {

void BindTutorialsManager(Container& services) {
    services.Bind<TutorialsManager>().As<ITutorialsManager, IInitializable, IDisposable>();
}

void BindTutorialDownloaders(Container& services) {
    services.Bind<TutorialDownloaderOnLoading>(TutorialFeatureId::on_boarding, true).As<IInitializable>();
}

void BindTutorialLoader(Container& services) {
    services.Bind<TutorialLoader>(TutorialFeatureId::on_boarding).As<IInitializable>();
}

}
