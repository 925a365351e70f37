/*
 * Shows the profile and switches between three panels: the page itself, the choice of a face and
 * the editor. Awake subscribes and loads the sprites; once the flags are in, it asks for the
 * profile, and each answer fills the page again. Opening swaps the panel at once and then
 * animates. Closing only starts an animation, whose events call back through PlayerInfoAnimEvents
 * to swap the panel or close the popup.
 */
#include "app/features/profile/page/PlayerInfoPopup.h"

#include "app/core/texts/LetterCase.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/profile/TierIcon.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/ui/ViewSample.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/core/Log.h"
#include "runtime/data/NumberText.h"
#include "runtime/templates/Expose.h"

namespace App {

// Sits on the same object as the popup and receives the calls placed in its animations. Without
// them a closing animation would end with the old panel still active.
class PlayerInfoAnimEvents : public Component {
public:
    void CloseAvatarWindow() { Get<PlayerInfoPopup>()->ShowPanelAfterAvatar(); }
    void CloseEditInfoWindow() { Get<PlayerInfoPopup>()->ShowInfoPanelAfterEditWindow(); }
    void ClosePopup() { Get<PlayerInfoPopup>()->CloseComplete(); }
};

EXPOSE(PlayerInfoAnimEvents, Component, CloseAvatarWindow, CloseEditInfoWindow, ClosePopup)
EXPOSE(PlayerInfoPopup, Popup, _animator, _infoPanel, _testCenterButton, _avatarView, _editor, _picture, _nameText,
       _balanceText, _tierText, xpText, _percentText, _birthdayText, _countryText, _favoriteText, _ageText,
       _highestWinText, _xpBar, knowBirthdayBtn, knowCountryBtn, spinMoreBtn, _tierIcon, _flag, icons, _genderIcons,
       _statsTitles, _statsValue, OpenAvatarPanel, OpenEditPanel, CloseEditInfo, Close, OpenVIPCenter, OpenTestCenter)
ANIMATION_NEEDS(PlayerInfoPopup, "_animator", State("EditInfoSelectorAppear"), State("EditInfoSelectorClose"),
                State("AvatarSelectorAppear"), State("AvatarSelectorClose"), State("Close"), Call("CloseAvatarWindow"),
                Call("CloseEditInfoWindow"), Call("ClosePopup"))

namespace {

constexpr float FullXpWidth = 455, FadeSeconds = 0.02f;
constexpr std::string_view TestCenterScreen = "TestCenterScreen";

// Rounds before formatting: 1234.6 becomes 1,235.
std::string Whole(double number) {
    return NumberExtensions::FormatWithCommas(std::round(number),
                                              NumberExtensions::FormattingOption::ForceWholeNumbers);
}

// What is not known yet has a button in its place.
void ShowFact(Text& text, SceneObject& button, const std::string& fact) {
    text.SetText(fact);
    text.Object().SetActive(!fact.empty());
    button.SetActive(fact.empty());
}

std::string Birthday(int64_t daysLeft) {
    // -1 stands for an unknown birthday; the empty text makes ShowFact offer the button. 0 gives
    // "Today!", 1 gives "in 1 Day" and 12 gives "in 12 Days".
    if (daysLeft == -1) return {};
    return daysLeft == 0 ? "Today!" : fmt::format("in {}{}", std::abs(daysLeft), daysLeft == 1 ? " Day" : " Days");
}

const ViewSample sample("PlayerInfoPopup",
                        [](Container& services) { services.Resolve<IPopupManager>().ShowPopup("PlayerInfoPopup"); });

}

// Defined here and not in the header, which merely declares some of the injected interfaces.
PlayerInfoPopup::PlayerInfoPopup() = default;
PlayerInfoPopup::~PlayerInfoPopup() = default;

void PlayerInfoPopup::Awake() {
    Popup::Awake();
    _profileResponses->OnReceived().Subscribe(*this, [this] { UpdateInfo(); });
    _playerProfileManager->IsTester.Subscribe(*this, [this](bool isTester) { _testCenterButton->SetActive(isTester); });
    AvatarView::OnApplyAvatar.Subscribe(*this, &PlayerInfoPopup::UpdateAvatar);
    // Both loads are tied to this popup and may finish in either order; neither handler relies on
    // the other.
    Assets::LoadAll<Sprite>({"flags"}).Then(*this, [this](const auto& flags) { OnFlagsLoaded(flags); });
    Assets::LoadAll<Sprite>({"guest_images"}).Then(*this, [this](const auto& all) { _avatarView->AddOptions(all); });
}

void PlayerInfoPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    // Shows what the profile already holds, so the page is not blank until the server answers.
    Fill();
}

