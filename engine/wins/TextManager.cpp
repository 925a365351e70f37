/*
 * Queues texts for the places of the HUD and sends the finished strings out as signals, one
 * current message per place. Signals and direct calls fill the queues; Enqueue looks up by
 * localization id whether a text counts up or is shortened, and switches the component on. Update
 * then advances the current message of each place, finishes it when its time is over and takes the
 * next from the queue. Once all places are done, the component switches itself off and releases
 * the tasks that the spin waits for. Initialize has to come before the first text, as it fills the
 * tables of events, counters and shortenings.
 */
#include "engine/wins/TextManager.h"

#include "engine/core/loading/LocalizationManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/Bet.h"
#include "engine/core/signals/Localization.h"
#include "engine/core/signals/TextManager.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/core/Log.h"
#include "runtime/data/NumberText.h"
#include "runtime/templates/Expose.h"

#include <algorithm>

namespace KVR::SlotEngine::Client {

EXPOSE(TextManager, Component)

namespace {

void SwitchCountingSound(bool on) {
    SignalHub::Global().Dispatch<Project::Audio::CoinCountupSoundSignal>(on);
}

}

void TextManager::Awake() {
    // There is nothing to update until Enqueue puts a message into a queue and switches the
    // component on.
    SetEnabled(false);
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::TextManager::SetGameResultsIndexSignal>(*this, &TextManager::OnSetGameResultsIndex);
    hub.AddListener<Project::TextManager::StopDisplayingTextSignal>(*this, &TextManager::OnStopDisplayingText);
    hub.AddListener<Project::UI::SetTurboSpeedSignal>(*this, [this](float speed) { turboSpeed.Set(speed); });
    hub.AddListener<Project::UI::SpinResultSignal>(*this, [this](const std::map<int, SpinResultPtr>& results) {
        gameIdToSpinResults = results;
        OnSetGameResultsIndex(0);
    });
    // The first type names the event whose texts are shown, the second the signal that is listened
    // to. The texts of the UI's bet event thus come with whichever of the two signals is first,
    // since ProcessTextEvents removes them once they are queued.
    ShowTextsOn<Project::Bet::BetPlacedSignal, Project::API::BetPlacedSignal>();
    ShowTextsOn<Project::Bet::BetPlacedSignal>();
    ShowTextsOn<Project::UI::SpinAllReelsSignal>();
    ShowTextsOn<Project::UI::SpinResultSignal>();
    ShowTextsOn<Project::UI::DisplayWinsSignal>();
    ShowTextsOn<Project::UI::WinsCompletedSignal>();
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, &TextManager::OnStopDisplayingText);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, &TextManager::OnStopDisplayingText);
    hub.AddListener<Project::Localization::ChangedSignal>(*this, &TextManager::OnRefresh);
    hub.AddListener<Project::UI::SpinModeChangedSignal>(*this, &TextManager::OnRefresh);
}

void TextManager::Initialize(const SlotDefinitionFile& sdf) {
    // Everything is cleared before "main" is looked up, so a definition without it keeps no tables
    // of the machine before. Messages already queued are not affected: they carry copies of their
    // counter and shortening.
    textEvents.clear();
    localizationIdToCountingText.clear();
    localizationIdToShortenedNumberText.clear();
    gameResultsIndex = 0;
    auto main = sdf.root->Definition<SDF::SlotGameDefinition>("main");
    if (!main) return;
    textEvents = main->text_events;
    for (auto& text : main->counting_text)
        localizationIdToCountingText[text.localization_id] = text;
    for (auto& text : main->shortened_number_text)
        localizationIdToShortenedNumberText[text.localization_id] = text;
}

std::optional<TextLocationId> TextManager::FindLocation(std::string name) {
    // The cast matters: std::toupper is undefined for negative values, which a plain char can
    // have.
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return char(std::toupper(c)); });
    return EnumFromName<TextLocationId>(name);
}

// --- queueing

