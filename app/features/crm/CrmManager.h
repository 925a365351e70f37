// Shows the promotional popups one at a time, each with its pictures, when the app has a free moment.
#pragma once

#include "app/core/views/AssetAwaiter.h"
#include "app/features/ads/IAdsManager.h"
#include "app/features/bonuscodes/IBonusManager.h"
#include "app/features/crm/ICrmManager.h"
#include "app/features/crm/OV_CRMPopupModel.h"
#include "app/lobby/ILobbyManager.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/responses/SmartfoxToClientParser.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/stage/LastingView.h"
#include "app/ui/stage/Turns.h"

#include <deque>
#include <set>

namespace App {

// The loaded view. The order of Popups matters, because a model picks its popup by index.
class CrmView : public Component {
public:
    std::vector<Ref<CrmPopup>> Popups; // by template id
    Ref<SceneObject> DimmerImage;
};

// A popup moves from _pendingPopups to _current when it is shown and is let go when it closes.
// Repeats are looked for in both places.
class CrmManager : public ICrmManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    bool IsPendingPopup() const override { return !_pendingPopups.empty(); }
    // Asks only the first entry, since that one is next to be shown.
    bool IsWaitingForAssets() const override { return IsPendingPopup() && !_pendingPopups.front()->HasImages(); }
    bool IsCrmPopupCorrectScene(std::string_view trigger) const override;
    void EnqueuePopup(CrmPopupModelPtr popup) override;
    void ClearPopupsQueue() override;
    void ShowCRMDimmer() override { SetDimmer(true); }
    void HideCRMDimmer() override { SetDimmer(false); }

private:
    // One popup's downloads. The awaiter is shared with its Pending entry: the downloads mark
    // pictures as ready there, and the entry reads it.
    struct DownloadSettings {
        std::shared_ptr<AssetAwaiter> Awaiter;
        std::string VideoUrl;
        std::vector<std::string> ImageUrls;
    };
    // Held by shared pointer, so its address stays the same while the queue shifts; the wait
    // registered with Turns refers to it.
    struct Pending : Owner { // of its wait
        CrmPopupModelPtr Model;
        std::shared_ptr<AssetAwaiter> Images;
        double ImagesLimit = 0; // then it comes without them
        // Decided once on arrival, because ComesByItself looks at the crown, which may be gone
        // later.
        bool IsUnasked = false; // it comes in its turn

        // True as well once ImagesLimit has passed, with or without the pictures.
        bool HasImages() const;
    };

    void LoadView();
    void OnViewLoaded(const Template& original);
    void HandleWaitingForResponse();
    void WaitForTurn(Pending& pending);
    // Names the first thing in the way, or returns an empty text if the popup may come. The text
    // is a view, so it has to be a literal or a constant.
    std::string_view Obstacle(const Pending& one) const;
    static bool IsSame(const OV_CRMPopupModel& one, const OV_CRMPopupModel& other);
    bool IsTold(const OV_CRMPopupModel& popup) const;
    bool ComesByItself(const OV_CRMPopupModel& popup) const;
    // Needs the loaded view, whose templates it counts.
    bool CanShow(const OV_CRMPopupModel& model) const;
    void Display(CrmPopupModelPtr model);
    void OnClosed();
    void SetDimmer(bool active);

    std::shared_ptr<AssetAwaiter> DownloadImages(const OV_CRMPopupModel& model, bool isNext);
    void Download();
    void StartDownloadingBinary(const std::string& url);

    std::deque<std::shared_ptr<Pending>> _pendingPopups; // those that were asked for first
    CrmPopupModelPtr _current;                           // while it is shown
    // Independent of _pendingPopups: clearing the popups does not stop their downloads.
    std::deque<DownloadSettings> _downloadQueue;
    // Paths being written now, so that two popups with the same video share one download.
    std::set<std::string> _downloadingFiles;
    LastingView<CrmView> _crmView;
    // _downloading holds back the next batch while one still lacks pictures. _isLobbyDelayReached
    // is set once and stays.
    bool _downloading = false, _isLoadingView = false, _isLobbyDelayReached = false;
    // Runs while IsWaitingForResponse is true, and gives up on the server after ResponseTimeout.
    AnswerWait _checkForNonReceivingPopups;

    Injected<Covers> _covers;
    Injected<Turns> _turns;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ILobbyManager> _lobbyManager;
    Injected<IProvidersManager> _providersManager;
    Injected<IBonusManager> _bonusManager;
    Injected<SmartfoxToClientParser> _parser;
    Injected<IAdsManager> _adsManager;
};

}
