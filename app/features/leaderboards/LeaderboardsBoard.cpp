/*
 * Draws one board with a fixed set of rows and animates it from each state to the next. At the
 * start it lays out the previous standings, if there are any, and then follows the current ones.
 * Each board passes through Show: rows that hold a player claim that player's new entry first,
 * free rows take what is left, and then the drawing order and the sticky row are settled. The list
 * of unclaimed entries is handed from step to step and shrinks on the way, so the order of the
 * steps matters.
 */
#include "app/core/shortcuts/Saturating.h"
#include "app/features/leaderboards/LeaderboardsWidgets.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/ui/ScrollView.h"

namespace App {

namespace {

constexpr float SlideTime = 1, FadeTime = 0.5f, Stagger = 0.05f, ScrollDelay = 0.2f, LookAtPrevious = 1; // seconds
// Heights no further apart than this count as equal, so that rounding alone starts no climb,
// scroll or move.
constexpr float Unmoved = 0.001f;

// Heights of the sticky row: at rest, and over the last row and the three above it.
constexpr float DefaultStickyRowPositionY = -480, PositionOffset = 546.6671752929688f;
// The index is the number of rows below the player's: 0 gives about -263.3, and each further row
// lies 90 higher, up to about 6.7 for index 3.
constexpr float LowerRankYPositionMapping[] = {PositionOffset - 810, PositionOffset - 720, PositionOffset - 630,
                                               PositionOffset - 540};

template <class... A>
void LogRows(fmt::format_string<A...> text, A&&... arguments) {
    Log::Info("LeaderboardsBoard: Rows: {}", fmt::format(text, std::forward<A>(arguments)...));
}

}

// The top places of one board. Rows slide as their players climb and fall, and the sticky row keeps the player in view.
class LeaderboardsBoard : public Component {
    using Entry = LeaderboardResponseEntry;
    // The number belongs to the row and not to the rank: it sets the first place and the stagger
    // of the fades, while row 0 may later show rank 5. A slot without an entry is free to be
    // filled.
    struct Slot {
        int number = 0;
        Ref<LeaderboardsRowUI> row;
        std::optional<Entry> entry;
        TweenHandle slide, fadeIn;
    };

    void Awake() override;
    void CreateRows();
    void FollowCurrentBoard();

    void Show(const LeaderboardResponseBoard& board, bool fade);
    void MoveRow(Slot& slot, std::vector<Entry>& left, bool fade);
    void FillRow(Slot& slot, std::vector<Entry>& left, bool fade);
    float Take(Slot& slot, std::vector<Entry>& left,
               std::vector<Entry>::iterator entry); // the height that it is due at
    void SortRows();
    void ScrollToPlayer(const Slot& slot, float way);
    bool NeedsSticky(const Slot& slot) const;

    void UpdateSticky(int64_t ownPosition, int64_t rowCount, bool fade);
    // The pointer leads into _slots, which must therefore not grow once CreateRows is done.
    Routine SetLowerRankRowAsSticky(Slot* slot, int64_t rowCount, double delay);
    void ShowSticky(float height);
    void HideSticky(float delay);
    void SetNewFarRowPosition(float height);

    static TweenHandle Fade(LeaderboardsRowUI& row, float alpha, float delay) {
        return Tween::Fade(*row.CanvasGroup, alpha, FadeTime).SetDelay(delay).SetEase(Ease::InOutCubic);
    }

    Injected<LeaderboardsManager> _leaderboardsManager;

    LeaderboardType _leaderboardType = LeaderboardType::Daily;
    Ref<LeaderboardsRowUI> _leaderboardsRowPrefab, _farPositionPlayerRow;
    Ref<ScrollView> _scrollRect;
    // The sticky row is for ranks beyond the first number: with 7, rank 7 does without it and rank
    // 8 gets it.
    int32_t _autoScrollMinPosition = 7, _maxRows = 10;
    float _autoScrollDuration = 1;

