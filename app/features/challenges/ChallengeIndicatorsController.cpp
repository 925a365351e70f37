// The first version's part of the rail: a pool of indicators, and which of them gets which challenge.
#include "app/features/challenges/ChallengeIndicatorHandlers.h"
#include "app/features/challenges/IChallengesManager.h"
#include "app/features/indicators/IndicatorsInstaller.h"
#include "runtime/templates/Expose.h"

#include <list>

namespace App {

namespace {

// Gives listed challenges a seat in a pool of indicators. A new list goes through OnList, which
// refreshes the challenges already held, starts a Place routine for each of the others and lets go
// of those no longer listed. Free seats are reused before a new indicator is made.
class ChallengeIndicatorsController : public IInitializable, public Owner {
public:
    using Factory = std::function<ChallengeIndicatorHandler&(const std::string& id)>;
    explicit ChallengeIndicatorsController(Factory factory) : _factory(std::move(factory)) {}

    void Initialize() override {
        // An empty value is skipped, whereas an empty list goes on to OnList and clears what the
        // seats hold.
        _challengesManager->Challenges.Subscribe(*this, [this](const std::optional<std::vector<ChallengeData>>& list) {
            if (list) OnList(*list);
        });
    }

private:
    struct Seat {
        Ref<ChallengeIndicatorHandler> handler;
        std::optional<ChallengeData> next; // it is promised to this one

        const ChallengeData* Held() const { return handler->Data().get(); }
        bool Holds(const std::string& id) const { return Held() && Held()->ChallengeId == id; }
        bool Awaits(const std::string& id) const { return next && next->ChallengeId == id; }
    };

    // The pointer leads into _currentChallenges and is good only until the next list replaces it,
    // so look the id up again after each co_await.
    const ChallengeData* Listed(const std::string& id) const {
        const auto found = std::ranges::find(_currentChallenges, id, &ChallengeData::ChallengeId);
        return found == _currentChallenges.end() ? nullptr : &*found;
    }

    template <class Condition>
    Seat* FindSeat(Condition holds) {
        const auto found = std::ranges::find_if(_pool, holds);
        return found == _pool.end() ? nullptr : &*found;
    }

    void OnList(const std::vector<ChallengeData>& list) {
        _currentChallenges = list;
        // Only newcomers raise the count: with A held and B and C new, B is placed after 1 frame
        // and C after 2, which spreads the work of one list.
        int frames = 0;
        for (const ChallengeData& challenge : list)
            if (Seat* seat = FindSeat([&](const Seat& seat) { return seat.Holds(challenge.ChallengeId); }))
                seat->handler->Refresh(challenge);
            else
                StartRoutine(*this, Place(challenge.ChallengeId, ++frames));
        for (Seat& seat : _pool) {
            // A promise falls with its challenge. Place relies on this when it dereferences Listed
            // at its end.
            if (seat.next && !Listed(seat.next->ChallengeId)) seat.next.reset();
            if (seat.Held() && !Listed(seat.Held()->ChallengeId)) Remove(seat);
        }
    }

    void Remove(Seat& seat) {
        const ChallengePtr removed = seat.handler->Data();
        seat.handler->OnUnlisted();
        if (std::ranges::count(_currentChallenges, removed->EventId, &ChallengeData::EventId)) return; // it takes over
        // The challenge may still be collecting, so its seat is released only once it has
        // finished. By then the seat may have gone to another challenge, which the comparison
        // leaves alone.
        When(
            *this, [&seat] { return seat.handler->IsFinished(); },
            [&seat, removed] {
                if (seat.handler->Data() == removed) seat.handler->Release();
            });
    }

    // Picks among the seats promised to nobody: first one that holds a challenge of the same
    // event, even if that still runs, then a finished one, then one that is collecting. Null means
    // that a new indicator is needed.
    Seat* ChooseSeat(const ChallengeData& challenge) {
        Seat* seat = FindSeat(
            [&](const Seat& seat) { return !seat.next && seat.Held() && seat.Held()->EventId == challenge.EventId; });
        if (!seat) seat = FindSeat([](const Seat& seat) { return !seat.next && seat.handler->IsFinished(); });
        if (!seat) seat = FindSeat([](const Seat& seat) { return !seat.next && seat.handler->IsCollecting(); });
        return seat;
    }

    Routine Place(std::string id, int frames) {
        co_await Frames(frames);
        const ChallengeData* challenge = Listed(id);
        // A further list can start a second routine for the same id during the wait. The first to
        // run gets the seat, and the other ends here.
        if (!challenge || FindSeat([&](const Seat& seat) { return seat.Holds(id) || seat.Awaits(id); })) co_return;
        Seat* seat = ChooseSeat(*challenge);
        if (!seat) {
            _pool.push_back({&_factory(id), {}});
            _pool.back().handler->SetChallenge(*challenge);
            co_return;
        }
        seat->next = *challenge;
        // The wait also ends when OnList withdraws the promise. That can happen in the extra frame
        // too, hence the test after it.
        co_await Until([&] { return seat->handler->IsFinished() || !seat->Awaits(id); });
        co_await NextFrame();
        if (!seat->Awaits(id)) co_return;
        seat->next.reset();
        seat->handler->SetChallenge(*Listed(id));
    }

    Injected<IChallengesManager> _challengesManager;
    Factory _factory;
    // A list, because waiting routines keep pointers to seats while push_back adds more.
    std::list<Seat> _pool;
    std::vector<ChallengeData> _currentChallenges;
};

}

class ChallengeIndicatorsInstaller : public IndicatorsInstaller {
    void InstallBindings(Container& container) override {
        const ChallengeIndicatorsController::Factory factory = [this](const std::string& id) -> auto& {
            return BindChallengeIndicator(id);
        };
        container.Bind<ChallengeIndicatorsController>(factory);
    }

    // Each indicator gets a container of its own, so its handlers find each other and not those of
    // another indicator.
    ChallengeIndicatorHandler& BindChallengeIndicator(const std::string& id) {
        Container& group = _groups.emplace_back(&GetContainer());
        group.Bind<ChallengeIndicatorEventsHandler>();
        group.Bind<ChallengeIndicatorStateHandler>();
        group.Bind<ChallengeIndicatorCommandsHandler>();
        group.Bind<ChallengeIndicatorTransformHandler>();
        group.Bind<ChallengeIndicatorTooltipHandler>();
        group.Bind<ChallengesCollectionHandler>();
        group.Bind<ChallengeIndicatorHandler>();
        group.Start();
        auto& state = group.Resolve<ChallengeIndicatorStateHandler>();
        state.FeatureSprite = _defaultSprite;
        BindIndicator(id, {.Data = &state,
                           .Events = &group.Resolve<ChallengeIndicatorEventsHandler>(),
                           .Commands = &group.Resolve<ChallengeIndicatorCommandsHandler>(),
                           .Transform = &group.Resolve<ChallengeIndicatorTransformHandler>()});
        return group.Resolve<ChallengeIndicatorHandler>();
    }

    std::list<Container> _groups;
};
EXPOSE(ChallengeIndicatorsInstaller, IndicatorsInstaller)

}
