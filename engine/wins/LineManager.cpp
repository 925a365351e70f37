/*
 * Draws the paylines that win, together or one after the other, steady or blinking, and frames
 * around the cells of filled reels. Initialize reads the options of each mode; OnCreatePayLines
 * copies those it needs, traces the lines and enables the component. Update then runs the timers,
 * shows and announces the lines and removes them when their time is over; once none is left,
 * PaylinesCompleteSignal goes out. The frames have their own list and timer, but share Update and
 * the cell size with the lines. A stop empties both lists and sends that signal, a clean-up
 * empties them silently.
 */
#include "engine/wins/LineManager.h"

#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/UI.h"
#include "engine/reels/GridManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"
#include "runtime/draw/LineRenderer.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client {

EXPOSE(LineManager, Component, linePrefab, colors)

namespace {

constexpr Color Rgb(int r, int g, int b) {
    return {float(r) / 255, float(g) / 255, float(b) / 255, 1};
}

constexpr const char* ReelsFilledLayer = "Symbol Front"; // the machine's own frame has it too
constexpr int ReelsFilledOrder = 1000;
constexpr float ReelsFilledOnSeconds = 1, ReelsFilledOffSeconds = 0.5f;
// Points less than about 0.00001 apart count as one place.
constexpr float SamePlace = 9.9999994e-11f; // squared distance

bool IsAt(Vec3 a, Vec3 b) {
    Vec3 d = a - b;
    return d.x * d.x + d.y * d.y + d.z * d.z < SamePlace;
}

void DestroyAll(std::vector<Ref<SceneObject>>& objects) {
    for (auto& object : objects)
        if (object) object->Destroy();
}

}

void LineManager::Awake() {
    if (colors.empty())
        colors = {Rgb(255, 0, 0),   Rgb(0, 255, 0), Rgb(0, 0, 255),   Rgb(255, 153, 0),
                  Rgb(255, 255, 0), Rgb(0, 255, 4), Rgb(255, 0, 209), Rgb(150, 150, 150)};
    gridManager = Get<GridManager>();
    signalHub = &GameHubOf(*this);
    // Update is needed only while there is something to show; OnCreatePayLines and ShowReelsFilled
    // switch it on.
    SetEnabled(false);
    signalHub->AddListener<Project::Slot::PaylinesSignal>(*this, &LineManager::OnCreatePayLines);
    signalHub->AddListener<Project::Slot::ReelsFilledSignal>(*this, &LineManager::ShowReelsFilled);
    signalHub->AddListener<Project::Slot::StopPaylinesSignal>(*this, &LineManager::OnStopPayLines);
    signalHub->AddListener<Project::Slot::SetLineStyleSignal>(*this, &LineManager::OnSetLineStyle);
    signalHub->AddListener<Project::Slot::SpinAllReelsSignal>(*this, &LineManager::OnCleanUp);
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::UI::SetTurboSpeedSignal>(*this, [this](float speed) { turboSpeed.Set(speed); });
    hub.AddListener<Project::UI::ReelCleanUpSignal>(*this, &LineManager::OnCleanUp);
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, &LineManager::OnCleanUp);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, &LineManager::OnCleanUp);
}

// --- options

Routine LineManager::Initialize(Machine machine) {
    if (!linePrefab)
        linePrefab = co_await AddressablesManager::Instance().FindAddressable<Template>("Prefabs/Line.prefab");
    if (!linePrefab) Log::Error("Prefabs/Line.prefab is missing: wins are shown without lines");
    modeToLineOptionsDict.Read(*machine.sdf->root,
                               [this](const SDF::SlotGameDefinition& mode) { return ReadOptions(mode); });
}

