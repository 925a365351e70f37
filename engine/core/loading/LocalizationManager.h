// The engine's texts and localised button pictures. The app hands over one table for all machines; a machine's pictures
// come with it.
#pragma once

#include "engine/core/definition/Presentation.h"
#include "runtime/assets/Assets.h"
#include "runtime/core/Component.h"
#include "runtime/data/Format.h"
#include "runtime/data/OrderedMap.h"

#include <map>

namespace KVR::SlotEngine::Client {

class LocalizationManager : public Component {
public:
    static LocalizationManager& Instance(); // throws when the engine is not there

    // The table is flat JSON: ids and texts. One that cannot be read changes nothing.
    static void SetLocalizationData(const Culture& culture, const std::string& language, const std::string& json);

    Routine Initialize(std::string assetPath); // loads the machine's pictures
    // These two do nothing while pictures are being loaded.
    void AddGame(const std::string& assetPath); // one without pictures
    void CleanUp();

    // "<XXX id>" when there is no such text, "<ERROR id>" when it cannot be filled. The numbers that
    // `shortenedNumberText` names are shown as 1.23K.
    std::string GetLocalizedString(const std::string& localizationID, std::vector<FormatValue> arguments = {},
                                   const SDF::ShortenedNumberText* shortenedNumberText = nullptr) const;
    // None when there is none. The table names the picture.
    Asset<Sprite> GetLocalizedSprite(const std::string& gameName, const std::string& localizationID) const;

    // Cut, never rounded: 999999 is 999.99K. Below `minValue` all digits.
    static std::string BigLongToString(int64_t value, int64_t minValue = 0);

protected:
    void Awake() override;
    void OnDestroy() override { CleanUp(); }

private:
    bool localizeStrings = true;
    bool localizeSprites = true;
    std::weak_ptr<bool> initializingLocalization; // lives as long as Initialize, also one that is cut off
    std::map<std::string, std::map<std::string, Asset<Sprite>>> gameNameToLocalizedSprites;
};

}
