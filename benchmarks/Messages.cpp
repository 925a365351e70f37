// 1,000 answers of the game server, from the bytes on the wire to their subscribers.
#include "app/features/challenges/ChallengesVersion.h"
#include "app/features/ftue/IFtueManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/access/IMachineLockManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/IServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/models/ProfileResponses.h"
#include "app/net/models/RoomResponses.h"
#include "app/net/models/SpinSessionResponse.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/ResponseService.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "benchmarks/Failures.h"
#include "runtime/core/Log.h"
#include "runtime/core/World.h"

#include <benchmark/benchmark.h>
#include <boost/json.hpp>

namespace {

using namespace App;

constexpr int AnswerCount = 1000;

struct Answer {
    std::string command, json;
};

// What an evening in a machine sounds like.
std::vector<Answer> Answers() {
    // Each of the three games ends in a comma, so the "{}" added below closes the list properly:
    // game_results has four entries, the last one empty.
    std::string games;
    for (int i = 0; i < 3; ++i)
        games += R"({"type":"slot","game_mode_name":"freespins","reel_symbols":["ABCA","BBCD","CDCE","AACB","BDCA"],)"
                 R"("coins_won":12500,"winning_symbols":["..A","B..","C..","...","..."],"winning_paylines":[3,17],)"
                 R"("payline_winning_symbols":{"3":"ABC","17":"BBC"},"payline_win_amounts":{"3":10000,"17":2500},)"
                 R"("win_results":[{"coins_won":12500,"winning_symbols":["..A","B..","C..","...","..."]}]},)";
    // This is put behind "rawSesData": without quotes of its own, so what Write returns has to be
    // a complete JSON value.
    const std::string result =
        Json::Of(R"({"total_bet":5000,"total_coins_won":12500,"game_results":[)" + games + "{}]}").View().Write();
    const Answer kinds[] = {
        {"SES_SPIN", R"({"xpPercentage":45,"rawSesData":)" + result +
                         R"(,"newBalance":1250300,"totalWinAmount":1250,"gameModeName":"main","winType":1,)"
                         R"("bigWinThreshold":50000,"newTotalTickets":12})"},
        {"PARSE_XP_UPDATE", R"({"xp_percentage":46})"},
        {"PLAYER_SPIN", R"({"seat":3,"win":1200,"winType":1})"},
        {"PLAYER_SPIN", R"({"seat":1,"win":0,"winType":3})"},
        {"ENTER_EXIT", R"({"seat":2,"action":0,"player":{"name":"Ann","seat":2,"av":"https://pictures/ann.png",)"
                       R"("fb_id":"","fb_image":"","avatarId":4,"me":false}})"},
        {"GET_USER_PROFILE",
         R"({"lvl":31,"hb_time":1200,"hi_w":2500000,"hb_count":3,"xp_percentage":46,"sb":3600,"avatarId":7,)"
         R"("fb_image":"","gems":10,"hi_b":50000,"tier":{"t":{"id":2,"vipPoints":500,"name":"Silver"},)"
         R"("next":{"id":3,"vipPoints":2500,"name":"Gold"},"vip":730},"additional_info":{"b_day":12,)"
         R"("b_date":"1980-04-01","gender":"f","country":"PT","created_days":400,"email":"ann@example.org",)"
         R"("fav_machine":"Ducks"},"stats":[{"title":"Spins","value":"12,003"},{"title":"Biggest win","value":"2.5M"}],)"
         R"("name":"Ann","cash":1250300.5,"email":"ann@example.org","ts":1798279461000})"},
    };
    std::vector<Answer> answers;
    // The six entries take turns: 1000 = 6 * 166 + 4, so the first four come 167 times and the
    // last two 166 times. PLAYER_SPIN stands there twice and makes up 334.
    for (int i = 0; i < AnswerCount; ++i)
        answers.push_back(kinds[std::size_t(i) % std::size(kinds)]);
    return answers;
}

// Counts arrivals of one response type and ignores what is in them. The count is captured by
// reference, so it must live as long as answers are delivered.
template <class T>
void CountAnswers(Container& container, Owner& owner, int& count) {
    container.Resolve<IResponseService<T>>().OnReceived().Subscribe(owner, [&count] { ++count; });
}

// A connection without a network: the benchmark pushes messages into the subject itself, and the
// app sees them through the same observable that it would get from a real connection.
struct Wire : IServerConnection {
    const Observable<ServerClient::Message>& OnServerExtensionReceived() const override { return messages; }
    int64_t UserId() const override { return 0; }
    int64_t SupportId() const override { return 0; }
    Subject<ServerClient::Message> messages;
};

}

