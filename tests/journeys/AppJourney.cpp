/*
 * Runs the client against a server in the same process and keeps both on one clock. The
 * constructor wipes what earlier journeys left and starts the server; the app starts only with
 * StartApp or EnterLobby, which need the server's port. Before each frame the test's time, plus
 * all that was skipped, goes to the server, which then settles its work, and the sound is checked.
 * TearDown finally compares the balance on the screen with the server's, while both still run.
 */
#include "tests/journeys/AppJourney.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "runtime/assets/Catalogue.h"
#include "runtime/core/TimeSkip.h"
#include "runtime/device/Device.h"
#include "runtime/device/Files.h"
#include "runtime/sound/Sound.h"
#include "runtime/sound/SoundSource.h"

namespace Tests {

namespace {

constexpr std::string_view Balance = "BalancePanel/Balance";
constexpr double LongestStart = 60, LongestLanding = 15; // game seconds

// As an earlier run leaves them, since fetching a thousand files takes seconds. Who wants to see that clears them.
void BringBundles() {
    namespace fs = std::filesystem;
    const fs::path folder = fs::path(Files::CacheFolder()) / "bundles";
    fs::create_directories(folder);
    // Files lie in the cache under their hash, so equal files of two bundles share one place.
    // Those already there are skipped, where a plain copy would fail.
    for (auto& bundle : Catalogue::OwnBundles())
        for (auto& [path, file] : bundle->files)
            fs::copy_file(fs::path(bundle->place) / bundle->name / path, folder / file.hash,
                          fs::copy_options::skip_existing);
}

// One line for each source that plays audibly, for the text of a failure. Empty if there is none.
std::string WhatIsHeard() {
    std::string heard;
    for (SoundSource* source : Scene::FindAllByType<SoundSource>())
        if (source->IsPlaying() && !source->IsMuted() && source->Volume() > 0)
            heard += fmt::format("\n{} of {} ({})", source->Clip() ? source->Clip()->name : "one-shots",
                                 source->Object().Path(), source->Group());
    return heard;
}

int64_t Milliseconds(Utc time) {
    return time.time_since_epoch().count();
}

}

// The folder must be emptied and made before the server starts, as its database lies there. The
// clock begins at the present time because no frame has set it yet.
AppJourney::AppJourney(uint64_t seed)
    : _folder(Settings::Folder() + "/server"), _seed(seed), _serverTime(Milliseconds(Time::UtcNow())) {
    Settings::DeleteEverything();
    std::filesystem::remove_all(_folder);
    std::filesystem::create_directories(_folder);
    BringBundles();
    Device::SetNetworkReachable(true);
    Device::SetUrlOpener([](const std::string&) { return true; });
    StartServer();
}

// The app goes first, while its server still stands. Reachability and the opener of links belong
// to the whole process and would otherwise reach into the next journey.
AppJourney::~AppJourney() {
    CloseApp();
    if (const char* folder = std::getenv("KEEP_ANSWERS")) answers.Store(folder);
    Device::SetNetworkReachable(std::nullopt);
    Device::SetUrlOpener(nullptr);
}

void AppJourney::TearDown() {
    // Skipped after a failure, where it could wait long only to report a consequence.
    if (endsWithServersBalance && !HasFailure()) ExpectServersBalance();
    Journey::TearDown();
}

void AppJourney::StartApp() {
    _client.emplace(App::HostsConfig{.StaticAssets = fmt::format("http://127.0.0.1:{}", _port)});
}

void AppJourney::EnterLobby() {
    // Must be set before the app starts, which then finds the terms agreed to.
    App::PlayerPrefsHelper::Set(App::PlayerPrefsKey::PrivacyApproved, true);
    StartApp();
    WaitUntil(
        "the lobby is open", [this] { return _client->IsInLobby() && Find(Balance); }, LongestStart);
}

void AppJourney::CloseApp() {
    _client.reset();
}

// The first start passes port 0 and keeps the port that the server reports. Later starts pass that
// one, so the app finds the server again at the address it was given. The server calls into
// answers, which is declared before it and so outlives it.
void AppJourney::StartServer() {
    _server.emplace(Server::Settings{.port = _port,
                                     .database = _folder + "/players.db",
                                     .seed = _seed,
                                     .now = [this] { return _serverTime.load(); },
                                     .onSend = std::bind_front(&Answers::Pass, &answers),
                                     .offersFeatures = _offersAllFeatures});
    _port = _server->Port();
}

void AppJourney::StopServer() {
    _server.reset();
}

// Needs a running server, as do all methods that read players: not between StopServer and
// StartServer. The parameters must be valid JSON.
Json AppJourney::Order(std::string_view name, std::string_view parameters) {
    hasChangedPlayer |= name == "change";
    return _server->Order(name, Json::Parse(parameters));
}

void AppJourney::Offer(std::string_view feature) {
    // Doubled braces stand for single ones: "chaser" becomes {"chaser": true}.
    Order("offer", fmt::format(R"({{"{}": true}})", feature));
}

// The server takes this setting only when it is made, hence the restart.
void AppJourney::OfferAllFeatures() {
    _offersAllFeatures = true;
    StopServer();
    StartServer();
}

// Skip(3h) moves the test's time by 10800 seconds and the server's lead by 10800000 milliseconds.
// The frames then carry the new time to the server.
void AppJourney::Skip(std::chrono::duration<double> time) {
    Time::Skip(time.count());
    _ahead += std::chrono::round<std::chrono::milliseconds>(time);
    Frames(2);
}

void AppJourney::TapAsTheConnectionDrops(std::string_view path) {
    WaitUntil(fmt::format("{} can be touched", path), [&] { return CanTap(path); });
    // Taken before the loss, since the finger lifts at the same place even if something else is
    // there by then.
    const Vec2 place = Sight::MiddleOf(WaitFor(path));
    PostWindowEvent({.kind = WindowEvent::Kind::PointerDown, .position = place});
    Order("drop");
    WaitUntil("the connection is gone", [this] { return !Get<App::SmartfoxConnectionState>().IsConnected(); });
    PostWindowEvent({.kind = WindowEvent::Kind::PointerUp, .position = place});
    Frames();
}

void AppJourney::SetClock(std::chrono::hours by) {
    Time::MoveCalendar(std::chrono::duration<double>(by).count());
    _ahead += by;
    Frames(2);
}

void AppJourney::BeforeFrame() {
    Journey::BeforeFrame();
    // Set before the server settles, so that it works with this frame's time. It is atomic because
    // the server may read it from its own thread.
    _serverTime = Milliseconds(time->UtcNow() + _ahead);
    if (_server) _server->Settle();
    if (_client) ExpectSilenceIfWanted();
    if (!_client) return;
    constexpr int Heard = 3; // frames: a single peak is too short for it
    // Counts frames in a row at full loudness; one quieter frame starts again at 0. Two pass, the
    // third fails.
    _cutOffFrames = Sound::Loudness() < 1 ? 0 : _cutOffFrames + 1;
    EXPECT_LT(_cutOffFrames, Heard) << "what is heard is cut off:" << WhatIsHeard();
}

void AppJourney::ExpectSilenceIfWanted() {
    constexpr double FadeSeconds = 0.5;
    constexpr float Dither = 0.001f; // of the output
    auto& settings = Get<App::IUserSettingsDataManager>();
    // Moves on as long as either switch is on, so once both are off sounds have half a second to
    // fade. MUTED turns them off only after this line, which grants the same time at the start.
    if (settings.EffectsEnabled.Value() || settings.MusicEnabled.Value()) _silentFrom = Time::Now() + FadeSeconds;
    if (std::getenv("MUTED")) settings.EffectsEnabled.Set(false), settings.MusicEnabled.Set(false);
    if (Time::Now() < _silentFrom || Sound::Loudness() < Dither) return;
    ADD_FAILURE() << "Sounds and music are off, and something is heard:" << WhatIsHeard();
    _silentFrom = Time::Now() + 1000; // once is enough
}

Json AppJourney::PlayerOnServer() {
    return Json(Order("players")["players"][0]);
}

int64_t AppJourney::CoinsOnServer() {
    return int64_t(PlayerOnServer()["Coins"].Number());
}

// "1,234" gives 1234. A text with anything but digits and commas, such as a shortened amount,
// gives none.
std::optional<int64_t> AppJourney::CoinsOnScreen() const {
    if (!Find(Balance)) return {};
    std::string digits = Read(Balance);
    std::erase(digits, ',');
    if (digits.empty() || digits.find_first_not_of("0123456789") != digits.npos) return {};
    return std::stoll(digits);
}

void AppJourney::ExpectServersBalance() {
    int64_t coins;
    do {
        // If the server has 500 at first and a late request makes it 600, the screen may well
        // reach 600, but the round is repeated because 500 no longer holds. Each round waits at
        // most 15 seconds for a match.
        coins = CoinsOnServer();
        for (double waited = 0; CoinsOnScreen() != CoinsOnServer() && waited < LongestLanding; waited += 0.25)
            Advance(0.25);
        Advance(1, 0.1);                // and it stays
    } while (CoinsOnServer() != coins); // a request was still on its way
    // Compared once more, as the number can have moved on after it matched.
    if (CoinsOnScreen() == CoinsOnServer()) return;
    Snapshot("balance");
    ADD_FAILURE() << "The player reads " << (Find(Balance) ? Read(Balance) : "no balance") << ", the server has "
                  << CoinsOnServer();
}

}
