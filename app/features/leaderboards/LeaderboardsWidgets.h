// The small views that the leaderboards' screens are made of.
#pragma once

#include "app/features/leaderboards/LeaderboardsManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/assets/Assets.h"
#include "runtime/text/Text.h"
#include "runtime/ui/CanvasGroup.h"
#include "runtime/ui/Image.h"

namespace App {

// Of the screen on which the object stands; there from Start on.
const GetLeaderboardSummaryResponse& SummaryAround(const SceneObject& object);

NAMED_ENUM(LeaderboardsUIDataSource, ActiveBoard, DailyBoard, WeeklyBoard, SummaryData, Manual)

// Shows something of one place on a board: the player's, or a fixed one.
class LeaderboardsBaseUI : public Component {
public:
    virtual void Unpack(const LeaderboardBaseData& data, bool showPlayerName, bool formatScore) = 0;

protected:
    void Start() override;

    LeaderboardsUIDataSource _dataSource = LeaderboardsUIDataSource::ActiveBoard;
    bool _useCurrentPlayer = true;
    int64_t _position = 0;
    Injected<LeaderboardsManager> _leaderboardsManager;
};

// Its template may leave out any of its elements.
class LeaderboardsRowUI : public LeaderboardsBaseUI {
public:
    void Unpack(const LeaderboardBaseData& data, bool showPlayerName, bool formatScore) override;
    void RefreshUI(const LeaderboardResponseEntry& entry, bool showPlayerName, bool formatScore);
    void ShowContent(bool show);

    Ref<Runtime::CanvasGroup> CanvasGroup;
    bool ReplacedWithStickyRow = false;

private:
    void ShowBadge(const LeaderboardResponseEntry& entry);
    void ShowAvatar(const LeaderboardResponseEntry& entry);

    Injected<IImageDownloadManager> _imageDownloadManager;

    Asset<Sprite> _place1, _place2, _place3, _placeOther, _placeOtherPlayer;
    Asset<Sprite> _backgroundCurrentUser, _backgroundTopThree, _backgroundOthers;
    Ref<SceneObject> _currentUserDecal, _contentParent;
    Ref<Image> _background, _positionHole, _avatarImage, _avatarRawImage;
    Ref<Text> _positionLabel, _nameLabel, _scoreLabel;
    std::optional<LeaderboardResponseEntry> _avatarOf;
    Owner _avatarLoad;
};

}
