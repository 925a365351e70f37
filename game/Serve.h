#pragma once

struct Options;

int Serve(const Options& options); // the local game server alone, until it is told to end
