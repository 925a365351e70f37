/*
 * Answers requests for texts and localised pictures from two stores: one static table of texts for
 * the whole process, and a map of pictures for each asset path. SetLocalizationData replaces the
 * table and needs no instance. Initialize fills the pictures of one machine, but only if a table
 * is set by then. A picture is found in two steps: the table turns the id into a sprite name, and
 * the machine's map turns that name into the sprite.
 */
#include "engine/core/loading/LocalizationManager.h"

#include "engine/core/loading/AddressablesManager.h"
#include "runtime/core/Log.h"
#include "runtime/data/Json.h"
#include "runtime/data/JsonFields.h"
#include "runtime/data/NumberText.h"
#include "runtime/draw/Sprite.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(LocalizationManager, Component, localizeStrings, localizeSprites)

namespace {

// Shared by all machines.
struct Table {
    Culture culture;
    std::string language;
    std::optional<std::unordered_map<std::string, std::string>> texts; // none until the app has set them

    // A missing table and a missing id both give nullptr. The pointer leads into the table itself,
    // so it must not be kept beyond the next SetLocalizationData.
    const std::string* Find(const std::string& id) const {
        if (!texts) return nullptr;
        auto found = texts->find(id);
        return found == texts->end() ? nullptr : &found->second;
    }
};

Table& Current() {
    static Table table;
    return table;
}

Ref<LocalizationManager>& Live() {
    static Ref<LocalizationManager> instance;
    return instance;
}

std::string Join(const std::vector<FormatValue>& arguments) {
    std::string text;
    for (auto& argument : arguments)
        text += (text.empty() ? "" : ", ") + argument.Format();
    return text;
}

// Whether each place in braces names one of `count` arguments.
bool CanBeFilled(std::string_view text, std::size_t count) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '{' && text[i] != '}') continue;
        // A doubled brace stands for the character itself, so both halves are passed over and
        // neither opens a place.
        if (i + 1 < text.size() && text[i + 1] == text[i]) {
            ++i;
            continue;
        }
        auto end = text.find('}', i);
        // A closing brace met here has no opening one, since line by line the closing brace of a
        // valid place is jumped over below.
        if (text[i] == '}' || end == text.npos) return false;
        auto place = text.substr(i + 1, end - i - 1);
        // The index ends at the first comma, colon or space: "{0:N0}" is cut to "0", which one
        // argument can fill, while "{1}" would need two.
        auto index = TextToInteger(place.substr(0, place.find_first_of(",: ")));
        if (!index || *index < 0 || std::size_t(*index) >= count) return false;
        i = end;
    }
    return true;
}

// Replaces the large ones of the numbers that may be shortened. False when one of them is no number.
bool Shorten(std::vector<FormatValue>& arguments, const SDF::ShortenedNumberText& options) {
    // Positions count from 1, so 1 means arguments[0]. Those outside the list are passed over and
    // do not count as failures.
    for (int position : options.param_indices) {
        if (position < 1 || std::size_t(position) > arguments.size()) continue;
        auto& argument = arguments[std::size_t(position - 1)];
        auto number = TextToNumber(argument.Format());
        if (!number) return false;
        // Whole numbers are read as integers first, because a double cannot hold every large
        // int64_t exactly. Only text such as "1234.6" takes the way through nearbyint and becomes
        // 1235.
        auto whole = TextToInteger(argument.Format()).value_or(WholeNumber(std::nearbyint(*number)).value_or(0));
        if (whole > options.shorten_all_above_value) argument = LocalizationManager::BigLongToString(whole);
    }
    return true;
}

}

LocalizationManager& LocalizationManager::Instance() {
    return *Live();
}

void LocalizationManager::Awake() {
    // The first instance stays. A later one destroys its own object and leaves the shared
    // reference alone.
    if (Live())
        Object().Destroy();
    else
        Live() = this;
}

void LocalizationManager::SetLocalizationData(const Culture& culture, const std::string& language,
                                              const std::string& json) {
    try {
        // The new table is built completely on the side. An exception while reading therefore
        // leaves the current one untouched.
        std::unordered_map<std::string, std::string> texts;
        for (auto& [id, text] : FromJson<OrderedMap<std::string, std::string>>(JsonDocument(json)))
            texts[id] = text;
        Log::Info("Loaded localization data for language {} ({} strings)", language, texts.size());
        Current() = {culture, language, std::move(texts)};
    } catch (const JsonError& error) {
        Log::Error("Failed to parse localization JSON for language {}: {}\n{}", language, error.what(), json);
    }
}

