/*
 * Describes the JSON fields of the tabs' config, and finds a category's entry by a plain scan in
 * list order.
 */
#include "app/lobby/categories/CategoriesConfig.h"

#include "app/core/texts/LetterCase.h"
#include "runtime/draw/Sprite.h"
#include "runtime/templates/FieldTypes.h"

namespace App {

JSON_FIELDS(CategoryData, JSON_KEYS(CategoryData, Name, TooltipText, Normal, Selected, Disabled))
JSON_FIELDS(CategoriesConfig, JSON_KEYS(CategoriesConfig, Enabled, UseLocalTextures, Categories))

const CategoryData* CategoriesConfig::GetData(std::string_view id) const {
    // A tooltip counts as much as a name: an earlier entry that matches by tooltip beats a later
    // one that matches by name.
    for (const CategoryData& category : Categories)
        if (EqualsIgnoringCase(category.Name, id) || EqualsIgnoringCase(category.TooltipText, id)) return &category;
    return nullptr;
}

}
