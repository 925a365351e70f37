// The week's boxes, and the lists of rewards in them and in the screen's popups.
#include "app/core/texts/NumberExtensions.h"
#include "app/features/wot/WOTManager.h"
#include "runtime/assets/Config.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

// The three looks of one day's box; WOTDailyRewardBox::ShowState picks among them.
struct DailyBoxIconSet {
    Asset<Sprite> ImageDefault, ImageActive, ImageCollected;
};
JSON_FIELDS(DailyBoxIconSet, JSON_KEYS(DailyBoxIconSet, ImageDefault, ImageActive, ImageCollected))

struct DailyBoxIconsConfig {
    // Ordered by day of the week: day 1 is entry 0.
    std::vector<DailyBoxIconSet> DailyImages;
};
JSON_FIELDS(DailyBoxIconsConfig, JSON_KEYS(DailyBoxIconsConfig, DailyImages))

struct StandardRewardsIconsConfig {
    // Gives null for an identifier that is none of these four, and ShowIcon then looks for a
    // downloaded picture.
    Asset<Sprite> Find(std::string_view identifier) const {
        if (identifier == WOTReward::Cash) return Cash;
        if (identifier == WOTReward::VIPPoint) return VIPPoint;
        if (identifier == WOTReward::BlastPick) return BlastPick;
        return identifier == WOTReward::LotteryTicket ? LotteryTicket : nullptr;
    }

    Asset<Sprite> Cash, VIPPoint, LotteryTicket, BlastPick;
};
JSON_FIELDS(StandardRewardsIconsConfig, JSON_KEYS(StandardRewardsIconsConfig, Cash, VIPPoint, LotteryTicket, BlastPick))

struct WedgeIconsConfig {}; // wedges have their pictures in their template

}

template <>
struct Runtime::AssetType<App::DailyBoxIconsConfig> : ConfigAsset<App::DailyBoxIconsConfig> {};
template <>
struct Runtime::AssetType<App::StandardRewardsIconsConfig> : ConfigAsset<App::StandardRewardsIconsConfig> {};

namespace App {

// One reward in a list, with a picture, an amount and a gray look once its day is done. Bundled
// sprites and downloaded pictures have an image each, and only one of the two is active after
// SetReward.
class WOTRewardsListItem : public Component {
public:
    void SetReward(const WOTReward& reward, std::optional<int> relatedDay) {
        if (relatedDay) TurnGrayWith(*relatedDay);
        ShowIcon(reward.IconIdentifier);
        if (reward.Amount) _amount->SetText(NumberExtensions::FormatWithThousandsSuffix(*reward.Amount));
        // An empty optional compares as less than any number, so a missing amount hides the text
        // just as 1 does; 5 is shown.
        _amount->Object().SetActive(reward.Amount > 1);
    }

private:
    void Awake() override {
        // For items that get their day from their own settings and not through SetReward.
        if (_isHandledManually) TurnGrayWith(_manualDay);
    }

    void TurnGrayWith(int day) {
        // The new flag alone does not decide, as IsDone also knows the passed days. With today as
        // day 3, day 2 is gray, day 3 turns gray once collected, and day 4 keeps its colour.
        _wotManager->IsTodayCollected.Subscribe(*this, [this, day] {
            // Both images are treated, since either may be the one on show.
            for (Drawable* part : std::initializer_list<Drawable*>{_icon.Get(), _iconRawImage.Get()}) {
                part->SetEffect(Effect::Gray);
                part->SetEffectAmount(_wotManager->IsDone(day) ? 1 : 0);
            }
        });
    }

    void ShowIcon(const std::string& identifier) {
        const Asset<Sprite> standard = _standardIconsConfig->Find(identifier);
        // A bundled sprite wins over a downloaded one. When there is neither, _icon stays active
        // with the sprite it already has.
        const bool isDynamic = !standard && _wotManager->DynamicAssetUrls.contains(identifier);
        _icon->Object().SetActive(!isDynamic);
        _iconRawImage->Object().SetActive(isDynamic);
        if (standard) _icon->SetSprite(standard);
        if (isDynamic) _wotManager->ShowDynamicAsset(identifier, *_iconRawImage, false);
    }

