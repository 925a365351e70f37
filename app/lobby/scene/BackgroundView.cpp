/*
 * Puts the picture that the server names into the lobby's background, and hides the view while a
 * machine is open. The address of the last picture is kept in the settings under one key. That key
 * tells SetDynamicBg which older asset to remove, and tells a finished download whether it is
 * still wanted.
 */
#include "app/lobby/scene/BackgroundView.h"

#include "runtime/data/Settings.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(BackgroundView, LobbyViewBehavior, _image, _cover, _handleDynamicBackground)

namespace {

constexpr std::string_view LocalUrlKey = "LobbySavedBg";

}

void BackgroundView::Start() {
    UpdateCover();
    // Subscribing delivers the current state first; Skip(1) drops it, so visibility changes only
    // with a later state.
    _stateManager->GameCurrentState().Skip(1).Subscribe(*this, [this](GameState state) {
        SetVisible(state != GameState::VelmoraMachine);
        UpdateCover();
    });
    if (_handleDynamicBackground)
        _clientConfigDataManager->LobbyBackground.Subscribe(*this, &BackgroundView::SetDynamicBg);
}

void BackgroundView::SetDynamicBg() {
    const std::string url = _clientConfigDataManager->LobbyBackground.Value();
    if (url.empty()) return;
    if (const std::string saved = Settings::Plain().Text(LocalUrlKey); !saved.empty() && saved != url)
        _imageDownloadManager->RemoveAsset(saved);
    // Stored before the download starts, because the callback compares this setting with its own
    // url and would otherwise drop the picture.
    Settings::Plain().SetText(LocalUrlKey, url);

    const auto show = Bound(*this, [this, url](const std::shared_ptr<Texture>& picture) {
        if (!picture || Settings::Plain().Text(LocalUrlKey) != url) return; // another one has been named meanwhile
        _image->SetTexture(picture);
        _image->SetColor(Color::White());
    });
    _imageDownloadManager->LoadTexture(url, show, true);
}

}
