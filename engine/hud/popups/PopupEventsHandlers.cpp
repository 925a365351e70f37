/*
 * Turns the signals of bonuses, jackpots, choices and the paytable into popups, and pauses the
 * slot while they are pending. A handler typically takes a hold and asks for a model by name; the
 * model comes back through PopupModelSignal, where OnModel recognises its name and hands it to the
 * popup manager. When the popup closes, or no model is found, the close function gives the hold
 * back. The holds of all handlers add up in Shared, and the slot resumes at zero. The paytable
 * takes no part in this: it has a signal of its own and holds nothing.
 */
#include "engine/hud/popups/PopupEventsHandlers.h"

#include "engine/core/api/Engine.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/result/SpinResult.h"
#include "engine/core/signals/API.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/hud/popups/PopupManager.h"
#include "engine/hud/popups/SlotPopups.h"
#include "engine/hud/popups/SlotUtils.h"
#include "runtime/core/Log.h"

namespace KVR::SlotEngine::Client::Popups {

namespace {

using namespace Project::API;

constexpr double JackpotDelay = 1.3; // seconds that the reels celebrate it first

template <class Id>
std::string NameOf(Id id) {
    return std::string(EnumName(id));
}

// The spin goes on when the last popup that holds it has let go.
struct Shared {
    // The handlers refer to the manager without owning it, so it must outlive them.
    PopupManager& manager;
    int holds = 0;
};

// Models come in one signal for all who have asked, and open their popup whoever did.
class PopupEventsHandler : public Owner {
public:
    explicit PopupEventsHandler(std::shared_ptr<Shared> shared) : _popupManager(shared->manager), _shared(shared) {}

protected:
    using Close = std::function<void()>;

    // The handler is passed as its own type, so that member functions of derived classes can be
    // given as listeners.
    template <class S, class T, class F>
    static void Listen(T& handler, F function) {
        SignalHub::Global().AddListener<S>(handler, function);
    }
    void ListenToModels() {
        Listen<PopupModelSignal>(*this, [this](PopupModel* model) {
            // The name of the model's object is what tells the handlers whose model it is.
            if (model) OnModel(*model, model->Object().Name());
        });
    }
    virtual void OnModel(PopupModel&, const std::string& /*name*/) {}

    void Hold() {
        // The own count tells Release whether this handler has anything to give back; the shared
        // one tells whether the slot may go on.
        ++_holds;
        ++_shared->holds;
        Engine::Get().PauseSlot(true);
    }
    // A popup that the app has asked for holds nothing.
    const Close Release = [this] {
        // Without the check, a popup that took no hold would use up that of another handler. If
        // free spins and a jackpot hold one each, the first to close leaves 1 and the slot stays
        // paused; the second leaves 0 and it resumes.
        if (_holds > 0) --_holds, --_shared->holds;
        if (_shared->holds == 0) Engine::Get().PauseSlot(false);
    };
    // At the end of a bonus.
    const Close CollectAndRelease = [this] {
        // The bonus is collected before the hold is let go, so its listeners run before this popup
        // can resume the slot.
        Engine::Get().OnCollectBonus.OnNext();
        Release();
    };

    // Without a model it is as if the popup had been closed at once.
    template <class P>
    std::function<void()> Failing(Close close) {
        return Bound(*this, [this, close] {
            // The hold is given back before the missing popup is reported.
            close();
            _popupManager.OnPopupNotFound.OnNext(&ClassInfo::Of<P>());
        });
    }
    template <class P>
    void AskByMode(int gameId, const std::string& mode, const std::string& model, Close close) {
        // The hold comes before the request: if the failure were reported during the dispatch,
        // Release would find nothing to give back and the hold would then stay for good.
        Hold();
        SignalHub::Global().Dispatch<GetPopupModelByModeSignal>(gameId, mode, model, Failing<P>(close));
    }

    template <class P, class Settings = PopupSettings>
    void Show(PopupModel& model, Close close, Settings settings = {}) {
        // Model and OnHide are overwritten here, so a caller sets just the other fields. As OnHide
        // also runs when the popup could not be shown, the hold does not depend on success.
        settings.Model = &model;
        settings.OnHide = Bound(*this, std::move(close));
        // The settings keep their derived type, so what a popup adds to them gets through.
        _popupManager.ShowPopup<P>(std::make_shared<Settings>(std::move(settings)));
    }

