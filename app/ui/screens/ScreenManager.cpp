/*
 * Takes each request for a screen through its life as one shared ScreenDefinition: DisplayScreen
 * queues it, MakeScreen fetches the template and creates the screen, Load lets it load, OnLoaded
 * shows it, and CloseScreen drops it and begins the next. _active is set before the template is
 * fetched, so requests wait while a screen is still loading as well. Routines and timers hold the
 * definition, and after a wait they look at Interrupted, which Drop sets once and for good. Errors
 * while making or loading go to Fail, which closes the screen by force.
 */
#include "app/ui/screens/ScreenManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "app/core/views/PrefabFactory.h"
#include "runtime/assets/Scenes.h"
#include "runtime/input/LateTaps.h"
#include "runtime/templates/Template.h"

#include <algorithm>

namespace App {

REGISTER_SERVICE(App, ScreenManager, IScreenManager)

namespace {

constexpr std::string_view ScreensViewResourcePath = "ScreensView";
constexpr std::string_view ScreensCanvasFrameResourcePath = "ScreenCanvasFrame";
constexpr std::string_view ScreensSpriteFrameResourcePath = "ScreenSpriteFrame";
constexpr double LoadingTimeoutSeconds = 10;
constexpr double TimeWithoutCrown = 0.5;
constexpr double TimeInNewScene = 0.3; // that the open screen has left

// A name or class that is not found is no match, not an error.
bool IsA(const ClassInfo* screen, std::string_view base) {
    const ClassInfo* wanted = ClassInfo::Find(base);
    return screen && wanted && screen->IsA(*wanted);
}

// ScreenType keeps the name that was asked for, even if the entry is of a derived class. Asked for
// "Shop" with an empty ResourcePath, the template's key is "Shop" too.
std::shared_ptr<ScreenDefinition> MakeDefinition(std::string_view screen, std::string_view theme,
                                                 const ScreenConfigEntry& entry) {
    auto definition = std::make_shared<ScreenDefinition>();
    definition->ScreenType = screen;
    definition->ScreenName = entry.ResourcePath.empty() ? screen : entry.ResourcePath;
    definition->Theme = theme;
    definition->NestedInCanvas = entry.NestedInCanvas;
    definition->Cover = entry.Cover;
    return definition;
}

}

// Has to run before the first screen is made, since Create puts the frames into _view.
void ScreenManager::Initialize() {
    _view = PrefabFactory::Create<ScreensView>(ScreensViewResourcePath);
    Scene::KeepAlive(_view->Object());
    // The screen is captured when the scene changes and closed 0.3 seconds later. If it has been
    // closed by then, CloseScreen returns at once; if another one has replaced it, only the
    // captured one goes.
    Scenes::OnActiveChanged().Subscribe(*this, [this] {
        // What the new scene opens meanwhile stays.
        if (_active) After(*this, TimeInNewScene, [this, left = _active] { CloseScreen(left, true); });
    });
}

void ScreenManager::Dispose() {
    if (_view) _view->Object().DestroyNow();
}

// --- what is asked for

void ScreenManager::DisplayScreen(std::string_view screen, std::string_view theme,
                                  std::function<void(ScreenBase&)> prepare) {
    InnerLog(*this, "DisplayScreen: Started instantiating");
    Definition definition = Define(screen, theme);
    definition->Prepare = std::move(prepare);
    _pendingScreensQueue.push_back(definition);
    // _active counts from the start of its loading. Behind it, only the download is begun now;
    // CloseScreen makes the screen when its turn comes.
    if (_active)
        PreloadScreen(definition->ScreenName);
    else
        MakeNext();
}

void ScreenManager::ReplaceActiveScreen(std::string_view screen, std::string_view theme) {
    Definition definition = Define(screen, theme);
    // Goes past the queue. The old screen is noted before SetActive overwrites _active, and stays
    // until the new one has loaded, so that Fail can go back to it.
    definition->Replaced = _active;
    SetActive(definition);
    StartRoutine(*this, MakeScreen(definition));
}

ScreenManager::Definition ScreenManager::Define(std::string_view screen, std::string_view theme) const {
    // The first entry of the asked class, or of one derived from it, wins, so the order in the
    // configuration matters. Without a match it throws before the queue or _active has changed.
    for (const ScreenConfigEntry& entry : _screensConfig->ScreenData)
        if (IsA(ClassInfo::Find(entry.ScreenType), screen)) return MakeDefinition(screen, theme, entry);
    throw std::logic_error(fmt::format("the configuration has no screen {}", screen));
}

// The argument goes to the download as it is: DisplayScreen passes ScreenName, the template's key,
// which may differ from the class name.
void ScreenManager::PreloadScreen(std::string_view screen) {
    _addressablesManager->DownloadBundle(screen);
}

// Its callers see to it that nothing is active, because SetActive would overwrite an open screen
// without closing it.
void ScreenManager::MakeNext() {
    if (_pendingScreensQueue.empty()) return;
    SetActive(_pendingScreensQueue.front());
    _pendingScreensQueue.pop_front();
    StartRoutine(*this, MakeScreen(_active));
}

// The one _cover follows _active, so _active is changed only here. Going from one screen to
// another lays the cover anew, without a moment in which it is lifted.
void ScreenManager::SetActive(Definition screen) {
    _active = std::move(screen);
    if (_active)
        _cover.Lay(*this, _active->Cover, _active->ScreenType);
    else
        _cover.Lift();
}

// False while the template is still being fetched, true from its creation on, even while it loads
// hidden. An empty name asks for whichever screen is active.
bool ScreenManager::IsActive(std::string_view screen) const {
    return _active && _active->Screen && (screen.empty() || IsA(&_active->Screen->Class(), screen));
}

// Unlike IsActive, it counts a request from the start, in the queue too, and compares the
// requested name exactly: a derived class does not match.
bool ScreenManager::IsProcessingScreen(std::string_view screen) const {
    auto isIt = [&](auto& definition) { return definition && definition->ScreenType == screen; };
    return isIt(_active) || std::any_of(_pendingScreensQueue.begin(), _pendingScreensQueue.end(), isIt);
}

// --- a screen comes

Routine ScreenManager::MakeScreen(Definition definition) {
    TimerHandle patience = After(*this, TimeWithoutCrown, [this, definition] {
        // Looked up when the timer fires, not when the screen was asked for. A scene with Login
        // anywhere in its name shows neither crown nor download.
        if (Scenes::ActiveName().find("Login") != std::string::npos) return;
        ShowCrown(*definition, "InstantiateScreen");
        _addressablesManager->ShowDownload(definition->ScreenName);
    });
    std::string failure;
    try {
        const auto original = co_await _addressablesManager->GetScreenAsset(definition->ScreenName, definition->Theme);
        // If it was closed during the wait, Drop has already run, and nothing would destroy a
        // screen created now.
        if (!definition->Interrupted) Create(*definition, *original);
    } catch (const std::exception& error) {
        failure = error.what();
    }
    // Reached with or without an error, so that the timer cannot announce a download that is
    // already over.
    patience.Stop();
    if (definition->Interrupted)
        InnerLog(*this, "Screen Interrupted to Display");
    else if (!failure.empty())
        Fail(definition, failure);
    else
        BeginLoading(definition);
}

// The frame comes first, as the screen is created inside its container. What is thrown here
// reaches MakeScreen, and the closing that follows destroys the frame. Definition is set before
// Prepare runs, so Prepare can already close the screen.
void ScreenManager::Create(ScreenDefinition& definition, const Template& original) {
    auto frame = definition.NestedInCanvas ? ScreensCanvasFrameResourcePath : ScreensSpriteFrameResourcePath;
    definition.ScreenFrame = PrefabFactory::Create<ScreenFrame>(frame, {_view->Container.Get()});
    definition.Screen = Instantiate(original, {definition.ScreenFrame->Container.Get()}).Get<ScreenBase>();
    if (!definition.Screen) throw std::logic_error("its template is no screen");
    definition.Screen->Definition = definition.weak_from_this();
    InnerLog(*this, "DisplayScreen: Screen instantiated");
    if (definition.Prepare) definition.Prepare(*definition.Screen);
}

void ScreenManager::BeginLoading(const Definition& definition) {
    InnerLog(*this, "BeginLoading: Started");
    // Set before Load starts, so that OnLoaded or Drop finds the timer to stop, however soon
    // loading ends. The 10 seconds do not include fetching the template.
    definition->Timeout =
        After(*this, LoadingTimeoutSeconds, [this, definition] { Fail(definition, "it takes too long to load"); });
    definition->Loading = StartRoutine(*definition->Screen, Load(definition));
}

// Its owner is the screen, with which it ends.
Routine ScreenManager::Load(Definition definition) {
    InnerLog(*this, "LoadScreen: Started");
    ScreenBase& screen = *definition->Screen;
    std::string failure;
    try {
        screen.InitScreen();
        if (definition->Interrupted) co_return; // it has closed itself
        // A screen that closes itself in InitScreen is not announced as opening, though Drop still
        // executes ScreenClosed for it.
        ScreenOpening.Execute(screen.Class().Name());
        screen.Object().SetActive(false);
        ShowCrown(*definition, "LoadScreen");
        co_await screen.LoadScreen();
        if (!screen.AssetAwaiter.AreAssetsReady())
            co_await Until([&screen] { return screen.AssetAwaiter.AreAssetsReady(); });
    } catch (const std::exception& error) {
        failure = error.what();
    }
    // LoadScreen may have closed the screen as well; then it is neither shown nor reported as
    // failed.
    if (definition->Interrupted) co_return;
    if (failure.empty())
        OnLoaded(definition);
    else
        Fail(definition, failure);
}

void ScreenManager::OnLoaded(const Definition& definition) {
    InnerLog(*this, "ScreenLoadingSuccess: Started");
    // Stopped first, so that the timeout cannot fail a screen that is already shown. The replaced
    // screen goes last, which leaves no gap between the two, and its ScreenClosed comes after the
    // new one's ScreenOpened.
    definition->Timeout.Stop();
    HideCrown(*definition, "ScreenLoadingSuccess");
    ScreenBase& screen = *definition->Screen;
    screen.Object().SetActive(true);
    screen.ScreenDisplayed();
    ScreenOpened.Execute(screen.Class().Name());
    DropReplaced(*definition);
    InnerLog(*this, "ScreenLoadingSuccess: Finished");
}

void ScreenManager::Fail(const Definition& definition, std::string_view reason) {
    Log::Error("ScreenLoadingFailed: {}: {}", definition->ScreenName, reason);
    // With the old screen active again and Replaced emptied, CloseScreen drops only the failed
    // one: it neither clears _active nor starts the queue, and Drop finds no replaced screen to
    // take along.
    if (definition == _active && definition->Replaced && !definition->Replaced->Interrupted)
        SetActive(std::exchange(definition->Replaced, nullptr));
    CloseScreen(definition, true);
}

// --- and goes

void ScreenManager::CloseScreen(Definition screen, bool forceClose) {
    if (!screen) return Log::Error("ScreenManager: CloseScreen: definition is null");
    if (screen->Interrupted) return; // a second tap on its button
    if (!forceClose && screen->Screen && !screen->Screen->CanClose()) return;
    const bool wasActive = screen == _active;
    if (wasActive) {
        // Cleared before Drop, so that a screen asked for while this one unloads can begin at
        // once. The parameter is a copy and keeps the definition alive.
        SetActive(nullptr);
        InnerLog(*this, "CloseScreen: ActiveScreenDefinition set to null");
    }
    const bool hasButtons = screen->Cover != CoverKind::Loading;
    // Has to come before Drop, which destroys the frame.
    if (screen->ScreenFrame && hasButtons) LateTaps::Expect(screen->ScreenFrame->Object());
    Drop(screen, forceClose);
    // Looks at _active again, because something called by Drop may have started the next screen
    // already.
    if (wasActive && !_active) MakeNext();
}

void ScreenManager::Drop(const Definition& definition, bool forceClose) {
    // Set before anything else, so that an UnloadScreen that closes its own screen again does not
    // start a second round.
    if (std::exchange(definition->Interrupted, true)) return;
    definition->Timeout.Stop();
    definition->Loading.Stop();
    HideCrown(*definition, "CloseScreen");
    if (definition->Screen) definition->Screen->UnloadScreen(forceClose);
    if (definition->ScreenFrame) definition->ScreenFrame->Object().Destroy();
    DropReplaced(*definition);
    if (!definition->Screen) return;
    ScreenClosed.Execute(definition->Screen->Class().Name());
    // Put off, so that a request for the same type made right after the closing can still keep the
    // template.
    After(*this, 0, [this, definition] { Unload(*definition); });
}

// Works down a chain: if B replaced A and C replaced B before B was shown, C's arrival drops B,
// and dropping B drops A. CanClose is not asked.
void ScreenManager::DropReplaced(ScreenDefinition& definition) {
    if (auto replaced = std::exchange(definition.Replaced, nullptr)) Drop(replaced, true);
}

// With two requests for one type, closing the first keeps the asset for the second; closing the
// second releases it, if no more have come.
void ScreenManager::Unload(const ScreenDefinition& definition) {
    if (IsProcessingScreen(definition.ScreenType))
        return InnerLog(*this, "Didn't unload Screen - {}, there is another one waiting in the queue",
                        definition.ScreenName);
    InnerLog(*this, "Unloading Screen - {}", definition.ScreenName);
    _addressablesManager->ReleaseScreenAsset(definition.ScreenName);
}

// --- the crown

void ScreenManager::ShowCrown(ScreenDefinition& definition, std::string_view step) {
    // Both the slow fetch and Load may ask for the crown; HasCrown lets one through and HideCrown
    // takes back just that one. After Drop there would be no one left to hide it, hence the look
    // at Interrupted.
    if (definition.Interrupted || std::exchange(definition.HasCrown, true)) return;
    _loadingManager->DisplayCrownLoading(fmt::format("ScreenManager {} {}", step, definition.ScreenName));
}

void ScreenManager::HideCrown(ScreenDefinition& definition, std::string_view step) {
    if (!std::exchange(definition.HasCrown, false)) return;
    _loadingManager->RemoveCrownLoading(fmt::format("ScreenManager {} {}", step, definition.ScreenName));
}

}
