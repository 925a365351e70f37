/*
 * Runs the pages of one promo box as a small state machine held in _motion. A timed turn advances
 * _currentPageIndex, puts the picture into _promoGraphicTmp and plays "Change", during which
 * ChangePromoPage displays it. A swipe loads both neighbours, lets them follow the finger and
 * displays the one it settles on. Both paths end in Display, which makes the current page the
 * displayed one and sets up the download state of its machine. Until Init has stored pages, the
 * callbacks have nothing to work on.
 */
#include "app/lobby/promo/PromoBoxContainer.h"

#include "app/features/ads/IAdsManager.h"
#include "app/features/crm/ICrmManager.h"
#include "app/lobby/promo/PromoAction.h"
#include "app/machine/access/IMachineDownloadManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/data/NumberText.h"

namespace App {

EXPOSE(PromoBoxContainer, FadingItem, _promoGraphic, _promoGraphicTmp, _promoGraphicLeft, _promoGraphicRight,
       _promoGraphicBright, _promoFallbackMedia, _animator, _promoActionButtons, _useInitDelay, _useRotation,
       _initDelayRange, _rotationInterval, _loadingIcon, _downloadProgressIcon, _downloadIcon, _loadingIndicator,
       _loadingText, _paginationIndicatorView, _swipeInputView, _swipeInputConfig, _promoGraphicsParent,
       _movablePromoGraphicsParent, OnPromoImageClick, ChangePromoPage)

namespace {

// Seconds in which a further tap is ignored, unless a popup hides in the meantime.
constexpr double ClickPause = 3;
constexpr Color DownloadingColor{0.4f, 0.4f, 0.4f, 1};

bool IsAd(const PromoBoxData& page) {
    return PromoAction(page.Action) == PromoAction::ShowAd;
}

}

void PromoBoxContainer::Awake() {
    _downloadIcon->SetActive(false);
    // The event comes for any machine; only the one behind the displayed page matters to this box.
    _machineDownloadManager->OnStartMachineDownloading.Subscribe(*this, [this](const std::string& machine) {
        if (machine == _machineClientName) StartDownloadingMachine();
    });
    // The ad pages go when the reward's response arrives, not at the tap. Take(1) ends the wait
    // after one response.
    OnClick.Where(IsAd).Subscribe(*this, [this] {
        _collectAdResponseService->OnReceived().Take(1).Subscribe(*this, [this] { RemoveAdPromoBox(); });
    });
    _crmManager->OnPopupHide.Subscribe(*this, [this] { _lastClickTime.reset(); });
}

void PromoBoxContainer::Init(std::vector<PromoBoxData> data) {
    if (!Object().IsActiveInHierarchy()) {
        // Nothing is stored yet, so OnEnable finds _data empty and returns; the copy of the pages
        // is handed to Init again once the box is active.
        When(
            *this, [this] { return Object().IsActiveInHierarchy(); }, [this, data] { Init(data); });
        return;
    }
    _data = std::move(data);
    // Done before anything is counted, so dots and indexes refer to the remaining pages: three
    // pages with one ad give two dots.
    if (!_adsManager->IsAdAvailableOnSDK.Value()) std::erase_if(_data, IsAd);
    if (_data.empty()) return Object().Destroy();
    _loadingIcon->SetActive(true);
    _currentPageIndex = 0;
    _paginationIndicatorView->Init(int(_data.size()));
    SetupSwipePagination();
    if (_useInitDelay)
        After(*this, _initDelayRange.RandomValue(), [this] { StartPageUpdate(); });
    else
        StartPageUpdate();
}

void PromoBoxContainer::OnEnable() {
    if (_data.empty()) return;
    SetupSwipePagination();
    // Before the first page was displayed the turn has to start over. Later the picture is still
    // in place, and only the machine is looked at again, since its download may have started or
    // ended while the box was inactive.
    if (_displayedPageIndex < 0) return StartPageUpdate();
    SetUpMachine();
}

// What was under way is taken back: the page on display is the current one again.
void PromoBoxContainer::OnDisable() {
    _pageUpdate.Stop();
    _animator->Rebind();
    // The displayed index is -1 before the first page, which would not do as a current index.
    _currentPageIndex = std::max(_displayedPageIndex, 0);
    if (Object().IsDestroying()) return;
    // Also turns the action buttons back on, which the start of the swipe had disabled.
    if (IsSwiping()) OnSwipeComplete(PromoBoxSwipedState::NotSwiped);
    _motion = Motion::None;
    _paginationIndicatorView->SwitchPage(_currentPageIndex);
}

void PromoBoxContainer::Update() {
    if (_motion == Motion::Following) FollowFinger();
    // Taps stop counting for the previous page, and swipes become possible, only when the cover
    // has faded out completely.
    if (_motion == Motion::Uncovering && _promoGraphicBright->GetColor().a == 0) _motion = Motion::None;
    if (!_useRotation || _isTimedPaginationPaused || IsSwiping() || IsOnePageOrLess()) return;
    // Time spent paused or swiping is not added: with an interval of 4, a pause at 3 leaves 1
    // second to go.
    if (_rotationTimestamp < _rotationInterval) {
        _rotationTimestamp += Time::Delta();
        return;
    }
    SetupPagination(true, true);
    StartPageUpdate();
}

void PromoBoxContainer::OnPromoImageClick() {
    if (_displayedPageIndex < 0 || _download.IsRunning()) return;
    if (_lastClickTime && Time::Now() - *_lastClickTime < ClickPause) return;
    _lastClickTime = Time::Now();
    const bool isMeantForLast = _motion == Motion::Uncovering && _lastPageIndex >= 0; // nobody has seen the new one yet
    // Handlers get a copy, so one that changes _data cannot take the page away while it is in use.
    OnClick.Execute(PromoBoxData(_data[isMeantForLast ? _lastPageIndex : _displayedPageIndex]));
}

void PromoBoxContainer::SetupPagination(bool forward, bool resetRotationTime) {
    _currentPageIndex = GetNextPageIndex(forward);
    if (resetRotationTime) ResetRotationTime();
}

int PromoBoxContainer::GetNextPageIndex(bool forward) const {
    const int count = std::max(int(_data.size()), 1);
    // Going back adds count - 1 to avoid a negative remainder: with 3 pages, back from 0 gives (0
    // + 2) % 3 = 2, and forward from 2 gives 0. The minimum count of 1 keeps the division valid
    // without pages.
    return (_currentPageIndex + (forward ? 1 : count - 1)) % count;
}

void PromoBoxContainer::RemoveAdPromoBox() {
    _pageUpdate.Stop();
    std::erase_if(_data, IsAd);
    // Erasing shifts the pages, so old indexes mean nothing now. The -1 also blocks taps until a
    // page is displayed again.
    _currentPageIndex = 0;
    _displayedPageIndex = -1;
    if (_data.empty()) return Object().Destroy();
    _paginationIndicatorView->Init(int(_data.size()));
    SetupSwipePagination();
    StartPageUpdate();
}

void PromoBoxContainer::StartPageUpdate() {
    // A swipe has to be closed first, because its end sets _motion to None and would wipe out
    // Turning.
    if (IsSwiping()) OnSwipeComplete(PromoBoxSwipedState::NotSwiped);
    _motion = Motion::Turning;
    // A turn still waiting for its picture is given up in favour of the current page.
    _pageUpdate.Stop();
    // A picture that loaded before is used without waiting. Failed ones are not kept in _pictures,
    // so they are requested again at the next turn.
    if (_currentPageIndex < int(_data.size()))
        if (const auto seen = _pictures.find(_data[_currentPageIndex].Bg); seen != _pictures.end()) {
            _paginationIndicatorView->SwitchPage(_currentPageIndex);
            _promoGraphicTmp->SetSprite(seen->second);
            return _animator->CrossFade("Change", 0);
        }
    _pageUpdate = StartRoutine(SetPromoPage(_currentPageIndex));
}

Routine PromoBoxContainer::SetPromoPage(int index) {
    if (index >= int(_data.size())) {
        Log::Warning("Promo box: tried to rotate to page {} higher then total page count {}", index, _data.size());
        co_return;
    }
    // The dot moves at once, while the old picture stays until the new one has been loaded.
    _paginationIndicatorView->SwitchPage(index);
    co_await LoadPage(index, _promoGraphicTmp);
    _animator->CrossFade("Change", 0);
}

// A picture that cannot be had leaves the placeholder, never the picture of another page.
Routine PromoBoxContainer::LoadPage(int index, Ref<Image> graphic) {
    // Copied because it is needed after the wait, when _data may have changed.
    const std::string address = _data[index].Bg;
    // Turns the loader's callback into something the routine can wait for; a null picture means
    // failure.
    Async<std::shared_ptr<Texture>>::Source loaded;
    _imageDownloadManager->LoadTexture(
        address, [loaded](std::shared_ptr<Texture> picture) { loaded.Succeed(std::move(picture)); }, true);
    if (const std::shared_ptr<Texture> picture = co_await loaded.Result()) {
        graphic->SetTexture(picture);
        _pictures[address] = graphic->GetSprite();
    } else {
        graphic->SetSprite(_promoFallbackMedia);
    }
}

void PromoBoxContainer::ChangePromoPage() {
    if (_data.empty()) return;
    _motion = Motion::Uncovering;
    // Must precede Display, which overwrites the displayed index. A tap during the uncovering
    // still goes to this page.
    _lastPageIndex = _displayedPageIndex;
    Display(*_promoGraphicTmp);
}

void PromoBoxContainer::Display(const Image& page) {
    _promoGraphic->SetSprite(page.GetSprite());
    _displayedPageIndex = _currentPageIndex;
    // The placeholder in view is the sign that the page has no picture of its own, so the loading
    // icon stays.
    _loadingIcon->SetActive(page.GetSprite() == _promoFallbackMedia);
    SetUpMachine();
}

// Needs a valid _displayedPageIndex. A page with another action, a value that is not a number or
// an unknown id ends up with no machine and an empty name.
void PromoBoxContainer::SetUpMachine() {
    const PromoBoxData& page = _data[_displayedPageIndex];
    const auto id =
        PromoAction(page.Action) == PromoAction::GoToMachine ? TextToInteger(page.ActionValue) : std::nullopt;
    const MachinePtr machine = id ? _machineDataManager->GetMachineData(*id) : nullptr;
    _machineClientName = machine ? machine->ClientName : "";
    // A stopped routine does not reach its own clean-up, so the progress display and the dark tint
    // are removed here.
    _download.Stop();
    ShowDownload(false);
    _downloadIcon->SetActive(machine && machine->IsNotProviderMachine() && !machine->ClientName.empty() &&
                             !_machineDownloadManager->IsDownloadComplete(_machineClientName));
    if (machine && _machineDownloadManager->IsDownloading(_machineClientName)) StartDownloadingMachine();
}

void PromoBoxContainer::StartDownloadingMachine() {
    // Nothing is lost by returning: OnEnable goes through SetUpMachine, which picks up a download
    // that is still running.
    if (!Object().IsActiveInHierarchy()) return;
    _download.Stop();
    _download = StartRoutine(FollowDownload(_machineClientName));
}

// A download that fails ends it too, so that a tap can try again.
Routine PromoBoxContainer::FollowDownload(std::string machine) {
    _downloadIcon->SetActive(false);
    ShowDownload(true);
    // The body runs once before the check, so progress appears even if the download is not yet
    // reported as running. A progress of 42.7 fills 0.427 of the indicator and reads "42%".
    do {
        const float progress = _machineDownloadManager->DownloadProgress(machine);
        _loadingIndicator->SetFillAmount(progress / 100);
        _loadingText->SetText(fmt::format("{}%", int(progress)));
        co_await NextFrame();
    } while (_machineDownloadManager->IsDownloading(machine));
    ShowDownload(false);
    _downloadIcon->SetActive(!_machineDownloadManager->IsDownloadComplete(machine));
}

void PromoBoxContainer::ShowDownload(bool shown) {
    _downloadProgressIcon->SetActive(shown);
    _promoGraphic->SetColor(shown ? DownloadingColor : Color::White());
}

void PromoBoxContainer::SetupSwipePagination() {
    // The old controller goes before a new one is made, so repeated calls do not leave several
    // answering the same drag.
    _swipeInputController.reset();
    _swipeInputView->SetEnabled(!IsOnePageOrLess());
    if (IsOnePageOrLess()) return;
    SwipeInputController& input = _swipeInputController.emplace(*_swipeInputView);
    input.OnBeginDrag.Subscribe(*this, &PromoBoxContainer::SetNextPageBySwipe);
    input.OnDrag.Subscribe(*this, &PromoBoxContainer::SwipeGraphics);
    input.OnEndSwipe.Subscribe(*this, &PromoBoxContainer::EndSwipe);
}

float PromoBoxContainer::PointerX(const PointerEvent& event) const {
    // Measured in the fixed parent; in the movable one the value would shift along with the pages.
    return _promoGraphicsParent->ToLocal().Apply(event.world).x;
}

float PromoBoxContainer::PageDistance() const {
    // The side graphics lie one page to each side, so half their gap is one page: -600 and 600
    // give 600.
    return (_promoGraphicRight->Object().LocalPosition().x - _promoGraphicLeft->Object().LocalPosition().x) / 2;
}

void PromoBoxContainer::SetNextPageBySwipe(const PointerEvent& event) {
    // A new drag finishes the settling swipe first, so that the neighbours are chosen from the
    // page it led to.
    if (_motion == Motion::Settling) _swipeTween.Complete();
    if (_motion != Motion::None || _isSwipePaginationPaused || _displayedPageIndex < 0) return;
    _motion = Motion::Held;
    EnableActions(false);
    ResetRotationTime();
    // Makes the movement relative to where the finger went down: a start at 120 stores -120, and a
    // finger at 80 then gives a target of -40.
    _swipeDelta = -PointerX(event);
    _swipeTarget = 0;
    _neighbours = StartRoutine(LoadNeighbours());
}

Routine PromoBoxContainer::LoadNeighbours() {
    co_await LoadPage(GetNextPageIndex(true), _promoGraphicRight);
    co_await LoadPage(GetNextPageIndex(false), _promoGraphicLeft);
    // Only now may the pages move, as both sides have a picture or the placeholder. With two
    // pages, both sides show the same one.
    _motion = Motion::Following;
}

void PromoBoxContainer::SwipeGraphics(const PointerEvent& event) {
    if (_motion != Motion::Following) return;
    _swipeTarget = std::clamp(PointerX(event) + _swipeDelta, -PageDistance(), PageDistance());
}

// All but a thousandth of the way in the configured time.
void PromoBoxContainer::FollowFinger() {
    // The share of the distance that remains after this frame. As a power of the elapsed time it
    // does not depend on the frame rate: with a duration of 0.3, a frame of 0.1 leaves a tenth, so
    // a target of 100 is followed from 0 to 90, then 99.
    const float behind = std::pow(0.001f, Time::Delta() / _swipeInputConfig->SwipeAnimationDuration);
    const float x = _movablePromoGraphicsParent->AnchoredPosition().x;
    _movablePromoGraphicsParent->SetAnchoredPosition({std::lerp(_swipeTarget, x, behind), 0});
}

void PromoBoxContainer::EndSwipe() {
    using enum PromoBoxSwipedState;
    if (_motion == Motion::Held) return OnSwipeComplete(NotSwiped); // its neighbours were late
    if (_motion != Motion::Following) return;
    _motion = Motion::Settling;
    const float moved = _movablePromoGraphicsParent->LocalPosition().x;
    const float threshold = _swipeInputConfig->EndSwipeDistanceThresholdCoefficient * PageDistance();
    // Judged by where the pages are, not the finger, which they trail. With a page distance of 600
    // and a coefficient of 0.2 the threshold is 120: -130 moves on a page, -100 slides back.
    const PromoBoxSwipedState state = moved <= -threshold ? SwipedLeft : moved >= threshold ? SwipedRight : NotSwiped;
    const float x = state == NotSwiped ? 0 : std::copysign(PageDistance(), moved);
    _swipeTween =
        Tween::MoveAnchored(*_movablePromoGraphicsParent, {x, 0}, _swipeInputConfig->EndSwipeAnimationDuration);
    _swipeTween.OnComplete([this, state] { OnSwipeComplete(state); });
}

void PromoBoxContainer::OnSwipeComplete(PromoBoxSwipedState state) {
    // Stopped first, or a late picture would set _motion to Following after the swipe is over.
    _neighbours.Stop();
    _swipeTween.Stop();
    _movablePromoGraphicsParent->SetAnchoredPosition({});
    if (state != PromoBoxSwipedState::NotSwiped && !_data.empty()) {
        const bool forward = state == PromoBoxSwipedState::SwipedLeft;
        // The index has to advance before Display, which takes it as the displayed one. The centre
        // graphic then gets the neighbour's picture just as the parent is back in the middle.
        SetupPagination(forward, true);
        Display(forward ? *_promoGraphicRight : *_promoGraphicLeft);
    }
    _paginationIndicatorView->SwitchPage(_currentPageIndex);
    _motion = Motion::None;
    EnableActions(true);
}

void PromoBoxContainer::EnableActions(bool enabled) {
    for (auto& button : _promoActionButtons)
        button->SetEnabled(enabled);
}

}