// Pushes all answers into the connection, runs one frame and checks that the subscribers were
// called once per answer. Both benchmarks below use it and differ only in whether the log is
// captured.
static void Deliver(benchmark::State& state, bool isLogged) {
    World world(std::make_shared<TestTime>());
    world.waitsForPending = true;
    Container container;
    container.BindNone<IPopupManager, IActivePopup, IScreenManager, ISlotMachineManager, IMachineLockManager,
                       IMachineDataManager, ILobbyManager, IFtueManager, IBIManager, IRequestService>();
    container.Bind<ISessionSettingsDataManager>();
    container.Bind<SmartfoxConnectionState>();
    // Bound as an instance, so that the function keeps hold of the subject that the services
    // listen to.
    Wire wireToApp;
    container.BindInstance<IServerConnection>(wireToApp);
    container.Bind<ResponseService>();
    container.Bind<ChallengesSetting>();
    BindServices(ServiceGroup::Responses, container);
    container.Start();

    Owner owner;
    int received = 0;
    // PLAYER_SPIN is in the list twice, so five subscriptions serve the six entries. They share
    // one counter, which must reach exactly 1,000 in an iteration: a lost answer and one delivered
    // twice both show, unless they cancel out.
    CountAnswers<SpinSessionResponse>(container, owner, received);
    CountAnswers<ParseXpResponse>(container, owner, received);
    CountAnswers<RoomSpinResponse>(container, owner, received);
    CountAnswers<EnterExitResponse>(container, owner, received);
    CountAnswers<ProfileDataResponse>(container, owner, received);

    // Encoding happens once, ahead of the loop, so that the time measured is that of receiving and
    // not of making up the messages.
    std::vector<std::pair<std::string, std::string>> wire;
    for (auto& answer : Answers())
        wire.emplace_back(answer.command, Encode(KeyValueObject::FromJson(Json::Parse(answer.json))));
    Log::SetLevel(Log::Level::Error);
    std::optional<Log::Capture> log;
    bool isComplete = true;
    for (auto _ : state) {
        received = 0;
        // emplace destroys the capture of the previous iteration before it makes a new one, so
        // there is one at a time and the captured log does not grow with the number of iterations.
        if (isLogged) log.emplace();
        for (auto& [command, bytes] : wire)
            wireToApp.messages.OnNext({command, KeyValueBytes(bytes)});
        // One frame has to be enough for everything pushed above, for the count is compared right
        // after it.
        world.RunFrame();
        // With &= a single incomplete iteration is remembered to the end, though received starts
        // from 0 each time. The failure is then reported once, outside the measured loop.
        isComplete &= received == AnswerCount;
    }
    if (!isComplete) Fail(state, "answers got lost");
}
static void Messages(benchmark::State& state) {
    Deliver(state, false);
}
// Wall time, because the processor time taken by default is that of the main thread and would
// leave out work done on others.
BENCHMARK(Messages)->UseRealTime();

// With a line in the log for every answer.
static void MessagesLogged(benchmark::State& state) {
    Deliver(state, true);
}
BENCHMARK(MessagesLogged)->UseRealTime();

// The JSON library reading the same answers.
static void MessagesFloor(benchmark::State& state) {
    // Starts from the JSON text instead of the encoded bytes and reaches no subscriber, so it
    // bounds the cost of parsing alone. DoNotOptimize keeps the unused result from being optimized
    // away.
    const auto answers = Answers();
    for (auto _ : state)
        for (auto& answer : answers)
            benchmark::DoNotOptimize(boost::json::parse(answer.json));
}
BENCHMARK(MessagesFloor);
