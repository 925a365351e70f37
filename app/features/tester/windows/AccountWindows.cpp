// The tester's windows about the account: level and coins, segments, buckets, and being a tester.
#include "app/core/shortcuts/Views.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/tester/windows/TestToolWindow.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/models/StoreResponses.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/device/Device.h"
#include "runtime/text/Text.h"

namespace App {

// The base is defined in a header that several sources include, so it is exposed once, here. The
// windows below, and those in other files, name it as their base.
EXPOSE(TestToolWindow, Component)

class UpdateUserDataTestToolWindow : public TestToolWindow {
public:
    void UpdateUserDataWithInputs() {
        constexpr double ProfileDelay = 3; // seconds
        // Each field is parsed by itself, and one that is blank or not a whole number goes out as
        // an empty optional; the request is sent in any case. The 64-bit type lets a balance above
        // 2147483647 through, which the default of ParseWhole would refuse.
        _requestService->SendEditUserDataRequest(ParseWhole<int64_t>(_levelInput->Value()),
                                                 ParseWhole<int64_t>(_xpInput->Value()),
                                                 ParseWhole<int64_t>(_balanceInput->Value()));
        // Starts from the moment of sending, not from an answer, so it runs whether or not the
        // server took the change.
        After(*this, ProfileDelay, [this] { _balanceManager->CatchUp(); }); // a profile that a machine heeds too
    }

private:
    Ref<TextInput> _levelInput, _xpInput, _balanceInput;
    Injected<IBalanceManager> _balanceManager;
};
EXPOSE(UpdateUserDataTestToolWindow, TestToolWindow, _levelInput, _xpInput, _balanceInput, UpdateUserDataWithInputs)

class ToggleTesterTestToolWindow : public TestToolWindow {
public:
    // Changes nothing locally. The label follows IsTester, so it turns only when the profile
    // manager reports the new state.
    void ToggleTester() {
        _requestService->SendExtensionRequest(ServerCommands::ToggleTesterMode,
                                              KeyValueObject().Put("device_id", Device::GetFacts().id));
    }

protected:
    void Awake() override {
        _playerProfileManager->IsTester.Subscribe(
            *this, [this](bool isTester) { label->SetText(isTester ? "You are a tester" : "You are not a tester"); });
    }

private:
    Ref<Text> label;
    Injected<IPlayerProfileManager> _playerProfileManager;
};
EXPOSE(ToggleTesterTestToolWindow, TestToolWindow, label, ToggleTester)

class TestToolPlayerSegmentView : public Component {
public:
    // Public because the segments window writes them straight into each row it creates.
    Ref<Text> SegmentIdText, SegmentNameText;
};
EXPOSE(TestToolPlayerSegmentView, Component, SegmentIdText, SegmentNameText)

class UserSegmentsTestToolWindow : public Component {
protected:
    // The rows are a snapshot that is taken each time the window opens. Segments that change while
    // it is shown appear at the next opening. The old rows go first, or each opening would add the
    // whole list again.
    void OnEnable() override {
        Utils_GameObjects::KillAllChildren(*_scrollViewContent);
        for (const PlayerSegment& segment : _playerProfileManager->Segments) {
            auto& row = Instantiate(*_testToolPlayerSegmentPrefab, {_scrollViewContent.Get()});
            row.SegmentIdText->SetText(std::to_string(segment.Id));
            row.SegmentNameText->SetText(segment.Name);
        }
    }

private:
    Ref<SceneObject> _scrollViewContent;
    Ref<TestToolPlayerSegmentView> _testToolPlayerSegmentPrefab;
    Injected<IPlayerProfileManager> _playerProfileManager;
};
EXPOSE(UserSegmentsTestToolWindow, Component, _scrollViewContent, _testToolPlayerSegmentPrefab)

class UpdateWabWtbTestToolWindow : public TestToolWindow {
public:
    void UpdateWabWtbDataWithInputs() {
        // Both values must parse, or nothing is sent: with "12" and "x" the second is empty and
        // the request is left out. A typed 0 does count, since the test is for a value being
        // there, not for its being other than zero.
        const auto wab = ParseWhole(_wabInput->Value()), wtb = ParseWhole(_wtbInput->Value());
        if (wab && wtb) _requestService->SendWabWtbData(*wab, *wtb);
    }

private:
    Ref<TextInput> _wabInput, _wtbInput;
};
EXPOSE(UpdateWabWtbTestToolWindow, TestToolWindow, _wabInput, _wtbInput, UpdateWabWtbDataWithInputs)

class EconomyDataWindow : public TestToolWindow {
public:
    // Only asks. The answer arrives through the subscription made in OnEnable, which hands it to
    // Show.
    void GetEconomyData() { _requestService->GetEconomyData(); }
    void UpdateWabWtbDhDataWithInputs() {
        const auto wab = ParseWhole(_wabBucketData->Value()), wtb = ParseWhole(_wtbBucketData->Value()),
                   dh = ParseWhole(_dhBucketData->Value());
        // Sent as a set of three or not at all, so a half-filled window can't change one bucket
        // alone.
        if (wab && wtb && dh) _requestService->SendWabWtbDhData(*wab, *wtb, *dh);
    }

protected:
    void OnEnable() override {
        // Owned by _whileShown instead of the window itself, so that it ends with each closing.
        // Tied to the window, every opening would add one more subscription and Show would run
        // several times for one answer.
        _responses->OnReceived().Subscribe(_whileShown, [this](const EconomyDataResponse& data) { Show(data); });
    }
    void OnDisable() override { _whileShown.EndOwned(); }

private:
    // Writes the buckets into the same inputs that the update reads, each with a label before the
    // number, while the stats go to plain texts.
    void Show(const EconomyDataResponse& data) {
        _wabBucketData->SetValue(fmt::format("WAB Bucket: {}", data.Buckets.Wab));
        _wtbBucketData->SetValue(fmt::format("WTB Bucket: {}", data.Buckets.Wtb));
        _dhBucketData->SetValue(fmt::format("DH Bucket: {}", data.Buckets.Dh));
        _wabEconomyStats->SetText(fmt::format("WAB Stats: {}", data.EconomyStats.Wab));
        _wtbEconomyStats->SetText(fmt::format("WTB Stats: {}", data.EconomyStats.Wtb));
        _dhEconomyStats->SetText(fmt::format("DH Stats: {}", data.EconomyStats.Dh));
    }

    Ref<TextInput> _wabBucketData, _wtbBucketData, _dhBucketData;
    Ref<Text> _wabEconomyStats, _wtbEconomyStats, _dhEconomyStats;
    Injected<IResponseService<EconomyDataResponse>> _responses;
    // Holds what must last only from OnEnable to OnDisable. It is emptied with EndOwned and used
    // again at the next opening.
    Owner _whileShown;
};
EXPOSE(EconomyDataWindow, TestToolWindow, _wabBucketData, _wtbBucketData, _dhBucketData, _wabEconomyStats,
       _wtbEconomyStats, _dhEconomyStats, GetEconomyData, UpdateWabWtbDhDataWithInputs)

}
