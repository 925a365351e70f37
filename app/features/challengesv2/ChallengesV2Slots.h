// Where the second version's challenges stand: slots, alone or three in a carousel.
#pragma once

#include "app/features/challengesv2/ChallengesV2Manager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/templates/Template.h"

namespace App {

// A slot: it takes a state that the manager offers, and builds its widgets once their pictures are there.
class ChallengesV2Initializer : public Component {
public:
    ChallengesV2StatePtr ActiveChallengeState;
    Command<> OnChanged; // it has new widgets, or none

private:
    void Awake() override;
    bool IsStateEligible(const ChallengesV2StatesCarrier& carrier) const;
    void TakeState(ChallengesV2StatesCarrier& carrier);
    void ShowIndicator(ChallengesV2StatePtr state);
    void ActivateIndicator();
    void OnStateRemoved(const std::string& challengeId);
    void LooseState();
    bool IsAnimating() const { return ActiveChallengeState && ActiveChallengeState->IsLockedForAnimation.Value(); }
    bool ActiveChallengeMatches(const std::string& challengeId) const;
    void AllowOverrideIfNotAnimating() { _allowOverride = ActiveChallengeState && !IsAnimating(); }

    Asset<Template> widgetsContainerPrefab;
    bool _individualIndicator = false;
    Injected<ChallengesV2Manager> _challengesManager;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<ISlotMachineManager> _slotMachineManager;

    Ref<SceneObject> _widgets;
    ChallengesV2StatePtr _nextState; // once the animation is over
    SerialSubscription _pendingStateUpdate;
    Owner _whileLoading;
    bool _allowOverride = false;
};

// The carousel. It turns by itself, and the slot in front has the focus.
class ChallengesV2SubIndicatorRotator : public Component, public PressHandler {
public:
    void RotateBy(int step);

private:
    void Awake() override;
    void OnPointerClick(const PointerEvent& event) override { PassClick(event); }
    void PassClick(const PointerEvent& event);

    std::array<ChallengesV2Initializer*, 3> Slots() const { return {&*_indicator1, &*_indicator2, &*_indicator3}; }
    void InitSoon();
    void InitState(int count);
    void InstantResetPositions();
    void RotateTo(int index, bool reverse);
    void Rotate(bool reverse);
    void Arrange(bool reverse);
    int Index(int offset) const { return (_rotationOffset + offset) % int(_indicators.size()); }
    void HandleFocusedState(int index);
    static void ForceSorting(const ChallengesV2Initializer& slot, int order);
    void ClearDisposables();

    void OnProgress(const ChallengeUpdateResponse& update);
    const ChallengeUpdateResponse::Challenge&
    DecideOnChallengeToFocus(const std::vector<ChallengeUpdateResponse::Challenge>& entries);
    std::optional<int> FindIndicator(const std::string& challengeId) const;

    Ref<ChallengesV2Initializer> _indicator1, _indicator2, _indicator3;
    Injected<IResponseService<ChallengeUpdateResponse>> _updateResponses;
    Injected<ChallengesV2Manager> _challengesManager;

    std::vector<Ref<ChallengesV2Initializer>> _indicators; // those that take part
    int _rotationOffset = 0;
    TimerHandle _init, _interval, _focus;
    std::vector<std::string> _recentlyFocusedChallenges; // the least recent first
};

}
