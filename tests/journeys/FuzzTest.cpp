// The server's real answers, damaged, handed to the running app: in place of those that it waits for, and unasked.
// `./test fuzz 5000 7` hands over as many, with another seed.
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/responses/BaseResponseService.h"
#include "tests/journeys/RandomPlay.h"

using namespace Tests;

namespace {

constexpr int Round = 500, AtOnce = 12; // answers

// What the local server says to no journey.
constexpr std::pair<const char*, const char*> RareAnswers[] = {
    {"KICK_TO_LOBBY", "{}"},     {"WARN_INACTIVE_USER", "{}"},
    {"PREPARE_PURCHASE", "{}"},  {"COLLECT_ADS_REWARD", R"({"adsRewards": {"coins": 5000}, "error_message": ""})"},
    {"RESTRICTED_REGION", "{}"}, {"SEND_UM_STATUS", R"({"message": "Back soon"})"}};
const std::array<std::string, 2> DeadEnds = {"RESTRICTED_REGION", "SEND_UM_STATUS"}; // each costs a restart

// What the server brings meanwhile, so that every feature is met at its work.
constexpr std::pair<const char*, const char*> Events[] = {
    {"blast", R"({"picks": 8, "energy": 0.95})"},
    {"blastEnd", "{}"},
    {"bonusCode", R"({"code": "LUMAVEIL"})"},
    {"challenge", R"({"event": "trail", "step": 3})"},
    {"challengeComplete", "{}"},
    {"challengeTime", "{}"},
    {"chaser", R"({"left": 1, "seconds": 60})"},
    {"chest", R"({"type": 3})"},
    {"chestWin", R"({"type": 2})"},
    {"company", R"({"winType": 3, "win": 50000, "chat": "Hello"})"},
    {"dailyWheel", "{}"},
    {"diro", R"({"board": 1, "pots": "cmsss"})"},
    {"finishLeaderboard", R"({"type": "DAILY"})"},
    {"goldRush", R"({"level": 10, "points": 450, "seconds": 30})"},
    {"hourlyBonus", R"({"step": 4})"},
    {"inbox", R"({"kind": "bonus"})"},
    {"inbox", R"({"kind": "diro"})"},
    {"inbox", R"({"kind": "offer"})"},
    {"leaderboard", R"({"type": "WEEKLY", "place": 1})"},
    {"levelUp", R"({"count": 3})"},
    {"lotteryDraw", R"({"seconds": 5, "place": 1})"},
    {"lotteryTickets", R"({"count": 20})"},
    {"luckySpin", "{}"},
    {"miniGame", R"({"kind": 3, "multiplier": 2})"},
    {"missedBonus", "{}"},
    {"mission", R"({"count": 2})"},
    {"mission", R"({"miniGame": true})"},
    {"missionDay", "{}"},
    {"popup", R"({"id": 2})"},
    {"popup", R"({"id": 6})"},
    {"popup", R"({"id": 19})"},
    {"scratchCard", "{}"},
    {"tierUp", "{}"},
    {"wot", R"({"day": 7, "missed": 1})"}};

// Damages answers in two ways, as they pass and by handing samples straight to the services, while
// random taps go on; after each round the player must still be able to spin. All parts work on the
// same answers: its samples feed HandOver, and its count of damaged ones decides when a round and
// the whole test end.
class Fuzz : public RandomPlay {
protected:
    Fuzz() : RandomPlay(Setting("FUZZ_SEED", 1)) {
        excusesAll = true;
        // Otherwise the journey would end by comparing level and VIP points with the server's,
        // which damaged answers may have put out of step.
        endsWithServersBalance = false;
    }
    void SetUp() override {
        if (const char* folder = std::getenv("FUZZ_ANSWERS")) answers.Load(folder);
        // These are passed in by hand, so that there is a sample to damage even of commands that
        // play never brings, the dead ends among them.
        for (auto& [command, text] : RareAnswers) {
            auto answer = KeyValueObject::FromJson(Json::Parse(text));
            answers.Pass(command, answer);
        }
        OfferAllFeatures();
        // Any(3) gives 0 to 2, so the version is 1, 2 or 3. It is ordered before the app starts,
        // which thus meets it from its first request on.
        Order("challengesVersion", fmt::format(R"({{"version": {}}})", 1 + Any(3)));
        ReadLog();
        StartApp();
        ReturnToTheLobby();
        Order("change", R"({"Level": 14, "Coins": 1000000000})"); // no machine is locked
        // The level and the coins were changed on the server, behind the app's back; starting anew
        // makes it load them.
        RestartApp();
        // One spin before the rounds begin: if this fails, the fault is not theirs.
        ExpectToSpin();
        if (std::getenv("FUZZ_ANSWERS")) NameServicesWithoutSample();
    }

    // Only prints: a service that no sample matches is a gap in what the run covers, not a
    // failure.
    void NameServicesWithoutSample() {
        const auto commands = answers.Commands();
        for (auto* service : Get<Container>().ResolveAll<App::ISpecificResponseService>())
            if (std::ranges::none_of(commands, [&](auto& command) { return service->MatchName(command); }))
                std::cout << "No sample, or not the version that runs: " << typeid(*service).name() << "\n";
    }

