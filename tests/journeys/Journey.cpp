/*
 * Plays the game from outside: a path is resolved to a place on the screen, pointer and key events
 * are posted there, and frames are run so that the game takes them up. The named waits all go
 * through WaitUntil, which runs frames until its condition holds, or takes a picture and throws.
 * Pictures are checked for flaws as they are taken, while the log is judged only in TearDown, so a
 * journey whose steps all passed can still fail there.
 */
#include "tests/journeys/Journey.h"

#include "game/Show.h"
#include "runtime/draw/Camera.h"
#include "runtime/draw/Renderer.h"
#include "runtime/input/Picking.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Control.h"
#include "runtime/web/WebView.h"
#include "tests/journeys/Flaws.h"

#include <fstream>
#include <set>
#include <sstream>
#include <thread>

namespace Tests {

using namespace std::chrono_literals;

namespace {

constexpr int TapFrames = 4;            // about as long as a finger stays
constexpr int MostLinesAFrame = 10'000; // of the log

struct Shape {
    std::string_view name;
    Vec2 pixels;
};
constexpr Shape Shapes[] = {{"4x3", {1440, 1080}}, {"16x9", {1920, 1080}}, {"21x9", {2520, 1080}}};

// Works only while a test runs, since googletest has no current test at other times.
std::filesystem::path FolderOfThisTest() {
    auto* test = testing::UnitTest::GetInstance()->current_test_info();
    return std::filesystem::path("build/journeys") / test->test_suite_name() / test->name();
}

// A control is optional, a press handler is not. What is picked at the object's middle must belong
// to the object, so a popup lying over a button rules it out, while a label inside the button does
// not.
bool CanBeTapped(SceneObject& object) {
    auto* control = object.Get<Control>();
    if (object.IsDestroying() || !object.Get<PressHandler>()) return false;
    if (control && !(control->IsEnabled() && control->IsInteractable())) return false;
    const Vec2 place = Sight::MiddleOf(object), screen = Screen::Size();
    if (place.x < 0 || place.y < 0 || place.x > screen.x || place.y > screen.y) return false;
    SceneObject* hit = Picking::At(place).object;
    return hit && hit->IsChildOf(object);
}

void SavePicture(const std::filesystem::path& file) {
    std::filesystem::create_directories(file.parent_path());
    Renderer::Get().TakePicture().Save(file);
}

}

Journey::Journey() {
    world.patience = 60; // a machine that is busy with other things loads slowly
    world.waitsForPending = true;
    // Without the switch the tail is never made, and BeforeFrame takes its absence as nothing to
    // print.
    if (std::getenv("SHOW_LOG")) _newLines.emplace(MostLinesAFrame);
}

void Journey::BeforeFrame() {
    if (_newLines && _newLines->Count() > _shownLines) ShowLog();
}

void Journey::ShowLog() {
    int64_t count = 0;
    std::deque<Log::Tail::Line> lines;
    // The count and the lines come from two calls, and a line may be written between them. Reading
    // again until the count stands still makes the two fit, or lines would be printed twice or
    // skipped.
    do { // workers write too
        count = _newLines->Count();
        lines = _newLines->Lines();
    } while (count != _newLines->Count());
    // With 25 lines counted and 20 shown, the last 5 are printed. If more have come than the tail
    // holds, only those it still has are printed.
    for (auto line = lines.end() - std::min(count - _shownLines, std::ssize(lines)); line != lines.end(); ++line)
        std::cout << fmt::format("{:8.1f} {}{:.400}\n", Time::Now(), line->level == Log::Level::Error ? "ERROR " : "",
                                 line->text);
    _shownLines = count;
}

void Journey::TearDown() {
    // Prints what was logged since the last frame, for which no further frame will come.
    BeforeFrame();
    std::set<std::string> told;
    std::istringstream lines(log.Text());
    for (std::string error; std::getline(lines, error);) {
        if (!error.starts_with("ERROR ")) continue;
        auto isPart = [&](const std::string& part) { return error.find(part) != error.npos; };
        // An error that repeats with the same text is reported once.
        if (std::ranges::none_of(_expectedErrors, isPart) && told.insert(error).second)
            ADD_FAILURE() << "Unexpected in the log: " << error;
    }
    // Only a failed journey leaves its log behind, and this includes one that failed just now
    // through the errors above.
    if (!HasFailure()) return;
    std::filesystem::create_directories(FolderOfThisTest());
    std::ofstream(FolderOfThisTest() / "log.txt") << log.Text();
    std::cout << "Its log and its pictures are in " << FolderOfThisTest().string() << "\n";
}

// The parts are compared in TearDown, so they also excuse errors logged before this call. An empty
// part would be found in every error and excuse them all.
void Journey::ExpectError(std::string part) {
    _expectedErrors.push_back(std::move(part));
}

void Journey::Show(std::string_view key) {
    if (!Stage(key)) throw std::runtime_error("there is no template " + std::string(key));
    Frames(2); // laid out
}

void Journey::WaitUntil(std::string_view what, const std::function<bool()>& holds, double seconds) {
    // The condition is tested first, so one that already holds costs no frame, and it is tested
    // again after each frame before the time is. Even a wait of 0 seconds tests it once.
    for (double end = Time::RealNow() + seconds; !holds(); Frames()) {
        if (Time::RealNow() < end) continue;
        Snapshot("failure");
        throw std::runtime_error(fmt::format("{} s have passed without this: {}. {}", seconds, what, WhatIsThere()));
    }
}

// The last test of the condition leaves the object in found, and no frame runs before it is
// returned. The reference is good only until a later frame destroys the object.
SceneObject& Journey::WaitFor(std::string_view path, double seconds) {
    SceneObject* found = nullptr;
    WaitUntil(
        fmt::format("{} is shown", path), [&] { return (found = Find(path)) != nullptr; }, seconds);
    return *found;
}

void Journey::WaitUntilGone(std::string_view path, double seconds) {
    WaitUntil(
        fmt::format("{} is gone", path), [&] { return !Find(path); }, seconds);
}

void Journey::WaitToRead(std::string_view path, std::string_view text, double seconds) {
    WaitUntil(
        fmt::format("{} reads \"{}\"", path, text), [&] { return Read(path) == text; }, seconds);
}

void Journey::Pointer(WindowEvent::Kind kind, Vec2 screen) {
    PostWindowEvent({.kind = kind, .position = screen});
}

Journey::Spot Journey::WaitToTouch(std::string_view path) {
    // Waiting in two steps makes the failure tell an object that never came from one that is
    // covered or disabled. Each step has its own full patience.
    WaitFor(path);
    WaitUntil(fmt::format("{} can be touched", path), [&] { return CanTap(path); });
    // Find cannot come back empty here: CanTap has just held, and no frame has run since.
    return {Sight::MiddleOf(*Find(path)), ViewOf(*Find(path))};
}

void Journey::TapOn(Vec2 screen) {
    Pointer(WindowEvent::Kind::PointerMove, screen);
    Pointer(WindowEvent::Kind::PointerDown, screen);
    // Down and up must fall into different frames for the press to last as long as a finger's.
    Frames(TapFrames);
    Pointer(WindowEvent::Kind::PointerUp, screen);
    Frames();
}

void Journey::Tap(std::string_view path) {
    TapOn(WaitToTouch(path).screen);
}

void Journey::TapAt(Vec2 place) {
    TapOn(Camera::MainView().WorldToScreen(place / PixelsPerUnit));
}

std::vector<SceneObject*> Journey::WhatCanBeTapped() const {
    std::vector<SceneObject*> all;
    for (SceneObject* root : Scene::Roots())
        if (root->IsActive()) std::ranges::copy(root->FindAll(CanBeTapped), std::back_inserter(all));
    return all;
}

void Journey::Drag(std::string_view path, Vec2 by, double seconds) {
    auto [from, view] = WaitToTouch(path);
    // WorldToScreen maps places, not distances, so the origin's place is taken off again: if the
    // origin lies at (960, 540) and the offset lands on (1060, 540), the way is (100, 0).
    DragOn(from, view.WorldToScreen(by / PixelsPerUnit) - view.WorldToScreen({}), seconds);
}

void Journey::Stroke(Vec2 from, Vec2 to, double seconds) {
    const View view = Camera::MainView();
    const Vec2 start = view.WorldToScreen(from / PixelsPerUnit);
    DragOn(start, view.WorldToScreen(to / PixelsPerUnit) - start, seconds);
}

void Journey::DragOn(Vec2 from, Vec2 way, double seconds) {
    Pointer(WindowEvent::Kind::PointerDown, from);
    Frames();
    // At least one step, so that even a drag of no duration moves before it lets go. With 4 steps
    // a way of 100 pixels passes 25, 50, 75 and 100, ending exactly where the pointer goes up.
    const int steps = std::max(int(seconds / FrameTime), 1);
    for (int i = 1; i <= steps; ++i) {
        Pointer(WindowEvent::Kind::PointerMove, from + way * (float(i) / float(steps)));
        Frames();
    }
    Pointer(WindowEvent::Kind::PointerUp, from + way);
    Frames();
}

void Journey::Type(std::string_view text) {
    PostWindowEvent({.kind = WindowEvent::Kind::Text, .text = std::string(text)});
    Frames();
}

void Journey::Press(Key key) {
    // Each event gets its own frame, so the game meets the key held down before it is released.
    for (auto kind : {WindowEvent::Kind::KeyDown, WindowEvent::Kind::KeyUp}) {
        PostWindowEvent({.kind = kind, .key = key});
        Frames();
    }
}

void Journey::Snapshot(std::string_view name) {
    SavePicture(FolderOfThisTest() / fmt::format("{}.png", name));
}

void Journey::CheckPicture(const std::filesystem::path& file) {
    // Saved before the check, so that the file named in each failure exists. Flaws do not throw,
    // and the journey goes on.
    SavePicture(file);
    for (const std::string& flaw : FlawsOnScreen())
        ADD_FAILURE() << file.string() << ": " << flaw;
}

void Journey::Picture(std::string_view name) {
    if (!std::getenv("ALL_SHAPES")) return CheckPicture(FolderOfThisTest() / fmt::format("{}.png", name));

    auto resize = [this](Vec2 pixels) {
        Screen::SetSize(pixels);
        Frames(3, 0);
        // A web page is laid out by its engine, in real time.
        for (int i = 0; i < 100 && !Scene::FindAllByType<WebView>().empty(); ++i) {
            // While there is a web view all 100 passes are run, at least two seconds for each
            // size; without one the loop ends at once.
            std::this_thread::sleep_for(20ms);
            Frames(1, 0);
        }
    };
    const Vec2 before = Screen::Size();
    auto* test = testing::UnitTest::GetInstance()->current_test_info();
    for (const Shape& shape : Shapes) {
        resize(shape.pixels);
        CheckPicture(
            fmt::format("build/views/{}/{}.{}.{}.png", shape.name, test->test_suite_name(), test->name(), name));
    }
    // The journey goes on in the shape in which it came here.
    resize(before);
}

std::string Journey::WhatIsThere() const {
    std::string seen;
    for (Text* text : Scene::FindAllByType<Text>())
        if (text->IsActiveAndEnabled() && !text->GetText().empty())
            seen += (seen.empty() ? "" : ", ") + ("\"" + text->GetText() + "\"");
    return "On the screen: " + (seen.empty() ? "no text" : seen);
}

}
