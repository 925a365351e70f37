// Animations that play over reels. A machine's are templates labelled { game name, mode, kind }, or else those of
// "main"; results and definitions name them.
#pragma once

#include "engine/core/MachinePart.h"
#include "runtime/assets/Assets.h"

#include <map>

namespace Runtime {
class Template;
}

namespace KVR::SlotEngine::Client {

class ReelAnimations { // of one kind
public:
    using Prefabs = std::map<std::string, Asset<Template>>; // by name

    Routine Load(Machine machine, std::string kind);
    // Of the mode on show.
    const Prefabs& All() const;
    const Asset<Template>* Find(const std::string& name) const;
    float DurationOf(const std::string& name, const std::string& clip = {}) const;

    // Shows a copy of one in that area, by the size that its skeleton says it has. Without a clip it plays its first.
    static void Play(SceneObject& animation, const Box& area, const std::string& clip, bool loop);
    static void FitInto(SceneObject& animation, const Box& area);

private:
    std::map<std::string, Prefabs> modeToPrefabs;
};

}
