// Lets sound follow its sources and the mixer's levels, once a frame.
#pragma once

#include "runtime/core/Owner.h"
#include "runtime/core/World.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

struct sf_private_tag;

namespace Runtime {

class JsonView;
class SoundSource;
class Voice;

class SoundSystem : public FrameSystem {
public:
    SoundSystem();
    ~SoundSystem() override;
    static SoundSystem& Get() { return World::Get().System<SoundSystem>(); }
    void OnStep(FrameStep step) override;

    bool IsOpen();                              // opens the output
    void Follow(SoundSource& source);           // until it has no sounds left
    void FadeOut(std::unique_ptr<Voice> voice); // an end at once would click

    struct Group {
        std::string parent;
        float level = 0;
    };
    std::map<std::string, Group, std::less<>> groups;
    float GainOf(std::string_view group) const;

    void RecordTo(const std::string& wavFile);
    float Loudness() const { return _loudness; }

private:
    void AddGroups(JsonView tree, std::string_view parent);
    void Render();

    struct Fading {
        std::unique_ptr<Voice> voice;
        double since;
    };
    std::vector<Ref<SoundSource>> _sources;
    std::vector<Fading> _fading;
    sf_private_tag* _recording = nullptr;
    float _loudness = 0;
    Owner _subscriptions;
};

}
