#include "app/core/start/Bindings.h"

#include "app/ui/audio/IAudioManager.h"

namespace App {

void BindMainAudioManager(Container& services) {
    services.BindNone<IAudioManager>();
}

}
