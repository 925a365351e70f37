// The machine that the game runs on: its life cycle, screen and facts.
#pragma once

#include "runtime/core/Math.h"
#include "runtime/streams/Observable.h"

#include <string>

namespace Runtime::Device {

// --- life cycle
Observable<bool> OnFocus(); // gained or lost
Observable<bool> OnPause(); // in the background, or back
Observable<bool> OnQuit();  // once, before the world ends
bool HasFocus();
void Quit(); // after this frame
bool IsQuitting();

void SetFrameRate(int framesPerSecond); // 60
int FrameRate();
void SetRunsInBackground(bool runs);
bool RunsInBackground();
void SetScreenSleeps(bool sleeps);

// --- screen
enum class Orientation { Portrait, Landscape };
Vec2 ScreenSize(); // pixels
Orientation ScreenOrientation();
Box SafeArea(); // pixels, from the lower left: without notches and system bars

// --- facts
struct Facts {
    std::string id;       // stays the same for this installation
    std::string model;    // "ThinkPad X1"
    std::string system;   // "Linux 6.1"
    std::string kind;     // "Handheld", "Console", "Desktop" or "Unknown"
    std::string language; // in English: "German"
    std::string appVersion, appPackage;
    int memoryMegabytes = 0;
};
const Facts& GetFacts();
int MinutesFromUtc(); // of the local time now

bool IsNetworkReachable(); // through any interface; says nothing about a server

std::string Clipboard();
void SetClipboard(const std::string& text);

// In the system's browser. Only http and https; false when it is refused or there is no browser.
bool OpenUrl(const std::string& url);

}
