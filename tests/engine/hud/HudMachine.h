// A machine with a HUD, free spins and popups, played from the first tap to the last. The test is the player and the
// server.
#pragma once

#include "engine/core/signals/API.h"
#include "engine/core/signals/Bet.h"
#include "engine/core/signals/UI.h"
#include "runtime/input/PointerEvent.h"
#include "tests/engine/reels/ReelMachine.h"

namespace Tests {

class HudMachine : public ReelMachine {
public:
    // What a test's machine has beside the usual.
    struct Extras {
        std::string modes = "{}", globals = "{}";                   // members of the definition
        std::vector<std::pair<std::string, std::string>> templates; // by their key below "Bare/"
    };
    explicit HudMachine(WorldTest& test);
    HudMachine(WorldTest& test, const Extras& extras);

    SceneObject& Find(std::string_view name) const; // the first that is shown, "Win/Amount"; throws without one
    bool Shows(std::string_view name) const;
    bool Await(std::string_view name, double seconds = 30); // until it is shown
    std::string TextOf(std::string_view name) const;
    std::string PictureOf(std::string_view name) const;
    void Press(std::string_view name);
    void Release(std::string_view name, bool over = true);
    void Tap(std::string_view name);
    bool CanTap(std::string_view name) const;

    // What the server answers to the next spins; none left: nothing won.
    std::vector<std::string> answers;
    int spins = 0; // that it was asked for

    // What was heard since the last time it was asked: "bet 100, bet 500".
    template <class S, class F>
    void Listen(F describe) {
        ListenTo<S>(describe, &F::operator());
    }
    void Note(const std::string& what) {
        if (!what.empty()) _heard += (_heard.empty() ? "" : ", ") + what;
    }
    std::string Heard() { return std::exchange(_heard, {}); }

    Client::SlotEngineAPI& api;
    Owner owner;

private:
    template <class S, class F, class R, class... A>
    void ListenTo(F describe, R (F::*)(A...) const) {
        SignalHub::Global().AddListener<S>(owner, [this, describe](A... values) { Note(describe(values...)); });
    }
    SceneObject* FindShown(std::string_view name) const;
    void AddTemplates();

    WorldTest& _world;
    std::string _heard;
};

// A whole spin. `games`: what Game gives, separated by commas.
std::string Round(int64_t coins, std::string_view games);
std::string Game(int64_t coins, std::string_view mode = "main", std::string_view more = "");

}
