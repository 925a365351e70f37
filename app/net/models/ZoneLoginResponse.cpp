/*
 * Maps the JSON keys of the login answer onto the members of the login structs. The nested parts
 * have tables of their own, and the table for the whole answer comes last, takes those parts in
 * and adds to the fields of BaseResponse. The keys are the server's spelling and often differ from
 * the member names, so a member can be renamed freely here while its key must stay as it is. A key
 * marked Optional may be absent, and its member then keeps the default from the header.
 */
#include "app/net/models/ZoneLoginResponse.h"

#include "runtime/data/JsonFields.h"

namespace App {

using Settings = ZoneLoginResponse_Settings;
// Without its key the poll interval stays at 30 seconds, while the other settings fall back to
// zero or an empty text.
JSON_FIELDS(Settings, Optional("machine_jackpot_poll_interval_sec", &Settings::JackpotPoolIntervalSec),
            Optional("login_param_stub", &Settings::LoginParamStub),
            Optional("bonus_facebook_signup_coins", &Settings::FacebookSignupBonusCoins),
            Optional("min_load_time", &Settings::SlotMinLoadTime),
            Optional("automatic_autoplay_delay", &Settings::AutoPlayDelay))

using Profile = ZoneLoginResponse_Profile;
// Level, balances, hourly bonus and name are Required. The wheel's time is a std::optional, so a
// missing dw_time can be told from a time of 0.
JSON_FIELDS(Profile, Optional("is_test_user", &Profile::IsTester), Optional("dw_time", &Profile::DailyWheelTimeLeft),
            Required("lvl", &Profile::Level), Required("gems", &Profile::GemsBalance),
            Required("hb_time", &Profile::HourlyBonusCountdown), Required("name", &Profile::FullName),
            Required("hb_count", &Profile::HourlyBonusIndex), Optional("avatarId", &Profile::Avatar),
            Optional("fb_image", &Profile::FBImageLink), Required("cash", &Profile::Balance),
            Required("xp_percentage", &Profile::XPPercentage), Optional("email_address", &Profile::EmailAddress))

using Preferences = ZoneLoginResponse_Preferences;
// Every switch is optional and starts as false, so a preferences object with no keys means sound,
// music and pushes are all off.
JSON_FIELDS(Preferences, Optional("sound", &Preferences::SoundEffectsEnabled),
            Optional("music", &Preferences::MusicEnabled), Optional("full_screen", &Preferences::FullScreen),
            Optional("speed_up_spins", &Preferences::SpinSpeed), Optional("bonus_push", &Preferences::BonusPush),
            Optional("promotions_push", &Preferences::PromoPush),
            Optional("vibrations", &Preferences::HapticFeedbackEnabled))

JSON_FIELDS(PromoBoxData, Optional("bg", &PromoBoxData::Bg), Optional("action", &PromoBoxData::Action),
            Optional("action_value", &PromoBoxData::ActionValue))

using RoomData = ZoneLoginResponse_RoomData;
JSON_FIELDS(RoomData, Optional("slotId", &RoomData::Id))

using MissedBonusPopup = ZoneLoginResponse_MissedBonusPopup;
JSON_FIELDS(MissedBonusPopup, Optional("bonus_id", &MissedBonusPopup::BonusId),
            Optional("bonus", &MissedBonusPopup::BonusValue), Optional("popup_id", &MissedBonusPopup::PopupId))

using Segment = ZoneLoginResponsePlayerSegments;
JSON_FIELDS(Segment, Optional("id", &Segment::Id), Optional("name", &Segment::Name))

using Ftue = FtueServerData;
// The JSON key and the member name are two separate contracts: the server fills the text by key,
// the tutorial steps find it by member name.
JSON_FIELDS(Ftue, Optional("welcomeBonus", &Ftue::WelcomeBonus), Optional("bonusTextOne", &Ftue::BonusTextOne),
            Optional("bonusTextTwo", &Ftue::BonusTextTwo), Optional("focusTextOne", &Ftue::FocusTextOne),
            Optional("focusTextTwo", &Ftue::FocusTextTwo), Optional("unlockBetText", &Ftue::UnlockBetText),
            Optional("focusBetText", &Ftue::FocusBetText), Optional("thirdSpinText", &Ftue::ThirdSpinText),
            Optional("endTutorialText", &Ftue::EndTutorialText))

using Login = ZoneLoginResponse;
// Only profile and preferences are Required. Absent ftue, room, missed_popup and userSegments stay
// empty optionals, an absent wot_data stays a null pointer, and challenges_version falls back to
// 1.
JSON_FIELDS_DERIVED(Login, BaseResponse, Optional("ftue", &Login::FtueData), Optional("lobby_bg", &Login::LobbyBg),
                    Optional("ads_app_id", &Login::AdsAppId), Optional("update_required", &Login::UpdateRequired),
                    Optional("move_to_machine", &Login::SkipLobbyIntoMachine),
                    Optional("rate_us_bonus", &Login::RateUsEligible), Optional("auth_token", &Login::AuthToken),
                    Optional("settings", &Login::Settings), Required("profile", &Login::Profile),
                    Required("preferences", &Login::Preferences), Optional("promo_boxes", &Login::PromoBoxes),
                    Optional("lobbies", &Login::Lobbies), Optional("room", &Login::RoomData),
                    Optional("missed_popup", &Login::MissedBonusPopup), Optional("rc", &Login::BottomHudHasRoyalChests),
                    Optional("challenges_version", &Login::ChallengesVersion),
                    Optional("userSegments", &Login::PlayerSegments), Optional("wot_data", &Login::TEMP_WOT_Data))

}
