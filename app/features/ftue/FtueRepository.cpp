/*
 * Keeps the completed steps and the server's texts in one PlayerPrefs record, read on first use
 * and written back whole after each change. A record that throws while it is read counts as an
 * empty one.
 */
#include "app/features/ftue/FtueRepository.h"

#include "app/core/session/PlayerPrefs.h"
#include "runtime/core/Log.h"

namespace App {

JSON_FIELDS(FtueLocalData, JSON_KEYS(FtueLocalData, CompletedSteps, ServerData))

namespace {

constexpr std::string_view SaveKey = "FtueDataSaveKey";

}

const FtueLocalData& FtueRepository::Data() const {
    if (_data) return *_data;
    try {
        _data = PlayerPrefsUtils::Load<FtueLocalData>(SaveKey);
    } catch (const std::exception& error) {
        Log::Warning("The record of the first-time experience cannot be read: {}", error.what());
        _data = FtueLocalData();
    }
    return *_data;
}

void FtueRepository::StartOver(std::optional<FtueServerData> serverData) {
    _data = FtueLocalData{{}, std::move(serverData)};
    Save();
}

bool FtueRepository::IsStepCompleted(FtueId id) const {
    return std::count(Data().CompletedSteps.begin(), Data().CompletedSteps.end(), int(id)) > 0;
}

void FtueRepository::CompleteStep(FtueId id) {
    // Called for its side effect: it fills _data, which may still be empty and which the next line
    // dereferences.
    Data();
    _data->CompletedSteps.push_back(int(id));
    Save();
}

void FtueRepository::Save() const {
    PlayerPrefsUtils::Save(SaveKey, *_data);
}

}
