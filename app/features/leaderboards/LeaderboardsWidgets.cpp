/*
 * Fills the rows, rewards, countdowns, tabs and goal text of the leaderboards, either from the
 * boards that LeaderboardsManager publishes or from the summary that the surrounding screen
 * carries. In Start a place's view unpacks the summary once, follows one board so that each new
 * value repaints it, or stays idle until somebody else calls Unpack. Unpack then picks an entry or
 * a prize, by the player's own place or a fixed one, and writes it into the elements that the
 * template has. Timers, tabs and the goal text subscribe to the manager by themselves.
 */
#include "app/features/leaderboards/LeaderboardsWidgets.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/core/texts/Utils_Strings.h"
#include "app/ui/images/GuestFace.h"
#include "app/ui/screens/ScreenBase.h"
#include "app/ui/widgets/NumberAnimator.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

namespace {

// Positions count from 1, so 3 still gets gold and 4 is the first place that doesn't.
constexpr int64_t LastOnPodium = 3;
constexpr Color Gold{254 / 255.f, 231 / 255.f, 73 / 255.f};

std::string Short(double amount) {
    static constexpr std::string_view suffixes[] = {"", "K", "M", "B", "T", "Q"};
    return NumberExtensions::FormatWithThousandsSuffix(amount, 1000, suffixes);
}

}

// Where no ancestor is such a screen, callers get a default-built summary instead of a null to
// check for. The static keeps that reference valid after the return.
const GetLeaderboardSummaryResponse& SummaryAround(const SceneObject& object) {
    static const GetLeaderboardSummaryResponse none;
    const auto* screen = object.GetInParents<ScreenWith<GetLeaderboardSummaryResponse>>();
    return screen ? screen->ScreenParameter : none;
}

EXPOSE(LeaderboardsBaseUI, Component, _dataSource, _useCurrentPlayer, _position)

void LeaderboardsBaseUI::Start() {
    using enum LeaderboardsUIDataSource;
    if (_dataSource == Manual) return;
    // A summary is read once and not followed. Names stay real, and scores are written out with
    // commas.
    if (_dataSource == SummaryData) return Unpack(SummaryAround(Object()), true, false);
    LeaderboardsManager& manager = *_leaderboardsManager;
    auto& boards = _dataSource == ActiveBoard  ? manager.CurrentActiveBoard
                   : _dataSource == DailyBoard ? manager.CurrentDailyBoard
                                               : manager.CurrentWeeklyBoard;
    // Null boards are skipped, so the view keeps its last content until the next real one. Here
    // the player's own row reads YOU and scores are shortened.
    boards.WhereNotNull().Subscribe(*this, [this](const SharedLeaderboard& board) { Unpack(*board, false, true); });
}

EXPOSE(LeaderboardsRowUI, LeaderboardsBaseUI, CanvasGroup, _place1, _place2, _place3, _placeOther, _placeOtherPlayer,
       _backgroundCurrentUser, _backgroundTopThree, _backgroundOthers, _currentUserDecal, _contentParent, _background,
       _positionHole, _avatarImage, _avatarRawImage, _positionLabel, _nameLabel, _scoreLabel)
OPTIONAL_REFERENCES(LeaderboardsRowUI, CanvasGroup, _currentUserDecal, _contentParent, _background, _positionHole,
                    _avatarImage, _avatarRawImage, _positionLabel, _nameLabel, _scoreLabel)

void LeaderboardsRowUI::Unpack(const LeaderboardBaseData& data, bool showPlayerName, bool formatScore) {
    // If the lookup finds no entry, the row keeps what it showed before.
    if (const auto* entry = _useCurrentPlayer ? data.OwnEntry() : data.EntryAt(_position))
        RefreshUI(*entry, showPlayerName, formatScore);
}

void LeaderboardsRowUI::RefreshUI(const LeaderboardResponseEntry& entry, bool showPlayerName, bool formatScore) {
    const bool isOnPodium = entry.Position <= LastOnPodium;
    if (_positionLabel) _positionLabel->SetText(std::to_string(entry.Position));
    if (_nameLabel) _nameLabel->SetText(entry.IsCurrentUser && !showPlayerName ? "YOU" : entry.Name);
    if (_scoreLabel) {
        _scoreLabel->SetText(formatScore ? Short(entry.Score) : NumberExtensions::FormatWithCommas(entry.Score));
        _scoreLabel->SetColor(isOnPodium ? Gold : Color::White());
    }
    // The player's own row wins over the podium: at place 2 it gets the current user's background,
    // not the top three's, though its score is still gold.
    if (_background)
        _background->SetSprite(entry.IsCurrentUser ? _backgroundCurrentUser
                               : isOnPodium        ? _backgroundTopThree
                                                   : _backgroundOthers);
    if (_currentUserDecal) _currentUserDecal->SetActive(entry.IsCurrentUser);
    if (_positionHole) ShowBadge(entry);
    ShowAvatar(entry);
}

