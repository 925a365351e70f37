// What each prize of a pick'em board is worth, as a text or a picture at its location. Its children that are named by a
// number are the labels of those locations.
#pragma once

#include "runtime/draw/SpriteRenderer.h"
#include "runtime/text/Text.h"

#include <map>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class PickemMatchGameOverlayElements : public Component {
public:
    using ByLocation = std::map<std::string, std::string>;

    void ShowTextValuePrize(const std::string& location, const std::string& text);
    void ShowSpriteValuePrize(const std::string& location, const std::string& spriteName);
    void ShowMissedValues(const ByLocation& texts, const ByLocation& sprites);
    // Unless it has a label, its texts appear on the location itself.
    void AddLocation(SceneObject& location);

    int GetSpritePrizeValueCount() const { return int(spritePrizeValues.size()); }
    int GetSpritePrizeMissedValueCount() const { return int(spritePrizeValuesMissed.size()); }
    int GetPrizeLocationCount() const { return int(prizeObjects.size()); }

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct PrizeObject {
        Ref<SceneObject> rootObj;
        Ref<SpriteRenderer> spritePrize;
        Ref<Text> textPrize;
    };

    PrizeObject* Find(const std::string& location);
    void ShowText(PrizeObject& label, const std::string& text, const Ref<SceneObject>& prefab);
    static void ShowSprite(PrizeObject& label, const std::string& name, const std::vector<Asset<Sprite>>& sprites);

    std::vector<Asset<Sprite>> spritePrizeValues, spritePrizeValuesMissed;
    Ref<SceneObject> pickedTextPrefab, unpickedTextPrefab; // for labels without a text of their own
    std::vector<Ref<SceneObject>> instantiatedPrefabs;
    std::map<std::string, PrizeObject> prizeObjects;
};

}