void TextManager::EnqueueText(TextLocationId location, const std::string& localizationId, Arguments arguments) {
    Enqueue(location, {localizationId, std::move(arguments)});
}

void TextManager::EnqueueTextWithDuration(int64_t milliseconds, TextLocationId location,
                                          const std::string& localizationId, Arguments arguments) {
    Message message{localizationId, std::move(arguments)};
    // Whole milliseconds, at least one, turned into seconds: 1234.6 becomes 1.234, and 0.4 becomes
    // 0.001. Without a positive time the duration stays 0, and the text is done as soon as it is
    // shown unless it counts.
    if (milliseconds > 0) message.duration = std::max(1.0f, std::floor(turboSpeed.Seconds(float(milliseconds)))) / 1000;
    Enqueue(location, std::move(message));
}

void TextManager::EnqueueTextWithCallback(TextLocationId location, const std::string& localizationId,
                                          std::function<void()> callback, Arguments arguments) {
    Enqueue(location, {localizationId, std::move(arguments), std::move(callback)});
}

// Counting is set up here and not when the text is shown, so texts of one id that wait in a row
// continue each other: after 0 to 100 comes 100 to 250.
void TextManager::Enqueue(TextLocationId location, Message message) {
    auto queued = std::make_shared<Message>(std::move(message));
    auto& id = queued->localizationId;
    if (auto found = localizationIdToCountingText.find(id); found != localizationIdToCountingText.end())
        EnableCounting(*queued, found->second);
    if (auto found = localizationIdToShortenedNumberText.find(id); found != localizationIdToShortenedNumberText.end())
        queued->shortenedNumberText = found->second;
    _locations[location].queue.push_back(queued);
    lastMessageQueued = queued;
    SetEnabled(true);
}

void TextManager::EnableCounting(Message& message, SDF::CountingText& counter) {
    // The index counts from 1, so 2 means args[1]. This check also covers the later accesses to
    // the counted argument.
    if (counter.param_index < 1 || std::size_t(counter.param_index) > message.args.size()) return;
    auto end = TextToInteger(message.args[std::size_t(counter.param_index - 1)].Format());
    if (!end || *end == counter.prev_value) return;
    // The new value is remembered even if the text does not count for lack of a time, so that the
    // next one starts from it.
    auto start = std::exchange(counter.prev_value, *end);
    if (counter.time <= 0) return;
    // The time is either milliseconds for the whole count, 1500 giving 1.5 seconds, or a speed in
    // units per second: from 100 to 600 at 250 takes 2 seconds. The distance is absolute because a
    // count may also go down.
    float seconds = counter.counting_style == SDF::CountStyle::DURATION
                        ? float(counter.time) / 1000
                        : std::abs(float(*end) - float(start)) / float(counter.time);
    message.counter = counter;
    message.counterStart = message.counterValue = start;
    message.counterEnd = *end;
    message.counterDuration = turboSpeed.Seconds(seconds);
    if (counter.ignore_textLocationParams_duration) message.duration = message.counterDuration;
}

void TextManager::AttachWaitEvent(SignalType type) {
    auto message = lastMessageQueued.lock();
    if (!message) return;
    // A message holds one event at most. The earlier one is released before it is overwritten, or
    // its registration would never be taken back.
    ReleaseWaitEvent(*message);
    message->waitEvent = type;
    SignalManager::Get().RegisterWaitOnTask(type);
}

// Affects texts queued from now on; those in a queue already have their start. Ids that do not
// count are ignored.
void TextManager::SetCounter(const std::string& localizationId, int64_t value) {
    auto found = localizationIdToCountingText.find(localizationId);
    if (found != localizationIdToCountingText.end()) found->second.prev_value = value;
}

// --- showing

void TextManager::Update() {
    for (auto& [id, location] : _locations)
        ShowMessages(id, location);
    for (auto& [id, location] : _locations) // only now: a callback may have queued a text at a place that was passed
        if (!location.IsDone()) return;
    // Switching off comes first: if releasing the tasks leads to a new text, Enqueue can switch
    // the component on again.
    SetEnabled(false);
    OnTextsProcessed();
}