// What a mode leaves open is as in the mode before it.
LineManager::LineOptions LineManager::ReadOptions(const SDF::SlotGameDefinition& mode) {
    if (auto& own = mode.win_celebration_options) {
        Take(defaults.blinkOnTime, own->payline_blink_on_time);
        Take(defaults.blinkOffTime, own->payline_blink_off_time);
        Take(defaults.paylineDuration, own->payline_duration);
        Take(defaults.paylineThickness, own->payline_thickness);
        Take(defaults.paylineSidesWidth, own->payline_sides_width);
        Take(defaults.paylineMinimumSpacing, own->payline_minimum_spacing);
        Take(defaults.paylineMaximumSpacing, own->payline_maximum_spacing);
        Take(stepThroughPaylines, own->step_through_paylines);
    }
    // Paylines and style go into the copy alone. A mode without options therefore gets the style
    // that defaults began with, not that of the mode before.
    auto read = defaults;
    read.paylineSet = mode.paylines;
    if (mode.win_celebration_options) read.lineDisplayType = read.Styled(!stepThroughPaylines);
    return read;
}

LineDisplayStyle LineManager::LineOptions::Styled(bool isParallel) const {
    // Both times have to be set: 500 on and 0 off is a steady line.
    bool blinks = blinkOnTime != 0 && blinkOffTime != 0;
    if (isParallel) return blinks ? LineDisplayStyle::PARALLEL_BLINK : LineDisplayStyle::PARALLEL;
    return blinks ? LineDisplayStyle::SERIAL_BLINK : LineDisplayStyle::SERIAL;
}

void LineManager::OnSetLineStyle(LineDisplayStyle style, const std::string& mode) {
    // Only PARALLEL itself asks for parallel lines; whether they blink stays with the times of the
    // mode. Lines already up keep their style, as options is a copy.
    if (auto* found = modeToLineOptionsDict.Find(mode))
        found->lineDisplayType = found->Styled(style == LineDisplayStyle::PARALLEL);
}

void LineManager::SetCellSize(const std::string& mode) {
    auto* frame = gridManager ? gridManager->GetFrameData(mode) : nullptr;
    if (frame) cell = frame->Cell();
}

// --- making lines

void LineManager::OnCreatePayLines(const SymbolGrid& symbols, std::vector<int>& numbers,
                                   const OrderedMap<int, std::string>& masks, const std::string& mode) {
    SetCellSize(mode);
    if (auto* found = modeToLineOptionsDict.Find(mode)) {
        options = *found;
        // Worked out once per request, from milliseconds, so a later change of speed does not
        // alter these lengths for a show under way.
        fPaylineDuration = turboSpeed.Seconds(float(options.paylineDuration) / 1000);
        fBlinkOnTime = turboSpeed.Seconds(float(options.blinkOnTime) / 1000);
        fBlinkOffTime = turboSpeed.Seconds(float(options.blinkOffTime) / 1000);
    }
    RemoveLines();
    blinkState = BlinkState::TURNON;
    fLineTimer = fBlinkTimer = 0;
    bool isEmpty = symbols.empty() || symbols.front().empty() || masks.empty() || !linePrefab;
    if (isEmpty || options.lineDisplayType == LineDisplayStyle::DISABLED) return Complete();

    // Numbers start at 1, so with 20 paylines 0 and 21 are dropped. They go from the sender's own
    // vector, as it comes by reference; the log uses a copy, because the vector is being changed
    // meanwhile.
    std::erase_if(numbers, [this, received = numbers](int number) {
        bool isUnknown = number < 1 || std::size_t(number) > options.paylineSet.size();
        if (isUnknown)
            Log::Warning("ERROR: bad payline index, couldn't look up payline with paylineIdx {} WinningLines: {}",
                         number - 1, fmt::join(received, " "));
        return isUnknown;
    });
    for (int number : numbers) {
        auto mask = masks.find(number);
        if (mask == masks.end())
            Log::Error("ERROR: bad paylineWinningSymbols index, couldn't look up paylineWinningSymbols with "
                       "winningLines[lineIdx] {}",
                       number);
        else if (auto line = TraceLine(symbols, number, mask->second))
            lines.push_back(std::move(*line));
    }
    if (lines.empty()) return Complete();
    // Has to come before MakeLine, which hands the points to the renderers. Lines shown one at a
    // time cannot cover each other.
    if (IsParallel()) SpreadOverlaps(lines);
    for (auto& line : lines) {
        line.object = &MakeLine(line.points, ColorOf(line.number));
        if (!IsParallel()) line.object->SetActive(false);
    }
    SetEnabled(true);
}

