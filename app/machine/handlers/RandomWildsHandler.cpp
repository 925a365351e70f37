/*
 * Plays the flights that accompany random wilds. OnRandomWildGroup works out the timing and either
 * sends all flights at once from the casting symbol or, after a delay, a chain in which each
 * starts where the last one landed. Fly takes an object from the pool or makes one, and the end of
 * its tween hides it, which frees it for the next flight. CleanUp empties the pool and ends the
 * timers.
 */
#include "app/machine/handlers/RandomWildsHandler.h"

#include "app/ui/audio/IAudioManager.h"
#include "engine/core/definition/SlotGameDefinition.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

namespace {

// 1500 gives 1.5 seconds; a negative difference, such as 500 - 800, gives 0.
float SecondsOf(int64_t milliseconds) {
    return float(std::max<int64_t>(milliseconds, 0)) / 1000;
}

Vec3 CenterOf(Box box) {
    return {box.Center().x, box.Center().y, 0};
}

}

EXPOSE(RandomWildDistributionObject, Component, _symbol, _animationEase, _startClip, _completeClip)
OPTIONAL_REFERENCES(RandomWildDistributionObject, _symbol)

void RandomWildDistributionObject::Init(std::function<void()> onComplete, Box from, Box to, float seconds,
                                        float volume) {
    _flight.Stop(); // one that was hidden on its way
    Object().SetPosition(CenterOf(from));
    SetActive(true);
    // Scales the sprite from its own size to the cell's: one 2 wide gets a factor of 1.5 for a
    // cell 3 wide. A side of zero would divide by zero, so the scale is then left as it is.
    if (const Vec2 size = _symbol ? _symbol->Size() : Vec2{}; size.x > 0 && size.y > 0)
        _symbol->Object().SetLocalScale({to.Width() / size.x, to.Height() / size.y, 1});
    if (_startClip) _audioManager->PlayOneShot(_startClip, volume);
    _flight =
        Tween::Move(Object(), CenterOf(to), seconds).SetEase(_animationEase).OnComplete([this, onComplete, volume] {
            if (_completeClip) _audioManager->PlayOneShot(_completeClip, volume);
            // Last, because it may send this same object on its next flight, which replaces
            // _flight.
            if (onComplete) onComplete();
        });
}

void RandomWildsHandler::Listen(const Property<bool>& isGamePlaying) {
    isGamePlaying.Subscribe(*this, [this](bool) {
        for (auto& object : _pool)
            if (object) object->SetActive(false);
    });
}

void RandomWildsHandler::OnRandomWildGroup(std::string_view machine, int groupIndex, Box triggeringSymbol,
                                           std::vector<Box> affectedSymbols, const Style& style, bool fastForward) {
    Log::Info("RandomWildsHandler --- groupIndex: {} --- fastForward: {} --- count: {}", groupIndex, fastForward,
              affectedSymbols.size());
    // The check for an empty list also guards front() and the division by the count below.
    if (fastForward || affectedSymbols.empty()) return;
    _templateKey = fmt::format("RandomWildDistribution/{}/RandomWildDistributionObject", machine);
    if (triggeringSymbol.IsEmpty()) triggeringSymbol = affectedSymbols.front(); // nothing on the reels casts them

    // So each flight lands as the engine reveals its wild.
    const int64_t between = style.delay_between_reveals.value_or(0);
    // With a reveal delay of 1000 and 300 between reveals, the chain starts after 0.7 seconds, and
    // its flights land at 1.0, 1.3 and so on.
    const float intro = SecondsOf(style.reveal_delay.value_or(0) - between), interval = SecondsOf(between);
    // Parallel flights share the volume: four cells play at 0.25 each. The chain's timer copies
    // its arguments, as it fires after this call has returned.
    if (style.animation_style == KVR::SlotEngine::Client::SDF::AnimationStyle::PARALLEL)
        for (Box cell : affectedSymbols)
            Fly(triggeringSymbol, cell, intro, {}, 1 / float(affectedSymbols.size())); // all are heard at once
    else
        After(_timers, intro, [=, this] { FlyChain(triggeringSymbol, affectedSymbols, interval); });
}

void RandomWildsHandler::CleanUp() {
    for (auto& object : std::exchange(_pool, {}))
        if (object) object->Object().DestroyNow();
    _timers.EndOwned();
}

// For cells A and B it flies from the symbol to A, then from A to B, and stops at the empty list.
// Each step owns its copy of the cells that remain.
void RandomWildsHandler::FlyChain(Box from, std::vector<Box> cells, float seconds) {
    if (cells.empty()) return;
    const Box to = cells.front();
    cells.erase(cells.begin());
    Fly(from, to, seconds, [=, this] { FlyChain(to, cells, seconds); });
}

void RandomWildsHandler::Fly(Box from, Box to, float seconds, std::function<void()> then, float volume) {
    auto* object = TakeFreeObject();
    // Without an object, then is never called, so a chain stops here.
    if (!object) return;
    const auto land = [object, then] {
        // Hidden before then runs, so that the next flight of a chain finds this object free and
        // can use it again.
        object->SetActive(false);
        if (then) then();
    };
    object->Init(Bound(*this, land), from, to, seconds, volume);
}

RandomWildDistributionObject* RandomWildsHandler::TakeFreeObject() {
    // The search does not look at the template key, so the pool has to be emptied by CleanUp
    // before another machine's look is wanted.
    for (auto& object : _pool)
        if (object && !object->IsActive()) return object.Get();
    if (!Assets::Exists(_templateKey)) {
        Log::Warning("Random wilds do not fly: there is no template {}", _templateKey);
        return nullptr;
    }
    SceneObject& made = Instantiate(*Assets::LoadNow<Template>(_templateKey));
    auto* object = made.Get<RandomWildDistributionObject>();
    // Only objects with the component enter the pool. A template without it yields null, and its
    // instance is destroyed at once.
    if (object)
        _pool.emplace_back(object);
    else
        made.Destroy();
    return object;
}

}
