/*
 * Ties the section themes to their JSON keys and finds one by searching the list from the front,
 * so the first of several matching names wins.
 */
#include "app/lobby/sections/LobbySectionsConfig.h"

#include "app/core/texts/LetterCase.h"

namespace App {

JSON_FIELDS(LobbySectionConfig, JSON_KEYS(LobbySectionConfig, ThemeName, PrefabReference, PixelWidth))
JSON_FIELDS(LobbySectionsConfig, JSON_KEYS(LobbySectionsConfig, LobbySections))

const LobbySectionConfig* LobbySectionsConfig::Find(std::string_view theme) const {
    for (const LobbySectionConfig& section : LobbySections)
        if (EqualsIgnoringCase(section.ThemeName, theme)) return &section;
    // A found pointer leads into LobbySections and lasts only while that vector is unchanged.
    return nullptr;
}

}
