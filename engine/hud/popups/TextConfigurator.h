// Gives the labels below it the colours and fonts that a popup model lists for them.
#pragma once

#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

struct PopupTextData {
    std::string ObjectName;                         // of the label
    Runtime::Color Color = Runtime::Color::Clear(); // clear: its own
    std::string Font, FontMaterial;                 // a font and a text style; "": its own
};

class TextConfigurator : public Component {
public:
    void Init(const std::vector<PopupTextData>& texts);
};

}