    // Were all in every round, the full screens that some open would always cover the rest.
    std::vector<std::string> SomeCommands() {
        // Dead ends are taken out here, as PlayARound hands them over by itself, at its end.
        auto commands = answers.Commands();
        for (auto& deadEnd : DeadEnds)
            std::erase(commands, deadEnd);
        // Drops random commands until no more than the limit remain: 2 to 15 in seven rounds of
        // ten, 2 to 100 in the others. A limit above their number keeps them all.
        for (auto left = random.Whole(2, random.Chance(0.7) ? 15 : 100); std::ssize(commands) > left;)
            commands.erase(commands.begin() + random.Whole(0, std::ssize(commands) - 1));
        return commands;
    }

    void HandOver(const Answers::Sample& sample) {
        // Noted before it is handed over, so that the story already names the answer if a service
        // throws. Its text is cut to 300 characters.
        Note(fmt::format("{} {:.300}", sample.first, sample.second.ToJson().View().Write()));
        // The first service that matches takes the answer and ends the search; without a match
        // nothing happens.
        for (auto* service : Get<Container>().ResolveAll<App::ISpecificResponseService>())
            if (service->MatchName(sample.first))
                return service->Deserialize({sample.first, KeyValueBytes(sample.second)});
    }

    void SitDownSomewhere() {
        std::vector<App::MachinePtr> machines = Get<App::IMachineDataManager>().LobbyMachines().Value();
        std::erase_if(machines,
                      [](auto& machine) { return machine->IsComingSoon() || !machine->IsNotProviderMachine(); });
        if (machines.empty()) return SitDown();
        const App::MachinePtr machine = machines[Any(machines.size())];
        // Remembered for LetTheServerAct. If the server refuses, this is an empty object, and only
        // general events follow.
        rounds = Try("kinds", fmt::format(R"({{"slotId": {}}})", machine->Id));
        Get<App::ISlotMachineManager>().StartMachine(machine);
        Live(4);
    }
    // A damaged answer may have led to where the server cannot follow the order.
    Json Try(const char* order, const std::string& parameters) {
        // A refusal becomes an empty object, in which callers look up keys as usual and find
        // nothing. Other exceptions still end the test.
        try {
            return Order(order, parameters);
        } catch (const std::invalid_argument& refusal) {
            Note(refusal.what());
            return Json::Object();
        }
    }
    void LetTheServerAct() {
        const JsonView kinds = rounds["kinds"];
        // With an open machine whose kinds are known, three calls in ten order one of its rounds;
        // all others bring an event.
        if (kinds.Count() > 0 && random.Chance(0.3))
            return void(Try("round", fmt::format(R"({{"kind": "{}"}})", kinds[Any(kinds.Count())].Text())));
        auto [order, parameters] = Events[Any(std::size(Events))];
        Note(order);
        Try(order, parameters);
    }

    // The limit is a total over the whole test, not a number for this round. It is looked at
    // between steps, so the count may end somewhat above it.
    void PlayARound(int until) {
        const auto commands = SomeCommands();
        answers.DamageWhatPasses(random.Between(0.1f, 0.6f), random.Next());
        // A round begins with up to 30 quiet steps, in which only passing answers are damaged and
        // the game gets more time. With quietSteps at 2, two steps are quiet, and from 0 downwards
        // each hands over AtOnce samples.
        for (int quietSteps = int(random.Whole(0, 30)); answers.Damaged() < until; --quietSteps) {
            for (int count = quietSteps > 0 ? 0 : AtOnce; count > 0; --count)
                HandOver(answers.DamagedSample(commands[Any(commands.size())], random));
            if (random.Chance(0.15)) LetTheServerAct();
            // Half of the steps tap anything. The other half try the spin button and fall back to
            // anything when it cannot be tapped.
            if (random.Chance(0.5) || !TapAny([](const std::string& path) { return path.ends_with("Bar/Spin"); }))
                TapAny();
            Live(quietSteps > 0 ? 1 : 0.2);
        }
        // The damage must end here, or the spin that the test then asks for would get damaged
        // answers too.
        answers.DamageWhatPasses(0, 0);
        // Comes last, because after a dead end the rest of the round would play against a closed
        // app.
        if (random.Chance(0.2)) HandOver(answers.DamagedSample(DeadEnds[Any(DeadEnds.size())], random));
        Order("round", R"({"forget": true})");
    }

    // A long run tells of every place where the player is locked in, not only of the first.
    void ExpectToGoOn() {
        try {
            ExpectToSpin();
        } catch (const std::runtime_error& lockedIn) {
            ADD_FAILURE() << lockedIn.what() << "\n" << Story();
            RestartApp();
            // Thrown from within the handler, a second failure is not caught: a player who is
            // locked in even after a restart ends the test.
            ExpectToSpin();
        }
    }

    Json rounds = Json::Object(); // that the open machine can be told to play
};

}

TEST_F(Fuzz, NothingCrashesAndAfterwardsThePlayerCanSpin) {
    // The count is a total: with 1200 the rounds aim at about 500, 1000 and 1200.
    for (const int count = Setting("FUZZ_COUNT", 200); answers.Damaged() < count;) {
        if (random.Chance(0.5)) SitDownSomewhere();
        PlayARound(std::min(count, answers.Damaged() + Round));
        const double begun = Time::Now();
        ExpectToGoOn();
        std::cout << fmt::format("{} damaged answers, then a spin within {:.0f} s", answers.Damaged(),
                                 Time::Now() - begun)
                  << std::endl;
    }
}
