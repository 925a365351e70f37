/*
 * Holds the texts of one mode's controls and writes to them by location. A single table ties
 * together the object name, the member and the location of each text; Awake uses it to fill the
 * members from the children, and Find uses it to choose the member to write. Awake then announces
 * the overlay with its mode, after which the HUD can send it texts. The large text of the bottom
 * bar and its top and bottom lines share the space, so writing one clears the other.
 */
#include "engine/hud/OverlayElements.h"

#include "engine/core/ModeData.h"
#include "engine/core/signals/UI.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

EXPOSE(OverlayElements, Component, bbTopText, bbBottomText, bbLargeText, winAmountText, bbBetAmountText, bbBetLabelText,
       extendedTopText, extendedBottomText, collectionMinorText, collectionMajorText, jackpotMinorText,
       jackpotMajorText, jackpot1Text, jackpot2Text, jackpot3Text, jackpot4Text, jackpot5Text, jackpot6Text,
       jackpot7Text, jackpot8Text, wheelMultiplierText, wheelWinAmountText, wheelLeftSpinsCountText, picksLeftText,
       picksWinAmountText, pickemMultiplierText, respinCounterText, noMultiplier)
OPTIONAL_REFERENCES(OverlayElements, jackpot1Text, jackpot2Text, jackpot3Text, jackpot4Text, jackpot5Text, jackpot6Text,
                    jackpot7Text, jackpot8Text, bbBetAmountText, bbBetLabelText, bbBottomText, bbLargeText, bbTopText,
                    collectionMajorText, collectionMinorText, extendedBottomText, extendedTopText, jackpotMajorText,
                    jackpotMinorText, pickemMultiplierText, picksLeftText, picksWinAmountText, respinCounterText,
                    wheelLeftSpinsCountText, wheelMultiplierText, wheelWinAmountText, winAmountText)

