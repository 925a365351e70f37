/*
 * Shows the manager's states in slots and turns those of the carousel in front of the player.
 * ChallengesV2Initializer takes a state that is offered, loads its pictures and then builds
 * widgets with that state injected. It then fires OnChanged, on which
 * ChallengesV2SubIndicatorRotator collects its filled slots anew and arranges them. The rotator
 * also tells the manager which state is in front, and taps on the carousel go to that one.
 * IsRotationLocked stops its turning by timer, swipe and progress alike.
 */
#include "app/features/challengesv2/ChallengesV2Slots.h"

#include "app/core/views/AssetAwaiter.h"
#include "runtime/core/Log.h"
#include "runtime/core/Repeat.h"
#include "runtime/core/Tween.h"
#include "runtime/draw/Window.h"
#include "runtime/streams/Installer.h"
#include "runtime/templates/Expose.h"
#include "runtime/ui/Canvas.h"

namespace App {

namespace {

constexpr double RotationFrequency = 8;
constexpr float RotationDuration = 1;
// In front, at the back on the right, and on the left.
constexpr int SortingOffsets[] = {9, 1, 5}, ReversedSortingOffsets[] = {9, 5, 1};
// The place in the carousel indexes all these tables, so they allow at most three slots.
constexpr Vec2 PositionOffsets[] = {{0, 0}, {50, 40}, {-50, 40}};
constexpr float ScaleOffsets[] = {1, 0.7f, 0.7f};
constexpr float HeightOfOne = 170, HeightOfSeveral = 200;
constexpr float LongestTap = 0.005f; // of the screen's height
constexpr float SlowestSwipe = 100;  // pixels a second

}

// What is built in a slot is injected with the state that the slot has at that moment.
class ChallengesV2Installer : public Installer {
    void InstallBindings(Container& container) override {
        _initializer = Get<ChallengesV2Initializer>();
        container.BindProvider<ChallengesV2State>([this] { return GetCurrentChallengeState(); });
    }
    ChallengesV2StatePtr GetCurrentChallengeState() const { return _initializer->ActiveChallengeState; }

    Ref<ChallengesV2Initializer> _initializer;
};
EXPOSE(ChallengesV2Installer, Installer)

// The orders count from that of the canvas around it.
class ChallengesV2IndicatorSorter : public Component {
public:
    void ForceSorting(int a, int b, int c, int d) {
        const Canvas* around = Object().GetInParents<Canvas>();
        if (!around) return;
        for (auto& [canvas, order] : {std::pair{_sortA, a}, {_sortB, b}, {_sortC, c}, {_sortD, d}}) {
            canvas->SetSortingLayer(around->SortingLayerName());
            canvas->SetOrder(around->Order() + order);
        }
    }
    void ForceSortingFrom(int order) {
        // Four canvases take four orders in a row. The bases 1, 5 and 9 lie four apart, so the
        // slots cover 1 to 4, 5 to 8 and 9 to 12 and do not mix.
        ForceSorting(order, order + 1, order + 2, order + 3);
        _frontOnly->SetActive(order == SortingOffsets[0]);
    }

private:
    void Awake() override { ForceSortingFrom(SortingOffsets[0]); }

    Ref<Canvas> _sortA, _sortB, _sortC, _sortD;
    Ref<SceneObject> _frontOnly; // at the back only scraps of it would show
};
EXPOSE(ChallengesV2IndicatorSorter, Component, _sortA, _sortB, _sortC, _sortD, _frontOnly)

// In the carousel it steps aside, and the carousel gets the taps.
class ChallengesV2ClickHandler : public Component, public PressHandler {
    void Awake() override { Object().SetActive(_challengeState->IsIndividual); }
    void OnPointerClick(const PointerEvent&) override { PassClick(); }
    void PassClick() { _challengeState->OnPressed.Execute(); }

    Injected<ChallengesV2State> _challengeState;
};
EXPOSE(ChallengesV2ClickHandler, Component)

class ChallengesV2SwipeRotator : public Component, public DragHandler {
    void OnDragBegin(const PointerEvent& event) override { StartDrag(event); }
    void OnDragEnd(const PointerEvent& event) override { EndDrag(event); }

