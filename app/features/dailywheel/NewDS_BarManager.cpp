/*
 * Moves the markers of a six-step ladder and colours and sizes its labels. PopulateData picks the
 * values that fit and the player's index among them, SetGems turns the month's gems into a part of
 * the way up, and Update carries the markers there frame by frame once initalize has been called.
 * The flag xpbar chooses between the two kinds of ladder, which differ in label format, resting
 * place and highlight.
 */
#include "app/features/dailywheel/NewDS_BarManager.h"

#include "runtime/data/Format.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(NewDS_BarManager, Component, Box, edge, BoxCounter, monthlyGemsText, texts, stopPositions, StartPosition, xpbar)
OPTIONAL_REFERENCES(NewDS_BarManager, BoxCounter, monthlyGemsText)

namespace {

constexpr int64_t Steps = 6;
constexpr float LargeSize = 45, SmallSize = 35;
constexpr Color StreakColor{0x38 / 255.0f, 0x04 / 255.0f, 0x47 / 255.0f, 1};
constexpr Color GemsColor{0x01 / 255.0f, 0x2D / 255.0f, 0x30 / 255.0f, 1};

float Height(const SceneObject& object) {
    return object.Position().y;
}

}

// With more values than steps, the window slides so that the player's step stays in view: 10
// values and step 7 give first = 2, labels 2 to 7 and index 5. Step 12 of 10 is held at the last
// value, so first = 4. An empty list leaves the ladder as it was.
void NewDS_BarManager::PopulateData(const std::vector<double>& values, int64_t step) {
    if (values.empty()) return;
    totaltime = 0;
    const int64_t count = std::ssize(values);
    const int64_t first = step >= Steps && count > Steps ? std::min(step, count - 1) - (Steps - 1) : 0;
    // The streak's ladder may reach index 6, because Update takes one off: index 0 rests at
    // StartPosition and 6 on the sixth stop.
    index = int(std::clamp<int64_t>(step - first, 0, xpbar && first == 0 ? Steps : Steps - 1));
    for (int64_t i = 0; i < std::min(Steps, count - first); ++i)
        texts[i]->SetText(FormatText(xpbar ? "+{0}%" : "x{0}", values[first + i]));
}

void NewDS_BarManager::SetGems(int64_t collected, int64_t target) {
    _gemsProgress = target > 0 ? Clamp01(float(collected) / float(target)) : 0;
    // Reads index, so PopulateData has to run before this.
    const bool isMax = collected >= target && index == Steps - 1;
    monthlyGemsText->SetText(isMax ? "MAX" : fmt::format("{} / {}", collected, target));
}

void NewDS_BarManager::Update() {
    if (!initalized) return;
    totaltime += Time::Delta();
    const int stop = xpbar ? index - 1 : index;
    Approach(*Box, Height(stop < 0 ? *StartPosition : *stopPositions[stop]));
    if (BoxCounter)
        Approach(*BoxCounter, std::lerp(Height(*StartPosition), Height(*stopPositions.back()), _gemsProgress));
    Highlight();
}

// Each frame covers a growing part of what is left. Once totaltime reaches 1 the marker stands
// exactly on its goal, and PopulateData starts the glide again by setting it to 0.
void NewDS_BarManager::Approach(SceneObject& marker, float height) const {
    marker.SetPosition({marker.Position().x, std::lerp(Height(marker), height, Clamp01(totaltime))});
}

void NewDS_BarManager::Highlight() {
    const Text* enlarged = nullptr;
    // The gems' ladder enlarges the label of its own step as soon as Box has reached the stop
    // before it. A label that edge has passed takes precedence below, the last such one in the
    // list winning.
    if (!xpbar && Height(*Box) >= Height(index == 0 ? *StartPosition : *stopPositions[index - 1]))
        enlarged = texts[index].Get();
    for (auto& text : texts) {
        const bool isReached = Height(text->Object()) < Height(*edge);
        text->SetColor(!isReached ? Color::White() : xpbar ? StreakColor : GemsColor);
        if (isReached) enlarged = text.Get();
    }
    for (auto& text : texts)
        text->SetFontSize(text.Get() == enlarged ? LargeSize : SmallSize);
}

}
