/*
 * Keeps the banner data up to date from two server messages and holds back the start until the
 * first pictures have been tried. Initialize registers the wait, a login fills PromoBoxData and
 * starts the loads, and Finish takes the wait away. A PromoBoxesResponse only replaces the data
 * and loads nothing here.
 */
#include "app/net/data/PromoBoxDataManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "app/net/login/ILoginManager.h"
#include "app/net/models/ContentResponses.h"
#include "app/ui/images/IImageDownloadManager.h"

namespace App {

REGISTER_SERVICE(App, PromoBoxDataManager, IPromoBoxDataManager)

namespace {

constexpr std::string_view WaitName = "PromoBoxDataManager";

}

void PromoBoxDataManager::Initialize() {
    _loginManager->RegisterWaitObject(WaitName);
    _loginResponses->OnReceived().Subscribe(*this, [this](const ZoneLoginResponse& login) {
        PromoBoxData.Set(login.PromoBoxes);
        DownloadFirstImages();
    });
    _promoBoxResponses->OnReceived().Subscribe(
        *this, [this](const PromoBoxesResponse& response) { PromoBoxData.Set(response.Data); });
}

void PromoBoxDataManager::DownloadFirstImages() {
    std::vector<std::string> images;
    for (auto& [page, boxes] : PromoBoxData.Value())
        if (!boxes.empty()) images.push_back(boxes.front().Bg);
    // Without a picture no callback would come to end the wait, so it ends here.
    if (images.empty()) return Finish();

    // The callbacks share this count and outlive the call. It holds the full number before the
    // first load starts, so a load that answers at once cannot end the wait early: three pictures
    // count 3, 2, 1, 0, and only the last calls Finish.
    auto missing = std::make_shared<std::size_t>(images.size());
    for (auto& image : images)
        _imageDownloadManager->LoadImage(image, {}, Bound(*this, [this, missing](const std::string&) {
                                             InfoColor(fmt::format("Downloading completed - {}", *missing),
                                                       "LobbyIconsDownloadingManager", Color::Clear());
                                             if (--*missing == 0) Finish();
                                         }));
}

// A picture that could not be loaded holds up nothing.
void PromoBoxDataManager::Finish() {
    _loginManager->UnRegisterWaitObject(WaitName);
}

}