void PlayerInfoPopup::OnFlagsLoaded(std::vector<Asset<Sprite>> flags) {
    countries = std::move(flags);
    // The editor's country list takes its order from this sort.
    std::ranges::sort(countries, [](auto& a, auto& b) { return a->name < b->name; });
    _editor->AddCountries(countries);
    // Asked only now, so that the answer finds the flags in place when the page is filled.
    _requestService->GetProfileData();
}

Asset<Sprite> PlayerInfoPopup::GetCountry(std::string_view country) const {
    // Letter case is ignored, and a country without a flag, such as "Other", gives null.
    auto found = std::ranges::find_if(countries, [&](auto& flag) { return EqualsIgnoringCase(flag->name, country); });
    return found == countries.end() ? nullptr : *found;
}

// --- what it shows

void PlayerInfoPopup::UpdateInfo() {
    Log::Info("Updating Player Info......");
    After(*this, 0, [this] { Fill(); }); // when everybody has taken the answer
}

void PlayerInfoPopup::UpdateAvatar(int avatar) {
    _playerProfileManager->Avatar.Set(avatar);
    _picture->SetUserImage(avatar);
}

void PlayerInfoPopup::Fill() {
    const IPlayerProfileManager& profile = *_playerProfileManager;
    _picture->SetUserImage(profile.Avatar.Value());
    _nameText->SetText(profile.Name.Value());
    // Any other gender leaves both icons off.
    _genderIcons.at(0)->SetActive(EqualsIgnoringCase(profile.Gender.Value(), "male"));
    _genderIcons.at(1)->SetActive(EqualsIgnoringCase(profile.Gender.Value(), "female"));
    FillProgress();
    FillFacts();
    FillStatistics();
}

void PlayerInfoPopup::FillProgress() {
    const IPlayerProfileManager& profile = *_playerProfileManager;
    const auto& tier = profile.TierInfo.Value();
    _balanceText->SetText(Whole(_balanceManager->CurrentBalance().Value()));
    // Without tier information 0 is passed, which lies below the first tier and hides the icon.
    ShowTierIcon(*_tierIcon, icons, tier ? tier->CurrentTier : 0);
    _tierText->SetText(tier ? tier->CurrentTierName : "");
    // Only the width follows progress, a share of one: 0.5 makes 227.5 of 455. The height is kept.
    _xpBar->SetSize({profile.XPPercentage.Value() * FullXpWidth, _xpBar->Size().y});
    // Six significant digits at most, without trailing zeros: 0.125 shows as 12.5%.
    _percentText->SetText(fmt::format("{:.6g}%", profile.XPPercentage.Value() * 100));
    xpText->SetText(NumberExtensions::FormatWithCommas(profile.Level.Value()));
}

