// One template alone, alive on the kit's background: to look at while it is made.
#pragma once

#include <string_view>

struct Options;

int ShowTemplate(const Options& options); // the process's exit code
// Puts a template on the kit's background, in a canvas if it needs one. False when there is none of that name.
bool Stage(std::string_view key);