// The flag is set even if the template has no content parent, so it can be relied on apart from
// what is visible.
void LeaderboardsRowUI::ShowContent(bool show) {
    if (_contentParent) _contentParent->SetActive(show);
    ReplacedWithStickyRow = !show;
}

void LeaderboardsRowUI::ShowBadge(const LeaderboardResponseEntry& entry) {
    // Needs _positionHole, which RefreshUI checks before the call. A medal sprite that isn't set
    // counts as no medal, so such a place falls back to the plain badge with its number.
    const Asset<Sprite> medal = entry.Position == 1   ? _place1
                                : entry.Position == 2 ? _place2
                                : entry.Position == 3 ? _place3
                                                      : nullptr;
    _positionHole->SetSprite(medal ? medal : entry.IsCurrentUser ? _placeOtherPlayer : _placeOther);
    _positionHole->SetNativeSize();
    // Set both ways because rows are reused: one that moves from place 3 to place 4 gets its
    // number back.
    if (_positionLabel) _positionLabel->Object().SetActive(!medal);
}

// A picture that comes late must not land on the row's next player.
void LeaderboardsRowUI::ShowAvatar(const LeaderboardResponseEntry& entry) {
    // Repaints with an entry that looks the same keep the picture and any load under way, so a
    // board update doesn't start the download again.
    if (_avatarOf && _avatarOf->LooksSameAs(entry)) return;
    // Must be set before the load starts, since the callback compares its own entry with this one.
    _avatarOf = entry;
    // Ends only what ShowGuestFace started under this owner. A web picture still on its way is
    // turned away in the callback instead.
    _avatarLoad.EndOwned();
    // A missing id and 0 both mean no built-in face, and the web address is tried next.
    const bool isBuiltIn = entry.AvatarId.value_or(0) > 0;
    if (_avatarImage) _avatarImage->Object().SetActive(isBuiltIn);
    // Hidden until its own picture arrives, so the face of the row's last player doesn't stay
    // beside a new name. Without a usable address it remains hidden.
    if (_avatarRawImage) _avatarRawImage->Object().SetActive(false);
    if (isBuiltIn) {
        if (_avatarImage) ShowGuestFace(*_avatarImage, std::to_string(*entry.AvatarId), _avatarLoad);
    } else if (_avatarRawImage && Utils_Strings::IsWebAddress(entry.AvatarURL)) {
        // The entry is captured by value, because the caller's reference may be gone when the
        // picture comes.
        auto show = [this, entry](std::shared_ptr<Texture> picture) {
            if (!picture || !_avatarOf->LooksSameAs(entry)) return;
            _avatarRawImage->SetTexture(std::move(picture));
            _avatarRawImage->Object().SetActive(true);
        };
        _imageDownloadManager->LoadTexture(entry.AvatarURL, Bound(*this, show), true);
    }
}

class LeaderboardsRewardUI : public LeaderboardsBaseUI {
public:
    // The name and format flags have no bearing on a prize. It is looked up by position alone, so
    // no entry has to be found first.
    void Unpack(const LeaderboardBaseData& data, bool, bool) override {
        constexpr float RollUpTime = 2;
        if (!_scoreLabel) return;
        const double prize = data.PrizeFor(_useCurrentPlayer ? data.OwnPosition() : _position);
        // Rolls up only if the flag is set and the label carries an animator. As each new board
        // value unpacks again, the roll then starts over from 0.
        if (auto* animator = _scoreLabel->Get<NumberAnimator>(); animator && _rollUp)
            animator->AnimateTo(0, prize, true, RollUpTime);
        else
            _scoreLabel->SetText(Short(prize));
    }

private:
    bool _rollUp = false;
    Ref<Text> _scoreLabel;
};
EXPOSE(LeaderboardsRewardUI, LeaderboardsBaseUI, _rollUp, _scoreLabel)
OPTIONAL_REFERENCES(LeaderboardsRewardUI, _scoreLabel)

