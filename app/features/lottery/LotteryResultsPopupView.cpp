/*
 * Fills and animates the draw. Init writes the result into the panels and picks between two winner
 * pictures, a numbered guest face or a downloaded image. Shuffle hides both, runs through random
 * faces, brings the chosen picture back and reports when the panel may open. ShowPanel remembers
 * the panel it opened so that HidePanel can trigger the matching exit.
 */
#include "app/features/lottery/LotteryResultsPopupView.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/Utils_Strings.h"
#include "app/features/lottery/LotteryResultsPopup.h"
#include "app/ui/images/GuestFace.h"
#include "runtime/core/Random.h"
#include "runtime/data/JsonFields.h"

namespace App {

using NumberExtensions::FormatWithCommas;

JSON_FIELDS(LotteryResultsPanelTypeData,
            JSON_KEYS(LotteryResultsPanelTypeData, Type, ShowAnimation, IdleAnimation, HideAnimation))
EXPOSE(LotteryResultsPopupView, Component, _panelTypeData, _animator, _avatarImage, _shuffleUserAvatarImage,
       _winnerImage, _winnerRawImage, _prizePlaceTextAsImage, _collectButton, _userWinAmountText,
       _lowWinnerTopWinnerNameText, _lowWinnerTopWinnerWinAmountText, _noPrizeTopWinnerNameText,
       _noPrizeTopWinnerWinAmountText, _shuffleAudio, _grandPrizeAudio, _topPrizeAudio, _lowWinnerAudio)

namespace {

// At 0.1 seconds a face, 20 faces limit the shuffle to about 2 seconds after loading.
constexpr std::size_t MostFaces = 20;
constexpr double FaceTime = 0.1, WinnerTime = 1, HideTime = 0.8;

}

void LotteryResultsPopupView::Init(const LotteryResultsData& results) {
    // Kept because ShowPanel needs WinPosition long after this call.
    _resultsData = results;
    _userWinAmountText->SetText(FormatWithCommas(results.LotteryReward));
    const bool hasPrize = results.PopupType != LotteryResultsPopupType::NO_PRIZE;
    _collectButton->Object().SetActive(hasPrize);
    SetCollectButtonInteractable(hasPrize);
    // A result without a top winner gets a default one, so both panels are still written and keep
    // no old texts.
    const LotteryWinnerData winner = results.TopWinner.value_or(LotteryWinnerData());
    PopulateLowWinnerPanel(winner);
    PopulateNoPrizePanel(winner);
    PopulateTopWinnerPanel();
    LoadWinnerImage(winner.Avatar);
}

void LotteryResultsPopupView::PopulateLowWinnerPanel(const LotteryWinnerData& winner) {
    _lowWinnerTopWinnerNameText->SetText(winner.Name);
    _lowWinnerTopWinnerWinAmountText->SetText(FormatWithCommas(winner.WinAmount));
}

void LotteryResultsPopupView::PopulateNoPrizePanel(const LotteryWinnerData& winner) {
    _noPrizeTopWinnerNameText->SetText(winner.Name);
    _noPrizeTopWinnerWinAmountText->SetText(FormatWithCommas(winner.WinAmount));
}

void LotteryResultsPopupView::PopulateTopWinnerPanel() {
    for (int64_t place = 0; auto& badge : _prizePlaceTextAsImage)
        badge->SetActive(++place == _resultsData.WinPosition);
}

// Both pictures show a blank face until they have another.
void LotteryResultsPopupView::LoadWinnerImage(const std::string& avatar) {
    const std::string_view number = Utils_Strings::Trimmed(avatar);
    // An avatar made of digits, such as "2", is the number of a guest face; other text is taken as
    // an image to download.
    const bool isGuest = Utils_Strings::isStringContainsOnlyAllowedChars(number, "0123456789");
    SetWinnerRawImage(!isGuest);
    if (isGuest)
        ShowGuestFace(*_winnerImage, number, *this);
    else if (!number.empty())
        _imageDownloadManager->LoadImage(avatar, _winnerRawImage, nullptr, true);
}

void LotteryResultsPopupView::SetWinnerRawImage(bool isRaw) {
    // The two are switched together so that one is active and the other is not; Shuffle relies on
    // this to remember the choice.
    _winnerRawImage->Object().SetActive(isRaw);
    _winnerImage->Object().SetActive(!isRaw);
}

void LotteryResultsPopupView::StartShuffleAnimation(std::function<void()> onComplete) {
    _audioManager->PlayOneShot(_shuffleAudio);
    StartRoutine(Shuffle(std::move(onComplete)));
}

Routine LotteryResultsPopupView::Shuffle(std::function<void()> onComplete) {
    // Has to be read before both pictures are hidden below, or the choice made by Init would be
    // lost.
    const bool isRaw = _winnerRawImage->Object().IsActive();
    _avatarImage->SetActive(true);
    _winnerRawImage->Object().SetActive(false);
    _winnerImage->Object().SetActive(false);
    std::vector<Asset<Sprite>> faces = co_await Assets::LoadAll<Sprite>({"guest_images"});
    Random().Shuffle(faces);
    // Cutting after the shuffle makes the selection random as well as the order. The minimum stops
    // resize from adding empty assets: 12 faces stay 12 and take 1.2 seconds.
    faces.resize(std::min(faces.size(), MostFaces));
    for (const Asset<Sprite>& face : faces) {
        _shuffleUserAvatarImage->SetSprite(face);
        co_await Seconds(FaceTime);
    }
    _avatarImage->SetActive(false);
    SetWinnerRawImage(isRaw);
    _animator->SetTrigger("Reveal");
    // Leaves the winner in view for a second before the callback opens a panel over the draw.
    co_await Seconds(WinnerTime);
    onComplete();
}

void LotteryResultsPopupView::ShowPanel(LotteryResultsPopupType type) {
    using enum LotteryResultsPopupType;
    const auto panel =
        std::find_if(_panelTypeData.begin(), _panelTypeData.end(), [&](auto& one) { return one.Type == type; });
    // An unknown type falls back to the first entry, so the list must not be empty.
    _currentPanelData = panel == _panelTypeData.end() ? _panelTypeData.front() : *panel; // any has a way out
    _animator->SetTrigger(_currentPanelData.ShowAnimation);
    if (type == LOW_PRIZE) _audioManager->PlayOneShot(_lowWinnerAudio);
    // First place has a sound of its own and other top prizes share one; NO_PRIZE plays neither of
    // these nor the low winner's.
    if (type == TOP_PRIZE)
        _audioManager->PlayOneShot(_resultsData.WinPosition == 1 ? _grandPrizeAudio : _topPrizeAudio);
}

void LotteryResultsPopupView::OnCollectClicked(const LotteryResultsData& results, PendingCoins prize,
                                               std::function<void()> onLanded) {
    const Vec3 origin = _collectButton->Object().Position();
    // A pending prize flies its own coins. Without one, as in a test result, the coins are shown
    // from the amount in the results.
    auto coins = prize ? prize.Fly(origin) : _floatingBalanceManager->ShowCoins(origin, results.LotteryReward);
    coins.WithCallback(*this, std::move(onLanded))
        .WithTint()
        .WithCoinsPanel()
        .WithLogTag(LotteryResultsPopup::LogTag)
        .Show();
}

void LotteryResultsPopupView::HidePanel(std::function<void()> onComplete) {
    _animator->SetTrigger(_currentPanelData.HideAnimation);
    // Waits a fixed 0.8 seconds and not for the animator, so a longer hide animation would still
    // be running when the callback comes.
    After(*this, HideTime, std::move(onComplete));
}

}