    PopupManager& _popupManager;

private:
    std::shared_ptr<Shared> _shared;
    int _holds = 0;
};

class PopupFreeSpinsEventsHandler : public PopupEventsHandler {
public:
    explicit PopupFreeSpinsEventsHandler(std::shared_ptr<Shared> shared) : PopupEventsHandler(shared) {
        ListenToModels();
        Listen<OnEnterFreeSpinsSignal>(*this, [this](int gameId, const std::string& mode, int) {
            AskByMode<FreeSpinsEnterPopup>(gameId, mode, Intro, Release);
        });
        Listen<FreeSpinsRetriggerSignal>(*this, [this](int gameId, const std::string& mode, int) {
            AskByMode<FreeSpinsExtraPopup>(gameId, mode, Extra, Release);
        });
        Listen<OnExitFreeSpinsSignal>(*this, [this](int gameId, const std::string& mode, const SpinResultPtr& result) {
            // Either popup collects the bonus on closing; the coins earned decide just which one
            // is asked for.
            if (result->GetBonusCoinsEarned() > 0)
                AskByMode<FreeSpinsWinSummaryPopup>(gameId, mode, Win, CollectAndRelease);
            else
                AskByMode<FreeSpinsNoWinExitPopup>(gameId, mode, Lose, CollectAndRelease);
        });
    }

private:
    // The names differ, so one model opens at most one popup. A model that the app has requested
    // arrives here too, without a hold.
    void OnModel(PopupModel& model, const std::string& name) override {
        if (name == Intro) Show<FreeSpinsEnterPopup>(model, Release);
        if (name == Extra) Show<FreeSpinsExtraPopup>(model, Release);
        if (name == Lose) Show<FreeSpinsNoWinExitPopup>(model, CollectAndRelease);
        if (name == Win) Show<FreeSpinsWinSummaryPopup>(model, CollectAndRelease);
    }

    using Id = FreeSpinsPopupModelId;
    // These strings go out with the request and are compared with the object name of the model
    // that returns, so both sides must agree on them.
    const std::string Intro = NameOf(Id::FreeSpinIntroPopupModel), Extra = NameOf(Id::FreeSpinExtraPopupModel),
                      Lose = NameOf(Id::FreeSpinLosePopupModel), Win = NameOf(Id::FreeSpinWinPopupModel);
};

class PopupPaytableEventsHandler : public PopupEventsHandler {
public:
    explicit PopupPaytableEventsHandler(std::shared_ptr<Shared> shared) : PopupEventsHandler(shared) {
        Listen<PaytablePopupModelSignal>(*this, [this](PaytablePopupModel* model) {
            // No hold is taken, so looking at the paytable does not pause the slot.
            if (!model) return;
            auto settings = std::make_shared<PaytablePopup::Settings>();
            settings->Paytable = model;
            _popupManager.ShowPopup<PaytablePopup>(settings);
        });
    }
};

// The app asks for the summary, when it has celebrated the end of the respins.
class PopupRespinEventsHandler : public PopupEventsHandler {
public:
    explicit PopupRespinEventsHandler(std::shared_ptr<Shared> shared) : PopupEventsHandler(shared) {
        ListenToModels();
        Listen<RespinsAwardedSignal>(*this, &PopupRespinEventsHandler::OnRespinsAwarded);
        Listen<AllGamesCompleteSignal>(*this, [this](const SpinResultPtr& result) {
            // The total counts just while awarded respins await their summary; the win of an
            // ordinary spin is ignored.
            if (_awardAmount > 0) _winAmount = result->total_coins_won;
        });
    }

private:
    void OnRespinsAwarded(int respins) {
        // Stored before the request, because OnModel reads it when the model arrives.
        _awardAmount = respins;
        auto& engine = Engine::Get();
        Hold();
        SignalHub::Global().Dispatch<GetPopupModelSignal>(engine.GameId, Enter, Failing<RespinsEnterPopup>(Release));
    }
    void OnModel(PopupModel& model, const std::string& name) override {
        if (name == Enter) Show<RespinsEnterPopup>(model, Release, AmountOf(_awardAmount));
        if (name != Exit) return;
        // Reading the award also resets it, so later spins no longer change _winAmount.
        const bool wereAwarded = std::exchange(_awardAmount, 0) > 0; // not in a recovered round
        // Without an award here, the win comes from the signal manager: a total of 500 replaces
        // _winAmount, while a total of 0 leaves it as it was.
        if (const int64_t win = SignalManager::Get().GetTotalWin(); !wereAwarded && win > 0) _winAmount = win;
        // No hold was taken for this popup, so closing it collects the bonus and gives back a hold
        // only if this handler still has one.
        Show<RespinsSummaryPopup>(model, CollectAndRelease, AmountOf(_winAmount));
    }
    // Serves both popups: the amount is a number of respins on entering and the coins won in the
    // summary.
    static BaseRespinsPopup::Settings AmountOf(int64_t amount) {
        BaseRespinsPopup::Settings settings;
        settings.Amount = amount;
        return settings;
    }

