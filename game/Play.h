// The game itself, with its server inside. Without a display a short tour is played, which leaves its pictures in
// build/tour/.
#pragma once

struct Options;

int Play(const Options& options); // the process's exit code