// Follows the payline from cell to cell, with a stub at either end. Nodes and mask go in step:
// five nodes with the mask "***.." give 7 points and 3 boxes. A node without a symbol is logged
// and left out, and a line without points gives nothing.
std::optional<LineManager::Line> LineManager::TraceLine(const SymbolGrid& symbols, int number,
                                                        const std::string& mask) const {
    auto& nodes = options.paylineSet[std::size_t(number - 1)];
    Line line;
    line.number = number;
    Vec3 side{cell.x * options.paylineSidesWidth, 0, 0};
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        // Both count from 1. A 0 wraps round to a huge index and fails the range check below.
        auto reel = std::size_t(nodes[i].reel_index - 1), row = std::size_t(nodes[i].offset - 1);
        if (reel >= symbols.size() || row >= symbols[reel].size()) {
            Log::Error("LineManager: index out of bounds on SymbolObjects");
            continue;
        }
        auto* symbol = symbols[reel][row].Get();
        if (!symbol) {
            Log::Error("LineManager: GameObect in SymbolObjects is null");
            continue;
        }
        Vec3 place = symbol->Position();
        if (i == 0) line.points.push_back(place - side);
        line.points.push_back(place);
        if (i + 1 == nodes.size()) line.points.push_back(place + side);
        if (i < mask.size() && mask[i] == '*') line.symbols.push_back(Box::Around(place.XY(), cell));
    }
    if (line.points.empty()) return {};
    return line;
}

// Collects the lines that meet in one place, index by index, and shifts them only when all are
// found, so that no comparison sees a moved point. There must be at least one line, and points
// beyond the first line's count stay where they are.
void LineManager::SpreadOverlaps(std::deque<Line>& lines) const {
    std::vector<std::vector<Vec3*>> bundles;
    for (std::size_t k = 0; k < lines.front().points.size(); ++k) {
        std::vector<bool> isTaken(lines.size());
        for (std::size_t a = 0; a < lines.size(); ++a) {
            if (k >= lines[a].points.size()) continue;
            std::vector<Vec3*> bundle{&lines[a].points[k]};
            for (std::size_t b = a + 1; b < lines.size(); ++b) {
                if (isTaken[b] || k >= lines[b].points.size() || !IsAt(lines[b].points[k], *bundle.front())) continue;
                isTaken[b] = true;
                bundle.push_back(&lines[b].points[k]);
            }
            // A line that an earlier bundle has taken ends up alone here and is not moved twice.
            if (bundle.size() > 1) bundles.push_back(std::move(bundle));
        }
    }
    for (auto& bundle : bundles)
        Spread(bundle);
}

// Up and down in turns, from the middle.
void LineManager::Spread(std::vector<Vec3*>& bundle) const {
    std::size_t count = bundle.size();
    // paylineMinimumSpacing is the gap itself while few lines meet; paylineMaximumSpacing limits
    // the height of the whole bundle. With a cell height of 1 and spacings of 0.1 and 0.3, three
    // lines lie 0.1 apart and five 0.3 / 4 = 0.075. A bundle needs two points or more, or this
    // divides by zero; SpreadOverlaps keeps to that.
    float gap =
        std::min(cell.y * options.paylineMinimumSpacing, cell.y * options.paylineMaximumSpacing / float(count - 1));
    bool isOdd = count % 2 == 1;
    for (std::size_t i = 0; i < count; ++i) {
        // With a gap of 0.1, three points move by 0, -0.1 and 0.1, and four by 0.05, -0.05, 0.15
        // and -0.15.
        float distance = isOdd ? gap * float((i + 1) / 2) : gap / 2 + gap * float(i / 2);
        bool isUp = i % 2 == 0;
        bundle[i]->y += isUp ? distance : -distance;
    }
}

SceneObject& LineManager::MakeLine(const std::vector<Vec3>& points, Color color) {
    auto& object = Instantiate(*linePrefab, {&Object()});
    for (auto* line : object.GetAllInChildren<LineRenderer>(true)) {
        if (&line->Object() == &object) line->SetGradient(color, color); // others are its edge and its light
        line->SetPoints(points);
        line->SetWidthFactor(options.paylineThickness);
    }
    return object;
}

