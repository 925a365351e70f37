/*
 * Lets the player try faces on before one is sent to the server. A tapped option publishes its
 * number, the view previews it and keeps it in newAvatar, then publishes it back so that each
 * enabled option can set its highlight. Applying sends the number, tells the listeners and closes
 * the panel through the enclosing PlayerInfoPopup.
 */
#include "app/features/profile/page/AvatarView.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/features/profile/page/PlayerInfoPopup.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/core/Log.h"
#include "runtime/data/NumberText.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(AvatarOption, Component, _picture, _highlight, Select)
EXPOSE(AvatarView, Component, _picture, _optionTemplate, _list, _facebookOn, _facebookOff, ApplyAvatar, Close,
       OpenFacebookConnect)

namespace {

constexpr double ScrollDelay = 0.1;

int NumberOf(const Asset<Sprite>& avatar) {
    constexpr std::string_view Prefix = "avatar_";
    // "avatar_12" gives 12: the first seven characters are dropped without being compared. The min
    // keeps substr from throwing on a shorter name, and text that is no number gives 0.
    return int(TextToInteger(avatar->name.substr(std::min(Prefix.size(), avatar->name.size()))).value_or(0));
}

}

void AvatarOption::Init(const Asset<Sprite>& avatar) {
    index = NumberOf(avatar);
    _picture->SetSprite(avatar);
    Object().SetName(avatar->name);
    Object().SetActive(true);
}

void AvatarOption::OnEnable() {
    AvatarView::SelectAvatar.Subscribe(*this, [this](int avatar) { _highlight->SetActive(avatar == index); });
}

void AvatarView::AddOptions(const std::vector<Asset<Sprite>>& avatars) {
    for (const auto& avatar : avatars)
        Instantiate(*_optionTemplate, {_optionTemplate->Object().Parent()}).Init(avatar);
    // Options made just now have missed any earlier choice, so the current one is published again
    // for their highlights.
    SelectAvatar.OnNext(newAvatar);
}

void AvatarView::Init(int avatar, int from) {
    ChangeAvatar(avatar);
    comingFrom = from;
    After(*this, ScrollDelay, [this] { _list->SetVerticalPosition(1); });
}

void AvatarView::ChangeAvatar(int avatar) {
    SetUserImage(avatar);
    newAvatar = avatar;
    SelectAvatar.OnNext(avatar);
}

void AvatarView::SetUserImage(int avatar) {
    // With an Apple login neither Facebook object is shown; otherwise exactly one of the two is.
    const bool isOffered = !PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedToApple);
    const bool isFacebook = avatar == IPlayerProfileManager::FacebookAvatar;
    _facebookOn->SetActive(isOffered && isFacebook);
    _facebookOff->SetActive(isOffered && !isFacebook);
    _picture->SetUserImage(avatar);
}

void AvatarView::ApplyAvatar() {
    _requestService->SendExtensionRequest(ServerCommands::EditProfile,
                                          KeyValueObject().Put("avatar_id", int64_t(newAvatar)));
    _requestService->GetProfileData();
    Log::Info("AVATAR SENT: {}", newAvatar);
    // The popup, and the editor while it is enabled, put the number into the profile at once,
    // without waiting for the server's answer.
    OnApplyAvatar.OnNext(newAvatar);
    Close();
}

void AvatarView::Close() {
    Object().GetInParents<PlayerInfoPopup>()->CloseAvatarSelector(comingFrom);
}

void AvatarView::OpenFacebookConnect() {
    if (!PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedToFacebook)) {
        auto settings = std::make_shared<PopupSettings>();
        settings->HideActivePopup = true;
        settings->ForceDefaultPresenter = true; // in a machine it would wait for this popup to go
        _popupManager->ShowPopup("FacebookPopup", settings);
        Object().GetInParents<PlayerInfoPopup>()->ShowInfoPanelAfterEditWindow(); // until that one has come
    }
    ChangeAvatar(IPlayerProfileManager::FacebookAvatar);
}

}
