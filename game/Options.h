// What the game was asked to do on its command line.
#pragma once

#include <span>
#include <string>

struct Options {
    std::string show;    // a template to look at, instead of playing
    std::string picture; // where its picture goes
    float after = 1.5f;  // seconds that it lives before the picture is taken

    std::string server; // to play against: "game.example"; empty: one inside the game
    bool serve = false; // be the game server, and nothing else
    int port = 8470;    // where it listens

    static Options Parse(std::span<char* const> arguments); // throws std::invalid_argument
};
