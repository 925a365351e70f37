/*
 * Loads a machine's symbol art and lends out symbol objects from pools, so that reels don't create
 * and destroy them as they turn. CreatePool sorts each mode's symbols into pictured and animated
 * ones and fills the pools; the getters then take an object, name it and attach its data, and
 * ReturnSymbolObject cleans it and marks it available again. Pictured symbols of all modes share
 * one pool, while an animated symbol has its own, plus one for each size of its big art. Grid win
 * animations are kept apart and count as free when they are inactive.
 */
#include "engine/reels/symbols/SymbolPoolManager.h"

#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/LocalizationManager.h"
#include "engine/core/signals/API.h"
#include "engine/reels/Reel.h"
#include "engine/reels/mechanics/SymbolRoaming.h"
#include "engine/reels/symbols/SortingOrderManager.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "engine/wins/SymbolSpineAnimation.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SymbolPoolManager, Component)

namespace {

constexpr int64_t ShortenValuesFrom = 10000;

// Nothing for more coins than there can be.
std::string ValueText(int64_t bet, int64_t times) {
    int64_t coins;
    // Bet 200 times 5 gives the text for 1000 coins. A product beyond 64 bits gives an empty text,
    // which hides the label in GetAnimatedSymbol.
    if (__builtin_mul_overflow(bet, times, &coins)) return {};
    return LocalizationManager::BigLongToString(coins, ShortenValuesFrom);
}

// Big art ends in the number of cells that it covers: "lion3x2".
std::string AspectRatioOf(std::string_view name) {
    // Three characters hold one digit on either side of the x. A shorter name comes back whole,
    // because there substr would be asked to start outside it.
    constexpr std::size_t length = 3;
    return std::string(name.size() < length ? name : name.substr(name.size() - length));
}

}

void SymbolPoolManager::Awake() {
    using Answer = std::function<void(Asset<Sprite>)>;
    // An unknown mode or id is answered with an empty sprite, so the one who asks still hears
    // back.
    auto tellSprite = [this](const std::string& mode, const std::string& id, const Answer& answer) {
        auto* data = GetSymbolData(mode, id);
        if (answer) answer(data ? data->sprite : nullptr);
    };
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::API::GetSymbolSprite>(*this, tellSprite);
    // Captures by copy, since tellSprite is a local of Awake and the listener runs after Awake has
    // returned.
    hub.AddListener<Project::API::GetWinningSymbolSprite>(
        *this, [=, this](const std::string& mode, const std::vector<std::string>& cells, const Answer& answer) {
            tellSprite(mode, GetWinningSymbol(mode, cells), answer);
        });
}

// --- loading

Routine SymbolPoolManager::CreatePool(std::shared_ptr<SDF::Root> definition, std::string gameName,
                                      ModeToReelFrames frames) {
    // The old pools go first, while their dictionaries still lead to their objects.
    if (poolCreated) DestroyPool();
    modeToReelFrames = std::move(frames);
    // DestroyPool drops the prefab along with the pool, so it is fetched again for the next
    // machine.
    if (!symbolPool.prefab)
        symbolPool.prefab = co_await AddressablesManager::Instance().FindAddressable<Template>("Prefabs/Symbol.prefab");
    if (!symbolPool.prefab) {
        Log::Error("Couldnt load Symbol Prefab");
        co_return;
    }
    for (auto& [mode, gameMode] : definition->game_modes) {
        auto slot = definition->Definition<SDF::SlotGameDefinition>(mode);
        if (!slot) continue;
        auto& data = modeNameToSymbolDataDict[mode] = {};
        for (auto& [id, symbol] : slot->paytable.symbol_list) {
            data.symIdToSpritesDataDict[id] = symbol;
            // Several ids may share a path, and then one prefab serves them all; hence a set of
            // ids for each path.
            data.symbolNameToIds[symbol->path].insert(id);
        }
        co_await LoadArt(gameName, mode, data);
        ApplyHighlightOptions(data, slot->highlight_options ? &*slot->highlight_options : nullptr);
    }
    // Objects are made last, because the animated pools get their prefabs in LoadArt. From here on
    // _homes points at the pools, so they must not move until DestroyPool clears it.
    Resize(symbolPool, symbolCount);
    for (auto& [mode, data] : modeNameToSymbolDataDict)
        for (auto& [id, symbol] : data.animatedSymIdToDataDict) {
            Resize(symbol.pool, animatedSymbolCount);
            for (auto& [size, pool] : symbol.aspectRatioToPool)
                Resize(pool, animatedBigSymbolCount);
        }
    poolCreated = true;
}

