// What keeps secrets out of the log. Every line with something that the server said or is told goes through here.
#pragma once

#include <string>

namespace App {

// The text without the values of tokens, purchase proofs and passwords, wherever their keys stand in it: also in JSON
// inside a text of JSON, and in JSON that is cut short.
std::string WithoutSecrets(std::string text);

}
