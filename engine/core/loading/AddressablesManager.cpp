/*
 * Finds and downloads the machine's assets through one shared component. The lookups here choose
 * between an address or set of labels and its default; the loading templates in the header use
 * Exists for that, then keep what they loaded until CleanUp.
 */
#include "engine/core/loading/AddressablesManager.h"

#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE_AS("Engine.AddressablesManager", AddressablesManager, Component)

namespace {

// A static inside a function is built at its first use, whatever the order in which source files
// are initialised.
Ref<AddressablesManager>& Live() {
    static Ref<AddressablesManager> instance;
    return instance;
}

}

AddressablesManager& AddressablesManager::Instance() {
    return *Live();
}

// The first component to wake becomes the shared one; a later one destroys its own object and
// leaves the first in place.
void AddressablesManager::Awake() {
    if (Live())
        Object().Destroy();
    else
        Live() = this;
}

// Only lookups through this method enter the time spent; the static ones ask Assets directly.
bool AddressablesManager::Exists(std::string_view address, std::string_view type) {
    const auto start = std::chrono::steady_clock::now();
    const bool exists = Assets::Exists(address, type);
    _timeSpent.addressableExists += std::chrono::steady_clock::now() - start;
    return exists;
}

bool AddressablesManager::AddressableExists(const std::vector<std::string>& labels) {
    return !Assets::FindByLabels(labels).empty();
}

std::string AddressablesManager::FindAddressablePath(const std::string& address, const std::string& defaultAddress) {
    if (Assets::Exists(address)) return address;
    return Assets::Exists(defaultAddress) ? defaultAddress : "";
}

std::vector<std::string> AddressablesManager::FindAddressablePath(const std::vector<std::string>& labels,
                                                                  const std::vector<std::string>& defaultLabels) {
    if (AddressableExists(labels)) return labels;
    return AddressableExists(defaultLabels) ? defaultLabels : std::vector<std::string>();
}

// The parameters are taken by value because the coroutine outlives the call. A failed download is
// logged and ends the routine normally, without a final report.
Routine AddressablesManager::PreloadAsset(std::string address, std::function<void(float)> onProgress) {
    auto report = [onProgress](const Assets::DownloadProgress& progress) {
        if (onProgress) onProgress(progress.Fraction() * 100);
    };
    report({0, 1});
    try {
        report(co_await Assets::Download(address, *this, report));
    } catch (const AsyncError& error) {
        Log::Warning("{} cannot be downloaded: {}", address, error.what());
    }
}

// The cast keeps negative characters away from tolower, where they would be undefined behaviour.
std::string AddressablesManager::NormalizeModeName(std::string mode) {
    for (char& character : mode)
        character = character == ' ' ? '_' : char(std::tolower(static_cast<unsigned char>(character)));
    return mode;
}

}
