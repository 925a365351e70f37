/*
 * Drives all sound once a frame and holds the tree of mixer groups. Sources register through
 * Follow and stay listed until they have no sounds; voices that were cut off wait in a second list
 * until their fade is over. With a rendered output, OnStep also pulls the frame's samples,
 * measures their loudness and writes them to the recording, if there is one. The Mixer and Sound
 * functions at the end work on the same instance.
 */
#include "runtime/sound/SoundSystem.h"

#include "runtime/assets/Assets.h"
#include "runtime/core/Log.h"
#include "runtime/data/Json.h"
#include "runtime/device/Device.h"
#include "runtime/sound/AudioOutput.h"
#include "runtime/sound/Mixer.h"
#include "runtime/sound/Sound.h"
#include "runtime/sound/SoundSource.h"
#include "runtime/sound/Voice.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>

namespace Runtime {

namespace {

constexpr double FadeSeconds = 0.05; // longer than the piece that any device asks for at once

}

SoundSystem::SoundSystem() {
    World& world = World::Get();
    world.Join(FrameStep::Destroy, *this);
    // Has to come before anything opens the output, because the choice of device is made there and
    // kept.
    if (world.waitsForPending) AudioOutput::PreferRendered(); // a test clock: real time means nothing
    if (AudioOutput::Get().IsRendered()) AudioOutput::Get().Render(FadeSeconds); // the end of an earlier world's sounds
    // The game goes on without its window. If sounds waited, all would ring together when it is back.
    Device::OnPause().Subscribe(_subscriptions, [](bool paused) { AudioOutput::Get().SetMuted(paused); });
    if (Assets::Exists("mixer", "data"))
        if (auto tree = Assets::LoadNow<Json>("mixer")) AddGroups(*tree, {});
}

// Closes a running recording, so that its file is completed.
SoundSystem::~SoundSystem() {
    RecordTo({});
}

bool SoundSystem::IsOpen() {
    return AudioOutput::Get().Open();
}

void SoundSystem::Follow(SoundSource& source) {
    // A source listed twice would be followed twice a frame, and its delay would run at double
    // speed.
    if (std::find(_sources.begin(), _sources.end(), &source) == _sources.end()) _sources.push_back(&source);
}

void SoundSystem::FadeOut(std::unique_ptr<Voice> voice) {
    // Paused sounds hand over an empty pointer, and an ended voice has nothing left to fade.
    if (!voice || voice->HasEnded()) return;
    voice->SetGain(0); // the output goes there smoothly
    _fading.push_back({std::move(voice), Time::RealNow()});
}

// The order matters: sources pass on their settings, then the frame is rendered with them, and
// only then are faded voices, ended sounds and idle sources dropped. Destroyed sources leave the
// list too, as their references no longer resolve.
void SoundSystem::OnStep(FrameStep) {
    for (std::size_t i = 0; i < _sources.size(); ++i)
        if (auto* source = _sources[i].Get()) source->Follow();
    if (AudioOutput::Get().IsRendered()) Render();
    // With frames of 0.02 seconds, a voice that began to fade at 1.00 is kept at 1.02 and 1.04 and
    // dropped at 1.06.
    std::erase_if(_fading, [](const Fading& fading) { return Time::RealNow() >= fading.since + FadeSeconds; });
    std::erase_if(_sources, [](const Ref<SoundSource>& source) {
        if (source) source->ForgetEnded();
        return !source || !source->HasSounds();
    });
}

void SoundSystem::Render() {
    _loudness = 0;
    // With nothing to hear, the mixing is saved. A recording goes on through silence, or its
    // length would fall behind the time that has passed.
    if (_sources.empty() && _fading.empty() && !_recording) return;
    auto& samples = AudioOutput::Get().Render(Time::RealDelta());
    // Widened to int before the absolute value is taken, since -32768 has no positive counterpart
    // in 16 bits.
    for (int16_t sample : samples)
        _loudness = std::max(_loudness, float(std::abs(int(sample))) / 32767);
    if (_recording) sf_write_short(_recording, samples.data(), sf_count_t(samples.size()));
}

void SoundSystem::RecordTo(const std::string& wavFile) {
    // Cleared before anything below can throw, so that a closed file is never written to or closed
    // again.
    if (auto* old = std::exchange(_recording, nullptr)) sf_close(old);
    if (wavFile.empty()) return;
    AudioOutput::PreferRendered();
    SF_INFO info{};
    info.channels = AudioOutput::Channels;
    info.samplerate = AudioOutput::Rate;
    info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    // IsOpen may open the output right here, and the preference set above then makes it a rendered
    // one. It throws only if the machine's device was opened earlier.
    if (IsOpen() && !AudioOutput::Get().IsRendered())
        throw std::logic_error("sound is recorded from the start, or not at all: it goes to the machine's device");
    _recording = sf_open(wavFile.c_str(), SFM_WRITE, &info);
    if (!_recording) throw std::runtime_error(fmt::format("{}: {}", wavFile, sf_strerror(nullptr)));
}

// Adds up the levels from the group to the root, as decibels add where gains multiply: -14 under a
// parent of -6 gives -20, a gain of 0.1. One silent group on the way silences all below it. The
// walk ends at a parent that is not found, so an unknown group gives a gain of 1.
float SoundSystem::GainOf(std::string_view group) const {
    float level = 0;
    for (auto found = groups.find(group); found != groups.end(); found = groups.find(found->second.parent)) {
        if (found->second.level <= Mixer::Silent) return 0;
        level += found->second.level;
    }
    return std::pow(10.0f, level / 20);
}

void SoundSystem::AddGroups(JsonView tree, std::string_view parent) {
    for (std::size_t i = 0; i < tree.Count(); ++i) {
        std::string name(tree.KeyAt(i));
        // A name that is already there keeps its parent and level, but groups nested under the
        // repeated name are still added.
        groups.try_emplace(name, Group{std::string(parent)});
        AddGroups(tree[name], name);
    }
}

namespace Mixer {

bool Has(std::string_view group) {
    return SoundSystem::Get().groups.contains(group);
}

void AddGroup(std::string_view group, std::string_view parent) {
    if (!parent.empty() && !Has(parent)) throw std::invalid_argument(fmt::format("no sound group \"{}\"", parent));
    SoundSystem::Get().groups.try_emplace(std::string(group), SoundSystem::Group{std::string(parent)});
}

// Each group is followed at once by those below it, and siblings come in the order of their names.
// For the tree shown in the header, "Master" gives EffectsVolume, MusicVolume, Fade1.
std::vector<std::string> GroupsUnder(std::string_view group) {
    std::vector<std::string> under;
    for (auto& [name, settings] : SoundSystem::Get().groups)
        if (settings.parent == group) {
            under.push_back(name);
            for (auto& deeper : GroupsUnder(name))
                under.push_back(std::move(deeper));
        }
    return under;
}

float Level(std::string_view group) {
    auto& groups = SoundSystem::Get().groups;
    auto found = groups.find(group);
    return found == groups.end() ? 0 : found->second.level;
}

void SetLevel(std::string_view group, float decibels) {
    auto& groups = SoundSystem::Get().groups;
    auto found = groups.find(group);
    // An unknown group is only reported and the level is dropped, whereas AddGroup throws for an
    // unknown parent.
    if (found == groups.end()) return Log::Warning("There is no sound group \"{}\"", group);
    found->second.level = decibels;
}

}

namespace Sound {

void RecordTo(const std::string& wavFile) {
    SoundSystem::Get().RecordTo(wavFile);
}
float Loudness() {
    return SoundSystem::Get().Loudness();
}

}

}
