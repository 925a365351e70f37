// The part of the player's page in which they tell their name, address, gender, birthday and country.
#pragma once

#include "app/features/profile/page/AvatarPicture.h"
#include "app/features/profile/page/DateController.h"
#include "app/net/requests/IRequestService.h"
#include "runtime/ui/TextInput.h"

namespace App {

class PlayerInfoPopup;

class GenderOption : public Component {
public:
    void Select();

    Ref<Image> icon; // may be none
    Ref<Text> gender;
};

class CountryOption : public Component {
public:
    static inline Subject<CountryOption*> OnSelectCountry;

    void SelectCountry() { OnSelectCountry.OnNext(this); }

    Ref<Image> icon; // none for "Other"
    Ref<Text> country;
};

// Something to type, with a label that says when it is not valid.
class CheckedField : public Component {
public:
    void Open(const std::string& value);
    void Edit();
    bool ShowValid(bool isValid, const std::string& hint = {}); // returns it
    const std::string& Value() const { return _input->Value(); }
    bool HasChanged() const;

private:
    Ref<TextInput> _input;
    Ref<Text> _label, _text, _hint;
    Ref<SceneObject> _invalidMark;
    std::string _validLabel, _invalidLabel;
    Color _labelColor, _textColor, _invalidColor;
    std::string _oldValue;
};

// Something to choose in a selector of its own.
class ChoiceField : public Component {
public:
    void Open(const std::string& value, Asset<Sprite> icon = nullptr); // empty: nothing is chosen
    void Choose(const std::string& value, Asset<Sprite> icon = nullptr);
    const std::string& Value() const { return _text->GetText(); }
    bool HasChanged() const;

    Ref<SceneObject> Selector;

private:
    Ref<SceneObject> _placeholder;
    Ref<Text> _text;
    Ref<Image> _icon;
    std::string _oldValue;
};

class EditInfoController : public Component {
public:
    void AddCountries(const std::vector<Asset<Sprite>>& flags);
    void Init();

    void ValidateFields(); // and sends what has changed
    bool ValidateName();
    bool ValidateMail();
    void EditName() { _name->Edit(); }
    void EditMail() { _mail->Edit(); }

    void OpenGenderSelector() { OpenSelector(*_gender); }
    void OpenCountrySelector() { OpenSelector(*_country); }
    void OpenBirthdaySelector();
    void CloseBirthdaySelector(); // with what it shows
    void CloseSelectors();
    void SetGender(GenderOption* option);
    void SetCountry(CountryOption* option);
    void UpdateBirthDay(const std::string& date);
    void UpdateAvatar(int avatar);

private:
    void OnEnable() override;
    void OnDisable() override;
    void OpenSelector(ChoiceField& field);
    void InitGender();
    KeyValueObject Changes() const;
    PlayerInfoPopup& Page() const;

    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IRequestService> _requestService;

    Ref<AvatarPicture> _picture;
    Ref<CheckedField> _name, _mail;
    Ref<ChoiceField> _gender, _birthday, _country;
    std::vector<Ref<GenderOption>> genderOptions; // male, female, untold
    Ref<CountryOption> _countryTemplate;
    Ref<DateController> _datePicker;
    Ref<SceneObject> closeSelectors;
    Owner _whileShown;
    bool _isSaved = false;             // a second tap sends nothing again
    bool _isBirthdaySuggested = false; // by the open selector: nobody has agreed to it
};

}