SceneObject& LineManager::MakeFrame(const std::vector<Vec3>& corners, Color color) {
    auto& object = MakeLine(corners, color);
    for (auto* line : object.GetAllInChildren<LineRenderer>(true)) {
        line->SetSortingLayer(ReelsFilledLayer);
        // Added to the order each renderer has, so those of one frame keep their order among
        // themselves.
        line->SetOrder(line->Order() + ReelsFilledOrder);
    }
    return object;
}

// --- showing them

bool LineManager::IsParallel() const {
    return options.lineDisplayType == LineDisplayStyle::PARALLEL ||
           options.lineDisplayType == LineDisplayStyle::PARALLEL_BLINK;
}

bool LineManager::Blinks() const {
    return options.lineDisplayType == LineDisplayStyle::SERIAL_BLINK ||
           options.lineDisplayType == LineDisplayStyle::PARALLEL_BLINK;
}

void LineManager::Update() {
    float seconds = turboSpeed.IsHeld() ? 0 : Time::Delta();
    if (!reelsFilledLines.empty()) CycleReelsFilled(seconds);
    if (lines.empty()) return;
    if (Blinks())
        Blink(seconds);
    else
        ShowLines(true);
    DrawLines(seconds);
}

// TURNON and TURNOFF switch the lines and last one update; TIMINGON and TIMINGOFF wait out the
// time. The timer restarts at each switch, so a phase does not inherit what the last one ran over.
void LineManager::Blink(float seconds) {
    fBlinkTimer += seconds;
    auto enter = [this](BlinkState state, bool visible) {
        ShowLines(visible);
        blinkState = state;
        fBlinkTimer = 0;
    };
    switch (blinkState) {
    case BlinkState::TURNON:
        enter(BlinkState::TIMINGON, true);
        break;
    case BlinkState::TURNOFF:
        enter(BlinkState::TIMINGOFF, false);
        break;
    case BlinkState::TIMINGON:
        if (fBlinkTimer >= fBlinkOnTime) blinkState = BlinkState::TURNOFF;
        break;
    case BlinkState::TIMINGOFF:
        if (fBlinkTimer >= fBlinkOffTime) blinkState = BlinkState::TURNON;
        break;
    }
}

// Of lines that come one after the other only the first is there.
void LineManager::ShowLines(bool visible) {
    for (auto& line : lines) {
        if (line.object) line.object->SetActive(visible);
        if (!IsParallel()) return;
    }
}

void LineManager::DrawLines(float seconds) {
    fLineTimer += seconds;
    // The size is read anew each time, because a listener may empty the list during Announce.
    // OnStopPayLines has then sent the completion already, and the return below avoids a second
    // one.
    for (std::size_t i = 0; i < (IsParallel() ? lines.size() : 1); ++i) {
        Announce(lines[i]);
        if (lines.empty()) return; // a listener has stopped the show
    }
    // Parallel lines share one duration; in a series each line gets it in full, as the timer
    // restarts.
    if (fLineTimer <= fPaylineDuration) return;
    fLineTimer = 0;
    if (IsParallel()) {
        RemoveLines();
    } else {
        if (lines.front().object) lines.front().object->Destroy();
        lines.pop_front();
        // The next line starts with the other phase.
        if (Blinks() && fBlinkTimer != 0) {
            // Lines of a series are made hidden. After one that ended visible, the off phase comes
            // first and leaves a pause; after one that ended dark, the next appears with the
            // following update.
            fBlinkTimer = 0;
            if (blinkState == BlinkState::TIMINGON)
                blinkState = BlinkState::TURNOFF;
            else if (blinkState == BlinkState::TIMINGOFF)
                blinkState = BlinkState::TURNON;
        }
    }
    if (!lines.empty()) return;
    // Switched off before the signal, because a listener that starts new lines switches it on
    // again.
    SetEnabled(false);
    Complete();
}

void LineManager::Announce(Line& line) {
    if (std::exchange(line.isAnnounced, true)) return;
    // Number and symbols are copied for the signals: a listener may stop the show, and the line is
    // then destroyed.
    int number = line.number;
    auto& hub = SignalHub::Global();
    hub.Dispatch<Project::API::LineDisplaySignal>(std::vector(line.symbols));
    if (!IsParallel()) hub.Dispatch<Project::UI::DisplayPerPaylineWinInfoSignal>(number);
}

