/*
 * Keeps short texts by key in a list that is read from the player prefs once, at construction, and
 * searched in memory after that. A change alters the list first and then writes the whole of it
 * back, so the prefs hold the new state when the call returns to its caller. Each handler works on
 * its own copy and does not see what another one saves later.
 */
#include "app/net/recovery/RecoveryRepositoryHandler.h"

#include "app/core/session/PlayerPrefs.h"

namespace App {

JSON_FIELDS(RecoveryRepository::Data, JSON_KEYS(RecoveryRepository::Data, Key, Value))
JSON_FIELDS(RecoveryRepository, JSON_KEYS(RecoveryRepository, DataList))

RecoveryRepositoryHandler::RecoveryRepositoryHandler()
    : _repository(PlayerPrefsHelper::Get<RecoveryRepository>(PlayerPrefsKey::RecoveryRepository)) {}

std::string RecoveryRepositoryHandler::GetSavedData(std::string_view key) {
    const auto record = Find(key);
    // A key saved with an empty text reads the same as a key that was never saved.
    return record == _repository.DataList.end() ? "" : record->Value;
}

void RecoveryRepositoryHandler::SetSavedData(std::string_view key, std::string value) {
    // Replacing the text in place keeps one record per key, which Find counts on: it stops at the
    // first match.
    if (const auto record = Find(key); record != _repository.DataList.end())
        record->Value = std::move(value);
    else
        _repository.DataList.push_back({std::string(key), std::move(value)});
    Save();
}

void RecoveryRepositoryHandler::ClearSavedData(std::string_view key) {
    const auto record = Find(key);
    // Without a record nothing has changed, so the prefs are not written. The end iterator must
    // not reach erase either.
    if (record == _repository.DataList.end()) return;
    _repository.DataList.erase(record);
    Save();
}

// The iterator holds until the list next grows or loses a record, so callers use it at once and do
// not keep it.
std::vector<RecoveryRepository::Data>::iterator RecoveryRepositoryHandler::Find(std::string_view key) {
    auto& records = _repository.DataList;
    return std::find_if(records.begin(), records.end(), [key](auto& record) { return record.Key == key; });
}

void RecoveryRepositoryHandler::Save() const {
    PlayerPrefsHelper::Set(PlayerPrefsKey::RecoveryRepository, _repository);
}

}
