/*
 * Fills the cards of the daily rush popup with prizes, progress, locks, limits and buttons.
 * DailyRushMissionsContent finds or creates the card for each mission id, so a card outlives a
 * refresh and can animate what has changed. The daily and chaser panels find the popup among their
 * parents to claim or close, while the bonus panel is given callbacks. The popup in turn addresses
 * cards by mission id, for the pressed look and for where rewards start.
 */
#include "app/features/dailyrush/MissionPanels.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/core/texts/Utils_Strings.h"
#include "app/features/dailyrush/DailyRushPopup.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/Layout.h"

namespace App {

namespace {

using namespace Utils_SeparateThousands;

constexpr double RevealTail = 0.3, NoMissionTime = 4; // seconds
constexpr float ShrinkTime = 0.5f;
constexpr float RowSpacing = 15, ShownAbove = 150; // of the list, when it opens at the first unfinished mission

// Not the active popup: after one has opened over it and closed again, none is.
DailyRushPopup* PopupOf(const Component& panel) {
    // Gives null for a panel that stands outside such a popup, so callers test it.
    return panel.Object().GetInParents<DailyRushPopup>();
}

}

// --- prizes

EXPOSE(PrizeElement, Component, _prizeImage, _prizeText, _plusSign)
OPTIONAL_REFERENCES(PrizeElement, _plusSign)

void PrizeElement::InitPrize(std::string_view text, bool showImage) {
    // Leaves the plus sign as it is at the moment; a missing sign counts as hidden.
    InitPrize(text, _plusSign && _plusSign->IsActive(), showImage);
}

void PrizeElement::InitPrize(std::string_view text, bool showPlusSign, bool showImage) {
    _prizeImage->SetEnabled(showImage);
    _prizeText->SetText(Utils_Strings::Trimmed(text));
    ShowPlusSign(showPlusSign);
}

void PrizeElement::ShowPlusSign(bool show) {
    if (_plusSign) _plusSign->SetActive(show);
    // The sign takes part in the width, so each change of it needs a new fit.
    Refit();
}

// The width is the larger of the image and the text's right end, plus a visible sign. With an
// image of 80, a text that starts at 30 and is 70 wide, and a sign of 20, it is max(80, 100) + 20
// = 120. The height is kept.
void PrizeElement::Refit() {
    const float plus = _plusSign && _plusSign->IsActive() ? _plusSign->Size().x : 0;
    const float text = _prizeText->Object().AnchoredPosition().x + _prizeText->PreferredSize().x;
    Object().SetSize({std::max(_prizeImage->Object().Size().x, text) + plus, Object().Size().y});
}

EXPOSE(ClaimWinningsPanel, Component, _coinsElement, _dynamiteElement, _miniGameElement, _lotteryElement, _blastElement,
       _prizesLayout)
OPTIONAL_REFERENCES(ClaimWinningsPanel, _coinsElement, _dynamiteElement)

void ClaimWinningsPanel::Init(const DailyRushMissionData* mission) {
    using enum ePrizeElementType;
    // Clears what an earlier mission showed, and is all that happens when there is no mission.
    ShowAllElements(false);
    if (!mission) return;
    const AdditionalRewardsData extras = mission->AdditionalRewards.value_or(AdditionalRewardsData());
    ShowElement(Coins, mission->CoinReward > 0, NumberExtensions::FormatWithThousandsSuffix(mission->CoinReward));
    ShowElement(Dynamite, mission->GoldRushPoints > 0,
                ShortenThousands(mission->GoldRushPoints, 1e3, 1e6, 1e9, 1e12, 1));
    ShowElement(MiniGame, extras.MiniGame.has_value());
    ShowElement(Lottery, extras.LotteryTickets > 0, std::to_string(extras.LotteryTickets));
    ShowElement(Blast, extras.BlastPicks > 0, std::to_string(extras.BlastPicks));
    // Only now is it settled which elements show, and with that which one is the last.
    PlacePlusSigns();
}

void ClaimWinningsPanel::ShowAllElements(bool show) {
    using enum ePrizeElementType;
    for (ePrizeElementType type : {Coins, Dynamite, MiniGame, Lottery, Blast})
        ShowElement(type, show);
}

void ClaimWinningsPanel::ShowElement(ePrizeElementType type, bool show, std::string_view text) {
    PrizeElement* element = GetElement(type);
    // The coins and dynamite elements are optional references, so a panel may do without them.
    if (!element) return;
    element->Object().SetActive(show);
    element->InitPrize(text, true);
}

PrizeElement* ClaimWinningsPanel::GetElement(ePrizeElementType type) const {
    // The enum's value is the index, so this order has to follow ePrizeElementType.
    return std::array{_coinsElement, _dynamiteElement, _miniGameElement, _lotteryElement, _blastElement}[int(type)]
        .Get();
}

void ClaimWinningsPanel::PlacePlusSigns() {
    const auto shown = _prizesLayout->GetAllInChildren<PrizeElement>();
    // Each element but the last gets a sign: coins, dynamite and blast picks show two. With
    // nothing shown the body does not run, so back() is not called on an empty list.
    for (PrizeElement* element : shown)
        element->ShowPlusSign(element != shown.back());
}

// --- a regular mission

EXPOSE(MissionCard, MissionProgressView, _coinsObject, _dynamitesObject)
EXPOSE(DailyMissionElement, MissionCard, _background, _backgroundCompleted, _backgroundRegular, _uncompletedPanel,
       _completedPanel, _coinsAmountLabel, _dynamitesAmountLabel, _extraRewards, _letsGoButton, _claimButton,
       _claimButtonImage, _claimButtonPressedColor, _claimButtonNormalColor, _lockedOverlay, _logoImage,
       _missionInstruction, _progressContent, _animator, _unlockMissionClip, OnClaimClick, LetsGoButtonClick)
ANIMATION_NEEDS(DailyMissionElement, "_animator", Trigger("Unlock"))

void DailyMissionElement::Populate(MissionPtr mission) {
    SetActive(true);
    _currentDailyMission = mission;
    _missionId = mission->Id;
    // Reads _currentDailyMission, so it has to come after the assignment above.
    OverlaysSync();
    LoadLogo(*_logoImage, *mission);
    SetInstruction(*_missionInstruction, *mission);
    _coinsObject->SetActive(mission->CoinReward > 0);
    _coinsAmountLabel->SetText(MissionTexts::Coins(mission->CoinReward));
    _dynamitesObject->SetActive(mission->GoldRushPoints > 0);
    _dynamitesAmountLabel->SetText(ShortFormRounded(mission->GoldRushPoints, 10'000));
    _extraRewards->Init(mission.get());
    // Ends a movement from the last refresh, which could otherwise write over the new progress.
    StopProgress();
    // Progress moves only where it can be seen and while the mission is unfinished; otherwise it
    // is set at once.
    if (_progressContent->IsActiveInHierarchy() && !mission->IsCompleted())
        MoveProgressTo(mission->CurrentProgress, mission->Target);
    else
        DisplayCurrentProgress(mission->CurrentProgress, mission->Target);
}

std::string DailyMissionElement::ProgressText(float progress, float target) const {
    constexpr int64_t ShortFrom = 100'000;
    return ShortFormRounded(Saturating::Whole(progress), ShortFrom) + "/" +
           ShortFormRounded(Saturating::Whole(target), ShortFrom);
}

void DailyMissionElement::OverlaysSync() {
    const DailyRushMissionData& mission = *_currentDailyMission;
    _uncompletedPanel->SetActive(!mission.IsCompleted());
    _completedPanel->SetActive(mission.IsCompleted());
    _background->SetSprite(mission.IsCompleted() ? _backgroundCompleted : _backgroundRegular);
    _letsGoButton->SetActive(!mission.IsReadyToCollect() && !mission.IsLocked()); // the lock takes its place
    _claimButton->SetActive(mission.IsReadyToCollect());
    // Undoes the pressed look that the last claim left on a card that is used again.
    SetMissionClaimButtonPressed(false);
    // The overlay is set directly on the first fill, when it is hidden, or when the mission is
    // still locked. What remains is a card seen locked that is now open, and that one plays the
    // reveal. The exchange stands first so that it runs on every call.
    if (!std::exchange(_firstInitDone, true) || !_lockedOverlay->IsActive() || mission.IsLocked())
        return _lockedOverlay->SetActive(mission.IsLocked());
    // A refresh during the reveal lets it run on instead of starting sound and animation again.
    if (_reveal.IsRunning()) return;
    _audioManager->PlayOneShot(_audioConfig->NewMissionReveal);
    _animator->SetEnabled(true);
    _animator->SetTrigger("Unlock");
    // The overlay has to stay active while its unlocking plays: a clip of 1.2 seconds keeps it for
    // 1.5.
    _reveal = After(*this, _animator->ClipLength(_unlockMissionClip) + RevealTail,
                    [this] { _lockedOverlay->SetActive(false); });
}

void DailyMissionElement::SetMissionClaimButtonPressed(bool isPressed) {
    _claimButtonImage->SetColor(isPressed ? _claimButtonPressedColor : _claimButtonNormalColor);
    // A pressed button takes no taps, so the colour and the lock go together.
    _claimButton->Get<Button>()->SetInteractable(!isPressed);
}

void DailyMissionElement::OnClaimClick() {
    if (auto* popup = PopupOf(*this)) popup->OnMissionClaimClick(_currentDailyMission);
}

void DailyMissionElement::LetsGoButtonClick() {
    if (auto* popup = PopupOf(*this)) popup->ClosePopup();
}

// --- the bonus mission

EXPOSE(DailyRushBonusMissionPanel, MissionCard, _missionContainer, _noMissionContainer, _iconRawImage,
       _headerLeftCondition, _headerRightCondition, _headerBothCondition, _description, _conditionTextLeft,
       _conditionTextRight, _coinsText, _dynamitesText, _goButton, _claimButton, _timerCounter)

void DailyRushBonusMissionPanel::Init(const DailyRushMissionData* mission, std::function<void()> go,
                                      std::function<void()> claim) {
    // Ends the last mission's click listeners, shrinking and waits. Without it each refresh would
    // add a listener, and one tap would claim several times.
    _forThisMission.EndOwned();
    _timerCounter->StopTimer();
    // A shrinking that was cut short or completed has left a smaller scale behind.
    Object().SetLocalScale(1);
    _missionContainer->SetActive(mission);
    _noMissionContainer->SetActive(!mission);
    if (!mission) return void(Runtime::StartRoutine(_forThisMission, ShrinkAway()));

    // ShrinkAway may have switched the panel off.
    SetActive(true);
    _missionId = mission->Id;
    LoadLogo(*_iconRawImage, *mission);
    SetInstruction(*_description, *mission);
    _coinsText->SetText(MissionTexts::Coins(mission->CoinReward));
    _dynamitesObject->SetActive(mission->GoldRushPoints > 0);
    _dynamitesText->SetText(ShortenThousands(mission->GoldRushPoints, 1e4, 1e6, 1e9, 1e12, 1));
    InitCondition(*mission);
    DisplayCurrentProgress(mission->CurrentProgress, mission->Target);
    // Owned by _forThisMission, so that the next call can remove them.
    _goButton->onClick.Add(_forThisMission, std::move(go));
    _claimButton->onClick.Add(_forThisMission, std::move(claim));
    _goButton->Object().SetActive(!mission->IsReadyToCollect() && !mission->IsCompleted());
    _claimButton->Object().SetActive(mission->IsReadyToCollect());
    SetMissionClaimButtonPressed(false);
}

Routine DailyRushBonusMissionPanel::ShrinkAway() {
    co_await Seconds(NoMissionTime);
    // The tween and the routine have the same owner, so a new mission stops the shrinking wherever
    // it is. Left alone, the panel is gone after about 4 + 0.5 seconds.
    co_await Tween::Scale(Object(), 0.0f, ShrinkTime).SetEase(Ease::InBack).OwnedBy(_forThisMission).Done();
    SetActive(false);
}

// The left text is for spins or time, the right one for the minimum bet. One condition shows its
// own side and header; two or more show both sides under the shared header. Once the reward is
// ready, headers and texts are all hidden.
void DailyRushBonusMissionPanel::InitCondition(const DailyRushMissionData& mission) {
    const bool isOpen = !mission.IsReadyToCollect();
    const DailyBonusMissionData limits = mission.BonusData.value_or(DailyBonusMissionData());
    const int count = limits.ConditionsCount();
    const bool hasMinBet = limits.MinBet > 0;
    _conditionTextLeft->Object().SetActive(isOpen && (count >= 2 || !hasMinBet));
    _conditionTextRight->Object().SetActive(isOpen && (count >= 2 || hasMinBet));
    _headerLeftCondition->SetActive(isOpen && count == 1 && !hasMinBet);
    _headerRightCondition->SetActive(isOpen && count == 1 && hasMinBet);
    _headerBothCondition->SetActive(isOpen && count > 1);
    _conditionTextLeft->SetText(isOpen && limits.SpinLimit > 0 ? MissionTexts::SpinsLeft(limits.SpinLimit) : "");
    _conditionTextRight->SetText(isOpen && hasMinBet ? MissionTexts::MinBet(limits.MinBet) : "");
    // Comes after the texts: with a time limit but no spin limit, the left text has just been
    // emptied, and nothing below writes over it again.
    if (isOpen && limits.TimeLimit > 0) SetupTimeCondition(*_timerCounter, *_conditionTextLeft, limits.TimeLimit);
}

// --- the chaser bonus

EXPOSE(ChaserBonusMissionPanel, MissionProgressView, _content, _claimWinningsPanel, _letsGoButton, _claimOverlay,
       _completedOverlay, _logo, _missionInstruction, _timerText, _progressContent, OnLetsGoButtonClick, OnClaimClick)

void ChaserBonusMissionPanel::Populate(const ChaserBonusData& data) {
    _missionData = data.ChaserMission;
    Object().SetActive(true);
    _content->SetActive(!data.IsEmpty());
    // Everything further down dereferences _missionData, so empty data has to leave here, with the
    // content hidden.
    if (data.IsEmpty()) return;
    OverlaysSync();
    LoadLogo(*_logo, *_missionData);
    SetInstruction(*_missionInstruction, *_missionData);
    _claimWinningsPanel->Init(_missionData.get());
    MoveProgressTo(_missionData->CurrentProgress, _missionData->Target);
    // Out of sight, or for a completed mission, the final state replaces the movement just begun.
    if (!_progressContent->IsActiveInHierarchy() || _missionData->IsCompleted())
        DisplayCurrentProgress(_missionData->CurrentProgress, _missionData->Target);
    // One second less than the server said, but not below zero: 60 starts at 59, and both 1 and 0
    // start at 0.
    _countdown.Start(*this, std::max<int64_t>(data.ChaserTimer, 1) - 1,
                     [this](int64_t left) { _timerText->SetText(Utils_TimeFormatting::ToDaytime(double(left))); });
}

void ChaserBonusMissionPanel::OverlaysSync() {
    _completedOverlay->SetActive(_missionData->IsCompleted());
    _claimOverlay->SetActive(_missionData->IsReadyToCollect());
    _letsGoButton->SetActive(_missionData->IsInProgress());
}

void ChaserBonusMissionPanel::OnLetsGoButtonClick() {
    if (auto* popup = PopupOf(*this)) popup->ClosePopup();
}

void ChaserBonusMissionPanel::OnClaimClick() {
    if (auto* popup = PopupOf(*this)) popup->OnMissionClaimClick(_missionData);
}

// --- the list

EXPOSE(DailyRushMissionsContent, Component, _scrollViewComponent, _contentParent, _rowTemplate, _bonusPanelTemplate)

template <class Card>
Card& DailyRushMissionsContent::Append(int64_t id, const Template& original) {
    // A card is used again only if both id and type fit. A card of the other kind with the same id
    // gives null here, and a new one is made.
    auto* card = dynamic_cast<Card*>(CardOf(id));
    if (!card)
        card = Instantiate(original, {.parent = _contentParent.Get(), .container = _container.Get()}).Get<Card>();
    // Moving each card to the end in turn puts the list in the order of the data and gathers cards
    // no longer wanted at the front, which SetupContent relies on.
    card->Object().SetAsLastSibling();
    return *card;
}

void DailyRushMissionsContent::SetupContent(const DailyAndGoldRushData& data,
                                            const std::function<void(DailyRushBonusMissionPanel&)>& setUpBonus) {
    // With all finished and no bonus the old cards stay as they are.
    if (data.IsFinished() && !data.BonusMission) return;
    // A set and not a count: two missions with the same id share one card, which may be counted
    // only once, or a card too many would survive below.
    std::set<const SceneObject*> listed;
    float offset = 0;
    for (const MissionPtr& mission : data.DailyRushMissions) {
        if (!mission) continue;
        auto& row = Append<DailyMissionElement>(mission->Id, *_rowTemplate);
        row.Populate(mission);
        listed.insert(&row.Object());
        if (mission->IsCompleted()) offset += row.Object().Size().y + RowSpacing;
    }
    if (data.BonusMission) {
        auto& panel = Append<DailyRushBonusMissionPanel>(data.BonusMission->Id, *_bonusPanelTemplate);
        setUpBonus(panel);
        listed.insert(&panel.Object());
    }
    // Cards that were not listed stand in front, so the first child goes until only the listed
    // number is left. DestroyNow matters, as the child count has to drop within the loop.
    while (_contentParent->ChildCount() > std::ssize(listed))
        _contentParent->Child(0).DestroyNow();
    // The sizes read next are right only after the new rows have been laid out.
    Layout::Now(*_contentParent);
    // Zero when the content fits the view, which also keeps the clamp's upper limit from falling
    // below its lower one.
    const float room = std::max(_contentParent->Size().y - _scrollViewComponent->Object().Size().y, 0.0f);
    // Three completed rows of 200 give an offset of 3 * (200 + 15) = 645, so the list opens at
    // 495, or at the end if there is less room. With none completed, -150 becomes 0.
    _scrollViewComponent->SetContentPosition({0, std::clamp(offset - ShownAbove, 0.0f, room)});
}

MissionCard* DailyRushMissionsContent::CardOf(int64_t id) const {
    for (MissionCard* card : _contentParent->GetAllInChildren<MissionCard>(true))
        if (card->MissionId() == id) return card;
    return nullptr;
}

Vec3 DailyRushMissionsContent::GetCoinsRewardPosition(int64_t id) const {
    // The card may have gone with a refresh since the claim; a default position stands in then.
    return CardOf(id) ? CardOf(id)->CoinsRewardPosition() : Vec3();
}

Vec3 DailyRushMissionsContent::GetDynamiteRewardPosition(int64_t id) const {
    return CardOf(id) ? CardOf(id)->DynamiteRewardPosition() : Vec3();
}

void DailyRushMissionsContent::SetMissionClaimButtonPressed(int64_t id, bool isPressed) {
    // An id without a card is ignored.
    if (MissionCard* card = CardOf(id)) card->SetMissionClaimButtonPressed(isPressed);
}

}
