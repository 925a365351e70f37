/*
 * Looks a language code up in a fixed table, from first to last, and gives its English name.
 */
#include "runtime/device/Languages.h"

namespace Runtime {

std::string LanguageName(std::string_view code) {
    // Codes have to match exactly: "de" gives "German", but "DE" and "de-AT" give "Unknown", so
    // callers pass the language without its region. "nb", "nn" and "no" share one name, so a name
    // cannot be turned back into a code.
    static constexpr std::pair<std::string_view, std::string_view> languages[] = {
        {"af", "Afrikaans"},  {"ar", "Arabic"},    {"be", "Belarusian"}, {"bg", "Bulgarian"}, {"ca", "Catalan"},
        {"cs", "Czech"},      {"da", "Danish"},    {"de", "German"},     {"el", "Greek"},     {"en", "English"},
        {"es", "Spanish"},    {"et", "Estonian"},  {"eu", "Basque"},     {"fi", "Finnish"},   {"fo", "Faroese"},
        {"fr", "French"},     {"he", "Hebrew"},    {"hi", "Hindi"},      {"hr", "Croatian"},  {"hu", "Hungarian"},
        {"id", "Indonesian"}, {"is", "Icelandic"}, {"it", "Italian"},    {"ja", "Japanese"},  {"ko", "Korean"},
        {"lt", "Lithuanian"}, {"lv", "Latvian"},   {"nb", "Norwegian"},  {"nl", "Dutch"},     {"nn", "Norwegian"},
        {"no", "Norwegian"},  {"pl", "Polish"},    {"pt", "Portuguese"}, {"ro", "Romanian"},  {"ru", "Russian"},
        {"sk", "Slovak"},     {"sl", "Slovenian"}, {"sr", "Serbian"},    {"sv", "Swedish"},   {"th", "Thai"},
        {"tr", "Turkish"},    {"uk", "Ukrainian"}, {"vi", "Vietnamese"}, {"zh", "Chinese"},
    };
    for (auto& [known, name] : languages)
        if (known == code) return std::string(name);
    // An empty code ends here too, as when SystemLanguage finds no locale.
    return "Unknown";
}

}
