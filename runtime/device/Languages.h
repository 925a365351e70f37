// Languages by their English names, as servers and support pages expect them.
#pragma once

#include <string>
#include <string_view>

namespace Runtime {

std::string LanguageName(std::string_view code); // of ISO 639, "de"; "Unknown" for one that is not listed

}
