/*
 * Brings the on-boarding tutorial to the player in two stages. In the app group, a wait object
 * holds the login until the list has come and, if the tutorial is listed, its bundle and view have
 * been fetched. In the lobby group, the loader instantiates the same view and hands its tutorial
 * to the manager. It checks the list just once, so the list has to be there by then.
 */
#include "app/features/tutorials/TutorialLoaders.h"

#include "app/core/start/Services.h"
#include "app/features/tutorials/TutorialBase.h"

namespace App {

namespace {

constexpr std::string_view WaitObject = "TutorialDownloaderOnLoading";

const ServiceRegistration downloader(ServiceGroup::App, "TutorialDownloaderOnLoading", [](Container& services) {
    services.Bind<TutorialDownloaderOnLoading>(TutorialFeatureId::on_boarding, true);
});
const ServiceRegistration loader(ServiceGroup::Lobby, "TutorialLoader", [](Container& services) {
    services.Bind<TutorialLoader>(TutorialFeatureId::on_boarding);
});

}

std::string_view TutorialUtils::GetViewNameById(TutorialFeatureId id) {
    return id == TutorialFeatureId::on_boarding ? "OnboardingTutorial" : "";
}

void TutorialDownloaderOnLoading::Initialize() {
    if (_loginManager) _loginManager->RegisterWaitObject(WaitObject);
    _tutorialsManager->IsReady().Where(std::identity()).First().Subscribe(*this, [this] { Download(); });
}

void TutorialDownloaderOnLoading::Download() {
    // Unlisted, there is nothing to fetch, and without the release the wait object would stay
    // registered.
    if (!_tutorialsManager->Check(_id)) return Release();
    auto onDownloaded = [this, isFirst = true](bool) mutable { // a download that is taken up again tells twice
        // The result is not looked at, so a failed download goes on as well.
        if (std::exchange(isFirst, false)) _alsoLoad ? Load() : Release();
    };
    _addressablesManager->DownloadBundle(TutorialUtils::GetViewNameById(_id), {}, Bound(*this, onDownloaded));
}

void TutorialDownloaderOnLoading::Load() {
    _addressablesManager->GetViewAsset(TutorialUtils::GetViewNameById(_id))
        .WhenDone(Bound(*this, &TutorialDownloaderOnLoading::Release));
}

void TutorialDownloaderOnLoading::Release() {
    if (_loginManager) _loginManager->UnRegisterWaitObject(WaitObject);
}

void TutorialLoader::Initialize() {
    if (!_tutorialsManager->Check(_id)) return;
    _addressablesManager->GetViewAsset(TutorialUtils::GetViewNameById(_id))
        .Then(*this, [this](const Asset<Template>& view) {
            SceneObject& shown = Instantiate(*view, {.container = _services.Get()});
            // Tutorial::OnEnable does not call Play when its stored progress is finished; this
            // call still brings it to Init, where it is reported complete without a step.
            if (auto* tutorial = shown.GetInChildren<TutorialBase>(true)) _tutorialsManager->Play(*tutorial);
        });
}

}