    void StartDrag(const PointerEvent& event) {
        _dragStartPosition = event.position.x;
        _dragStartTime = Time::Now();
    }
    void EndDrag(const PointerEvent& event) {
        HandleSwipe(event.position.x - _dragStartPosition, Time::Now() - _dragStartTime);
    }
    void HandleSwipe(float way, double seconds) {
        // Compares speeds without dividing, so a time of 0 needs no special case. 60 pixels in 0.5
        // s pass the bound of 50, in 1 s they miss that of 100. A swipe to the right brings back
        // the previous slot.
        if (std::abs(way) > SlowestSwipe * seconds) Get<ChallengesV2SubIndicatorRotator>()->RotateBy(way > 0 ? -1 : 1);
    }

    float _dragStartPosition = 0;
    double _dragStartTime = 0;
};
EXPOSE(ChallengesV2SwipeRotator, Component)

// --- a slot

EXPOSE(ChallengesV2Initializer, Component, widgetsContainerPrefab, _individualIndicator)

void ChallengesV2Initializer::Awake() {
    Object().SetActive(false);
    _challengesManager->OnBrokerNewState.Subscribe(*this, [this](ChallengesV2StatesCarrier* carrier) {
        if (IsStateEligible(*carrier)) TakeState(*carrier);
    });
    _challengesManager->OnStateRemoved.Subscribe(*this, &ChallengesV2Initializer::OnStateRemoved);
    _challengesManager->OnFreshStatesReceived.Subscribe(*this, &ChallengesV2Initializer::AllowOverrideIfNotAnimating);
    _slotMachineManager->IsInMachine().WhereEquals(false).Subscribe(*this, [this] { LooseState(); });
}

bool ChallengesV2Initializer::IsStateEligible(const ChallengesV2StatesCarrier& carrier) const {
    if (carrier.MarkedAsTaken || carrier.State->IsIndividual != _individualIndicator) return false;
    // In the round by event only a slot that already shows that event may take the state, and it
    // may do so whatever _allowOverride says. In the open round a filled slot needs
    // _allowOverride.
    if (carrier.ValidateEventId) return ActiveChallengeState && ActiveChallengeState->EventId == carrier.State->EventId;
    return !ActiveChallengeState || _allowOverride;
}

void ChallengesV2Initializer::TakeState(ChallengesV2StatesCarrier& carrier) {
    // Used up by the first take; otherwise the second challenge of a list could push out the
    // first.
    _allowOverride = false;
    carrier.MarkedAsTaken = true;
    if (!IsAnimating()) return ShowIndicator(carrier.State);
    if (carrier.State->ChallengeId == ActiveChallengeState->ChallengeId) return;
    _nextState = carrier.State;
    _pendingStateUpdate = ActiveChallengeState->IsLockedForAnimation.FirstEquals(false).Subscribe(*this, [this] {
        if (_nextState) ShowIndicator(std::exchange(_nextState, nullptr));
    });
}

void ChallengesV2Initializer::ShowIndicator(ChallengesV2StatePtr state) {
    ActiveChallengeState = state;
    // Drops an earlier load, whose end would build the widgets too soon for the new state.
    _whileLoading.EndOwned();
    const std::string pictures[] = {state->ChallengeIconUrl, state->TooltipIconUrl, state->MinigameIconUrl,
                                    state->DiroIconUrl, state->ClientRewardPopupBackgroundURL};
    AssetAwaiter::LoadImagesBatch(
        *_imageDownloadManager, _whileLoading, [this] { ActivateIndicator(); }, pictures);
}

void ChallengesV2Initializer::ActivateIndicator() {
    if (_widgets) _widgets->DestroyNow();
    _widgets =
        &Instantiate(*widgetsContainerPrefab, {.parent = &Object(), .container = &Get<Installer>()->GetContainer()});
    Object().SetName("Challenge - " + ActiveChallengeState->ChallengeId);
    Object().SetActive(true);
    OnChanged.Execute();
}

bool ChallengesV2Initializer::ActiveChallengeMatches(const std::string& challengeId) const {
    // While it animates, a slot keeps its challenge in spite of the removal; the removal has to
    // come again after the unlock, as FinishChallenge does it.
    return ActiveChallengeState && ActiveChallengeState->ChallengeId == challengeId && !IsAnimating();
}

void ChallengesV2Initializer::OnStateRemoved(const std::string& challengeId) {
    if (_nextState && _nextState->ChallengeId == challengeId) _nextState.reset();
    if (ActiveChallengeMatches(challengeId)) LooseState();
}

void ChallengesV2Initializer::LooseState() {
    // Nothing that was begun may bring a state back: neither the wait for the unlock nor a load.
    _pendingStateUpdate.Dispose();
    _whileLoading.EndOwned();
    ActiveChallengeState = _nextState = nullptr;
    if (_widgets) _widgets->DestroyNow();
    Object().SetActive(false);
    OnChanged.Execute();
}

// --- the carousel

EXPOSE(ChallengesV2SubIndicatorRotator, Component, _indicator1, _indicator2, _indicator3)

// It follows its slots: one in the middle may empty, and one may stay for its animation when no list has it any more.
void ChallengesV2SubIndicatorRotator::Awake() {
    for (auto* slot : Slots())
        slot->OnChanged.Subscribe(*this, &ChallengesV2SubIndicatorRotator::InitSoon);
    _challengesManager->OnStatesSetup.Subscribe(*this, &ChallengesV2SubIndicatorRotator::InitSoon);
    _updateResponses->OnReceived().Subscribe(*this, &ChallengesV2SubIndicatorRotator::OnProgress);
    InitSoon();
}

void ChallengesV2SubIndicatorRotator::InitSoon() {
    // Several slots can change in one go; they share a single InitState, which runs afterwards.
    if (!_init.IsRunning())
        _init = After(*this, 0, [this] { InitState(_challengesManager->StateCountNoIndividuals()); });
}

// The count goes only into the log; the slots themselves decide what is turned.
void ChallengesV2SubIndicatorRotator::InitState(int count) {
    Log::Info("Initializing challenges_v2 carousel: count={}, childCounts={}|{}|{}", count,
              _indicator1->Object().ChildCount(), _indicator2->Object().ChildCount(),
              _indicator3->Object().ChildCount());
    _indicators.clear();
    for (auto* slot : Slots())
        if (slot->ActiveChallengeState) _indicators.push_back(slot);
    Object().SetActive(!_indicators.empty());
    InstantResetPositions();
    const auto completed =
        std::ranges::find_if(_indicators, [](auto& slot) { return slot->ActiveChallengeState->IsCompleted.Value(); });
    RotateTo(completed == _indicators.end() ? 0 : int(completed - _indicators.begin()), false);
    if (_indicators.size() > 1 && _challengesManager->IsRotationLocked) Arrange(false); // they must not stay in a heap
}

void ChallengesV2SubIndicatorRotator::InstantResetPositions() {
    Object().SetSize({Object().Size().x, _indicators.size() < 2 ? HeightOfOne : HeightOfSeveral});
    for (int place = 0; auto* slot : Slots()) {
        Tween::StopAll(slot->Object());
        slot->Object().SetAnchoredPosition(PositionOffsets[0]);
        slot->Object().SetLocalScale(1);
        ForceSorting(*slot, SortingOffsets[place++]);
    }
}

void ChallengesV2SubIndicatorRotator::RotateTo(int index, bool reverse) {
    _rotationOffset = index;
    ClearDisposables();
    if (_indicators.size() > 1) {
        Rotate(reverse);
        _interval = Repeat(*this, RotationFrequency, [this] { Rotate(false); });
    } else {
        // A lone slot gets the focus at once and no timer.
        _challengesManager->SetFocusedState(_indicators.empty() ? nullptr : _indicators.front()->ActiveChallengeState);
    }
}

void ChallengesV2SubIndicatorRotator::RotateBy(int step) {
    // Arrange has already moved _rotationOffset one past the front, hence the -1, and with several
    // slots the size keeps the result from going below 0. With three slots and slot 0 in front the
    // offset is 1: a step of -1 gives 2, a step of 1 gives 4, which wraps to slot 1.
    if (!_challengesManager->IsRotationLocked) RotateTo(_rotationOffset - 1 + step + int(_indicators.size()), step < 0);
}

void ChallengesV2SubIndicatorRotator::Rotate(bool reverse) {
    if (!_challengesManager->IsRotationLocked) Arrange(reverse);
}

void ChallengesV2SubIndicatorRotator::Arrange(bool reverse) {
    HandleFocusedState(Index(0));
    for (int place = 0; place < int(_indicators.size()); ++place) {
        // With three slots and an offset of 1, slot 1 goes to the front, slot 2 to the right and
        // slot 0 to the left.
        const auto& slot = *_indicators[Index(place)];
        Tween::StopAll(slot.Object());
        Tween::MoveAnchored(slot.Object(), PositionOffsets[place], RotationDuration).SetEase(Ease::InOutBack);
        Tween::Scale(slot.Object(), ScaleOffsets[place], RotationDuration).SetEase(Ease::InOutBack);
        // The slot that leaves the front must pass above the one crossing behind it. Forward it
        // goes left, where the order is 5; in reverse it goes right, where the swapped table has
        // 5.
        ForceSorting(slot, (reverse ? ReversedSortingOffsets : SortingOffsets)[place]);
    }
    ++_rotationOffset;
}

void ChallengesV2SubIndicatorRotator::HandleFocusedState(int index) {
    // During a turn nobody has the focus, so a tap meets no challenge. At offset 0 the focus stays
    // as it is until the timer sets it.
    if (_rotationOffset != 0) _challengesManager->ClearFocusedState();
    _focus.Stop();
    // The slot is captured, not its state, so the one it has when the turn ends gets the focus.
    _focus = After(*this, RotationDuration, [this, slot = _indicators[index]] {
        _challengesManager->SetFocusedState(slot->ActiveChallengeState);
    });
}

void ChallengesV2SubIndicatorRotator::ForceSorting(const ChallengesV2Initializer& slot, int order) {
    // A slot without widgets has no sorter; once built, they bring the carousel back here through
    // OnChanged.
    if (auto* sorter = slot.Object().GetInChildren<ChallengesV2IndicatorSorter>(true)) sorter->ForceSortingFrom(order);
}

void ChallengesV2SubIndicatorRotator::ClearDisposables() {
    _interval.Stop();
    _focus.Stop();
}

void ChallengesV2SubIndicatorRotator::PassClick(const PointerEvent& event) {
    const Vec2 way = event.position - event.pressPosition;
    const ChallengesV2StatePtr focused = _challengesManager->FocusedChallengeState.Value();
    // On a screen 1000 pixels high, a press that moved less than 5 pixels counts as a tap.
    if (focused && std::hypot(way.x, way.y) < Screen::Size().y * LongestTap) focused->OnPressed.Execute();
}

void ChallengesV2SubIndicatorRotator::OnProgress(const ChallengeUpdateResponse& update) {
    if (update.Challenges.empty()) return;
    const auto index = FindIndicator(DecideOnChallengeToFocus(update.Challenges).ChallengeId);
    if (index && !_challengesManager->IsRotationLocked) RotateTo(*index, false);
}

const ChallengeUpdateResponse::Challenge& ChallengesV2SubIndicatorRotator::DecideOnChallengeToFocus(
    const std::vector<ChallengeUpdateResponse::Challenge>& entries) {
    auto& history = _recentlyFocusedChallenges;
    // Completed ones rank 0, unfinished ones 1, those without the flag 2. Among equals, one that
    // was never chosen has -1 and wins, then the one chosen longest ago: with a history of B, A, B
    // has 0 and A has 1, so B is next and the history becomes A, B.
    const auto& chosen = *std::ranges::min_element(entries, {}, [&](const ChallengeUpdateResponse::Challenge& entry) {
        const auto last = std::ranges::find(history, entry.ChallengeId);
        return std::pair{entry.IsCompleted ? int(!*entry.IsCompleted) : 2,
                         last == history.end() ? -1 : last - history.begin()};
    });
    std::erase(history, chosen.ChallengeId);
    // Newest at the end; noted even when no slot shows the challenge or the rotation is locked.
    history.push_back(chosen.ChallengeId);
    return chosen;
}

std::optional<int> ChallengesV2SubIndicatorRotator::FindIndicator(const std::string& challengeId) const {
    // A slot that has just emptied stays in _indicators until InitState runs, so its state may be
    // null.
    for (int index = 0; index < int(_indicators.size()); ++index)
        if (auto& state = _indicators[index]->ActiveChallengeState; state && state->ChallengeId == challengeId)
            return index;
    return {};
}

}
