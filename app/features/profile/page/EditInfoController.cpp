/*
 * Fills the form from the profile, checks what was typed and sends only the differences. Init
 * gives each field its starting value, and HasChanged compares with that later. Options and date
 * wheels report their choices back to the controller, which puts them into the fields; gender and
 * country also close the selectors. ValidateFields is the way out: it marks bad fields, or sends
 * the changes and asks the page to close the editor.
 */
#include "app/features/profile/page/EditInfoController.h"

#include "app/core/texts/LetterCase.h"
#include "app/features/profile/page/PlayerInfoPopup.h"
#include "app/features/profile/page/ProfileRules.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/core/Log.h"
#include "runtime/templates/UnsetReferences.h"

#include <cstdio>

namespace App {

// Lies behind an open selector, and over all else.
class CloseAllSelectors : public Component {
public:
    // Goes through the controller, so a birthday that was merely suggested is withdrawn as well.
    void CloseSelectors() { Object().GetInParents<EditInfoController>()->CloseSelectors(); }
};

EXPOSE(CloseAllSelectors, Component, CloseSelectors)
EXPOSE(GenderOption, Component, icon, gender, Select)
OPTIONAL_REFERENCES(GenderOption, icon)
EXPOSE(CountryOption, Component, icon, country, SelectCountry)
EXPOSE(CheckedField, Component, _input, _label, _text, _hint, _invalidMark, _validLabel, _invalidLabel, _labelColor,
       _textColor, _invalidColor)
EXPOSE(ChoiceField, Component, Selector, _placeholder, _text, _icon)
EXPOSE(EditInfoController, Component, _picture, _name, _mail, _gender, _birthday, _country, genderOptions,
       _countryTemplate, _datePicker, closeSelectors, ValidateFields, EditName, EditMail, OpenGenderSelector,
       OpenCountrySelector, OpenBirthdaySelector, CloseBirthdaySelector)

namespace {

constexpr std::array<std::string_view, 3> Genders{"male", "female", "unknown"};
// Written as DateController writes dates, because OpenBirthdaySelector parses it back out of the
// field.
constexpr const char *FirstBirthday = "Jan 01 1980", *OtherCountry = "Other";
constexpr double RefreshDelay = 0.1;

Asset<Sprite> SpriteOf(const Ref<Image>& icon) {
    return icon ? icon->GetSprite() : nullptr;
}

// "Feb 07 1990" from "1990-02-07"; empty from anything else.
std::string WrittenDate(const std::string& date) {
    int year = 0, month = 0, day = 0;
    // The month is checked because GetMonth throws outside 1 to 12 once the one is subtracted.
    if (std::sscanf(date.c_str(), "%4d-%2d-%2d", &year, &month, &day) != 3 || month < 1 || month > 12) return {};
    return fmt::format("{} {:02} {}", DateController::GetMonth(month - 1), day, year);
}

}

// --- fields

void GenderOption::Select() {
    Object().GetInParents<EditInfoController>()->SetGender(this);
}

void CheckedField::Open(const std::string& value) {
    _input->SetValue(value);
    // Read back from the input, so that if it alters the text on entry, that alone does not count
    // as a change.
    _oldValue = Value();
}

void CheckedField::Edit() {
    if (!_input->IsFocused()) _input->Focus();
    // Takes the invalid look and the hint away while the player types; the next validation may
    // bring them back.
    ShowValid(true);
}

bool CheckedField::ShowValid(bool isValid, const std::string& hint) {
    _invalidMark->SetActive(!isValid);
    _hint->SetText(hint);
    _label->SetText(isValid ? _validLabel : _invalidLabel);
    _label->SetColor(isValid ? _labelColor : _invalidColor);
    _text->SetColor(isValid ? _textColor : _invalidColor);
    return isValid;
}

bool CheckedField::HasChanged() const {
    return !ProfileRules::IsSameText(Value(), _oldValue);
}

void ChoiceField::Open(const std::string& value, Asset<Sprite> icon) {
    // Set here and not in Choose, so any number of choices is still compared with the value the
    // field opened with.
    _oldValue = value;
    Choose(value, std::move(icon));
}

void ChoiceField::Choose(const std::string& value, Asset<Sprite> icon) {
    _placeholder->SetActive(value.empty());
    _text->SetText(value);
    // The test must come before the move below, which may leave icon empty.
    _icon->Object().SetActive(icon != nullptr);
    _icon->SetSprite(std::move(icon));
}

bool ChoiceField::HasChanged() const {
    return !ProfileRules::IsSameText(Value(), _oldValue);
}

// --- the editor

void EditInfoController::AddCountries(const std::vector<Asset<Sprite>>& flags) {
    auto add = [this](const std::string& name) -> CountryOption& {
        CountryOption& option = Instantiate(*_countryTemplate, {_countryTemplate->Object().Parent()});
        option.country->SetText(name);
        option.Object().SetName(name);
        option.Object().SetActive(true);
        return option;
    };
    for (const auto& flag : flags)
        add(flag->name).icon->SetSprite(flag);
    // "Other" has no flag, so its copy of the template loses the icon; SpriteOf then gives null
    // when it is chosen.
    add(OtherCountry).icon->Object().DestroyNow();
}

void EditInfoController::OnEnable() {
    _picture->SetUserImage(_playerProfileManager->Avatar.Value());
    for (auto& field : {_name, _mail})
        field->ShowValid(true);
    // These three subjects are static and outlive the editor's time on screen, so the
    // subscriptions belong to _whileShown and end in OnDisable.
    DateController::OnChangeDate.Subscribe(_whileShown, [this](const std::string& date) { UpdateBirthDay(date); });
    AvatarView::OnApplyAvatar.Subscribe(_whileShown, [this](int avatar) { UpdateAvatar(avatar); });
    CountryOption::OnSelectCountry.Subscribe(_whileShown, [this](CountryOption* option) { SetCountry(option); });
}

void EditInfoController::OnDisable() {
    _whileShown.EndOwned();
}

void EditInfoController::Init() {
    const IPlayerProfileManager& profile = *_playerProfileManager;
    // Comes before the fields are opened: it may still clear a suggested birthday, which would
    // otherwise wipe the value set below.
    CloseSelectors();
    // Allows one more sending; without it an editor opened a second time would ignore the button.
    _isSaved = false;
    _name->Open(profile.Name.Value());
    _mail->Open(profile.EmailAddress.Value());
    InitGender();
    _country->Open(profile.Country.Value(), Page().GetCountry(profile.Country.Value()));
    _birthday->Open(WrittenDate(profile.BirthDate.Value()));
}

void EditInfoController::InitGender() {
    const std::string told = LowerCase(_playerProfileManager->Gender.Value());
    // A gender outside the list gives index 3, the size of the array, so the field opens empty and
    // no option is chosen.
    const auto known = std::size_t(std::ranges::find(Genders, told) - Genders.begin());
    _gender->Open(known < Genders.size() ? told : "");
    if (known < Genders.size()) SetGender(genderOptions.at(known).Get());
}

void EditInfoController::UpdateAvatar(int avatar) {
    _playerProfileManager->Avatar.Set(avatar);
    _picture->SetUserImage(avatar);
}

bool EditInfoController::ValidateName() {
    const std::string_view refused = ProfileRules::RefusedSign(_name->Value());
    return _name->ShowValid(ProfileRules::IsValidName(_name->Value()),
                            refused.empty() ? "" : fmt::format("No “{}”, please", refused));
}

bool EditInfoController::ValidateMail() {
    // The address is optional: an empty one passes.
    return _mail->ShowValid(_mail->Value().empty() || ProfileRules::IsValidMail(_mail->Value()));
}

void EditInfoController::ValidateFields() {
    // Both checks run before the test, so that two bad fields are marked together and not one
    // after the other.
    const bool isNameValid = ValidateName(), isMailValid = ValidateMail();
    // The exchange is reached only with valid fields, so a failed attempt does not use up the one
    // sending.
    if (!isNameValid || !isMailValid || std::exchange(_isSaved, true)) return;
    const bool sendsMail = _mail->HasChanged() && ProfileRules::IsMailWorthSending(_mail->Value());
    if (sendsMail) _requestService->SendUserEmail(_mail->Value());
    // The address travels in a request of its own. EditProfile follows when it was sent, even if
    // no other field has changed; with nothing to send, the editor just closes.
    if (KeyValueObject changes = Changes(); sendsMail || !changes.IsEmpty()) {
        _requestService->SendExtensionRequest(ServerCommands::EditProfile, std::move(changes));
        // Fetches the profile a moment after the edit, so the page can be filled from the server's
        // answer.
        After(*this, RefreshDelay, [this] { _requestService->GetProfileData(); });
        Log::Info("PROFILE CHANGES SENT ...");
    }
    Page().CloseEditInfo();
}

KeyValueObject EditInfoController::Changes() const {
    KeyValueObject changes;
    if (_name->HasChanged()) changes.Put("name", _name->Value());
    // The server gets lower-case words, and the option's wording "prefer not to say" goes out as
    // "unknown".
    if (const std::string gender = LowerCase(_gender->Value()); _gender->HasChanged())
        changes.Put("gender", gender == "prefer not to say" ? std::string(Genders.back()) : gender);
    if (_country->HasChanged()) changes.Put("country", _country->Value());
    // Taken from the wheels, since the field holds the written form: "Feb 07 1990" there is
    // "1990-02-07" here.
    if (_birthday->HasChanged()) changes.Put("b_day", _datePicker->GetCurrentDateInServerFormat());
    return changes;
}

void EditInfoController::OpenSelector(ChoiceField& field) {
    closeSelectors->SetActive(true);
    field.Selector->SetActive(true);
}

void EditInfoController::OpenBirthdaySelector() {
    OpenSelector(*_birthday);
    // Noted before Choose fills the field, after which it would no longer be empty.
    _isBirthdaySuggested = _birthday->Value().empty();
    if (_isBirthdaySuggested) _birthday->Choose(FirstBirthday);
    // Room for three letters and the closing zero; %3s reads no more than that. "Feb 07 1990"
    // gives "Feb", 7 and 1990.
    char month[4] = {};
    int day = 1, year = 0;
    std::sscanf(_birthday->Value().c_str(), "%3s %d %d", month, &day, &year);
    _datePicker->Init(month, day, year);
}

void EditInfoController::CloseBirthdaySelector() {
    // The flag is cleared first, or CloseSelectors would take the shown date away again. Closing
    // this way accepts the suggestion.
    _isBirthdaySuggested = false;
    CloseSelectors();
}

void EditInfoController::UpdateBirthDay(const std::string& date) {
    // Turning a wheel counts as agreement, so the date now survives any way of closing.
    _isBirthdaySuggested = false;
    _birthday->Choose(date);
}

void EditInfoController::CloseSelectors() {
    // An unaccepted suggestion goes back to empty, and the exchange makes sure this happens once.
    if (std::exchange(_isBirthdaySuggested, false)) _birthday->Choose({});
    for (auto& field : {_gender, _birthday, _country})
        field->Selector->SetActive(false);
    closeSelectors->SetActive(false);
}

void EditInfoController::SetGender(GenderOption* option) {
    _gender->Choose(option->gender->GetText(), SpriteOf(option->icon));
    CloseSelectors();
}

void EditInfoController::SetCountry(CountryOption* option) {
    _country->Choose(option->country->GetText(), SpriteOf(option->icon));
    CloseSelectors();
}

PlayerInfoPopup& EditInfoController::Page() const {
    return *Object().GetInParents<PlayerInfoPopup>();
}

}
