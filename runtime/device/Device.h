// The machine that the game runs on: life cycle, network, clipboard, browser, and facts about it. Its screen is in
// runtime/draw/Window.h.
#pragma once

#include "runtime/streams/Observable.h"

#include <functional>
#include <optional>
#include <string>

namespace Runtime {

struct WindowEvent;

namespace Device {

// --- life cycle
Observable<bool> OnFocus(); // gained, or lost
Observable<bool> OnPause(); // into the background, or back
Observable<Unit> OnQuit();  // once, at the end of the last frame
bool HasFocus();
bool IsPaused();   // in the background: its window is minimised
void Quit();       // after this frame
bool IsQuitting(); // the game's loop ends
void ForgetQuit(); // for tests, which start the game again in the same process
// Of the window, which passes its events on.
void Handle(const WindowEvent& event);

void SetFrameRate(int framesPerSecond); // 60 unless told otherwise
void SetRunsInBackground(bool runs);    // it does unless told otherwise
// The game's loop calls it after each frame: waits until the next one is due.
void KeepPace();
void SetScreenSleeps(bool sleeps);

// --- facts
struct Facts {
    std::string id;       // of this machine and user; tells nothing about them
    std::string model;    // "ThinkPad X1"
    std::string system;   // "Linux 6.1.0"
    std::string kind;     // "Desktop", "Handheld" or "Console"
    std::string language; // in English: "German"
    int memoryMegabytes = 0;
};
const Facts& GetFacts();
int MinutesFromUtc(); // of local time, now

// --- network
bool IsNetworkReachable(); // some network; says nothing about a server
// Tests, and games whose server runs on this machine, say so themselves. None: what the machine reports.
void SetNetworkReachable(std::optional<bool> isReachable);

// --- clipboard and browser
std::string Clipboard();
void SetClipboard(const std::string& text);
// Only http and https. False when it is refused, or nothing opened it.
bool OpenUrl(const std::string& url);
// Who opens addresses instead, for tests.
void SetUrlOpener(std::function<bool(const std::string& url)> opener);

}

}