void LineManager::RemoveLines() {
    for (auto& line : lines)
        if (line.object) line.object->Destroy();
    lines.clear();
}

void LineManager::Complete() {
    signalHub->Dispatch<Project::Slot::PaylinesCompleteSignal>();
}

void LineManager::OnStopPayLines() {
    RemoveLines();
    for (auto& frames : std::exchange(reelsFilledLines, {}))
        DestroyAll(frames);
    SetEnabled(false);
    Complete();
}

// Unlike OnStopPayLines it sends no signal, and it sets the timers and the blink phase back.
void LineManager::OnCleanUp() {
    RemoveLines();
    for (auto& frames : std::exchange(reelsFilledLines, {}))
        DestroyAll(frames);
    fLineTimer = fBlinkTimer = 0;
    blinkState = BlinkState::TURNON;
    SetEnabled(false);
}

// --- reels that are filled

void LineManager::ShowReelsFilled(const SymbolGrid& symbols, const std::vector<std::vector<std::string>>& groups,
                                  const std::string& mode) {
    // Frames that are up stay until a stop or a clean-up removes them; a request in between is
    // dropped.
    if (!reelsFilledLines.empty() || !linePrefab) return;
    SetCellSize(mode);
    SetEnabled(true);
    for (auto& group : groups) {
        Color color = colors[std::size_t(Random::Shared().Whole(0, int64_t(colors.size()) - 1))];
        std::vector<Ref<SceneObject>> frames;
        std::vector<int> winningReels;
        for (std::size_t reel = 0; reel < std::min(group.size(), symbols.size()); ++reel) {
            std::vector<Vec3> run; // from the first cell that wins; it goes on beyond those that do not
            auto frame = [&] {
                if (run.empty()) return;
                Vec2 half = cell * 0.5f, first = run.front().XY(), last = run.back().XY();
                // Rows are taken to run downwards, so the run begins with its top cell. For cells
                // 1 high with centres from y 3 to 1, the frame reaches from 3.5 to 0.5. The first
                // corner comes again at the end to close it.
                Vec3 corner{first.x - half.x, first.y + half.y, 0};
                frames.push_back(&MakeFrame({corner,
                                             {first.x + half.x, first.y + half.y, 0},
                                             {last.x + half.x, last.y - half.y, 0},
                                             {last.x - half.x, last.y - half.y, 0},
                                             corner},
                                            color));
            };
            for (std::size_t row = 0; row < std::min(group[reel].size(), symbols[reel].size()); ++row) {
                if (group[reel][row] == '.')
                    frame();
                else if (auto& symbol = symbols[reel][row])
                    run.push_back(symbol->Position());
            }
            frame();
            if (!run.empty()) winningReels.push_back(int(reel) + 1);
        }
        // Groups without a frame are left out, which lets CycleReelsFilled use front() without a
        // check.
        if (!frames.empty()) reelsFilledLines.push_back(std::move(frames));
        SignalHub::Global().Dispatch<Project::UI::SetReelsFilledInfoSignal>(winningReels);
    }
}

void LineManager::CycleReelsFilled(float seconds) {
    reelsFilledBlinkTimer += seconds;
    auto show = [](std::vector<Ref<SceneObject>>& frames, bool visible) {
        for (auto& frame : frames)
            if (frame) frame->SetActive(visible);
    };
    // The index is kept from one show to the next and may be beyond the groups there are now: 2
    // with two groups becomes 0.
    auto& group = reelsFilledLines[currentReelsFilledIndex % reelsFilledLines.size()];
    // The first frame tells the phase: 1 s on, then 0.5 s off before the next group.
    bool isShown = group.front() && group.front()->IsActive();
    if (reelsFilledBlinkTimer < (isShown ? ReelsFilledOnSeconds : ReelsFilledOffSeconds)) return;
    reelsFilledBlinkTimer = 0;
    if (!isShown) return show(group, true);
    // All groups, since frames are not hidden when made and several may be up together in the
    // first phase.
    for (auto& frames : reelsFilledLines)
        show(frames, false);
    currentReelsFilledIndex = (currentReelsFilledIndex + 1) % reelsFilledLines.size();
}

}
