// Loads assets and shares them between all that ask. Behind Assets.h.
#pragma once

#include "runtime/assets/Catalogue.h"
#include "runtime/core/Routine.h"
#include "runtime/core/World.h"

namespace Runtime {

class AssetLoader : public FrameSystem {
public:
    AssetLoader();
    static AssetLoader& Get() { return World::Get().System<AssetLoader>(); }
    void OnStep(FrameStep) override {}
    void OnWorldEnd() override { _work.EndOwned(); }

    const Catalogue& GetCatalogue() const { return *_catalogue; }
    std::shared_ptr<const Catalogue> Snapshot() const { return _catalogue; } // for workers
    void Add(const std::vector<std::shared_ptr<const Bundle>>& bundles) { _catalogue = _catalogue->With(bundles); }

    // What is asked for by its name will be seen soon. What a label brings is kept ready, and much of it never seen.
    enum class Use { Soon, Ready };
    void Load(const AssetReader& reader, const CatalogueEntry& entry, Assets::Untyped::Result done,
              Assets::Untyped::Progress progress = nullptr, Use use = Use::Soon);
    std::shared_ptr<void> LoadNow(const AssetReader& reader, const CatalogueEntry& entry); // throws
    std::vector<std::string> FilesAskedOf(const AssetReader& reader) const; // so far, each as "bundle/file"

private:
    struct Slot {
        std::weak_ptr<void> asset;
        std::shared_ptr<void> kept; // of the built-in bundle, which every screen needs again
        std::vector<std::pair<Assets::Untyped::Result, Assets::Untyped::Progress>> waiters;
        Use use = Use::Ready;
    };
    using SlotKey = std::pair<const AssetReader*, std::string>;

    static SlotKey KeyOf(const AssetReader& reader, const CatalogueEntry& entry);
    Routine Run(const AssetReader* reader, const CatalogueEntry* entry, bool isSecondTry = false);
    Routine LoadNamedAssets(const AssetReader* ownReader, const CatalogueEntry* entry,
                            std::vector<std::shared_ptr<void>>* loaded, Assets::Untyped::Progress progress);
    std::shared_ptr<void> Keep(const AssetReader& reader, const CatalogueEntry& entry, std::shared_ptr<void> asset);
    void Finish(const AssetReader& reader, const CatalogueEntry& entry, std::shared_ptr<void> asset,
                std::exception_ptr error);

    std::shared_ptr<const Catalogue> _catalogue = std::make_shared<Catalogue>();
    std::map<SlotKey, Slot> _slots;
    Owner _work;
};

}
