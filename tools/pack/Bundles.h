// Turns the source folders of content/ into bundles: files, atlas pages, and a catalogue of what is in them.
//
// A file's first folder tells its type, the rest of its path without extension is its key: "templates/popups/Help.json"
// is the template "popups/Help". Pictures are sprites (SVG drawings are rendered), what lies beside the folders is
// data. Pictures that the files of the same bundles name share pages, so that a view loads few that it does not show.
// An asset's labels are those of its bundle and the folders in its key. Notes (.txt, .md) stay behind.
//
// bundle.json: {
//   "labels": ["lobby"],
//   "folderLabels": false,                       // where its folders have the names of other bundles' labels
//   "pictures": {
//     "icons/": { "scale": 2 },                  // all in a folder, "/" for all: pixels in a reference pixel
//     "panel": { "border": [48, 48, 40, 40] },   // left, right, top, bottom: keep their size when it is stretched
//     "arrow": { "pivot": [0.5, 0] },            // of its size, from the lower left
//     "stripes": { "own": true }                 // on a page of its own, also usable as a texture; large ones always
//     are
//   }
// }
// All else in it goes into the catalogue as it stands, for the game (content/README.md).
#pragma once

#include "tools/pack/Files.h"

namespace Pack {

// Every folder in `source` becomes a bundle in `output`; only what changed is made anew. Throws SourceError.
void PackBundles(const fs::path& source, const fs::path& output);

}
