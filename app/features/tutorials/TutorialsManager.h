// Keeps the server's list of tutorials, lets one play at a time, and sees its bonus and its skip through to the server.
#pragma once

#include "app/features/tutorials/TutorialBase.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/stage/Covers.h"
#include "runtime/streams/Container.h"

#include <optional>

namespace App {

struct CollectBonusResponse;

class TutorialsManager : public ITutorialsManager, public IInitializable, public IDisposable, public Owner {
public:
    void Initialize() override;
    void Dispose() override;

    // Turns true with the first list and is not set back after that.
    const Property<bool>& IsReady() const override { return _isReady; }
    // Still true during the delay that Complete is given.
    const Property<bool>& IsActiveTutorial() const override { return _isActiveTutorial; }
    const Property<bool>& IsReconnecting() const override;
    const Property<bool>& IsBonusCollected() const override { return _isBonusCollected; }
    const Observable<TutorialFeatureId>& OnComplete() const override { return _onComplete; }

    bool Check(TutorialFeatureId id) const override { return Listed(id); }
    void Play(TutorialBase& tutorial) override;
    void Skip() override;
    void CollectBonus() override;
    void Complete(TutorialFeatureId id, bool sendSkip, double delaySeconds) override;

private:
    const TutorialServerData* Listed(TutorialFeatureId id) const;
    void CreateOverlay(const Asset<Template>& overlay);
    void OnLoggedIn();
    Routine PlayCurrent();
    void Abandon();

    Property<bool> _isReady{false}, _isActiveTutorial{false}, _isBonusCollected{false};
    Command<TutorialFeatureId> _onComplete;
    // Replaced by each response, less the skipped tutorial; Complete removes the one just played.
    std::vector<TutorialServerData> _activeTutorials;
    std::optional<TutorialServerData> _currentData;
    // Goes empty when the tutorial is destroyed, which PlayCurrent takes as the sign to abandon it
    // if _currentData is still there.
    Ref<TutorialBase> _current;
    // The bonus that was asked for and not yet answered; its answer, or a list that shows it
    // without coins, clears it.
    std::optional<std::string> _pendingBonusId;
    // Just the latest skip is remembered, and it is filtered out of the lists that come after it.
    std::string _skippedId;
    // Empty until its asset has loaded; Play may come earlier, and PlayCurrent waits.
    Ref<SceneObject> _overlay;
    // Lets Play stop the routine of the tutorial before it.
    RoutineHandle _playing;
    Cover _cover;

    Injected<IResponseService<TutorialsResponse>> _tutorialsResponses;
    Injected<IResponseService<CollectBonusResponse>> _bonusResponses;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IRequestService> _requestService;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<Container> _services;
};

}
