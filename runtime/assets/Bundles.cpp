/*
 * Registers the bundles that come with the game and describes every bundle in the loader's
 * catalogue, each with pointers to its template entries.
 */
#include "runtime/assets/Bundles.h"

#include "runtime/assets/AssetLoader.h"
#include "runtime/templates/Template.h"

namespace Runtime::Bundles {

void AddShipped() {
    auto bundles = Catalogue::OwnBundles();
    // Works on a copy: the list OwnBundles returns is shared and keeps all bundles.
    std::erase_if(bundles, [](auto& bundle) { return bundle->about["download"].Exists(); });
    AssetLoader::Get().Add(bundles);
}

std::string KeyOf(std::string_view bundle) {
    return "bundle:" + std::string(bundle);
}

std::vector<Description> All() {
    std::vector<Description> all;
    for (auto& bundle : AssetLoader::Get().GetCatalogue().Bundles()) {
        all.push_back({bundle->name, bundle->about, {}});
        for (const CatalogueEntry& entry : bundle->entries)
            if (entry.type == AssetType<Template>::Name) all.back().templates.push_back(&entry);
    }
    return all;
}

}
