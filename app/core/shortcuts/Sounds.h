// Fades and waits for a sound source, as routines for the caller to run, and a sound in one call.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Routine.h"
#include "runtime/sound/SoundSource.h"

namespace App {

// Times are those of a full swing between 0 and 1.
namespace Utils_VolumeOverTime {
Routine SetVolumeOverTime(Ref<SoundSource> source, float volume, float overTime); // only a rise takes time
Routine DropVolumeOverTime(Ref<SoundSource> source, float dropDuration, bool stopAtTheEnd = true);
Routine WaitForStartOfAudio(Ref<SoundSource> source);
Routine WaitForEndOfAudio(Ref<SoundSource> source); // also ends when it stops early, or takes another clip
Routine WaitWhileAudioPlaying(Ref<SoundSource> source, Asset<SoundClip> clip); // while that is its clip
}

namespace AudioUtils {
void TriggerSound(Asset<SoundClip> clip); // in place of all other effects
}

}
