// What each mode of a machine says about how its wins are shown. A mode that says nothing shares what "main" has.
#pragma once

#include "engine/core/definition/SlotGameDefinition.h"

#include <map>
#include <memory>

namespace KVR::SlotEngine::Client {

template <class T>
class ModeOptions {
public:
    // `make` gives the options of a mode that has its own, or that comes before "main". Modes come in the file's order.
    template <class F> // T(const SDF::SlotGameDefinition&)
    void Read(const SDF::Root& root, F make) {
        _options.clear();
        for (auto& [mode, gameMode] : root.game_modes) {
            auto slot = root.Definition<SDF::SlotGameDefinition>(mode);
            if (!slot) continue;
            auto main = _options.find("main");
            _options[mode] = slot->win_celebration_options || main == _options.end() ? std::make_shared<T>(make(*slot))
                                                                                     : main->second;
        }
    }
    T* Find(std::string_view mode) const { // none for a mode without reels
        auto found = _options.find(mode);
        return found == _options.end() ? nullptr : found->second.get();
    }

private:
    std::map<std::string, std::shared_ptr<T>, std::less<>> _options;
};

// Takes over a setting where there is one.
template <class T, class U>
void Take(T& value, const std::optional<U>& setting) {
    if (setting) value = *setting;
}

}
