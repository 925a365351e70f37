// Texts that are fixed in the app.
#pragma once

#include <string_view>

namespace App::TextsConfig {

// These are views of string literals, which live as long as the program, so they can be kept
// without a copy.
inline constexpr std::string_view CancelButtonText = "CANCEL";
inline constexpr std::string_view SupportButtonText = "Contact Support";

inline constexpr std::string_view LogoutTitleText = "LOGOUT?";
// Its lines end in a carriage return and a line feed, the last one included, so the text closes
// with a line break.
inline constexpr std::string_view LogoutContentText = "You won't be able\r\nto receive & share gifts with friends\r\n";
inline constexpr std::string_view LogoutButtonText = "LOGOUT";

inline constexpr std::string_view PrivacyTitleText = "PRIVACY NOTICE";
inline constexpr std::string_view PrivacyContentText = "Please Approve privacy policy and terms of use";
inline constexpr std::string_view PrivacyButtonText = "APPROVE";

inline constexpr std::string_view QuitValidationTitleText = "QUIT APP?";
inline constexpr std::string_view QuitValidationContentText = "Are you sure you want to quit the app?";
inline constexpr std::string_view QuitValidationButtonText = "QUIT";

inline constexpr std::string_view GDPRTitleText = "MORE FREE COINS?";
// The compiler joins the two literals into one text. The space at the end of the first keeps the
// words apart.
inline constexpr std::string_view GDPRContentText =
    "Lumaveil sends you promotional emails and free coin links. If you'd like to stop receiving Lumaveil emails, "
    "please uncheck the box below:";
// The content above asks players to uncheck this box to stop the emails, so a tick has to mean
// consent. Change the two texts together.
inline constexpr std::string_view GDPRCheckboxText = "Please send me Lumaveil promotional emails";
inline constexpr std::string_view GDPRButtonText = "Set Preference";

// This group has one title for two contents and no button text of its own.
inline constexpr std::string_view BlockedTitleText = "IMPORTANT NOTICE";
inline constexpr std::string_view WABlockedContentText =
    "Dear Player, Lumaveil is not available for WA users. We apologize for the inconvenience. For more information, "
    "please contact Customer Support";
inline constexpr std::string_view BannedContentText =
    "Dear Player, Your Lumaveil account is currently banned.For more information, please contact Customer Support";

}
