// The tester's windows that bring a feature into a certain state.
#include "app/features/royalchests/RoyalChestsConfigs.h"
#include "app/features/royalchests/RoyalChestsManager.h"
#include "app/features/tester/TestToolManager.h"
#include "app/features/tester/windows/TestToolWindow.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/ui/Dropdown.h"

namespace App {

class DailyRushSkipTimeToEndTestToolWindow : public TestToolWindow {
public:
    void Skip() {
        // The input is in minutes. Text that is not a whole number sends nothing, unlike the two
        // windows below, which send -1 in its place.
        if (const auto minutes = ParseWhole(_timeUntilInput->Value()))
            _requestService->SendExtensionRequest(ServerCommands::ResetGoldenRush,
                                                  KeyValueObject().Put("time", *minutes));
    }

private:
    Ref<TextInput> _timeUntilInput;
};
EXPOSE(DailyRushSkipTimeToEndTestToolWindow, TestToolWindow, _timeUntilInput, Skip)

class MinigameTriggerTestToolWindow : public TestToolWindow {
public:
    void TriggerMiniGame() {
        // The request always goes out. A blank field, letters, or a number beyond 32 bits such as
        // 3000000000 all become -1.
        _requestService->SendMiniGameTriggerRequest(ParseWhole(_miniGameIdInput->Value()).value_or(-1));
    }

private:
    Ref<TextInput> _miniGameIdInput;
};
EXPOSE(MinigameTriggerTestToolWindow, TestToolWindow, _miniGameIdInput, TriggerMiniGame)

class WOTMissedDaysTestToolWindow : public TestToolWindow {
public:
    void SendWotMissedDays() {
        // As with the mini game, input that can't be read is sent as -1, which keeps it distinct
        // from a typed 0.
        _requestService->SendWotMissedDaysRequest(ParseWhole(_missedDaysInput->Value()).value_or(-1));
    }

private:
    Ref<TextInput> _missedDaysInput;
};
EXPOSE(WOTMissedDaysTestToolWindow, TestToolWindow, _missedDaysInput, SendWotMissedDays)

class LeaderboardsTestToolWindow : public TestToolWindow {
public:
    void MakeFakeUsersDaily() { MakeFakeUsers(Daily); }
    void MakeFakeUsersWeekly() { MakeFakeUsers(Weekly); }
    void FinishDaily() { Finish(Daily); }
    void FinishWeekly() { Finish(Weekly); }

private:
    // These texts are sent to the server as the board's type, so they must match what it expects,
    // letter by letter.
    static constexpr std::string_view Daily = "DAILY_LEADERBOARD_KEY", Weekly = "WEEKLY_LEADERBOARD_KEY";

    // Needs a readable count, and does nothing without one. Finish has no input, so it always
    // sends.
    void MakeFakeUsers(std::string_view board) {
        if (const auto count = ParseWhole(_scoreCount->Value()))
            _requestService->SendExtensionRequest(ServerCommands::SimulateLeaderboard,
                                                  KeyValueObject().Put("users_count", *count).Put("type", board));
    }
    void Finish(std::string_view board) {
        _requestService->SendExtensionRequest(ServerCommands::FinishLeaderboard, KeyValueObject().Put("type", board));
    }

    Ref<TextInput> _scoreCount;
};
EXPOSE(LeaderboardsTestToolWindow, TestToolWindow, _scoreCount, MakeFakeUsersDaily, MakeFakeUsersWeekly, FinishDaily,
       FinishWeekly)

class RoyalChestsTestToolWindow : public TestToolWindow {
public:
    void GetChestByType() {
        // The cast turns a negative option into a huge number, so the one comparison below covers
        // both "nothing chosen" and an index past the end. It also returns while the list is still
        // empty, before the configuration has come.
        const auto chosen = std::size_t(_chestTypesDropdown->Value());
        if (chosen >= _types.size()) return;
        // Checked here, before sending, so a full tray leaves only a warning in the log and no
        // request.
        if (IsTrayFull()) return Log::Warning("Tried to get a new chest with a test tool while tray is full");
        // The type goes as its number in the enum. Reward and activation seconds are optional:
        // what can't be read becomes 0, and the chest is still asked for.
        _requestService->SendRoyalChestsGetChestByType(
            int32_t(_types[chosen]), ParseWhole<int64_t>(_chestRewardInput->Value()).value_or(0),
            ParseWhole<int64_t>(_chestActivationSeconds->Value()).value_or(0));
    }

protected:
    void OnEnable() override {
        // The window can be opened before the chests are configured, and TypeConfig is read only
        // once they are. The list is then filled without the window being opened again.
        _chests->IsConfigured.FirstEquals(true).Subscribe(*this, [this] { ListTypes(); });
    }

private:
    // Types and names grow in the same loop, so option n of the dropdown stands for _types[n].
    // Sorting or filtering only one of them would make GetChestByType ask for the wrong chest. The
    // list is cleared first because each opening can fill it again.
    void ListTypes() {
        _types.clear();
        std::vector<std::string> names;
        for (auto& setting : _chests->TypeConfig().Settings) {
            _types.push_back(setting.Type);
            names.emplace_back(EnumName(setting.Type));
        }
        _chestTypesDropdown->SetOptions(std::move(names));
    }
    bool IsTrayFull() const {
        // A free slot may be present as a null entry, so the number of items alone does not tell.
        // With four slots and the items chest, null, chest, chest, three are taken and the tray
        // still has room.
        auto isTaken = [](const SharedChest& slot) { return slot != nullptr; };
        return std::ranges::count_if(_chests->RoyalChestsData.Items(), isTaken) >= _chests->GeneralConfig().TotalSlots;
    }

    Ref<Dropdown> _chestTypesDropdown;
    Ref<TextInput> _chestRewardInput, _chestActivationSeconds;
    Injected<RoyalChestsManager> _chests;
    std::vector<RoyalChestType> _types; // by option
};
EXPOSE(RoyalChestsTestToolWindow, TestToolWindow, _chestTypesDropdown, _chestRewardInput, _chestActivationSeconds,
       GetChestByType)

class JackpotPopupsTestToolWindow : public Component {
public:
    void TestChosenJackpotPopup() {
        // The option's text itself is the message, so the names built in OnEnable are what the
        // subscriber receives. Rewording them for display would change what is requested.
        _testToolManager->OnSlotPopupJackpotRequested.Execute(_jackpotPopupTypeDropdown->SelectedText());
    }

protected:
    void OnEnable() override {
        constexpr int NumberedJackpots = 8;
        std::vector<std::string> models{"MinorJackpotPopupModel", "MajorJackpotPopupModel"};
        // Counts from 1 up to and including 8, giving Jackpot1PopupModel to Jackpot8PopupModel
        // after the two named ones: ten options in all.
        for (int number = 1; number <= NumberedJackpots; ++number)
            models.push_back(fmt::format("Jackpot{}PopupModel", number));
        _jackpotPopupTypeDropdown->SetOptions(std::move(models));
    }

private:
    Ref<Dropdown> _jackpotPopupTypeDropdown;
    Injected<TestToolManager> _testToolManager;
};
EXPOSE(JackpotPopupsTestToolWindow, Component, _jackpotPopupTypeDropdown, TestChosenJackpotPopup)

}
