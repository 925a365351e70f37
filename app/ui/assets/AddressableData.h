// What the app knows of a screen, popup, view, scene or bundle before it is loaded: when it is downloaded, and its
// themes.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/NamedEnum.h"

#include <string>
#include <string_view>
#include <vector>

namespace App {

NAMED_ENUM(DownloadType, DownloadWhenNeeded, DownloadOnStart, DownloadOnLoading, DownloadInLobby)

// One theme of an entry.
struct AssetData {
    std::string Label;     // empty: the usual look
    std::string Reference; // the key of its asset
    bool UseReferenceForTheme = false;
    bool LoadSynchronously = false;
    bool ReleaseHandleAfterLoad = false; // it stays loaded only while somebody holds it

    const std::string& DownloadKey() const { return Label.empty() || UseReferenceForTheme ? Reference : Label; }
};

struct AddressableData {
    App::DownloadType DownloadType = DownloadType::DownloadWhenNeeded;
    std::string Name;
    std::string DefaultLabel;
    int Priority = 0;                      // in its batch: the highest first
    bool DownloadIfActiveLabelSet = false; // batches leave it out until it has a theme
    bool ShowDownloading = false;
    bool KeepInCacheWhenExpired = false;
    std::string DownloadingInfo;   // what the download view says
    std::vector<AssetData> Themes; // the first is the fallback
    std::string ActiveLabel;

    bool IsActiveLabelSet() const { return !ActiveLabel.empty(); }
    // These are none where there is no such theme.
    const AssetData* ActiveTheme() const;
    const AssetData* GetTheme(std::string_view label) const; // the active one for an empty or unknown label
    const AssetData* NextTheme() const;
};

}