void PlayerInfoPopup::FillFacts() {
    const IPlayerProfileManager& profile = *_playerProfileManager;
    ShowFact(*_birthdayText, *knowBirthdayBtn, Birthday(profile.BirthdayDaysLeft.Value()));
    ShowFact(*_countryText, *knowCountryBtn, profile.Country.Value());
    ShowFact(*_favoriteText, *spinMoreBtn, profile.FavoriteMachine.Value());
    _flag->SetSprite(GetCountry(profile.Country.Value()));
    // An image without a sprite is switched off and not left as an empty box.
    _flag->Object().SetActive(_flag->GetSprite() != nullptr);
    const int64_t days = profile.CreatedDays.Value();
    _ageText->SetText(fmt::format("{}{}", days, days < 2 ? " Day" : " Days"));
}

void PlayerInfoPopup::FillStatistics() {
    _highestWinText->SetText(NumberExtensions::FormatWithCommas(_playerProfileManager->HighestWin.Value()));
    const auto& stats = _playerProfileManager->PlayerStats.Value();
    for (std::size_t row = 0; row < _statsTitles.size(); ++row) {
        // Rows beyond the received statistics get a default PlayerStat, which overwrites what an
        // earlier answer left there.
        const PlayerStat stat = row < stats.size() ? stats[row] : PlayerStat();
        const auto number = TextToNumber(stat.Value);
        _statsTitles[row]->SetText(stat.Title);
        // A value that reads as a number is rounded and given commas; any other text is shown as
        // it came.
        _statsValue.at(row)->SetText(number ? Whole(*number) : stat.Value);
    }
}

// --- where it leads

void PlayerInfoPopup::ShowOnly(SceneObject& panel) {
    // Panels are compared by address, so exactly one of the three stays active when one of them is
    // passed.
    for (SceneObject* each : {_infoPanel.Get(), &_avatarView->Object(), &_editor->Object()})
        each->SetActive(each == &panel);
}

void PlayerInfoPopup::Animate(std::string_view state) {
    // Once the popup is in its closing state no other animation may replace it, or its ClosePopup
    // event might never come.
    if (!_animator->IsCurrentState("Close")) _animator->CrossFade(state, FadeSeconds);
}

void PlayerInfoPopup::OpenAvatarPanel(int comingFrom) {
    // The panel is shown before Init, because options listen only while enabled and would miss the
    // highlight Init publishes.
    ShowOnly(_avatarView->Object());
    _avatarView->Init(_playerProfileManager->Avatar.Value(), comingFrom);
    Animate("AvatarSelectorAppear");
}

void PlayerInfoPopup::CloseAvatarSelector(int comingFrom) {
    // Kept until the animation calls ShowPanelAfterAvatar, which has no argument to tell it where
    // to return.
    AvatarComingFrom = comingFrom;
    Animate("AvatarSelectorClose");
}

void PlayerInfoPopup::ShowPanelAfterAvatar() {
    // Returning to the editor goes through ShowEditPanel and skips Init, so entries not yet saved
    // are still there.
    AvatarComingFrom == 0 ? ShowOnly(*_infoPanel) : ShowEditPanel();
}

void PlayerInfoPopup::OpenEditPanel() {
    ShowEditPanel();
    _editor->Init();
}

void PlayerInfoPopup::ShowEditPanel() {
    ShowOnly(_editor->Object());
    Animate("EditInfoSelectorAppear");
}

void PlayerInfoPopup::CloseEditInfo() {
    // The page comes back when this animation calls CloseEditInfoWindow.
    Animate("EditInfoSelectorClose");
}

void PlayerInfoPopup::Close() {
    // The popup really closes in CloseComplete, called by the animation.
    Animate("Close");
}

void PlayerInfoPopup::OpenVIPCenter() {
    Hide();
    _popupManager->ShowOnce("VIPBenefitsPopup");
}

void PlayerInfoPopup::OpenTestCenter() {
    // The button is hidden from other players, and the call is refused for them here as well.
    if (!_playerProfileManager->IsTester.Value()) return;
    _biManager->SendBIEvent(BiCommands::ProfileClose);
    // Closes directly, without the closing animation, before the other screen is shown.
    ClosePopup();
    _screenManager->DisplayScreen(TestCenterScreen);
}

}
