// The assets of the loaded machine. What was found here stays loaded until the machine is unloaded, so nobody who got
// something has to keep the rest of it alive. What is missing is no error: the answer is none, or an empty list.
//
//     auto symbol = co_await AddressablesManager::Instance().FindAddressable<Template>("Prefabs/Symbol.prefab");
//
// A machine's own assets lie under its game name, which is also the first label of its sets of assets:
// { game name, NormalizeModeName(mode), "Symbols_Sprite" }.
#pragma once

#include "runtime/assets/Assets.h"
#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class AddressablesManager : public Component {
public:
    static AddressablesManager& Instance(); // throws when the engine is not there

    template <class T>
    Async<Asset<T>> FindAddressable(std::string_view address, std::string_view defaultAddress = {});
    // All that carry every label; if there are none, those with the default labels.
    template <class T>
    Async<std::vector<Asset<T>>> FindAddressables(const std::vector<std::string>& labels,
                                                  const std::vector<std::string>& defaultLabels = {});

    static bool AddressableExists(const std::vector<std::string>& labels);
    // The first that exists, or "".
    static std::string FindAddressablePath(const std::string& address, const std::string& defaultAddress);
    // The first that some asset carries all of, or none.
    static std::vector<std::string> FindAddressablePath(const std::vector<std::string>& labels,
                                                        const std::vector<std::string>& defaultLabels);

    static bool IsAssetCached(std::string_view address) { return Assets::DownloadSize(address) <= 0; }
    // Downloads all that the address needs. The progress, 0 to 100, comes at the start, on the way and at the end.
    Routine PreloadAsset(std::string address, std::function<void(float)> onProgress);

    struct TimeSpent {
        std::chrono::duration<double, std::milli> loading{}, addressableExists{};
    };
    TimeSpent GetTimeSpentLoading() { return std::exchange(_timeSpent, {}); } // since the last call
    void CleanUp() { _kept.clear(); }

    static std::string NormalizeModeName(std::string mode); // "Free Spins" is "free_spins" in labels and addresses

protected:
    void Awake() override;
    void OnDestroy() override { CleanUp(); }

private:
    template <class T>
    Async<T> Deliver(const Async<T>& load, std::function<void(const T&)> keep);

    bool Exists(std::string_view address, std::string_view type); // and counts its time

    std::vector<std::shared_ptr<void>> _kept;
    int _loads = 0; // under way
    std::chrono::steady_clock::time_point _loadingSince;
    TimeSpent _timeSpent;
};

// Waits for a load, counts its time, and answers with nothing where it fails.
template <class T>
Async<T> AddressablesManager::Deliver(const Async<T>& load, std::function<void(const T&)> keep) {
    typename Async<T>::Source source;
    if (_loads++ == 0) _loadingSince = std::chrono::steady_clock::now();
    auto count = [this] {
        if (--_loads > 0) return; // they overlap
        _timeSpent.loading += std::chrono::steady_clock::now() - _loadingSince;
    };
    load.Then(
        *this,
        [source, count, keep](const T& found) {
            count();
            keep(found);
            source.Succeed(found);
        },
        [source, count](const AsyncError&) {
            count();
            source.Succeed({});
        });
    return source.Result();
}

template <class T>
Async<Asset<T>> AddressablesManager::FindAddressable(std::string_view address, std::string_view defaultAddress) {
    auto type = AssetType<T>::Name;
    if (!Exists(address, type)) address = defaultAddress;
    if (address.empty() || !Exists(address, type)) {
        typename Async<Asset<T>>::Source none;
        none.Succeed(nullptr);
        return none.Result();
    }
    return Deliver<Asset<T>>(Assets::Load<T>(address), [this](const Asset<T>& found) { _kept.push_back(found); });
}

template <class T>
Async<std::vector<Asset<T>>> AddressablesManager::FindAddressables(const std::vector<std::string>& labels,
                                                                   const std::vector<std::string>& defaultLabels) {
    return Deliver<std::vector<Asset<T>>>(
        Assets::LoadAll<T>(labels, defaultLabels),
        [this](const std::vector<Asset<T>>& found) { _kept.insert(_kept.end(), found.begin(), found.end()); });
}

}
