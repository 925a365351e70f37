// The choice of a face. Nothing changes until it is applied.
#pragma once

#include "app/features/profile/page/AvatarPicture.h"
#include "app/net/requests/IRequestService.h"
#include "runtime/ui/ScrollView.h"

namespace App {

class PlayerInfoPopup;

class AvatarOption : public Component {
public:
    // Shared by all options, so a tap reaches the view without the option holding a reference to
    // it.
    static inline Subject<int> ChangeAvatar;

    void Init(const Asset<Sprite>& avatar); // named "avatar_12"
    void Select() { ChangeAvatar.OnNext(index); }

    int index = 0;

private:
    void OnEnable() override;
    void OnDisable() override { EndOwned(); }

    Ref<Image> _picture;
    Ref<SceneObject> _highlight;
};

class AvatarView : public Component {
public:
    // SelectAvatar carries a mere preview to the options; OnApplyAvatar carries the final choice
    // to the popup and the editor.
    static inline Subject<int> SelectAvatar, OnApplyAvatar;

    void AddOptions(const std::vector<Asset<Sprite>>& avatars);
    void Init(int avatar, int from);
    void ChangeAvatar(int avatar);
    void ApplyAvatar();
    void Close();
    void OpenFacebookConnect();

private:
    void OnEnable() override { AvatarOption::ChangeAvatar.Subscribe(*this, &AvatarView::ChangeAvatar); }
    // Ends the subscription made in OnEnable, so that showing the view again does not leave two of
    // them.
    void OnDisable() override { EndOwned(); }
    void SetUserImage(int avatar);

    Injected<IRequestService> _requestService;
    Injected<IPopupManager> _popupManager;

    Ref<AvatarPicture> _picture;
    Ref<AvatarOption> _optionTemplate;
    Ref<ScrollView> _list;
    Ref<SceneObject> _facebookOn, _facebookOff;

    // The choice not yet applied, and the origin that Close hands back to the popup.
    int newAvatar = 0, comingFrom = 0;
};

}
