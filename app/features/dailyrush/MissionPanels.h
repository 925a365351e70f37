// The missions as the daily rush popup lists them.
#pragma once

#include "app/core/shortcuts/Countdown.h"
#include "app/core/shortcuts/ObjectPool.h"
#include "app/features/dailyrush/DailyRushAudioConfig.h"
#include "app/features/dailyrush/MissionView.h"
#include "runtime/animation/Animator.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/ScrollView.h"

namespace App {

class IAudioManager;

// A picture with its amount, and a plus sign towards the next.
class PrizeElement : public Component {
public:
    void InitPrize(std::string_view text, bool showImage);
    void InitPrize(std::string_view text, bool showPlusSign, bool showImage);
    void ShowPlusSign(bool show);

private:
    void OnEnable() override { Refit(); }
    void Refit();

    Ref<Image> _prizeImage;
    Ref<Text> _prizeText;
    Ref<SceneObject> _plusSign;
};

enum class ePrizeElementType { Coins, Dynamite, MiniGame, Lottery, Blast };

// What a mission pays, as far as the template has elements for it.
class ClaimWinningsPanel : public Component {
public:
    void Init(const DailyRushMissionData* mission);
    void ShowAllElements(bool show);
    void ShowElement(ePrizeElementType type, bool show, std::string_view text = {});
    PrizeElement* GetElement(ePrizeElementType type) const;

private:
    void Awake() override { PlacePlusSigns(); }
    void PlacePlusSigns();

    Ref<PrizeElement> _coinsElement, _dynamiteElement, _miniGameElement, _lotteryElement, _blastElement;
    Ref<SceneObject> _prizesLayout;
};

// A mission in the list, with the places that its rewards fly from.
class MissionCard : public MissionProgressView {
public:
    std::optional<int64_t> MissionId() const { return _missionId; }
    Vec3 CoinsRewardPosition() const { return _coinsObject->Position(); }
    Vec3 DynamiteRewardPosition() const { return _dynamitesObject->Position(); }
    virtual void SetMissionClaimButtonPressed(bool isPressed) = 0; // it is paid, and the list does not say so yet

protected:
    std::optional<int64_t> _missionId;
    Ref<SceneObject> _coinsObject, _dynamitesObject;
};

class DailyMissionElement : public MissionCard, public IObjectPoolable {
public:
    void Populate(MissionPtr mission); // again: a lock that has opened is seen to go
    void SetMissionClaimButtonPressed(bool isPressed) override;

    bool IsActive() const override { return Object().IsActive(); }
    void SetActive(bool active) override { Object().SetActive(active); }

private:
    std::string ProgressText(float progress, float target) const override;
    void OverlaysSync();
    void OnClaimClick();
    void LetsGoButtonClick();

    Injected<IAudioManager> _audioManager;
    Injected<DailyRushAudioConfig> _audioConfig;
    Ref<Image> _background, _claimButtonImage, _logoImage;
    Asset<Sprite> _backgroundCompleted, _backgroundRegular;
    Ref<SceneObject> _uncompletedPanel, _completedPanel, _lockedOverlay, _progressContent, _letsGoButton, _claimButton;
    Ref<Text> _coinsAmountLabel, _dynamitesAmountLabel, _missionInstruction;
    Ref<ClaimWinningsPanel> _extraRewards;
    Color _claimButtonPressedColor{0.6f, 0.6f, 0.6f}, _claimButtonNormalColor = Color::White();
    Ref<Animator> _animator;
    std::string _unlockMissionClip = "Unlock";

    MissionPtr _currentDailyMission;
    bool _firstInitDone = false;
    TimerHandle _reveal;
};

class DailyRushBonusMissionPanel : public MissionCard {
public:
    // Without a mission it says so for a while, and shrinks away.
    void Init(const DailyRushMissionData* mission, std::function<void()> go, std::function<void()> claim);
    void SetMissionClaimButtonPressed(bool isPressed) override { _claimButton->SetInteractable(!isPressed); }
    void SetActive(bool active) { Object().SetActive(active); }

private:
    Routine ShrinkAway();
    void InitCondition(const DailyRushMissionData& mission);

    Ref<SceneObject> _missionContainer, _noMissionContainer;
    Ref<SceneObject> _headerLeftCondition, _headerRightCondition, _headerBothCondition;
    Ref<Image> _iconRawImage;
    Ref<Text> _description, _conditionTextLeft, _conditionTextRight, _coinsText, _dynamitesText;
    Ref<Button> _goButton, _claimButton;
    Ref<BaseTimer> _timerCounter;
    Owner _forThisMission;
};

class ChaserBonusMissionPanel : public MissionProgressView {
public:
    void Populate(const ChaserBonusData& data);

private:
    void OverlaysSync();
    void OnLetsGoButtonClick();
    void OnClaimClick();

    Ref<SceneObject> _content, _letsGoButton, _claimOverlay, _completedOverlay, _progressContent;
    Ref<ClaimWinningsPanel> _claimWinningsPanel;
    Ref<Image> _logo;
    Ref<Text> _missionInstruction, _timerText;

    std::shared_ptr<ChaserBonusMissionData> _missionData;
    Countdown _countdown;
};

class DailyRushMissionsContent : public Component {
public:
    // A mission that is listed already keeps its row.
    void SetupContent(const DailyAndGoldRushData& data,
                      const std::function<void(DailyRushBonusMissionPanel&)>& setUpBonus);
    void Activate(bool active) { Object().SetActive(active); }

    // The screen's middle for a mission that is not listed.
    Vec3 GetCoinsRewardPosition(int64_t id) const;
    Vec3 GetDynamiteRewardPosition(int64_t id) const;
    void SetMissionClaimButtonPressed(int64_t id, bool isPressed);

private:
    MissionCard* CardOf(int64_t id) const;
    template <class Card>
    Card& Append(int64_t id, const Template& original);

    Injected<Container> _container;
    Ref<ScrollView> _scrollViewComponent;
    Ref<SceneObject> _contentParent;
    Asset<Template> _rowTemplate, _bonusPanelTemplate;
};

}