// Every symbol starts among the pictured ones. Those with a matching prefab move to the animated
// ones, and big art is then matched by the start of its name within each group.
Routine SymbolPoolManager::LoadArt(std::string gameName, std::string mode, SymbolPoolData& data) {
    auto& assets = AddressablesManager::Instance();
    auto modeLabel = AddressablesManager::NormalizeModeName(mode);
    // The type_identity argument carries T, which lets a call choose the type without the awkward
    // syntax for a lambda's template parameter.
    auto find = [&]<class T>(std::type_identity<T>, const char* kind) {
        return assets.FindAddressables<T>({gameName, modeLabel, kind}, {gameName, "main", kind});
    };
    constexpr std::type_identity<Sprite> sprites;
    constexpr std::type_identity<Template> templates;
    auto& pictured = data.symIdToSpritesDataDict;

    auto pictures = co_await find(sprites, "Symbols_Sprite");
    for (auto& [id, symbol] : pictured) {
        // The data belongs to the definition and is changed in place, so this also clears a scale
        // that an earlier load has set.
        symbol->scale = {1, 1, 1};
        for (auto& picture : pictures)
            if (picture->name == symbol->path) symbol->sprite = picture;
    }
    // An animated symbol keeps its picture, for those who show it elsewhere.
    for (auto& prefab : co_await find(templates, "Symbols_Spine")) {
        auto ids = data.symbolNameToIds.find(prefab->Root().Name());
        if (ids == data.symbolNameToIds.end()) continue;
        for (auto& id : ids->second) {
            auto symbol = pictured.find(id);
            // Already moved by an earlier prefab of the same name: the first one stays.
            if (symbol == pictured.end()) continue;
            symbol->second->scale = prefab->Root().LocalScale();
            data.animatedSymIdToDataDict[id] = {symbol->second, {prefab, {}}, {}};
            // Erased after its data has been handed on. An id is thus in one dictionary at a time,
            // which GetRandomSymbol needs in order to count each symbol once.
            pictured.erase(symbol);
        }
    }
    // Reaches just the symbols that are still pictured: "lion3x2" is kept with the symbol whose
    // path is "lion", under "3x2".
    for (auto& picture : co_await find(sprites, "Symbols_BigSprite"))
        for (auto& [id, symbol] : pictured)
            if (picture->name.starts_with(symbol->path))
                symbol->aspectRatioToSprite[AspectRatioOf(picture->name)] = picture;
    const auto bigPrefabs = co_await find(templates, "Symbols_BigSpine");
    for (auto& [id, symbol] : data.animatedSymIdToDataDict) {
        auto& own = symbol.pool.prefab->Root().Name();
        if (!bigPrefabs.empty()) Log::Info("MATCH {}", own);
        for (auto& prefab : bigPrefabs)
            if (auto& name = prefab->Root().Name(); name.starts_with(own))
                symbol.aspectRatioToPool[AspectRatioOf(name)].prefab = prefab;
    }
    // No objects are made ahead for these; GetGridWinAnimation creates them when needed.
    for (auto& prefab : co_await find(templates, "GridWin_Spine"))
        data.gridWinToObjectDict[prefab->Root().Name()] = {prefab, {}};
}

