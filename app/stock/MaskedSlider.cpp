/*
 * Redraws the filler and the percentage only in frames where Value has changed.
 */
#include "app/stock/MaskedSlider.h"

namespace App {

JSON_FIELDS(FillerSizes, JSON_KEYS(FillerSizes, WidthOnZero, WidthOnFull))
EXPOSE(MaskedSlider, Component, Value, PercentageText, Filler, FillerImageSizes)

void MaskedSlider::Update() {
    if (std::exchange(_lastUpdatedValue, Value) == Value) return;
    SceneObject& filler = Filler->Object();
    filler.SetSize({CurrentWidth(), filler.Size().y});
    // The cast cuts the fraction off, so 0.5 shows 50%.
    PercentageText->SetText(fmt::format("{}%", int(Value * 100)));
}

}