// Counts down to the end of a board.
class LeaderboardsTimer : public Component {
protected:
    // Subclasses choose their board here. Awake asks once, so the choice must not depend on
    // anything that changes later.
    virtual const Property<SharedLeaderboard>& Board() { return _leaderboardsManager->CurrentActiveBoard; }

    Injected<LeaderboardsManager> _leaderboardsManager;

private:
    void Awake() override {
        _timeLabel = Get<Text>();
        Board().WhereNotNull().Subscribe(*this, [this](const SharedLeaderboard& board) {
            // The time left counts from the board's arrival. Fixing an end time at once lets
            // Update count down without further news from the manager.
            _endTime = Saturating::FromNow<std::chrono::milliseconds>(board->TimeLeftMilis);
        });
    }

    void Update() override {
        // Rounds down to whole seconds: 1500 ms left shows 1 and 999 ms shows 0. Half a second
        // past the end gives -1, which is raised to 0.
        const int64_t left =
            std::max<int64_t>(std::chrono::floor<std::chrono::seconds>(_endTime - Time::UtcNow()).count(), 0);
        // Stores the new value and compares the old one, so the text is rebuilt once a second and
        // not on each frame.
        if (std::exchange(_shownSeconds, left) != left)
            _timeLabel->SetText(Utils_TimeFormatting::ToDaytime(double(left)));
    }

    Ref<Text> _timeLabel;
    decltype(Time::UtcNow()) _endTime;
    // Update never produces -1, so its first run writes the label in any case.
    int64_t _shownSeconds = -1;
};
EXPOSE(LeaderboardsTimer, Component)

class LeaderboardsDailyTimer : public LeaderboardsTimer {
    const Property<SharedLeaderboard>& Board() override { return _leaderboardsManager->CurrentDailyBoard; }
};
EXPOSE(LeaderboardsDailyTimer, LeaderboardsTimer)

class LeaderboardsWeeklyTimer : public LeaderboardsTimer {
    const Property<SharedLeaderboard>& Board() override { return _leaderboardsManager->CurrentWeeklyBoard; }
};
EXPOSE(LeaderboardsWeeklyTimer, LeaderboardsTimer)

class LeaderboardsTab : public Component {
public:
    // Only the two targets are switched here. The tab's own visuals follow ActiveType through the
    // subscription in Awake.
    void SelectTab() {
        Log::Info("LeaderboardsTab: Switch LB tabs");
        _leaderboardsManager->SwitchBoardType(_leaderboardType);
        _showTarget->SetActive(true);
        _hideTarget->SetActive(false);
    }
    // The highlight goes out through the subscription in Awake, which sees the property change.
    void CleanNotifications() { _leaderboardsManager->HasNewContent(_leaderboardType).Set(false); }

private:
    void Awake() override {
        _leaderboardsManager->HasNewContent(_leaderboardType).Subscribe(*this, [this](bool isNew) {
            _changesHighlight->SetActive(isNew);
        });
        _leaderboardsManager->ActiveType.Subscribe(*this, [this](LeaderboardType type) {
            _activeVisuals->SetActive(type == _leaderboardType);
            _inactiveVisuals->SetActive(type != _leaderboardType);
            // Hides the highlight but leaves HasNewContent as it is; CleanNotifications is what
            // resets that.
            if (type == _leaderboardType) _changesHighlight->SetActive(false);
        });
    }

    Injected<LeaderboardsManager> _leaderboardsManager;
    LeaderboardType _leaderboardType = LeaderboardType::Daily;
    Ref<SceneObject> _activeVisuals, _inactiveVisuals, _changesHighlight, _showTarget, _hideTarget;
};
EXPOSE(LeaderboardsTab, Component, _leaderboardType, _activeVisuals, _inactiveVisuals, _changesHighlight, _showTarget,
       _hideTarget, SelectTab, CleanNotifications)

class LeaderboardsBoardGoal : public Component {
    void Start() override {
        _leaderboardsManager->CurrentActiveBoard.WhereNotNull().Subscribe(
            *this, [this](const SharedLeaderboard& board) { Get<Text>()->SetText(board->MissionDescription); });
    }

    Injected<LeaderboardsManager> _leaderboardsManager;
};
EXPOSE(LeaderboardsBoardGoal, Component)

}