void SymbolPoolManager::DestroyPool() {
    // Resizing to 0 destroys what is available but spares symbols that are checked out; those live
    // on without a pool.
    Resize(symbolPool, 0);
    for (auto& [mode, data] : modeNameToSymbolDataDict) {
        for (auto& [id, symbol] : data.animatedSymIdToDataDict) {
            Resize(symbol.pool, 0);
            for (auto& [size, pool] : symbol.aspectRatioToPool)
                Resize(pool, 0);
        }
        for (auto& [name, animation] : data.gridWinToObjectDict)
            for (auto& object : animation.objects)
                if (object) object->Destroy();
    }
    symbolPool = {};
    modeNameToSymbolDataDict.clear();
    // Must go together with the pools it points into. A symbol returned later finds no home and is
    // just put away.
    _homes.clear();
}

// --- dimming

void SymbolPoolManager::SetHighlightOptions(const std::string& mode, const SDF::HighlightOptions* options) {
    if (auto found = modeNameToSymbolDataDict.find(mode); found != modeNameToSymbolDataDict.end())
        ApplyHighlightOptions(found->second, options);
}

void SymbolPoolManager::ApplyHighlightOptions(SymbolPoolData& data, const SDF::HighlightOptions* options) {
    auto apply = [options](const std::string& id, SDF::SymbolData& symbol) {
        // The highlighted ids are searched as one string: with "AB", symbol A stays bright and C
        // may be dimmed. Without options, or without such a list, nothing is dimmed.
        symbol.canDim =
            options && options->highlighted_symbols && options->highlighted_symbols->find(id) == std::string::npos;
        // 100 stands for full brightness, so a missing percentage leaves the layer clear.
        symbol.dimmingPercentage = symbol.canDim ? options->dimming_percentage.value_or(100) : 100;
        symbol.replacementSymbol = symbol.canDim ? options->replacement_symbol : "";
    };
    // Both dictionaries are needed, as an animated symbol is no longer in the first.
    for (auto& [id, symbol] : data.symIdToSpritesDataDict)
        apply(id, *symbol);
    for (auto& [id, symbol] : data.animatedSymIdToDataDict)
        apply(id, *symbol.symbolData);
}

// --- pools

void SymbolPoolManager::Resize(Pool& pool, int count) {
    // Grows or shrinks the pool to the count. New objects start inactive and get the two
    // components that ReturnSymbolObject relies on.
    auto& objects = pool.objects;
    while (int(objects.size()) < count) {
        auto& symbol = Instantiate(*pool.prefab, {&Object()});
        symbol.GetOrAdd<SortingOrderManager::SortingData>();
        symbol.GetOrAdd<SymbolHelper>().RestingSize(); // noted before anything animates it
        symbol.SetActive(false);
        // Lets ReturnSymbolObject find the pool from the object alone.
        _homes[&symbol] = &pool;
        objects.emplace_back(&symbol, AVAILABLE);
    }
    // Walks backwards, so that erasing an entry doesn't shift those still to be visited. With 6
    // objects, a count of 4 and the last one checked out, it skips index 5, destroys 4 and 3, and
    // stops.
    for (std::size_t i = objects.size(); i-- > 0 && int(objects.size()) > count;) {
        auto [symbol, status] = objects[i];
        // An entry whose object is already gone is dropped whatever its status.
        if (symbol && status == CHECKEDOUT) continue;
        if (symbol) symbol->Destroy();
        objects.erase(objects.begin() + std::ptrdiff_t(i));
    }
    // Too many symbols were checked out to get down to the count.
    if (int(objects.size()) != count)
        Log::Error("Requesting to delete an active object, which SymbolPool will not do, please deactivate your "
                   "objects so that it can be cleaned up");
}

// Hands out the first available object, or enlarges the pool by `growth`, which must be at least
// 1. The object is still inactive and a child of this one, so whoever takes it has to place it and
// switch it on.
SceneObject* SymbolPoolManager::Take(Pool& pool, int growth) {
    auto& objects = pool.objects;
    std::erase_if(objects, [](auto& entry) { return !entry.first; }); // went with what it was shown on
    auto isAvailable = [](auto& entry) { return entry.second == AVAILABLE; };
    auto found = std::find_if(objects.begin(), objects.end(), isAvailable);
    if (found == objects.end()) {
        std::size_t size = objects.size();
        Resize(pool, int(size) + growth);
        // Growing may move the vector's storage, so the place is found again by index: 10 objects
        // that are all out grow by 5, and number 10, the first new one, is taken.
        found = objects.begin() + std::ptrdiff_t(size);
    }
    found->second = CHECKEDOUT;
    return found->first.Get();
}