    const std::string Enter = NameOf(RespinPopupId::RespinEnterPopupModel),
                      Exit = NameOf(RespinPopupId::RespinExitPopupModel);
    int _awardAmount = 0;
    int64_t _winAmount = 0;
};

class PopupWheelEventsHandler : public PopupEventsHandler {
public:
    explicit PopupWheelEventsHandler(std::shared_ptr<Shared> shared) : PopupEventsHandler(shared) {
        ListenToModels();
        Listen<OnEnterWheelSignal>(*this, [this](int gameId, const std::string& mode, int) {
            AskByMode<WheelEnterPopup>(gameId, mode, Enter, Release);
        });
        // This signal brings no result, so the summary is asked for whatever the wheel has given.
        Listen<OnExitWheelSignal>(*this, [this](int gameId, const std::string& mode) {
            AskByMode<WheelSummaryPopup>(gameId, mode, Exit, CollectAndRelease);
        });
    }

private:
    // Just the summary collects the bonus; the enter popup merely lets the spin go on.
    void OnModel(PopupModel& model, const std::string& name) override {
        if (name == Enter) Show<WheelEnterPopup>(model, Release);
        if (name == Exit) Show<WheelSummaryPopup>(model, CollectAndRelease);
    }

    const std::string Enter = NameOf(WheelPopupModelId::WheelEnterPopupModel),
                      Exit = NameOf(WheelPopupModelId::WheelExitPopupModel);
};

// Picks that win further picks are one bonus: it is announced once, and summed up in the end.
class PopupPickemEventsHandler : public PopupEventsHandler {
public:
    explicit PopupPickemEventsHandler(std::shared_ptr<Shared> shared) : PopupEventsHandler(shared) {
        ListenToModels();
        Listen<OnEnterPickemSignal>(*this, [this](int gameId, const std::string& mode, int) {
            // While a chain of picks is under way, the next round starts without an announcement
            // and without a hold.
            if (!_waitForExitPopup) AskByMode<PickemEnterPopup>(gameId, mode, Enter, Release);
        });
        Listen<OnExitPickemSignal>(*this, [this](int gameId, const std::string& mode, const PickemExitData& data) {
            // Say the first round wins another: the flag goes up, no summary is asked for and the
            // next enter signal is skipped. When that round ends without a further one, the flag
            // falls and the summary follows.
            _waitForExitPopup = data.WonAnotherPickem;
            if (!_waitForExitPopup) AskByMode<PickemSummaryPopup>(gameId, mode, Exit, CollectAndRelease);
        });
    }

private:
    void OnModel(PopupModel& model, const std::string& name) override {
        if (name == Enter) Show<PickemEnterPopup>(model, Release);
        if (name != Exit) return;
        // Cleared here as well, for a summary model that arrives without the exit signal having
        // done it.
        _waitForExitPopup = false;
        Show<PickemSummaryPopup>(model, CollectAndRelease);
    }

    const std::string Enter = NameOf(PickemPopupModelId::PickemEnterPopupModel),
                      Exit = NameOf(PickemPopupModelId::PickemExitPopupModel);
    bool _waitForExitPopup = false;
};

class PopupJackpotEventsHandler : public PopupEventsHandler {
public:
    explicit PopupJackpotEventsHandler(std::shared_ptr<Shared> shared) : PopupEventsHandler(shared) {
        ListenToModels();
        Listen<JackpotWonSignal>(*this, &PopupJackpotEventsHandler::OnJackpotWon);
    }

private:
    // Loading and failure are both reported under the type of the model, not that of the popup.
    static PopupType ModelType() { return &ClassInfo::Of<JackpotPopupModel>(); }

    void OnJackpotWon(const std::string& eventName, int64_t amount) {
        _jackpotWinAmount = amount;
        auto& engine = Engine::Get();
        Hold();
        // Announced before the request, so that the finish cannot be reported ahead of the start.
        _popupManager.OnPopupModelStartedLoading.OnNext(ModelType());
        SlotUtils::GetPopupModel(engine.GameId, eventName, Bound(*this, [this] {
                                     // A failed load is reported as finished too, with false, so
                                     // whoever waits for the end of loading is not left waiting.
                                     _popupManager.OnPopupModelFinishedLoading.OnNext({ModelType(), false});
                                     _popupManager.OnPopupNotFound.OnNext(ModelType());
                                     Release();
                                 }));
    }
    void OnModel(PopupModel& model, const std::string& name) override {
        // The name asked for varies with the jackpot event, so it is checked by kind and not
        // against one fixed string.
        if (!SlotUtils::IsJackpotPopupName(name)) return;
        _popupManager.OnPopupModelFinishedLoading.OnNext({ModelType(), true});
        // The amount is handed over now; another jackpot during the delay would change the field.
        StartRoutine(*this, ShowJackpot(&model, _jackpotWinAmount));
    }
    // The parameters are taken by value because they must last across the wait; a reference could
    // dangle by then.
    Routine ShowJackpot(Ref<PopupModel> model, int64_t amount) {
        // The slot stays paused during the delay, as the hold is given back when the popup closes.
        co_await Seconds(JackpotDelay);
        JackpotPopup::Settings settings;
        settings.Reward = amount;
        // If the popup cannot be shown, the model type is reported, as it is when the model is not
        // found.
        settings.MissedAs = ModelType();
        Show<JackpotPopup>(*model, Release, std::move(settings));
    }