void TextManager::ShowMessages(TextLocationId id, Location& location) {
    // The pointer is copied, so the message outlives a callback that replaces the current one.
    // While the turbo speed is held, no time passes for it.
    if (auto current = location.current) {
        Advance(id, *current, turboSpeed.IsHeld() ? 0 : Time::Delta());
        if (!current->IsDone()) return;
        Finish(current);
    }
    if (!location.queue.empty()) {
        auto next = location.queue.front();
        location.queue.pop_front();
        MakeCurrent(id, location, next);
    }
}

void TextManager::MakeCurrent(TextLocationId id, Location& location, MessagePtr message) {
    if (auto before = std::exchange(location.current, message)) {
        CancelCounter(*before);
        ReleaseWaitEvent(*before);
    }
    // The argument came with the final amount. It gives way to the start, so that a count from 100
    // to 250 opens with 100.
    if (message->counter) message->args[std::size_t(message->counter->param_index - 1)] = message->counterStart;
    SignalHub::Global().Dispatch<Project::UI::DisplayTextSignal>(id, TextOf(*message));
    if (message->IsDone()) Finish(message);
}

void TextManager::Finish(const MessagePtr& message) {
    ReleaseWaitEvent(*message);
    // The callback is taken out before it runs. Finish is called in each update while a finished
    // message stays on display, and it must not fire again.
    if (auto callback = std::exchange(message->callback, nullptr)) callback();
}

void TextManager::Advance(TextLocationId id, Message& message, float seconds) {
    message.timeDisplayed += seconds;
    if (!message.counter) return;
    bool hasEnded = message.timeDisplayed >= message.counterDuration;
    double distance = double(message.counterEnd - message.counterStart);
    // From 100 to 600 in 2 seconds, after 0.5 seconds: 100 + 0.25 * 500 = 225. At the end the
    // exact target is used, which also keeps a duration of 0 from being a divisor.
    auto value =
        hasEnded ? message.counterEnd
                 : message.counterStart + int64_t(double(message.timeDisplayed / message.counterDuration) * distance);
    // Several updates may fall on the same whole number; a refresh is sent only when it changes.
    if (std::exchange(message.counterValue, value) != value) {
        message.args[std::size_t(message.counter->param_index - 1)] = value;
        SignalHub::Global().Dispatch<Project::UI::RefreshTextSignal>(id, TextOf(message));
    }
    if (hasEnded)
        CancelCounter(message);
    else if (!std::exchange(message.countingSoundStarted, true) && message.counter->use_default_sound)
        SwitchCountingSound(true);
}

void TextManager::FastForward(TextLocationId id, Message& message) {
    // The maximum keeps the time from running backwards for a text shown longer than it had to be.
    // Advancing by 0 then sends the final number, and a callback still due is left to the next
    // update.
    message.timeDisplayed = std::max({message.timeDisplayed, message.duration, message.counterDuration});
    Advance(id, message, 0);
}

void TextManager::CancelCounter(Message& message) {
    // Taking the counter out makes a second call harmless. The sound is switched off only if this
    // message had switched it on.
    auto counter = std::exchange(message.counter, {});
    if (counter && counter->use_default_sound && message.countingSoundStarted) SwitchCountingSound(false);
}

void TextManager::ReleaseWaitEvent(Message& message) {
    if (auto type = std::exchange(message.waitEvent, {})) SignalManager::Get().UnRegisterWaitOnTask(*type);
}

std::string TextManager::TextOf(const Message& message) const {
    return LocalizationManager::Instance().GetLocalizedString(
        message.localizationId, message.args, message.shortenedNumberText ? &*message.shortenedNumberText : nullptr);
}