namespace {

bool IsSameName(std::string_view a, std::string_view b) {
    // Giving both ends makes names of different length unequal instead of reading past the shorter
    // one. The characters are taken as unsigned because std::tolower must not be given negative
    // values.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

}

const std::vector<OverlayElements::Place>& OverlayElements::Places() {
    using enum TextLocationId;
    using This = OverlayElements;
    // The table is built once and shared by all overlays, as it holds pointers to members and not
    // to texts; each use applies them to its own object. A new text needs its row here, or it is
    // neither found by name nor reached by location.
    static const std::vector<Place> places{
        {"bbTopText", &This::bbTopText, BB_TOP},
        {"bbBottomText", &This::bbBottomText, BB_BOTTOM},
        {"bbLargeText", &This::bbLargeText, BB_LARGE},
        {"winAmountText", &This::winAmountText, BB_WINAMOUNT},
        {"bbBetAmountText", &This::bbBetAmountText, BB_BETAMOUNT},
        {"bbBetLabelText", &This::bbBetLabelText, BB_BETLABEL},
        {"extendedTopText", &This::extendedTopText, EXTENDED_TOP},
        {"extendedBottomText", &This::extendedBottomText, EXTENDED_BOTTOM},
        {"collectionMinorText", &This::collectionMinorText, MINOR_JACKPOT_COLLECTION},
        {"collectionMajorText", &This::collectionMajorText, MAJOR_JACKPOT_COLLECTION},
        {"jackpotMinorText", &This::jackpotMinorText, MINOR_JACKPOT_BALANCE},
        {"jackpotMajorText", &This::jackpotMajorText, MAJOR_JACKPOT_BALANCE},
        {"jackpot1Text", &This::jackpot1Text, JACKPOT_1_BALANCE},
        {"jackpot2Text", &This::jackpot2Text, JACKPOT_2_BALANCE},
        {"jackpot3Text", &This::jackpot3Text, JACKPOT_3_BALANCE},
        {"jackpot4Text", &This::jackpot4Text, JACKPOT_4_BALANCE},
        {"jackpot5Text", &This::jackpot5Text, JACKPOT_5_BALANCE},
        {"jackpot6Text", &This::jackpot6Text, JACKPOT_6_BALANCE},
        {"jackpot7Text", &This::jackpot7Text, JACKPOT_7_BALANCE},
        {"jackpot8Text", &This::jackpot8Text, JACKPOT_8_BALANCE},
        {"wheelMultiplierText", &This::wheelMultiplierText, WHEEL_MULTIPLIER},
        {"wheelWinAmountText", &This::wheelWinAmountText, WHEEL_WINAMOUNT},
        {"wheelLeftSpinsCountText", &This::wheelLeftSpinsCountText, WHEEL_LEFT_SPINS_COUNT},
        {"picksLeftText", &This::picksLeftText, PICKEM_PICKSLEFT},
        {"picksWinAmountText", &This::picksWinAmountText, PICKEM_WINAMOUNT},
        {"pickemMultiplierText", &This::pickemMultiplierText, PICKEM_MULTIPLIER},
        {"respinCounterText", &This::respinCounterText, RESPIN_COUNTER},
    };
    return places;
}

void OverlayElements::Awake() {
    for (auto* child : Object().GetAllInChildren<Text>())
        for (auto& place : Places())
            if (IsSameName(child->Object().Name(), place.name)) this->*place.text = child;
    // The overlay registers under the mode found among its parents, once its texts are in place.
    // Without such a parent no signal is sent.
    if (auto* mode = Object().GetInParents<ModeData>())
        SignalHub::Global().Dispatch<Project::UI::RegisterOverlayElementsSignal>(*this, mode->mode);
}

const OverlayElements::Place* OverlayElements::Find(TextLocationId location) const {
    // This location has no row of its own and shares the text of EXTENDED_TOP.
    if (location == TextLocationId::BB_EXTENDED) location = TextLocationId::EXTENDED_TOP;
    for (auto& place : Places())
        if (place.location == location) return &place;
    return nullptr;
}

void OverlayElements::SetText(TextLocationId location, std::string_view text) {
    auto* place = Find(location);
    // Overlays need not have every text. A location without a row, or one whose text is not set
    // here, is passed over without an error.
    if (!place || !(this->*place->text)) return;
    auto& line = this->*place->text;
    auto empty = [](const Ref<Text>& other) {
        if (other) other->SetText("");
    };
    // The switch uses the location of the row found, so a location that stands for another is
    // already resolved.
    switch (place->location) {
    case TextLocationId::BB_TOP:
    case TextLocationId::BB_BOTTOM:
        // The large text is emptied only if the line was really written. A refresh that skips an
        // empty line must leave the large text standing.
        if (SetBottomBarText(line, text)) empty(bbLargeText);
        break;
    case TextLocationId::BB_LARGE:
        if (SetBottomBarText(line, text)) empty(bbTopText), empty(bbBottomText);
        break;
    case TextLocationId::PICKEM_MULTIPLIER:
        // Only the exact text "0" is replaced by noMultiplier; other values are shown as they
        // come.
        line->SetText(text == "0" ? std::string_view(noMultiplier) : text);
        break;
    default:
        line->SetText(text);
    }
}

bool OverlayElements::SetBottomBarText(const Ref<Text>& line, std::string_view text) {
    // In refresh mode an empty line stays empty. Otherwise refreshing the top line while the large
    // text is on show would bring the line back and wipe the large text. The result tells SetText
    // whether the other lines have to give way.
    if (refreshMode && line->GetText().empty()) return false;
    line->SetText(text);
    return true;
}

std::optional<CollectionData> OverlayElements::GetCollectionLocation(TextLocationId location) const {
    // The range check relies on the eight jackpot balances standing next to each other in the
    // enum, in order. A value put between them would count as a place for collecting too.
    bool collects = location == TextLocationId::MINOR_JACKPOT_COLLECTION ||
                    location == TextLocationId::MAJOR_JACKPOT_COLLECTION ||
                    (location >= TextLocationId::JACKPOT_1_BALANCE && location <= TextLocationId::JACKPOT_8_BALANCE);
    auto* place = collects ? Find(location) : nullptr;
    // The result is empty for a location that does not collect, and also when this overlay lacks
    // the text, so callers must check it before use.
    if (!place || !(this->*place->text)) return {};
    CollectionData data;
    // The position is read at the time of the call, so it does not follow a text that moves later.
    data.textLocation = (this->*place->text)->Object().Position();
    return data;
}

}