    int64_t _jackpotWinAmount = 0;
};

class PopupChoicesEventsHandler : public PopupEventsHandler {
public:
    explicit PopupChoicesEventsHandler(std::shared_ptr<Shared> shared) : PopupEventsHandler(shared) {
        ListenToModels();
        Listen<RequestBonusChoiceSignal>(*this, &PopupChoicesEventsHandler::OnRequestBonusChoice);
    }

private:
    static PopupType ModelType() { return &ClassInfo::Of<ChoicesPopupModel>(); }

    void OnRequestBonusChoice(int gameId, const std::vector<SDF::SubGameChoice>& choices) {
        // Kept for later: the model arrives without the choices, and the answer must name the
        // game.
        _gameId = gameId;
        _choices = choices;
        // Reset for each request, or an earlier answer would pass for this one and OnClosed would
        // send none.
        _isSelected = false;
        Hold();
        _popupManager.OnPopupModelStartedLoading.OnNext(ModelType());
        SignalHub::Global().Dispatch<GetPopupModelSignal>(
            gameId, std::string(Name), std::function<void()>(Bound(*this, [this] {
                _popupManager.OnPopupModelFinishedLoading.OnNext({ModelType(), false});
                // Without a model there are two ways on. If the app has a callback for choices,
                // just the hold is given back here and no index is sent; otherwise OnClosed
                // chooses 0 so that the spin gets its answer.
                IsOfferedByApp() ? Release() : OnClosed();
            })));
    }
    void OnModel(PopupModel& model, const std::string& name) override {
        if (name != Name) return;
        ChoicesPopup::Settings settings;
        settings.Choices = _choices;
        settings.SelectionCallback = Bound(*this, &PopupChoicesEventsHandler::OnSelected);
        // Closing goes through OnClosed, not straight to Release, so that a popup closed without a
        // choice still yields one.
        Show<ChoicesPopup>(model, Bound(*this, &PopupChoicesEventsHandler::OnClosed), std::move(settings));
    }
    static bool IsOfferedByApp() {
        auto* api = Scene::FindByType<SlotEngineAPI>();
        return api && api->requestBonusChoiceCallback;
    }
    // The spin needs a choice, also when none could be offered.
    void OnClosed() {
        // The first choice stands in when nothing was selected, and it is sent before the hold is
        // let go.
        if (!_isSelected) OnSelected(0);
        Release();
    }
    void OnSelected(int index) {
        // Set before the index is published, so that a close caused by a listener does not send 0
        // as a second answer.
        _isSelected = true;
        Log::Info("Choice index: {}", index);
        Engine::Get().OnChoicesSelectedIndex.OnNext(index);
        SignalHub::Global().Dispatch<SelectBonusChoiceSignal>(_gameId, index);
    }

    static constexpr const char* Name = "ChoicesPopupModel";
    int _gameId = 0;
    std::vector<SDF::SubGameChoice> _choices;
    bool _isSelected = false;
};

template <class... Handlers>
std::vector<std::shared_ptr<Owner>> Make(PopupManager& manager) {
    // One Shared for the whole set is what makes the holds add up across handlers. They share its
    // ownership, so it lives as long as the last of them.
    auto shared = std::make_shared<Shared>(Shared{manager});
    // The handlers are built from left to right, and they begin to listen in their constructors.
    return {MakeOwner<Handlers>(shared)...};
}

}

// The caller receives the ownership and should keep the list for as long as popups are to answer
// signals.
std::vector<std::shared_ptr<Owner>> MakePopupEventsHandlers(PopupManager& manager) {
    return Make<PopupFreeSpinsEventsHandler, PopupPaytableEventsHandler, PopupRespinEventsHandler,
                PopupWheelEventsHandler, PopupPickemEventsHandler, PopupJackpotEventsHandler,
                PopupChoicesEventsHandler>(manager);
}

}