void SymbolPoolManager::ReturnSymbolObject(SceneObject& symbol) {
    // Takes a symbol made by Resize: the helper and the sorting data are used without a test.
    auto& helper = *symbol.Get<SymbolHelper>();
    // Symbols lying over this one go back too. The link is cut before the recursion, so the next
    // user doesn't inherit them and even a ring of tags would come to an end.
    if (auto tag = std::exchange(helper.taggedSymbol, {})) ReturnSymbolObject(*tag);
    if (auto* roaming = symbol.Get<SymbolRoaming>()) roaming->CancelRoamingAnimation();
    if (auto* animations = Get<SymbolSpineAnimation>()) animations->Release(symbol);
    helper.HideDimmingLayer();
    if (auto* renderer = helper.SymbolRenderer()) renderer->SetSmear({});
    // Otherwise the next user would start in the band of the last animation.
    symbol.Get<SortingOrderManager::SortingData>()->sortingOrderId = SortingOrderManager::REEL_SYMBOL;
    symbol.SetActive(false);
    symbol.SetParent(&Object(), false);
    // Users scale a symbol to suit its place, so the pool takes it back at 1.
    symbol.SetLocalScale(1);
    auto home = _homes.find(&symbol);
    if (home == _homes.end()) return; // of a machine that has gone
    // From here on Take may hand it out again, which is why the status changes after the cleaning.
    for (auto& [object, status] : home->second->objects)
        if (object == &symbol) status = AVAILABLE;
}

// --- symbols to show

SceneObject* SymbolPoolManager::GetSymbolObject(const std::string& mode, const std::string& symbolId, bool reelCanDim,
                                                const std::string& valueText) {
    auto data = FindSymbolData(mode, symbolId);
    if (!data) return nullptr;
    // Both have to agree: the reel that dims and the symbol that isn't highlighted.
    bool isDimmed = reelCanDim && data->canDim;
    bool isReplaced = isDimmed && !data->replacementSymbol.empty();
    // A replacement changes the object and its name, while the data below stays that of the symbol
    // asked for. If X replaces C, the object is called X and dims by C's settings.
    auto* symbol = CheckOut(mode, isReplaced ? data->replacementSymbol : symbolId, valueText);
    if (!symbol) return nullptr;
    auto& helper = *symbol->Get<SymbolHelper>();
    // Must be set before ShowDimmingLayer, which reads it.
    helper.symbolData = data;
    if (isDimmed) helper.ShowDimmingLayer();
    return symbol;
}

SceneObject* SymbolPoolManager::GetRandomSymbol(const std::string& mode, bool reelCanDim) {
    auto* data = DataOf(mode);
    if (!data) return nullptr;
    // One range covers both dictionaries: with 6 pictured and 4 animated symbols, 0 to 5 are
    // pictures and 7 is the second animated one (7 - 6 = 1).
    std::size_t pictures = data->symIdToSpritesDataDict.size(), all = pictures + data->animatedSymIdToDataDict.size();
    if (all == 0) return nullptr;
    auto index = std::size_t(Random::Shared().Whole(0, int64_t(all) - 1));
    auto& id = index < pictures
                   ? std::next(data->symIdToSpritesDataDict.begin(), std::ptrdiff_t(index))->first
                   : std::next(data->animatedSymIdToDataDict.begin(), std::ptrdiff_t(index - pictures))->first;
    auto* symbol = CheckOut(mode, id, {});
    if (!symbol) return nullptr;
    auto& helper = *symbol->Get<SymbolHelper>();
    helper.symbolData = FindSymbolData(mode, id);
    // ShowDimmingLayer itself passes over symbols that may not be dimmed. Unlike in
    // GetSymbolObject, no replacement is put in.
    if (reelCanDim) helper.ShowDimmingLayer();
    return symbol;
}

