// One template alone, alive on the kit's background: to look at while it is made.
#pragma once

struct Options;

int ShowTemplate(const Options& options); // the process's exit code