// Only the newest text of each place is worth showing now, in its final form.
void TextManager::FlushAllQueues() {
    for (auto& [id, location] : _locations) {
        if (location.queue.empty()) continue;
        auto newest = location.queue.back();
        location.queue.pop_back();
        // Dropped messages are never shown, so the events attached to them have to be released
        // here, or the spin would go on waiting.
        for (auto& dropped : std::exchange(location.queue, {}))
            ReleaseWaitEvent(*dropped);
        MakeCurrent(id, location, newest);
    }
    // This pass also covers places whose queue was empty but whose current text is still counting.
    for (auto& [id, location] : _locations) {
        auto current = location.current;
        if (!current) continue;
        FastForward(id, *current);
        ReleaseWaitEvent(*current);
    }
}

// --- texts that come with a signal

template <class Event, class Heard>
void TextManager::ShowTextsOn() {
    SignalHub::Global().AddListener<Heard>(*this, [this] { ProcessTextEvents(SignalType::Of<Event>()); });
}

void TextManager::ProcessTextEvents(SignalType type) {
    auto isDue = [type](const SDF::TextEvent& event) { return SignalType::Named(event.event_name) == type; };
    bool hasTexts = false;
    for (auto& event : textEvents)
        if (isDue(event) && EnqueueTextsOf(event)) hasTexts = true;
    std::erase_if(textEvents, isDue);
    // The task is released when all texts are done. Without a text no update might come to do
    // that, so none is registered.
    if (!hasTexts) return;
    SignalManager::Get().RegisterWaitOnTask(type);
    _eventTasks.push_back(type);
}

bool TextManager::EnqueueTextsOf(const SDF::TextEvent& event) {
    auto at = [](const std::vector<int64_t>& list, std::size_t index) { return index < list.size() ? list[index] : 0; };
    bool hasTexts = false;
    for (auto& text : event.textloc_params) {
        auto location = FindLocation(text.location_id);
        if (!location) {
            Log::Warning("No place for texts is called {}", text.location_id);
            continue;
        }
        // Each value of param1 makes a message of its own: {5, 8} with param2 {1} gives (5, 1, 0)
        // and (8, 0, 0). A missing param1 gives one message with 0, an empty list none.
        auto values = text.param1.value_or(std::vector<int64_t>{0});
        for (std::size_t i = 0; i < values.size(); ++i) {
            EnqueueTextWithDuration(text.text_duration, *location, text.localization_id,
                                    {values[i], at(text.param2, i), at(text.param3, i)});
            hasTexts = true;
        }
    }
    return hasTexts;
}

void TextManager::OnTextsProcessed() {
    // The list is emptied first, so a task added during the release stays for the next time.
    for (auto& type : std::exchange(_eventTasks, {}))
        SignalManager::Get().UnRegisterWaitOnTask(type);
}

// --- signals

// Totals count from 0 at the start of a spin, and where another kind of game begins.
void TextManager::OnSetGameResultsIndex(int index) {
    gameResultsIndex = index;
    for (auto& [gameId, result] : gameIdToSpinResults) {
        if (!result || index < 0 || std::size_t(index) >= result->game_results.size()) continue;
        auto& game = *result->game_results[std::size_t(index)];
        // Going from the base game to free spins resets the counters; a further free spin of the
        // same type keeps them, and its total counts on.
        if (index == 0 || game.is_free_spin != isFreeSpin || game.type != gameType)
            for (auto& [id, text] : localizationIdToCountingText)
                text.prev_value = 0;
        gameType = game.type;
        isFreeSpin = game.is_free_spin;
    }
}

void TextManager::OnStopDisplayingText() {
    SwitchCountingSound(false);
    FlushAllQueues();
    // The tasks are released right away and not in the next update, which then finds the list
    // empty.
    OnTextsProcessed();
}

void TextManager::OnRefresh() {
    // Flushing first ends the counts, so the text built anew from id and arguments is the newest
    // one in its final form.
    FlushAllQueues();
    for (auto& [id, location] : _locations)
        if (location.current)
            SignalHub::Global().Dispatch<Project::UI::RefreshTextSignal>(id, TextOf(*location.current));
}

}