Routine LocalizationManager::Initialize(std::string assetPath) {
    // Makes the entry even when the routine leaves on the next line, so the machine is then known
    // but has no pictures.
    gameNameToLocalizedSprites[assetPath].clear();
    if (!localizeSprites || !Current().texts) co_return;
    // The only owner is this routine, and the member merely observes it. When the routine ends or
    // is stopped the member expires by itself, so there is no flag that could stay set.
    const auto running = std::make_shared<bool>();
    initializingLocalization = running;
    auto sprites = co_await AddressablesManager::Instance().FindAddressables<Sprite>({assetPath, "Localized_Sprites"});
    for (auto& sprite : sprites)
        gameNameToLocalizedSprites[assetPath][sprite->name] = sprite;
}

void LocalizationManager::AddGame(const std::string& assetPath) {
    if (initializingLocalization.expired()) gameNameToLocalizedSprites.try_emplace(assetPath);
}

void LocalizationManager::CleanUp() {
    if (initializingLocalization.expired()) gameNameToLocalizedSprites.clear();
}

std::string LocalizationManager::GetLocalizedString(const std::string& id, std::vector<FormatValue> arguments,
                                                    const SDF::ShortenedNumberText* shortenedNumberText) const {
    if (!localizeStrings) return "<" + id + ">";
    auto& table = Current();
    auto* text = table.Find(id);
    if (!text) {
        Log::Error("Missing localization string in language {}: {} (args [{}])", table.language, id, Join(arguments));
        return "<XXX " + id + ">";
    }
    // Without arguments the text is returned as it stands: braces are neither checked nor filled,
    // and doubled ones stay doubled.
    if (arguments.empty()) return *text;
    // Shorten changes the arguments in place. The copy lets the error below show what the caller
    // passed.
    auto given = arguments;
    bool isSound = !shortenedNumberText || Shorten(arguments, *shortenedNumberText);
    if (isSound && CanBeFilled(*text, arguments.size())) return FillText(*text, arguments, table.culture);
    Log::Error("Formatting error on localization string in language {}: {} (args [{}])", table.language, id,
               Join(given));
    return "<ERROR " + id + ">";
}

// An id that is not in the table is logged. A table that was never set, an unknown game or a
// sprite that was not loaded gives nullptr silently.
Asset<Sprite> LocalizationManager::GetLocalizedSprite(const std::string& gameName, const std::string& id) const {
    auto& table = Current();
    if (!localizeSprites || !table.texts) return nullptr;
    auto* name = table.Find(id);
    if (!name) {
        Log::Error("Missing localization sprite in language {}: {}", table.language, id);
        return nullptr;
    }
    auto game = gameNameToLocalizedSprites.find(gameName);
    if (game == gameNameToLocalizedSprites.end()) return nullptr;
    auto sprite = game->second.find(*name);
    return sprite == game->second.end() ? nullptr : sprite->second;
}

std::string LocalizationManager::BigLongToString(int64_t value, int64_t minValue) {
    static constexpr std::array Suffixes{"", "K", "M", "B", "T", "Qa", "Qi", "Sex"};
    auto digits = std::to_string(value);
    // Each three digits after the first move one suffix on: 1234567 has 7 digits, (7 - 1) / 3 is
    // 2, hence "M". Below 1000 the result is 0 and the digits are returned alone.
    auto thousands = std::min((digits.size() - 1) / 3, Suffixes.size() - 1);
    if (value < minValue || thousands == 0) return digits;
    int64_t hundredth = 10; // of what the suffix stands for
    // For "M" this gives 10 * 1000 = 10000, and 1234567 / 10000 is 123 hundredths, shown as 1.23M.
    for (std::size_t i = 1; i < thousands; ++i)
        hundredth *= 1000;
    // Integer division cuts towards zero, so a negative value with a remainder is taken one
    // further down: -1234 gives -123, then -124, which is -1.24K. This needs a `minValue` low
    // enough to let negative values through.
    auto hundredths = value / hundredth - (value < 0 && value % hundredth ? 1 : 0);
    return FormatNumber(double(hundredths) / 100) + Suffixes[thousands];
}

}
