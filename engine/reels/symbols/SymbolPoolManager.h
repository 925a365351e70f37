// The symbol objects of a machine, and the art behind them. Whoever shows a symbol borrows it here and gives it back:
// while reels spin nothing is created or destroyed.
//
// A machine's symbols are its pictures labelled { game name, mode, "Symbols_Sprite" } and its templates with skeletons
// labelled "Symbols_Spine", named as the symbols' paths. A mode without its own takes those of "main".
#pragma once

#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/reels/ReelFrames.h"
#include "runtime/core/Component.h"
#include "runtime/templates/Template.h"

#include <set>
#include <unordered_map>

namespace KVR::SlotEngine::Client {

class SymbolPoolManager : public Component {
public:
    Routine CreatePool(std::shared_ptr<SDF::Root> definition, std::string gameName, ModeToReelFrames frames);
    void DestroyPool();
    void SetHighlightOptions(const std::string& mode, const SDF::HighlightOptions* options);
    void SetCurrentBet(int64_t bet); // for the values on symbols

    // --- symbols to show. They come hidden, named after their id. None when the mode has no such symbol.
    // `reelCanDim`: on this reel, symbols that are not highlighted are dimmed or replaced. Without a value text, a
    // symbol with values draws one.
    SceneObject* GetSymbolObject(const std::string& mode, const std::string& symbolId, bool reelCanDim = false,
                                 const std::string& valueText = {});
    SceneObject* GetRandomSymbol(const std::string& mode, bool reelCanDim = false);
    // One that covers several cells, or an ordinary one where there is no art for that size.
    SceneObject* GetSymbolAtAspectRatio(const std::string& mode, int xAspect, int yAspect, const std::string& symbolId);
    SceneObject* GetGridWinAnimation(const std::string& mode, const std::string& animationName); // comes shown

    void ReturnSymbolObject(SceneObject& symbol); // also the big ones
    void ReturnGridWinObject(SceneObject& animation);

    // --- about symbols, by id. A symbol object's name is its id.
    const SDF::SymbolData* GetSymbolData(const std::string& mode, std::string_view symbolId) const; // may be none
    const std::string& GetPath(const std::string& mode, std::string_view id) const { return Of(mode, id).path; }
    SDF::ScaleStyle GetScaleStyle(const std::string& mode, std::string_view id) const {
        return Of(mode, id).scale_style;
    }
    bool GetIsBigSymbol(const std::string& mode, std::string_view id) const { return Of(mode, id).is_big_symbol; }
    bool GetIsOversizedSymbol(const std::string& mode, std::string_view id) const {
        return Of(mode, id).is_oversized_symbol;
    }
    bool IsWild(const std::string& mode, std::string_view id) const { return !Of(mode, id).substitutes_for.empty(); }
    // Of a win's cells. Wilds stand for the symbol beside them, unless there are only wilds.
    std::string GetWinningSymbol(const std::string& mode, const std::vector<std::string>& cells) const;
    bool IsMatchingSymbol(const std::string& mode, std::string_view id1, std::string_view id2) const;
    Vec3 GetDefaultScale(const std::string& mode, std::string_view id) const;
    // Seconds until the animation begins anew on a symbol of this kind that already plays it.
    std::optional<float> GetTimeToNextSymbolAnimationLoop(const std::string& mode, const std::string& symbolId,
                                                          std::string_view animation);
    // How large the object would be in a cell of this size, scaled as a big symbol.
    Vec2 GetSymbolBoundsSizeInBigSymbolsScaleStyle(const std::string& mode, SceneObject& symbol, Vec2 cell) const;

protected:
    void Awake() override;

private:
    enum PoolStatus { AVAILABLE, CHECKEDOUT };
    struct Pool {
        Asset<Template> prefab;
        std::vector<std::pair<Ref<SceneObject>, PoolStatus>> objects;
    };
    struct AnimatedSymbolPoolData {
        std::shared_ptr<SDF::SymbolData> symbolData;
        Pool pool;
        std::map<std::string, Pool> aspectRatioToPool; // "3x2"
    };
    struct GridWinPoolData {
        Asset<Template> prefab;
        std::vector<Ref<SceneObject>> objects; // free when hidden
    };
    struct SymbolPoolData {
        std::map<std::string, std::set<std::string>> symbolNameToIds; // by path
        std::map<std::string, std::shared_ptr<SDF::SymbolData>, std::less<>>
            symIdToSpritesDataDict; // shown as pictures
        std::map<std::string, AnimatedSymbolPoolData, std::less<>> animatedSymIdToDataDict;
        std::map<std::string, GridWinPoolData> gridWinToObjectDict;
    };

    Routine LoadArt(std::string gameName, std::string mode, SymbolPoolData& data);
    static void ApplyHighlightOptions(SymbolPoolData& data, const SDF::HighlightOptions* options);
    const SymbolPoolData* DataOf(const std::string& mode) const;
    std::shared_ptr<SDF::SymbolData> FindSymbolData(const std::string& mode, std::string_view id) const;
    const SDF::SymbolData& Of(const std::string& mode, std::string_view id) const; // an empty one when there is none

    void Resize(Pool& pool, int count);
    SceneObject* Take(Pool& pool, int growth);
    SceneObject* CheckOut(const std::string& mode, const std::string& id, const std::string& valueText);
    SceneObject* GetSymbol(const std::string& mode, const std::string& id, const SDF::SymbolData& data);
    SceneObject* GetAnimatedSymbol(const std::string& id, AnimatedSymbolPoolData& data, std::string valueText);

    static constexpr int symbolCount = 30;           // pictures, for all modes together
    static constexpr int animatedSymbolCount = 5;    // of each animated symbol
    static constexpr int animatedBigSymbolCount = 1; // of each of its sizes

    bool poolCreated = false;
    Pool symbolPool; // objects that can show any picture
    std::map<std::string, SymbolPoolData, std::less<>> modeNameToSymbolDataDict;
    std::unordered_map<const SceneObject*, Pool*> _homes;
    ModeToReelFrames modeToReelFrames;
    int64_t currentBet = 0;
};

}
