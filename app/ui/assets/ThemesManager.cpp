/*
 * Waits until the player is logged in and the bundles are known, asks for the themes, and turns
 * the answer into active labels. The request routine and the answer handler meet only in
 * _initialized: the handler sets it, and the routine runs until it is set.
 */
#include "app/ui/assets/ThemesManager.h"

#include "app/core/start/Services.h"
#include "app/net/models/ContentResponses.h"
#include "app/net/requests/ServerCommands.h"

namespace App {

REGISTER_SERVICE(App, ThemesManager, IThemesManager)

namespace {

// A feature can have several rows, and each gets the label: an answer for store switches
// StoreScreen, StoreButton and WhatsHotButton.
constexpr std::pair<std::string_view, std::string_view> EntriesOfFeatures[] = {
    {"lobby", "MainLobby"},
    {"royal_chest", "RoyalChestsMachineTrayContainerView"},
    {"daily_rush", "DailyRushPopup"},
    {"blast", "BlastGameScreen"},
    {"tutorial_on_boarding", "OnboardingTutorial"},
    {"leaderboard", "LeaderboardsMainScreen"},
    {"leaderboard", "LeaderboardsSummaryScreen"},
    {"leaderboard", "LeaderboardsCollectionScreen"},
    {"splash_screen", "AppLoadingScreen"},
    {"daily_wheel", "DailySpinScreen"},
    {"store", "StoreScreen"},
    {"store", "StoreButton"},
    {"store", "WhatsHotButton"},
};

}

void ThemesManager::Initialize() {
    _responseService->OnReceived().Subscribe(*this, [this](const FeaturesThemesResponse& themes) { Apply(themes); });
    StartRoutine(*this, AskUntilAnswered());
}

// The start waits for the themes, so an answer that went with the connection is asked for again.
Routine ThemesManager::AskUntilAnswered() {
    while (!_initialized.Value()) {
        co_await Until([this] { return _connectionState->IsLoggedIn() && _addressablesManager->IsReady(); });
        _requestService->SendExtensionRequest(ServerCommands::GetFeaturesThemes);
        // A lost login ends this wait too, and the loop then asks again after the next login.
        co_await Until([this] { return _initialized.Value() || !_connectionState->IsLoggedIn(); });
    }
}

void ThemesManager::Apply(const FeaturesThemesResponse& themes) {
    for (auto& [key, label] : themes.Data)
        for (auto [feature, entry] : EntriesOfFeatures)
            if (feature == key) _addressablesManager->SetActiveLabel(entry, label);
    // Set only after the labels, so that whoever waits for it loads the new themes.
    _initialized.Set(true);
}

}
