// Turns the source folders of content/ into bundles: files, atlas pages, and a catalogue of what is in them.
#pragma once

#include "tools/pack/Files.h"

namespace Pack {

// Every folder in `source` becomes a bundle in `output`; only what changed is made anew. Throws SourceError.
void PackBundles(const fs::path& source, const fs::path& output);

}
