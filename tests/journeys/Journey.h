// Plays the real game as a person does, off-screen, under a clock that runs as fast as the machine can:
//
//     TEST_F(SignIn, AsAGuest) {
//         Tap("GuestButton");
//         WaitFor("SpinButton");
//         Picture("machine");
//     }
//
// Objects are named as in templates, with as many of their parents as it takes to tell them apart:
// "SettingsPopup/Close". Whatever does not happen in time fails the test, says what could be seen instead, and leaves a
// picture. So does an error in the log that the journey did not expect.
//
// Switches stand before the command, as in `SHOW_LOG=1 ./test ConnectionJourney`:
//
//     SHOW_LOG=1   prints the game's log as it grows, each line with the game's time
//     STRIP=100    leaves a picture every 100 ms, in journeys that play machines
//     MUTED=1      switches sounds and music off; whatever is heard all the same fails the journey
#pragma once

#include "game/Sight.h"
#include "runtime/core/LogTail.h"
#include "runtime/draw/Window.h"
#include "tests/Fixture.h"

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

namespace Tests {

using Sight::ViewOf;

class Journey : public WorldTest {
public:
    static constexpr double Patience = 30; // game seconds

    Journey();

    // Shows one template instead of the game.
    void Show(std::string_view key);

    // The first one that is shown, in the order of the tree; none when there is none.
    SceneObject* Find(std::string_view path) const { return Sight::Find(path); }
    SceneObject& WaitFor(std::string_view path, double seconds = Patience);
    void WaitUntilGone(std::string_view path, double seconds = Patience);
    void WaitUntil(std::string_view what, const std::function<bool()>& holds, double seconds = Patience);

    std::string Read(std::string_view path) const { return Sight::Read(path); }
    void WaitToRead(std::string_view path, std::string_view text, double seconds = Patience);

    // These wait until the object can be touched: it is shown, nothing lies over its middle, it is not disabled, and
    // a tap is not taken for a late one on what was there before.
    void Tap(std::string_view path);
    void Drag(std::string_view path, Vec2 by, double seconds = 0.3); // reference pixels
    bool CanTap(std::string_view path) const { return Sight::CanTap(path); }
    std::vector<SceneObject*> WhatCanBeTapped() const;     // everything that waits for a finger
    void TapOn(Vec2 screen);                               // whatever is there
    void TapAt(Vec2 place);                                // reference pixels from the screen's centre
    void Stroke(Vec2 from, Vec2 to, double seconds = 0.3); // the same
    void Type(std::string_view text);                      // into the field that has the focus
    void Press(Key key);

    // What the window shows, as build/journeys/<journey>/<name>.png. It fails on the flaws that Flaws.h lists. Under
    // `./test views` it is taken and checked in every shape of the screen.
    void Picture(std::string_view name);
    void Snapshot(std::string_view name); // unchecked, of things in flight

    void ExpectError(std::string part); // from now on errors with this in their text are no failure
    Log::Capture log;

protected:
    void TearDown() override;
    void BeforeFrame() override;     // overrides call it
    std::string WhatIsThere() const; // each text that is shown

private:
    struct Spot {
        Vec2 screen;
        View view;
    };
    Spot WaitToTouch(std::string_view path);
    void Pointer(WindowEvent::Kind kind, Vec2 screen);
    void DragOn(Vec2 screen, Vec2 way, double seconds);
    void CheckPicture(const std::filesystem::path& file);
    void ShowLog();

    std::vector<std::string> _expectedErrors;
    std::optional<Log::Tail> _newLines; // if they are wanted
    int64_t _shownLines = 0;
    Window _window{{.offscreen = true, .samples = 0}};
};

}
