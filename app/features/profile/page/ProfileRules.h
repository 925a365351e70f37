// What a player may enter about themselves.
#pragma once

#include <string_view>

namespace App::ProfileRules {

bool IsValidName(std::string_view name);             // Latin letters, digits and a few signs
std::string_view RefusedSign(std::string_view name); // the first sign that no name may have; "": none
bool IsValidMail(std::string_view address);
bool IsMailWorthSending(std::string_view address);       // its parts are long enough to be meant
bool IsSameText(std::string_view a, std::string_view b); // whatever the case of their Latin letters

}