SceneObject* SymbolPoolManager::CheckOut(const std::string& mode, const std::string& id, const std::string& valueText) {
    // The mode must exist, as the result of the search isn't tested. The callers make sure of it
    // by looking up the mode or the symbol first.
    auto& data = modeNameToSymbolDataDict.find(mode)->second;
    if (auto found = data.symIdToSpritesDataDict.find(id); found != data.symIdToSpritesDataDict.end())
        return GetSymbol(mode, id, *found->second);
    if (auto found = data.animatedSymIdToDataDict.find(id); found != data.animatedSymIdToDataDict.end())
        return GetAnimatedSymbol(id, found->second, valueText);
    Log::Warning("ERROR in GetAnimatedSymbolObject : with symbolId: {} can't be found in mode {}", id, mode);
    return nullptr;
}

SceneObject* SymbolPoolManager::GetSymbol(const std::string& mode, const std::string& id, const SDF::SymbolData& data) {
    constexpr int growth = 5;
    auto* symbol = Take(symbolPool, growth);
    // The shared pool may hand out an object that last showed another symbol, so name and picture
    // are set each time.
    symbol->SetName(id);
    auto* renderer = symbol->Get<SpriteRenderer>();
    if (data.sprite && renderer)
        renderer->SetSprite(data.sprite);
    else
        Log::Warning("Missing sprite for symbolId:{} Mode:{}", id, mode);
    return symbol;
}

void SymbolPoolManager::SetCurrentBet(int64_t bet) {
    currentBet = bet;
    // Rewrites just the values that were drawn as multiples of the bet. Values given by the caller
    // or shown by name have betsShown at 0 and keep their text.
    for (auto* symbol : Object().Root().GetAllInChildren<SymbolHelper>(true))
        if (Text* label = symbol->betsShown > 0 ? symbol->ValueLabel() : nullptr)
            label->SetText(ValueText(bet, symbol->betsShown));
}

SceneObject* SymbolPoolManager::GetAnimatedSymbol(const std::string& id, AnimatedSymbolPoolData& data,
                                                  std::string valueText) {
    constexpr int growth = 2;
    auto* symbol = Take(data.pool, growth);
    symbol->SetName(id);
    // A given text wins. Otherwise a value is drawn, shown by its name if it has one, or else as a
    // multiple of the bet: coin_pay 5 at bet 200 shows 1000 coins and notes 5 in betsShown.
    auto* drawn = valueText.empty() ? data.symbolData->GetRandomValue() : nullptr;
    if (drawn) valueText = drawn->name.empty() ? ValueText(currentBet, drawn->coin_pay) : drawn->name;
    // Set to 0 in the other cases, or SetCurrentBet would overwrite the text of a reused object
    // with its former multiple.
    symbol->Get<SymbolHelper>()->betsShown = drawn && drawn->name.empty() ? drawn->coin_pay : 0;
    if (auto* label = symbol->Find("SymbolValue")) {
        // A reused object may have its label switched either way, so this is set for every symbol
        // that has one.
        label->SetActive(!valueText.empty());
        if (auto* text = label->Get<Text>(); text && !valueText.empty()) text->SetText(valueText);
    }
    return symbol;
}

