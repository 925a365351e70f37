// One promo box: pages with a picture and an action each, which turn by themselves and follow a swipe.
#pragma once

#include "app/core/shortcuts/Numbers.h"
#include "app/lobby/promo/PaginationIndicatorView.h"
#include "app/lobby/promo/SwipeInput.h"
#include "app/lobby/tiles/FadingItem.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/animation/Animator.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/Image.h"

namespace App {

struct CollectAdRewardResponse;
struct IAdsManager;
class ICrmManager;
class IImageDownloadManager;
class IMachineDataManager;
class IMachineDownloadManager;

enum class PromoBoxSwipedState { NotSwiped, SwipedLeft, SwipedRight };

class PromoBoxContainer : public FadingItem {
public:
    void Init(std::vector<PromoBoxData> data); // it starts once it is shown

    void SetupPagination(bool forward, bool resetRotationTime); // counts a page on, and shows nothing
    void ResetRotationTime() { _rotationTimestamp = 0; }
    void SetTimedRotationPaused(bool paused) { _isTimedPaginationPaused = paused; }
    void SetSwipeRotationPaused(bool paused) { _isSwipePaginationPaused = paused; }
    bool IsOnePageOrLess() const { return _data.size() < 2; }

    Command<PromoBoxData> OnClick;

private:
    // One at a time: under a finger no page turns by itself, and one that turns cannot be swiped.
    enum class Motion {
        None,
        Turning,    // until the animation has covered the old page
        Uncovering, // the new one
        Held,       // by a finger that waits for the pictures of the neighbours
        Following,  // the finger
        Settling
    };
    bool IsSwiping() const { return _motion >= Motion::Held; }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void OnPromoImageClick();

    // --- pages
    void RemoveAdPromoBox();
    void StartPageUpdate();
    Routine SetPromoPage(int index);
    Routine LoadPage(int index, Ref<Image> graphic);
    void ChangePromoPage(); // by the animation, when it has covered the old page
    void Display(const Image& page);
    int GetNextPageIndex(bool forward) const;

    // --- the machine that a page leads to
    void SetUpMachine();
    void StartDownloadingMachine();
    Routine FollowDownload(std::string machine);
    void ShowDownload(bool shown);

    // --- swiping
    void SetupSwipePagination();
    void SetNextPageBySwipe(const PointerEvent& event);
    Routine LoadNeighbours();
    void SwipeGraphics(const PointerEvent& event);
    void FollowFinger();
    void EndSwipe();
    void OnSwipeComplete(PromoBoxSwipedState state);
    void EnableActions(bool enabled);
    float PointerX(const PointerEvent& event) const;
    float PageDistance() const;

    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<IMachineDownloadManager> _machineDownloadManager;
    Injected<IMachineDataManager> _machineDataManager;
    Injected<IAdsManager> _adsManager;
    Injected<ICrmManager> _crmManager;
    Injected<IResponseService<CollectAdRewardResponse>> _collectAdResponseService;

    Ref<Image> _promoGraphic, _promoGraphicTmp, _promoGraphicLeft, _promoGraphicRight;
    Ref<Image> _promoGraphicBright; // covers the change of pages
    Asset<Sprite> _promoFallbackMedia;
    Ref<Animator> _animator;
    std::vector<Ref<Button>> _promoActionButtons;
    bool _useInitDelay = true, _useRotation = true;
    ClampedFloat _initDelayRange{1.5f, 2.5f};
    float _rotationInterval = 4;
    Ref<SceneObject> _loadingIcon, _downloadProgressIcon, _downloadIcon;
    Ref<Image> _loadingIndicator;
    Ref<Text> _loadingText;
    Ref<PaginationIndicatorView> _paginationIndicatorView;
    Ref<SwipeInputView> _swipeInputView;
    Asset<SwipeInputConfig> _swipeInputConfig;
    Ref<SceneObject> _promoGraphicsParent, _movablePromoGraphicsParent;

    std::vector<PromoBoxData> _data;
    std::map<std::string, Asset<Sprite>> _pictures; // by address: of the pages that have been on display
    int _currentPageIndex = 0;
    int _displayedPageIndex = -1; // lags behind while pages change; below 0 before the first
    int _lastPageIndex = -1;      // displayed before that
    Motion _motion = Motion::None;
    bool _isTimedPaginationPaused = false, _isSwipePaginationPaused = false; // by others
    float _rotationTimestamp = 0;
    std::optional<double> _lastClickTime;
    std::string _machineClientName;
    RoutineHandle _pageUpdate, _neighbours, _download;
    std::optional<SwipeInputController> _swipeInputController;
    TweenHandle _swipeTween;
    float _swipeDelta = 0, _swipeTarget = 0;
};

}
