// What the places of a machine's HUD say. Each shows its messages one after the other, every one for its time, and the
// last one until something follows it. Numbers may count up from where the last such text ended.
//
// It only decides: UI::DisplayTextSignal and UI::RefreshTextSignal carry the finished texts to those who draw them.
#pragma once

#include "engine/core/definition/Presentation.h"
#include "engine/core/result/SpinResult.h"
#include "engine/core/signals/Types.h"
#include "engine/reels/TurboSpeed.h"
#include "runtime/core/Component.h"
#include "runtime/data/Format.h"

#include <deque>

namespace KVR::SlotEngine::Client {

class TextManager : public Component {
public:
    using Arguments = std::vector<FormatValue>;

    void Initialize(const SlotDefinitionFile& sdf); // for each machine that is loaded, and again for the same one

    void EnqueueText(TextLocationId location, const std::string& localizationId, Arguments arguments = {});
    void EnqueueTextWithDuration(int64_t milliseconds, TextLocationId location, const std::string& localizationId,
                                 Arguments arguments = {});
    // The callback comes once, when the text was shown and has counted up.
    void EnqueueTextWithCallback(TextLocationId location, const std::string& localizationId,
                                 std::function<void()> callback, Arguments arguments = {});
    // The spin waits until the text that was queued last is done.
    void AttachWaitEvent(SignalType type);

    static std::optional<TextLocationId> FindLocation(std::string name); // in any case

    // Where the next count of this text starts.
    void SetCounter(const std::string& localizationId, int64_t value);
    void ResetCounter(const std::string& localizationId) { SetCounter(localizationId, 0); }

protected:
    void Awake() override;
    void Update() override;

private:
    struct Message {
        std::string localizationId;
        Arguments args;
        std::function<void()> callback = nullptr;
        float duration = 0; // seconds at least
        std::optional<SignalType> waitEvent = {};
        float timeDisplayed = 0;

        std::optional<SDF::CountingText> counter = {}; // while it counts
        float counterDuration = 0;
        int64_t counterStart = 0, counterEnd = 0, counterValue = 0;
        bool countingSoundStarted = false;
        std::optional<SDF::ShortenedNumberText> shortenedNumberText = {};

        bool IsDone() const { return timeDisplayed >= duration && timeDisplayed >= counterDuration; }
    };
    using MessagePtr = std::shared_ptr<Message>;
    struct Location {
        MessagePtr current;
        std::deque<MessagePtr> queue;

        bool IsDone() const { return queue.empty() && (!current || (current->IsDone() && !current->callback)); }
    };

    void Enqueue(TextLocationId location, Message message);
    void EnableCounting(Message& message, SDF::CountingText& counter);
    void ShowMessages(TextLocationId id, Location& location);
    void MakeCurrent(TextLocationId id, Location& location, MessagePtr message);
    void Advance(TextLocationId id, Message& message, float seconds);
    void FastForward(TextLocationId id, Message& message);
    void CancelCounter(Message& message);
    void ReleaseWaitEvent(Message& message);
    void Finish(const MessagePtr& message);
    void FlushAllQueues();
    std::string TextOf(const Message& message) const;

    template <class Event, class Heard = Event>
    void ShowTextsOn();
    void ProcessTextEvents(SignalType type);
    bool EnqueueTextsOf(const SDF::TextEvent& event);
    void OnTextsProcessed();

    void OnSetGameResultsIndex(int index);
    void OnStopDisplayingText();
    void OnRefresh();

    std::vector<SDF::TextEvent> textEvents; // still to come: each is shown once
    std::map<int, SpinResultPtr> gameIdToSpinResults;
    std::map<std::string, SDF::CountingText> localizationIdToCountingText;
    std::map<std::string, SDF::ShortenedNumberText> localizationIdToShortenedNumberText;
    int gameResultsIndex = 0;
    SDF::GameType gameType = SDF::GameType::UNDEFINED; // of the game shown last
    bool isFreeSpin = false;
    TurboSpeed turboSpeed;
    OrderedMap<TextLocationId, Location> _locations;
    std::weak_ptr<Message> lastMessageQueued;
    std::vector<SignalType> _eventTasks; // the spin waits until all texts were shown
};

}
