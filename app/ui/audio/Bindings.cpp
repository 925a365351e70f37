/*
 * Binds the audio manager both as a service and for initialization.
 */
#include "app/core/start/Bindings.h"

#include "app/ui/audio/MainAudioManager.h"

namespace App {

void BindMainAudioManager(Container& services) {
    services.Bind<MainAudioManager>().As<IAudioManager, IInitializable>();
}

}