// Looks for a big prefab of that size first. Failing that, it takes the ordinary symbol and swaps
// in a big picture if there is one; without either, the symbol keeps its normal art and scaling is
// left to the caller.
SceneObject* SymbolPoolManager::GetSymbolAtAspectRatio(const std::string& mode, int xAspect, int yAspect,
                                                       const std::string& symbolId) {
    auto symbolData = FindSymbolData(mode, symbolId);
    if (!symbolData) return nullptr;
    // Must be spelled like the endings that AspectRatioOf cuts off: 3 and 2 give "3x2".
    auto size = fmt::format("{}x{}", xAspect, yAspect);
    auto& animated = modeNameToSymbolDataDict.find(mode)->second.animatedSymIdToDataDict;
    SceneObject* symbol = nullptr;
    if (auto found = animated.find(symbolId); found != animated.end()) {
        auto& pools = found->second.aspectRatioToPool;
        if (auto pool = pools.find(size); pool != pools.end()) symbol = Take(pool->second, 1);
    }
    // Can't come back empty: the id was found above in one of the two dictionaries that CheckOut
    // searches.
    if (!symbol) symbol = CheckOut(mode, symbolId, {});
    symbol->Get<SymbolHelper>()->symbolData = symbolData;
    auto picture = symbolData->aspectRatioToSprite.find(size);
    if (auto* renderer = symbol->Get<SpriteRenderer>(); renderer && picture != symbolData->aspectRatioToSprite.end())
        renderer->SetSprite(picture->second);
    return symbol;
}

SceneObject* SymbolPoolManager::GetGridWinAnimation(const std::string& mode, const std::string& animationName) {
    auto found = modeNameToSymbolDataDict.find(mode);
    if (found == modeNameToSymbolDataDict.end()) return nullptr;
    auto animation = found->second.gridWinToObjectDict.find(animationName);
    if (animation == found->second.gridWinToObjectDict.end()) return nullptr;
    auto& [prefab, objects] = animation->second;
    // There is no status here: an object is free once it is inactive, so it has to go through
    // ReturnGridWinObject, or be switched off, before it is used again.
    auto free =
        std::find_if(objects.begin(), objects.end(), [](auto& object) { return object && !object->IsActive(); });
    auto* object = free != objects.end() ? free->Get() : nullptr;
    if (!object) {
        object = &Instantiate(*prefab, {&Object()});
        objects.push_back(object);
    }
    object->SetActive(true);
    // Shown on the overlay of its mode's reel frame; a mode without frames leaves it under this
    // object.
    auto frames = modeToReelFrames.find(mode);
    if (frames != modeToReelFrames.end()) object->SetParent(frames->second.reelFrameOverlay.Get(), false);
    object->SetLocalScale(1);
    return object;
}

void SymbolPoolManager::ReturnGridWinObject(SceneObject& animation) {
    // Taken off the reel frame, so that it doesn't depend on the frame while it waits.
    animation.SetParent(&Object());
    animation.SetActive(false);
}

// --- about symbols

const SymbolPoolManager::SymbolPoolData* SymbolPoolManager::DataOf(const std::string& mode) const {
    auto found = modeNameToSymbolDataDict.find(mode);
    return found == modeNameToSymbolDataDict.end() ? nullptr : &found->second;
}

// Returns shared ownership, so a symbol that is still on screen keeps its data after DestroyPool
// has cleared the dictionaries.
std::shared_ptr<SDF::SymbolData> SymbolPoolManager::FindSymbolData(const std::string& mode, std::string_view id) const {
    auto* data = DataOf(mode);
    if (!data) return nullptr;
    if (auto found = data->symIdToSpritesDataDict.find(id); found != data->symIdToSpritesDataDict.end())
        return found->second;
    auto found = data->animatedSymIdToDataDict.find(id);
    return found == data->animatedSymIdToDataDict.end() ? nullptr : found->second.symbolData;
}

const SDF::SymbolData* SymbolPoolManager::GetSymbolData(const std::string& mode, std::string_view symbolId) const {
    // A borrowed pointer: it holds as long as the dictionaries or someone else keep the data.
    return FindSymbolData(mode, symbolId).get();
}

const SDF::SymbolData& SymbolPoolManager::Of(const std::string& mode, std::string_view id) const {
    // Static, so that the reference outlives the call. An unknown symbol thus reads as one with
    // default values, and callers need no test.
    static const SDF::SymbolData none;
    auto* data = GetSymbolData(mode, id);
    return data ? *data : none;
}