    std::vector<Slot> _slots;
    float _rowSize = 0;
    // Reset by each Show. It limits a board to one automatic scroll and makes the sticky row wait
    // for it.
    bool _scrolledDown = false;
    int _stickySlot = 0; // whose content the sticky row took last
    RoutineHandle _sticking;
    TweenHandle _stickyFade;
};
EXPOSE(LeaderboardsBoard, Component, _leaderboardType, _leaderboardsRowPrefab, _farPositionPlayerRow, _scrollRect,
       _autoScrollMinPosition, _autoScrollDuration, _maxRows)

void LeaderboardsBoard::Awake() {
    CreateRows();
    _farPositionPlayerRow->Object().SetActive(false);
    const SharedLeaderboard previous = _leaderboardsManager->PreviousBoard(_leaderboardType).Value();
    if (!previous) return FollowCurrentBoard();
    // Without fades the old standings are there at once, and a second later the current ones set
    // the rows sliding from them.
    Show(*previous, false);
    After(*this, LookAtPrevious, [this] { FollowCurrentBoard(); });
}

void LeaderboardsBoard::CreateRows() {
    _rowSize = _leaderboardsRowPrefab->Object().Size().y;
    SceneObject& column = _scrollRect->Content();
    for (SceneObject* child : column.Children())
        child->Destroy();
    for (int number = 0; number < _maxRows; ++number) {
        LeaderboardsRowUI& row = Instantiate(*_leaderboardsRowPrefab, {&column});
        // A row has no entry yet, so it must not be seen until FillRow shows it.
        row.CanvasGroup->SetAlpha(0);
        // Row n starts where rank n + 1 belongs, by the same measure as in Take: with rows 90
        // high, row 3 lies at -270.
        row.Object().SetAnchoredPosition({0, -_rowSize * float(number)});
        _slots.push_back({.number = number, .row = &row});
        LogRows("Created a row {} with alpha 0", number);
    }
}

void LeaderboardsBoard::FollowCurrentBoard() {
    // The property is empty until an answer has come, and Show needs a real board.
    _leaderboardsManager->CurrentBoard(_leaderboardType)
        .WhereNotNull()
        .Subscribe(*this, [this](const SharedLeaderboard& board) { Show(*board, true); });
}

// --- rows

void LeaderboardsBoard::Show(const LeaderboardResponseBoard& board, bool fade) {
    // A copy, because the rows move entries out of it and erase them, while the board is shared
    // with others.
    std::vector<Entry> left = board.Entries;
    std::erase_if(left, [this](const Entry& entry) { return entry.Position > _maxRows; });
    // Counted before the rows empty the list. Ranks beyond _maxRows are gone by now, so the column
    // is only as high as the rows shown.
    const int64_t rowCount = std::ssize(left);
    SceneObject& column = _scrollRect->Content();
    column.SetSize({column.Size().x, _rowSize * float(rowCount)});

    _scrolledDown = false;
    LogRows("Started processing existing row entries");
    // This pass must be over before free rows are filled. Otherwise a free row could take the
    // entry of a player whom a later row already shows, and that player would jump instead of
    // slide. Rows let go here can be filled again in the next pass.
    for (Slot& slot : _slots)
        if (slot.entry) MoveRow(slot, left, fade);
    LogRows("Started processing null row entries");
    for (Slot& slot : _slots)
        if (!slot.entry && !left.empty()) FillRow(slot, left, fade);
    SortRows();
    UpdateSticky(board.OwnPosition(), rowCount, fade);
}

void LeaderboardsBoard::MoveRow(Slot& slot, std::vector<Entry>& left, bool fade) {
    const auto match =
        std::find_if(left.begin(), left.end(), [&](auto& entry) { return entry.LooksSameAs(*slot.entry); });
    if (match == left.end()) {
        slot.entry.reset();
        // A fade-in still under way would work against the fade-out.
        slot.fadeIn.Stop();
        if (fade)
            Fade(*slot.row, 0, float(slot.number) * Stagger);
        else
            slot.row->CanvasGroup->SetAlpha(0);
        return LogRows("Started DOFade to 0 for row group {}", slot.number);
    }
    SceneObject& row = slot.row->Object();
    // Heights grow downwards into the negative, so a climb gives a positive way: with rows 90
    // high, from rank 5 to rank 3 it is -180 - (-360) = 180. Only a climb sets off the animation;
    // a fall just slides.
    const float height = Take(slot, left, match), way = height - row.AnchoredPosition().y;
    if (way > Unmoved) {
        row.Get<Animator>()->SetTrigger("scoreup");
        LogRows("Triggered scoreup animation for row transform {}", slot.number);
    }
    slot.slide = Tween::MoveAnchored(row, {0, height}, SlideTime).SetEase(Ease::InOutCubic);
    LogRows("Started DOAnchorPosY for row transform {}", slot.number);
    ScrollToPlayer(slot, way);
}

void LeaderboardsBoard::FillRow(Slot& slot, std::vector<Entry>& left, bool fade) {
    SceneObject& row = slot.row->Object();
    const float height = Take(slot, left, left.begin());
    // The way has to be measured before the row is put in its new place, or it would always be 0.
    ScrollToPlayer(slot, height - row.AnchoredPosition().y);
    row.SetAnchoredPosition({0, height});
    // The first half second leaves room for a fade-out begun by MoveRow in the same Show: row 4
    // fades out from 0.2 to 0.7 seconds, and its fade-in starts at 0.7.
    if (fade)
        slot.fadeIn = Fade(*slot.row, 1, FadeTime + float(slot.number) * Stagger);
    else
        slot.row->CanvasGroup->SetAlpha(1);
    LogRows("Started DOFade to 1 for row group {}", slot.number);
}

float LeaderboardsBoard::Take(Slot& slot, std::vector<Entry>& left, std::vector<Entry>::iterator entry) {
    // The entry is moved out before the erase, which makes the iterator invalid.
    slot.entry = std::move(*entry);
    left.erase(entry);
    slot.slide.Stop();
    slot.row->RefreshUI(*slot.entry, false, true);
    // Rank 1 lies at 0 and rank 4 three rows below. The saturating difference keeps an extreme
    // rank from overflowing.
    return -_rowSize * float(std::min<int64_t>(Saturating::Difference(slot.entry->Position, 1), _maxRows));
}

// Better places are drawn over worse ones while rows cross.
void LeaderboardsBoard::SortRows() {
    // Each row is put before those handled earlier, so ranks 1, 2, 3 end up as children 3, 2, 1,
    // and the best is drawn last.
    for (int64_t position = 1; position <= _maxRows; ++position)
        for (Slot& slot : _slots)
            if (slot.entry && slot.entry->Position == position) slot.row->Object().SetAsFirstSibling();
}

void LeaderboardsBoard::ScrollToPlayer(const Slot& slot, float way) {
    // The exchange comes last, so the flag is set only when a scroll really starts, and a second
    // call in the same Show stops here.
    if (std::abs(way) <= Unmoved || !NeedsSticky(slot) || std::exchange(_scrolledDown, true)) return;
    Tween::Value(*this, _scrollRect->NormalizedPosition().y, 0, _autoScrollDuration,
                 [this](float y) { _scrollRect->SetVerticalPosition(y); })
        .SetDelay(ScrollDelay)
        .SetEase(Ease::InOutCubic);
    LogRows("Started autoscroll to 0");
}

bool LeaderboardsBoard::NeedsSticky(const Slot& slot) const {
    return slot.entry && slot.entry->IsCurrentUser && slot.entry->Position > _autoScrollMinPosition;
}

// --- the sticky row

void LeaderboardsBoard::UpdateSticky(int64_t ownPosition, int64_t rowCount, bool fade) {
    const float delay = fade ? FadeTime : 0;
    // A routine left from the board before would place the sticky row by an outdated row count.
    _sticking.Stop();
    for (Slot& slot : _slots) {
        if (NeedsSticky(slot)) {
            _sticking = StartRoutine(SetLowerRankRowAsSticky(&slot, rowCount, _scrolledDown ? _autoScrollDuration : 0));
        } else if (slot.row->ReplacedWithStickyRow && slot.entry) {
            // This row had given its content to the sticky row and no longer needs it, so the
            // content returns and fades in from nothing.
            slot.row->CanvasGroup->SetAlpha(0);
            slot.row->ShowContent(true);
            slot.fadeIn.Stop();
            slot.fadeIn = Fade(*slot.row, 1, delay);
            LogRows("SetLowerRankRowAsSticky: Started DOFade to 1 for row group {} (for inactive row)", slot.number);
        }
    }
    // With the usual limits, rank 11 and beyond has no row and gets the resting height, and up to
    // 7 the sticky row goes, also for 0, a player not listed. Ranks 8 to 10 match neither case, as
    // the routine started above looks after them.
    if (ownPosition > _maxRows)
        ShowSticky(DefaultStickyRowPositionY);
    else if (ownPosition <= _autoScrollMinPosition)
        HideSticky(delay);
}

Routine LeaderboardsBoard::SetLowerRankRowAsSticky(Slot* slot, int64_t rowCount, double delay) {
    if (delay > 0) co_await Seconds(delay);
    _stickySlot = slot->number;
    // Of 10 rows, rank 9 has one below it, which picks the second height, about -173.3. Anything
    // beyond three rows below is held at the topmost height.
    const int64_t rowsBelow = Saturating::Difference(std::min<int64_t>(rowCount, _maxRows), slot->entry->Position);
    ShowSticky(LowerRankYPositionMapping[std::clamp<int64_t>(rowsBelow, 0, std::ssize(LowerRankYPositionMapping) - 1)]);
    if (slot->row->ReplacedWithStickyRow) co_return;
    LogRows("SetLowerRankRowAsSticky: Show content on far row and hide on row {}", slot->number);
    // The sticky row is up for a frame before the content of the real row goes, so the player does
    // not vanish in between.
    co_await NextFrame();
    slot->row->ShowContent(false);
}

void LeaderboardsBoard::ShowSticky(float height) {
    SetNewFarRowPosition(height);
    // A fade-out still running would lower the alpha again.
    _stickyFade.Stop();
    _farPositionPlayerRow->CanvasGroup->SetAlpha(1);
    _farPositionPlayerRow->Object().SetActive(true);
}

void LeaderboardsBoard::HideSticky(float delay) {
    // Boards keep coming while the row fades, and each would otherwise start the fade anew.
    if (!_farPositionPlayerRow->Object().IsActive() || _stickyFade.IsRunning()) return;
    SetNewFarRowPosition(DefaultStickyRowPositionY);
    _stickyFade =
        Fade(*_farPositionPlayerRow, 0, delay).OnComplete([this] { _farPositionPlayerRow->Object().SetActive(false); });
    LogRows("SetLowerRankRowAsSticky: Started DOFade to 0 for _farPositionPlayerRow");
}

void LeaderboardsBoard::SetNewFarRowPosition(float height) {
    SceneObject& row = _farPositionPlayerRow->Object();
    if (std::abs(row.AnchoredPosition().y - height) <= Unmoved) return;
    row.SetAnchoredPosition({row.AnchoredPosition().x, height});
    LogRows("SetLowerRankRowAsSticky: SetNewFarRowPosition for row {}", _stickySlot);
}

}
