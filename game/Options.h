// What the game was asked to do on its command line.
#pragma once

#include <span>
#include <string>

struct Options {
    std::string show;                // a view to look at, instead of playing
    bool alone = false;              // it is a template, and is shown without the app
    std::string picture;             // where its picture goes
    int width = 1920, height = 1080; // of its window
    float after = 3;                 // seconds that it lives before the picture is taken

    std::string server; // to play against: "game.example"; empty: one inside the game
    bool serve = false; // be the game server, and nothing else
    int port = 8470;    // where it listens

    static Options Parse(std::span<char* const> arguments); // throws std::invalid_argument
};
