// The player's page: who they are and what they have won. The choice of a face and the editor take its place in turn.
#pragma once

#include "app/features/profile/page/AvatarView.h"
#include "app/features/profile/page/EditInfoController.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/popups/Popup.h"
#include "runtime/animation/Animator.h"

namespace App {

// Declared only, to keep their headers out of this one; the .cpp needs the full types.
class IBalanceManager;
class IBIManager;
class IScreenManager;

class PlayerInfoPopup : public Popup {
public:
    PlayerInfoPopup();
    ~PlayerInfoPopup() override;

    void Init(std::shared_ptr<PopupSettings> settings) override;
    // Fills the page with no delay but not at once, so that other receivers of the same answer can
    // store it first.
    void UpdateInfo();
    void UpdateAvatar(int avatar);
    Asset<Sprite> GetCountry(std::string_view country) const; // its flag; none while the flags load

    void OpenAvatarPanel(int comingFrom); // 0: from the page, otherwise from the editor
    // Starts the closing animation; the panel changes in ShowPanelAfterAvatar.
    void CloseAvatarSelector(int comingFrom);
    void ShowPanelAfterAvatar();
    void OpenEditPanel();
    void CloseEditInfo();
    void ShowEditPanel(); // as it was left
    // Called at the end of the editor's closing animation, and directly when the Facebook popup is
    // opened from the choice of a face.
    void ShowInfoPanelAfterEditWindow() { ShowOnly(*_infoPanel); }
    void Close();
    // The last step of closing, reached from the animation that Close starts.
    void CloseComplete() { ClosePopup(); }
    void OpenVIPCenter();
    void OpenTestCenter();

private:
    void Awake() override;
    void Start() override { KeepRoomAlive(); }
    void OnFlagsLoaded(std::vector<Asset<Sprite>> flags);
    void ShowOnly(SceneObject& panel);
    void Animate(std::string_view state);

    void Fill();
    void FillProgress();
    void FillFacts();
    void FillStatistics();

    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IResponseService<ProfileDataResponse>> _profileResponses;
    Injected<IRequestService> _requestService;
    Injected<IBalanceManager> _balanceManager;
    Injected<IPopupManager> _popupManager;
    Injected<IScreenManager> _screenManager;
    Injected<IBIManager> _biManager;

    Ref<Animator> _animator;
    Ref<SceneObject> _infoPanel, _testCenterButton;
    Ref<AvatarView> _avatarView;
    Ref<EditInfoController> _editor;
    Ref<AvatarPicture> _picture;
    Ref<Text> _nameText, _balanceText, _tierText, xpText, _percentText;
    Ref<Text> _birthdayText, _countryText, _favoriteText, _ageText, _highestWinText;
    Ref<SceneObject> _xpBar, knowBirthdayBtn, knowCountryBtn, spinMoreBtn;
    Ref<Image> _tierIcon, _flag;
    // Tier 1 is the first entry; a tier beyond the last has no icon.
    std::vector<Asset<Sprite>> icons;
    // Both entries must be there: Fill reads them with at, which throws when one is missing.
    std::vector<Ref<SceneObject>> _genderIcons; // male, female
    // Paired by row. There must be at least as many values as titles, or filling the statistics
    // throws.
    std::vector<Ref<Text>> _statsTitles, _statsValue;

    // The flags, sorted by name; empty until they have loaded.
    std::vector<Asset<Sprite>> countries;
    // Remembers the origin during the closing animation: 0 leads back to the page, anything else
    // to the editor.
    int AvatarComingFrom = 0;
};

}
