// The entries of all bundles, put together from what each holds and says of itself (content/README.md).
#pragma once

#include "app/core/config/Configs.h"
#include "app/ui/assets/AddressableData.h"
#include "runtime/assets/Bundles.h"

#include <deque>
#include <map>

namespace App {

class AddressablesConfig {
public:
    using List = std::deque<AddressableData>; // entries stay where they are

    // Takes in the bundles that have come since the last call, and lists their screens there too.
    void AddNewBundles(ScreensConfig& screens);

    AddressableData* GetData(std::string_view name);
    // A template that no list names belongs to all of them.
    AddressableData* GetData(std::string_view name, List& list);
    std::vector<AddressableData*> WithDownloadType(DownloadType type);

    List Screens, Popups, Views, Scenes, Assets;
    bool ShowBytesInProgressBar = false;

private:
    void AddBundle(const Bundles::Description& bundle, ScreensConfig& screens);
    void AddThemes(const Bundles::Description& bundle);
    std::array<List*, 5> Lists() { return {&Screens, &Popups, &Views, &Scenes, &Assets}; }
    List* ListFor(std::string_view key); // none: it is a part of something, or a view
    AddressableData* Listed(std::string_view name);

    List _unlisted; // made when they are asked for
    std::map<std::string, JsonView, std::less<>> _bundles;
};

}
