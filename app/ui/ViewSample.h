// How `./play --show VIEW` brings up a view that needs to be told what to show. It stands in the view's source file:
//
//     const ViewSample sample("TierUpPopup", [](Container& services) {
//         services.Resolve<IPlayerProfileManager>().ShowTierUpPopup(2);
//     });
//
// The player is signed in and stands in the lobby; features that are named behind it are on offer. Popups, screens and
// templates without a sample are shown as they are.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Container.h"

#include <map>
#include <string_view>
#include <vector>

namespace App {

class ViewSample {
public:
    using Show = void (*)(Container& services);
    ViewSample(std::string_view view, Show show, std::vector<std::string_view> features = {})
        : show(show), features(std::move(features)) {
        Registered().emplace(view, *this);
    }
    Show show;
    std::vector<std::string_view> features;

    static const std::map<std::string_view, ViewSample>& All() { return Registered(); }

    // For what is a part of something else: by itself, over the lobby.
    static void PlaceAlone(std::string_view key);

private:
    static std::map<std::string_view, ViewSample>& Registered() {
        static std::map<std::string_view, ViewSample> samples;
        return samples;
    }
};

}
