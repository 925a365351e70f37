// Animates the symbols that win. Those that are skeletons play their own animation, pictures pulse; each request is
// answered with one Slot::AnimateSymbolCompleteSignal, when both are done. It also draws symbols that cover several
// cells, the animations of patterns, and those of big wins.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/signals/Types.h"
#include "engine/wins/ModeOptions.h"
#include "engine/wins/Params.h"
#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

class BigWinSpineAnimator;
class GridWinAnimation;
class SymbolPoolManager;
class SymbolScaleAnimation;
class SymbolSpineAnimation;

class AnimateManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;

private:
    using Symbols = std::vector<Ref<SceneObject>>;
    using Marks = std::vector<std::string>;
    struct AnimateOptions {
        std::vector<std::vector<SDF::PayLineNode>> paylineSet;
        SymbolAnimationDisplayStyle displayType = SymbolAnimationDisplayStyle::SERIAL;
    };
    // What wins together is one group. The two grids have a list for each, of skeletons and of pictures.
    struct Groups {
        SymbolGrid skeletal, plain;
        std::vector<SymbolSoundPlayData> sounds;
    };

    void LoadOptions(const std::string& mode);
    void OnStartWinningAnimation(const Params::WinningAnimationParams& win);
    void OnWinningPaylineAnimation(const Params::WinningPaylineAnimationParams& win);
    void OnWinningScatterAnimation(const SymbolGrid& symbols, const Params::SymbolGroups& groups,
                                   const std::string& mode);
    void OnStartWaysAnimation(const SymbolGrid& symbols, const Marks& marks, const Params::SymbolGroups& scatters,
                              const Params::SymbolGroups& patterns, const Params::SymbolGroups& filledReels,
                              bool playSounds, const std::string& mode);
    void CalculateWaysSerialLineWins(const SymbolGrid& symbols, const Marks& marks, std::vector<std::string>& paths,
                                     const std::string& mode);

    template <class Win>
    void AddPaylines(Groups& groups, const Win& win) const;
    void AddGroup(Groups& groups, const Symbols& symbols, const std::string& mode, bool isGridWin = false) const;
    void AddSilentGroup(Groups& groups, const Symbols& symbols) const;
    void PlaySounds(const Groups& groups);
    void StartAnimators(const Groups& groups, SymbolAnimationDisplayStyle style);
    void StopAnimators();
    void Complete();

    void OnShowBigSymbols(const SymbolGrid& symbols, const std::vector<SDF::SymbolAnimation>& animations,
                          const std::string& mode);
    void HideBigSymbols();
    void OnGridWinAnimation(const Params::GridWinAnimationParams& win);
    void HideGridWinAnimations();
    void OnBigWinAnimation(const SDF::BigWinAnimation* animation, const std::function<void()>& whenFinished,
                           const std::string& mode);
    void OnStopAnimation();
    void OnDisplayWinsComplete();
    void ListenToReels();

    SymbolAnimationDisplayStyle displayType = SymbolAnimationDisplayStyle::PARALLEL;
    std::vector<std::vector<SDF::PayLineNode>> paylineSet;
    ModeOptions<AnimateOptions> modeToAnimateOptionsDict;

    std::vector<Ref<SceneObject>> bigSymbols;
    std::map<Ref<SceneObject>, Ref<SceneObject>> hiddenSymbolToBigSymbols;
    std::vector<Ref<GridWinAnimation>> gridWinAnimations;
    int _request = 0, _running = 0; // the latest request, and how many animators are at it

    Ref<GridManager> gridManager;
    Ref<SymbolPoolManager> symbolPoolManager;
    Ref<SymbolScaleAnimation> symbolScaleAnimation;
    Ref<SymbolSpineAnimation> symbolSpineAnimation;
    Ref<BigWinSpineAnimator> bigWinSpineAnimator;
    SignalHub* signalHub = nullptr;
};

}
