// Progress as the width of a picture behind a mask, with its percentage.
#pragma once

#include "app/Runtime.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

struct FillerSizes {
    float WidthOnZero = 0, WidthOnFull = 0;
};

class MaskedSlider : public Component {
public:
    float CurrentWidth() const { return Lerp(FillerImageSizes.WidthOnZero, FillerImageSizes.WidthOnFull, Value); }

    float Value = -1; // 0 to 1; it shows nothing new until it is set
    Ref<Text> PercentageText;
    Ref<Image> Filler;
    FillerSizes FillerImageSizes;

private:
    void Update() override;

    float _lastUpdatedValue = -1;
};

}
