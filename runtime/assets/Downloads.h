// Where bundles' files are on this machine, and how they come here. Downloaded ones lie in one cache folder under their
// hash, so that no name from a server ever becomes a path. What the disk does not take stays in memory for this run.
#pragma once

#include "runtime/assets/Catalogue.h"
#include "runtime/core/Routine.h"
#include "runtime/core/World.h"

namespace Runtime {

class Downloads : public FrameSystem {
public:
    // A downloaded file that has gone or changed since. It no longer counts as here, so that it comes again.
    struct Damaged : AsyncError {
        using AsyncError::AsyncError;
    };

    ~Downloads() override;
    static Downloads& Get() { return World::Get().System<Downloads>(); }
    void OnStep(FrameStep) override {}
    void OnWorldEnd() override { _work.EndOwned(); }

    // These are for any thread.
    static std::string Read(const CatalogueEntry& entry); // its file; throws
    static bool IsHere(const Bundle& bundle);
    // Throws away the damaged files of an earlier run, before a view needs one and cannot wait. For workers.
    static void Check(const Bundle& bundle);
    static bool NeedsCheck(const Bundle& bundle) { return bundle.isRemote && !bundle.isChecked; }
    static int64_t SizeLeft(const Bundle& bundle); // bytes still to download
    static int64_t SizeOf(const Bundle& bundle);
    static void Clear(const Bundle& bundle);
    static void ClearAll(const Catalogue& catalogue);                 // also what no catalogue lists any more
    static void ClearOld(std::shared_ptr<const Catalogue> catalogue); // what it has not listed for weeks
    static bool IsAddress(std::string_view place);                    // http or https

    void FetchCatalogue(const std::string& address, std::function<void(const std::string&, std::exception_ptr)> done);
    // Who asks while it is under way shares it.
    Async<bool> Fetch(const Bundle& bundle);
    // All of them, with progress for one owner.
    Async<Assets::DownloadProgress> Fetch(std::vector<const Bundle*> bundles, Owner& owner,
                                          std::function<void(const Assets::DownloadProgress&)> onProgress);

    Owner& Work() { return _work; } // what lasts as long as downloads may

private:
    struct File {
        std::string address, hash;
        int64_t size;
        Async<std::string> arrival;
    };
    struct Transfer {
        int64_t Bytes() const;

        Async<bool>::Source done;
        int64_t here = 0; // bytes of the files that are whole
        std::vector<File> waiting, arriving;
        int lanes = 0;
        std::exception_ptr error;
    };
    Routine Run(std::shared_ptr<Transfer> transfer, const Bundle* bundle);
    Routine RunLane(std::shared_ptr<Transfer> transfer);
    Routine FetchFile(std::shared_ptr<Transfer> transfer, File file);
    Routine FetchToDisk(Transfer* transfer, File file, bool* isRight);
    Routine FetchToMemory(File file, bool* isRight);
    Routine Watch(std::vector<const Bundle*> bundles, Ref<Owner> owner,
                  std::function<void(const Assets::DownloadProgress&)> onProgress,
                  Async<Assets::DownloadProgress>::Source done);
    Assets::DownloadProgress ProgressOf(const std::vector<const Bundle*>& bundles) const;

    std::map<const Bundle*, std::shared_ptr<Transfer>> _transfers;
    int _fileCount = 0;
    Owner _work;
};

}
