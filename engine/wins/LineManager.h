// Draws the pay lines that win, one after the other or all together, and frames around reels that are filled. Lines
// that run through the same cell move apart.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/signals/Types.h"
#include "engine/reels/TurboSpeed.h"
#include "engine/wins/ModeOptions.h"
#include "runtime/core/Component.h"

#include <deque>

namespace Runtime {
class LineRenderer;
}

namespace KVR::SlotEngine::Client {

class GridManager;

class LineManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;
    void Update() override;

private:
    // Milliseconds; widths in cells.
    struct LineOptions {
        std::vector<std::vector<SDF::PayLineNode>> paylineSet;
        LineDisplayStyle lineDisplayType = LineDisplayStyle::SERIAL;
        int paylineDuration = 750;
        float paylineThickness = 1;
        int blinkOnTime = 500, blinkOffTime = 500;
        float paylineSidesWidth = 0.5f; // beyond the middle of the first and last cell
        float paylineMinimumSpacing = 0.1f, paylineMaximumSpacing = 1;

        LineDisplayStyle Styled(bool isParallel) const;
    };
    enum class BlinkState { TURNON, TURNOFF, TIMINGON, TIMINGOFF };
    // One pay line as it lies over the reels.
    struct Line {
        int number = 0; // from 1
        std::vector<Vec3> points;
        std::vector<Box> symbols; // that win
        Ref<SceneObject> object;
        bool isAnnounced = false;
    };

    LineOptions ReadOptions(const SDF::SlotGameDefinition& mode);
    void OnSetLineStyle(LineDisplayStyle style, const std::string& mode);
    void OnCreatePayLines(const SymbolGrid& symbols, std::vector<int>& numbers,
                          const OrderedMap<int, std::string>& masks, const std::string& mode);
    std::optional<Line> TraceLine(const SymbolGrid& symbols, int number, const std::string& mask) const;
    void SpreadOverlaps(std::deque<Line>& lines) const;
    void Spread(std::vector<Vec3*>& bundle) const;
    SceneObject& MakeLine(const std::vector<Vec3>& points, Color color);
    SceneObject& MakeFrame(const std::vector<Vec3>& corners, Color color);
    Color ColorOf(int number) const { return colors[std::size_t(number - 1) % colors.size()]; }

    bool IsParallel() const;
    bool Blinks() const;
    void Blink(float seconds);
    void ShowLines(bool visible);
    void DrawLines(float seconds);
    void Announce(Line& line);
    void RemoveLines();
    void Complete();
    void OnStopPayLines();
    void OnCleanUp();

    void ShowReelsFilled(const SymbolGrid& symbols, const std::vector<std::vector<std::string>>& groups,
                         const std::string& mode);
    void CycleReelsFilled(float seconds);
    void SetCellSize(const std::string& mode);

    Asset<Template> linePrefab;
    std::vector<Color> colors;
    LineOptions defaults; // of modes that leave something open
    bool stepThroughPaylines = true;
    LineOptions options; // of the mode being shown
    ModeOptions<LineOptions> modeToLineOptionsDict;
    TurboSpeed turboSpeed;
    Vec2 cell;

    std::deque<Line> lines;
    float fPaylineDuration = 0.5f, fBlinkOnTime = 0.5f, fBlinkOffTime = 0.5f; // seconds, of this show
    BlinkState blinkState = BlinkState::TIMINGON;
    float fBlinkTimer = 0, fLineTimer = 0;

    std::vector<std::vector<Ref<SceneObject>>> reelsFilledLines; // a list a group
    std::size_t currentReelsFilledIndex = 0;
    float reelsFilledBlinkTimer = 0;

    Ref<GridManager> gridManager;
    SignalHub* signalHub = nullptr;
};

}