    bool _isHandledManually = false;
    int _manualDay = 0;
    Ref<Image> _icon, _iconRawImage;
    Ref<Text> _amount;
    Asset<StandardRewardsIconsConfig> _standardIconsConfig;
    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTRewardsListItem, Component, _isHandledManually, _manualDay, _icon, _iconRawImage, _amount,
       _standardIconsConfig)

class WOTRewardsList : public Component {
public:
    // With a related day they turn gray once that is done.
    void SetRewards(const WOTRewards& rewards, std::optional<int> relatedDay = std::nullopt) {
        // New items join those already under this object; nothing is removed, so a second call
        // adds to the first.
        const Placement here{.parent = &Object(), .container = _container.Get()};
        for (const WOTReward& reward : rewards) {
            // Comparing addresses finds the first reward, so separators stand only between items:
            // three rewards get two. The loop variable must stay a reference, as a copy would
            // never have the first one's address.
            if (_separatorPrefab && &reward != &rewards.front()) Instantiate(*_separatorPrefab, here);
            Instantiate(*rewardsListItemPrefab, here).SetReward(reward, relatedDay);
        }
    }

private:
    void Awake() override {
        // The weekly setting wins if both are on. With neither, the list waits for a call to
        // SetRewards.
        if (_autofillTodaysWeekly)
            SetTodayRewards();
        else if (_autofillTodaysMonthly)
            SetMonthlyRewards();
    }
    // The day is passed twice: first to choose the rewards, then to turn them gray once it is
    // done.
    void SetTodayRewards() { SetRewards(_wotManager->RewardsOf(_wotManager->DayOfWeek), _wotManager->DayOfWeek); }
    // No related day is given, so the monthly gift never turns gray here. Without a gift the list
    // stays empty.
    void SetMonthlyRewards() { SetRewards(_wotManager->TodaysMonthlyRewards.value_or(WOTRewards())); }

    bool _autofillTodaysWeekly = false, _autofillTodaysMonthly = false;
    Ref<WOTRewardsListItem> rewardsListItemPrefab;
    Ref<Image> _separatorPrefab;
    Injected<WOTManager> _wotManager;
    Injected<Container> _container;
};
EXPOSE(WOTRewardsList, Component, _autofillTodaysWeekly, _autofillTodaysMonthly, rewardsListItemPrefab,
       _separatorPrefab, SetTodayRewards, SetMonthlyRewards)
OPTIONAL_REFERENCES(WOTRewardsList, _separatorPrefab)

class WOTDailyRewardBox : public Component {
    void Awake() override {
        // Has to come first, as both the rewards and the state below depend on the day.
        if (_useCurrentDay) _dayOfWeek = _wotManager->DayOfWeek;
        Object().GetInChildren<WOTRewardsList>(true)->SetRewards(_wotManager->RewardsOf(_dayOfWeek), _dayOfWeek);
        _wotManager->IsTodayCollected.Subscribe(*this, [this] { ShowState(); });
    }

    void ShowState() {
        // Days count from 1 and the list from 0, so day 3 takes entry 2; at() throws when the
        // config has no such entry.
        const DailyBoxIconSet& images = _iconsConfig->DailyImages.at(std::size_t(_dayOfWeek - 1));
        // Done comes before active, so today's box goes from active to collected. On day 3, before
        // collecting, box 2 is collected, box 3 active and box 4 default.
        const bool isDone = _wotManager->IsDone(_dayOfWeek), isActive = !isDone && _dayOfWeek == _wotManager->DayOfWeek;
        _background->SetSprite(isDone ? images.ImageCollected : isActive ? images.ImageActive : images.ImageDefault);
        // Follows the sprite change, because the size is taken from the new sprite.
        _background->SetNativeSize();
        if (_greenTick) _greenTick->SetActive(isDone);
        if (_activeEffect) _activeEffect->SetActive(isActive);
    }

    bool _useCurrentDay = false;
    int _dayOfWeek = 1;
    Asset<DailyBoxIconsConfig> _iconsConfig;
    Ref<Image> _background;
    Ref<SceneObject> _greenTick, _activeEffect;
    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTDailyRewardBox, Component, _useCurrentDay, _dayOfWeek, _iconsConfig, _background, _greenTick, _activeEffect)
OPTIONAL_REFERENCES(WOTDailyRewardBox, _greenTick, _activeEffect)

}
