// Reads the tags that texts may contain: b, i, u, br, sup, size, font, color, <#rrggbb>, link, mspace.
#pragma once

#include "runtime/core/Math.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

// A length as tags write it: "13", "13px", "0.55em", "80%".
struct TagLength {
    float value = 0;
    bool relative = false; // to the text's size
    float Pixels(float size) const { return relative ? value * size : value; }
    friend bool operator==(const TagLength&, const TagLength&) = default;
};

// What holds from `begin` (a byte of the plain text) to the next run.
struct TextRun {
    uint32_t begin = 0;
    bool bold = false, italic = false, underline = false, superscript = false;
    std::optional<Color> color;
    std::optional<TagLength> size, mspace;
    int font = -1, link = -1; // of the lists below

    bool HasSameLook(const TextRun& other) const;
};

struct TaggedText {
    std::string text; // without tags
    std::vector<TextRun> runs;
    std::vector<std::string> fonts, links;

    const TextRun& RunAt(uint32_t byte) const;
};

// Letter case does not matter. What is no known tag stays text; unclosed and stray tags do no harm. The result's memory
// is used again.
void ReadTags(std::string_view source, bool tags, TaggedText& result);

}
