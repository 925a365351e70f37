// What the server tells at login: nearly every manager starts from it.
#pragma once

#include "app/net/models/LobbyData.h"
#include "app/net/models/WOTDataResponse.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/data/OrderedMap.h"

namespace App {

NAMED_ENUM(ZoneLoginResponse_UpdateRequired, NO_UPDATE, FORCE_UPDATE, SOFT_UPDATE)

struct ZoneLoginResponse_Settings {
    int64_t JackpotPoolIntervalSec = 30;
    std::string LoginParamStub;
    double FacebookSignupBonusCoins = 0;
    int SlotMinLoadTime = 0; // seconds that the machine's loading view stays at least
    int AutoPlayDelay = 0;
};

struct ZoneLoginResponse_Profile {
    bool IsTester = false;
    std::optional<int64_t> DailyWheelTimeLeft;
    int64_t Level = 0;
    double GemsBalance = 0;
    int64_t HourlyBonusCountdown = 0;
    std::string FullName;
    int64_t HourlyBonusIndex = 0;
    int Avatar = 0;
    std::string FBImageLink;
    double Balance = 0;
    int64_t XPPercentage = 0;
    std::string EmailAddress;
};

struct ZoneLoginResponse_Preferences {
    bool SoundEffectsEnabled = false;
    bool MusicEnabled = false;
    bool FullScreen = false;
    bool SpinSpeed = false;
    bool BonusPush = false;
    bool PromoPush = false;
    bool HapticFeedbackEnabled = false;
};

// One page of a promo box in the lobby.
struct PromoBoxData {
    std::string Bg; // the picture's link
    int Action = 0; // what a tap does
    std::string ActionValue;

    bool operator==(const PromoBoxData&) const = default; // the same ones, told again, are no news
};
using PromoBoxes = OrderedMap<std::string, std::vector<PromoBoxData>>;

// The machine whose room still holds the player.
struct ZoneLoginResponse_RoomData {
    int64_t Id = 0;
};

// A bonus that the player missed, offered again.
struct ZoneLoginResponse_MissedBonusPopup {
    std::string BonusId;
    double BonusValue = 0;
    int64_t PopupId = 0;
};

struct ZoneLoginResponsePlayerSegments {
    int Id = 0;
    std::string Name;
};

// Texts of the first-time experience. Its steps look them up by these members' names.
struct FtueServerData {
    int64_t WelcomeBonus = 0;
    std::string BonusTextOne, BonusTextTwo, FocusTextOne, FocusTextTwo, UnlockBetText, FocusBetText, ThirdSpinText,
        EndTutorialText;
};

struct ZoneLoginResponse : BaseResponse {
    std::optional<FtueServerData> FtueData;
    std::string LobbyBg;
    std::string AdsAppId;
    ZoneLoginResponse_UpdateRequired UpdateRequired = ZoneLoginResponse_UpdateRequired::NO_UPDATE;
    bool SkipLobbyIntoMachine = false;
    bool RateUsEligible = false;
    std::string AuthToken;
    ZoneLoginResponse_Settings Settings; // defaults when the server sends none
    ZoneLoginResponse_Profile Profile;
    ZoneLoginResponse_Preferences Preferences;
    App::PromoBoxes PromoBoxes;
    std::vector<LobbyData> Lobbies;
    std::optional<ZoneLoginResponse_RoomData> RoomData;
    std::optional<ZoneLoginResponse_MissedBonusPopup> MissedBonusPopup;
    bool BottomHudHasRoyalChests = false;
    int ChallengesVersion = 1;
    std::optional<std::vector<ZoneLoginResponsePlayerSegments>> PlayerSegments;
    std::shared_ptr<WOTDataResponse> TEMP_WOT_Data; // for the wheel, as if it had asked
};

}
