/*
 * Drives the loading bar in three stages. It creeps on by itself until the load of the lobby's
 * scene has begun, follows the real progress until scene and bundles are there, and then runs to
 * 100 and activates the scene. All stages go through ShowProgress, whose _shownPercentage is where
 * the next one carries on.
 */
#include "app/net/login/AppLoadingScreen.h"

#include "app/ui/screens/ScreensView.h"
#include "runtime/core/Clock.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

namespace {

constexpr float ReportInterval = 2, FinishTime = 0.25f; // seconds
constexpr float AlmostLoaded = 98;                      // percent

// Ever slower, and never to the end.
float PercentPerSecond(float percent) {
    // Each pair is an upper limit and a rate, and the first limit above percent counts. So 20 is
    // reached after 2 seconds, 80 after 17, 95 after 32, 98 after 47 and 99 after 67, where the
    // bar stops.
    constexpr std::pair<float, float> bands[] = {{20, 10}, {80, 4}, {95, 1}, {98, 0.2f}, {99, 0.05f}};
    for (auto [below, rate] : bands)
        if (percent < below) return rate;
    return 0;
}

}

EXPOSE(AppLoadingScreen, ScreenBase, m_PercentageText, ImageSlider)

void AppLoadingScreen::InitScreen() {
    if (auto* frame = Object().GetInParents<ScreenFrame>(true)) frame->SetTintColor(Color::Clear());
}

void AppLoadingScreen::ScreenDisplayed() {
    ScreenBase::ScreenDisplayed();
    ShowProgress(0);
    _biManager->SendBIEvent(fmt::format("{}0", BiCommands::LoaderRunningProgress));
    StartRoutine(UpdateLoadingBar());
}

Routine AppLoadingScreen::DisplayFakePercentageProgress() {
    for (float sinceReport = 0; !Lobby().IsValid();) {
        ShowProgress(_shownPercentage + Time::Delta() * PercentPerSecond(_shownPercentage));
        co_await NextFrame();
        sinceReport += Time::Delta();
        if (sinceReport <= ReportInterval) continue;
        sinceReport = 0;
        _biManager->SendBIEvent(fmt::format("{}{}", BiCommands::LoaderRunningProgress, int(_shownPercentage)), "",
                                IBIManager::TriggerType::TRIGGER_TYPE_AUTOMATIC, false);
    }
}

Routine AppLoadingScreen::UpdateLoadingBar() {
    co_await DisplayFakePercentageProgress();
    while (!Lobby().IsLoaded() || !_addressablesManager->IsLoadingBundlesDownloaded()) {
        const float real = Lobby().Progress() * 100;
        // The bar never jumps back: at 60, a real 40 is ignored and a real 70 shown. From 98 on it
        // holds still until everything has loaded.
        if (real > _shownPercentage && real < AlmostLoaded) ShowProgress(real);
        co_await NextFrame();
    }
    Tween::Value(*this, _shownPercentage, 100, FinishTime, [this](float percent) { ShowProgress(percent); });
    co_await Seconds(FinishTime);
    _biManager->SendBIEvent(BiCommands::LoaderFinished);
    // Must come before the activation below, which brings about the change of scene that starts
    // the fade.
    Scenes::OnActiveChanged().Subscribe(*this, [this] { Tween::Fade(*Get<CanvasGroup>(), 0, FinishTime); });
    _startupValidation->LobbyLoadingHandle().Subscribe(*this, [](const SceneLoad& lobby) { lobby.Activate(); });
}

void AppLoadingScreen::ShowProgress(float percent) {
    _shownPercentage = percent;
    // Cut off, not rounded, so 100% appears only at the very end.
    m_PercentageText->SetText(fmt::format("{}%", int(percent)));
    ImageSlider->SetValue(percent / 100);
}

}