// The first symbol that isn't wild wins, since wilds merely stand in for it. With W wild, "W." and
// ".A" give A; wilds alone give the last of them, and nothing but dots gives an empty id. Each
// cell is one character.
std::string SymbolPoolManager::GetWinningSymbol(const std::string& mode, const std::vector<std::string>& cells) const {
    std::string winner;
    for (auto& reel : cells)
        for (char cell : reel) {
            if (cell == '.') continue;
            winner = cell;
            if (!IsWild(mode, winner)) return winner;
        }
    return winner;
}

// Two symbols match if they are the same, if either substitutes for the other, or if both
// substitute for a common third: "AB" and "BC" meet in B. The ids in substitutes_for are single
// characters in one string.
bool SymbolPoolManager::IsMatchingSymbol(const std::string& mode, std::string_view id1, std::string_view id2) const {
    if (id1 == id2) return true;
    auto& first = Of(mode, id1).substitutes_for;
    auto& second = Of(mode, id2).substitutes_for;
    auto has = [](std::string_view ids, std::string_view id) { return ids.find(id) != std::string_view::npos; };
    return has(first, id2) || has(second, id1) || first.find_first_of(second) != std::string::npos;
}

Vec3 SymbolPoolManager::GetDefaultScale(const std::string& mode, std::string_view id) const {
    auto frames = modeToReelFrames.find(mode);
    // Without a frame the overlay counts as 1, which leaves the symbol's own scale. An overlay of
    // 0.5 and a symbol of 1.2 give 0.6.
    bool hasFrame = frames != modeToReelFrames.end() && frames->second.reelFrameOverlay;
    Vec3 overlay = hasFrame ? frames->second.reelFrameOverlay->LocalScale() : Vec3{1, 1, 1};
    Vec3 own = Of(mode, id).scale;
    return {overlay.x * own.x, overlay.y * own.y, overlay.z * own.z};
}

// Lets a new animation start in step with one already running. The first symbol on loan that plays
// the named animation on track 0 decides; without one there is no answer.
std::optional<float> SymbolPoolManager::GetTimeToNextSymbolAnimationLoop(const std::string& mode,
                                                                         const std::string& symbolId,
                                                                         std::string_view animation) {
    auto* data = DataOf(mode);
    if (!data) return {};
    auto found = data->animatedSymIdToDataDict.find(symbolId);
    if (found == data->animatedSymIdToDataDict.end()) return {};
    for (auto& [symbol, status] : found->second.pool.objects) {
        if (!symbol || status != CHECKEDOUT) continue;
        auto* skeleton = symbol->GetInChildren<Skeleton>(true);
        auto* playing = skeleton && skeleton->IsEnabled() ? skeleton->Current(0) : nullptr;
        // What is left of the delay plus the rest of the round: 0.5 into a round of 2 leaves 1.5.
        // A delay below zero counts as none.
        if (playing && playing->Name() == animation)
            return std::max(playing->Delay(), 0.0f) + playing->Duration() - playing->TimeInRound();
    }
    return {};
}

Vec2 SymbolPoolManager::GetSymbolBoundsSizeInBigSymbolsScaleStyle(const std::string& mode, SceneObject& symbol,
                                                                  Vec2 cell) const {
    Vec2 size = symbol.Get<SymbolHelper>()->RestingSize();
    auto style = Of(mode, symbol.Name()).big_symbol_scale_style;
    // A symbol without a style keeps its measured size, and one without an extent never reaches
    // the fitting below.
    if (!style || size.x <= 0 || size.y <= 0) return size;
    if (*style == SDF::ScaleStyle::NONE) {
        Vec3 scale = symbol.LocalScale(), unscaled = GetDefaultScale(mode, symbol.Name());
        // Takes the present scale out and puts the default one in: a width of 3 at scale 1.5 with
        // a default of 1 gives 2.
        return size * Vec2{unscaled.x / scale.x, unscaled.y / scale.y};
    }
    // The other styles fit the symbol to the cell, so the answer is the size it will have after
    // that, not the one it has now.
    return size * Reel::FittingScale(*style, size, cell);
}

}
