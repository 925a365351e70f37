/*
 * Finds the templates labelled for this place, sorts them by the number in their file names and
 * adds them one by one as children.
 */
#include "app/ui/widgets/Place.h"

#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

#include <charconv>

namespace App {

EXPOSE(Place, Component, _name)

namespace {

struct Offer {
    int order = 0;
    std::string name;
    Async<Asset<Template>> view;
};

std::vector<Offer> LoadOffers(const std::string& place) {
    const std::string labels[] = {"places", place};
    std::vector<Offer> offers;
    for (const Assets::Entry* entry : Assets::FindByLabels(labels, AssetType<Template>::Name)) {
        const std::string file = entry->key.substr(entry->key.rfind('/') + 1);
        int order = 0;
        // For "places/MachineLeftRail/20-Shop" the number stops at the dash, giving order 20 and
        // the name "Shop". Without a number the order stays 0; without a dash the whole file name
        // is the name, as npos + 1 is 0.
        std::from_chars(file.data(), file.data() + file.size(), order);
        offers.push_back({order, file.substr(file.find('-') + 1), Assets::Load<Template>(entry->key)});
    }
    std::sort(offers.begin(), offers.end(),
              [](const Offer& a, const Offer& b) { return std::tie(a.order, a.name) < std::tie(b.order, b.name); });
    return offers;
}

}

Routine Place::Fill() {
    for (Offer& offer : LoadOffers(_name)) {
        Asset<Template> view;
        try {
            view = co_await offer.view;
        } catch (const AsyncError&) {
            continue; // the log has its key; the others take its room
        }
        Guarded(this, offer.name,
                [&] { Instantiate(*view, {.parent = &Object(), .container = _container.Get()}).SetName(offer.name); });
    }
}

}
