// One reel of the grid: a column, or a single cell where a mode has individual reels. Its symbols are its object's
// children, from the top. How it moves is up to the derived class.
#pragma once

#include "engine/core/signals/Types.h"
#include "engine/reels/TurboSpeed.h"
#include "engine/reels/symbols/SortingOrderManager.h"

#include <deque>

namespace KVR::SlotEngine::Client {

class SymbolPoolManager;

// Symbol ids that come round again and again.
class DisplayStrip {
public:
    DisplayStrip() = default;
    explicit DisplayStrip(std::vector<std::string> ids) : _ids(std::move(ids)) {}
    // The strip of a definition, last symbol first, because symbols enter at the top. Starts anywhere.
    static DisplayStrip Shuffled(std::string_view strip);

    bool IsEmpty() const { return _ids.empty(); }
    const std::string& Next(); // there must be one
    void Replace(const OrderedMap<std::string, std::string>& newIds);

private:
    std::vector<std::string> _ids;
    std::size_t _next = 0;
};

class Reel : public Component {
public:
    enum ReelState { IDLE, STARTING, SPINNING, ANTICIPATING, STOPPING, BOUNCING, SLOWING, LOCKED };
    struct ResultSymbol {
        std::string id;
        std::string value; // the text on it, if any
    };
    using ResultSymbols = std::deque<ResultSymbol>; // in the order in which they land, the lowest first

    struct HiddenRows {
        int above = 0, below = 0; // of its window
    };

    // --- set up by the grid: Initialize, then the symbols are added, then InitializeReelsSpinMode
    virtual void Initialize(int id, const SDF::SlotGameDefinition& definition, SymbolPoolManager& pool);
    void InitializeIndividualReel(int id, const SDF::SlotGameDefinition& definition, SymbolPoolManager& pool);
    void InitializeHighlightOptions(const SDF::HighlightOptions* options);
    // The symbols lie as they should at rest, in cells of this size. Without a strip the last one stays.
    void InitializeReelsSpinMode(const std::string& mode, Vec2 cell, const DisplayStrip* strip = nullptr,
                                 std::optional<int> individualSortingOrder = {});

    // --- a spin, by the reel controller
    virtual void SetDisplayReelStrips(DisplayStrip strip, bool isRespins);
    virtual void UpdateReelForRespin() {}
    void ChangeDisplaySymbols(const OrderedMap<std::string, std::string>& newIds) { displayStrip.Replace(newIds); }
    void SetSpinResults(ResultSymbols symbols);
    void SetAutoSpinning(bool isAutoSpinning);
    void SetState(ReelState state) { reelState = state; }
    void EnableReelEndSound(bool enable) { endSoundEnabled = enable; }
    virtual void CleanUp(); // all reels have stopped

    virtual HiddenRows Hidden() const = 0;
    int SymbolCount() const { return Hidden().above + reelHeight + Hidden().below; } // at rest
    std::vector<Ref<SceneObject>> GetVisibleSymbols() const;                         // from the top
    void ChangeDisplayedSymbols(std::string_view symbols); // at once; an id a character, from the one above the window
    void DisableReel(bool disable);                        // hides its symbols

    // --- what others may know
    ReelState GetReelState() const { return reelState; }
    const std::string& SpinMode() const { return spinMode; }
    int ReelId() const { return reelId; }         // from 0, in its controller
    int ReelHeight() const { return reelHeight; } // visible rows
    Vec2 Cell() const { return cell; }
    Box Window() const; // the area of the visible rows
    bool IsDisabled() const { return reelDisabled; }
    bool IsDimmingEnabled() const { return dimmingEnabled; }
    void EnableDimming(bool enable) { dimmingEnabled = enable; }
    const DisplayStrip& ReelSymbolDisplayIds() const { return displayStrip; }
    void SetReelSymbolDisplayIds(const DisplayStrip& strip) { displayStrip = strip; }
    float FSpinSpeed() const { return fSpinSpeed; }
    float TotalSpinTime() const { return totalSpinTime; } // seconds it has moved in this spin
    float ReelStopTimeEstimate() const { return reelStopTimeEstimate; }
    float ReelBounceTimeEstimate() const { return reelBounceTimeEstimate; }

    // Fits a symbol to a cell, as its definition says.
    static void ScaleSymbol(SceneObject& symbol, const SymbolPoolManager& pool, const std::string& mode, Vec2 cell);
    static void ScaleBigSymbol(SceneObject& symbol, const SymbolPoolManager& pool, const std::string& mode, Vec2 area);
    static Vec2 FittingScale(SDF::ScaleStyle style, Vec2 size, Vec2 cell);

protected:
    void Awake() override;
    virtual void OnSetTurboSpeed(float speed) { turboSpeed.Set(speed); }

    // From the pool, shown; a random one where the pool has none of this id.
    SceneObject& MakeSymbol(const std::string& id, const std::string& value = {}, bool mayDim = true);
    SceneObject& MakeResultSymbol(const std::string& id, const std::string& value, bool mayDim); // then with a warning
    void ReturnSymbol(SceneObject& symbol);
    void Smear(SceneObject& symbol, float speed) const; // what moves fast is blurred
    // Sounds and animations of the landing symbols, timed by the two estimates.
    void StartEndOfReel(std::function<void()> endAction);

    ReelState reelState = IDLE;
    int reelId = 0;
    int reelHeight = 0;
    std::string spinMode = "main";
    Vec2 cell;
    float fSpinSpeed = 4, fSlamSpeed = 2; // world units a second
    float fSpinSpeedDefault = 4, fSpinSpeedAS = 4;
    float fPreviousSpeed = 0; // what a temporary speed gives way to
    float totalSpinTime = 0;
    int symbolCount = 0;
    std::vector<float> childPositions; // at rest: the world height of each symbol
    DisplayStrip displayStrip;
    ResultSymbols resultSymbols; // still to land
    bool hasSpinResults = false;
    float reelStopTimeEstimate = 0; // seconds until the last result symbol is in place
    float reelBounceTimeEstimate = 0;
    TurboSpeed turboSpeed;
    SDF::ZSortOrder zsortOrder = SDF::ZSortOrder::BOTTOM_TO_TOP;
    bool zOrderReelRefresh = false; // asked for by others; done in the next frame
    Ref<SymbolPoolManager> symbolPoolManager;
    SortingOrderManager sortingOrderManager;
    SignalHub* signalHub = nullptr;

private:
    Routine EndOfReel(std::function<void()> endAction);
    Routine PlayLandingSound();
    Routine PlayLandingAnimations();
    Routine PlayLandingAnimation(Ref<SceneObject> symbol);

    float reelEndSoundOffset = 0;
    bool endSoundEnabled = true;
    bool individualReels = false;
    bool dimmingEnabled = true;
    bool reelDisabled = false;
    std::vector<RoutineHandle> _landing; // what StartEndOfReel began
};

// The hub of the game whose object tree the component is in.
SignalHub& GameHubOf(const Component& component);

}
