/*
 * Keeps a dated record of used pictures and bundle assets in the settings and deletes what has
 * gone unused for too long. Initialize reads the record and asks the server for the allowed days,
 * asking again on a new connection while there is no answer. Once the days are known and the
 * addressables manager is ready, DeleteExpired goes through the record. Each change made by
 * CacheAssetUsage or RemoveAssetUsage is saved at once.
 */
#include "app/ui/assets/AssetsCacheManager.h"

#include "app/core/config/ReadFromFileHelper.h"
#include "app/core/start/Services.h"
#include "app/ui/images/PictureFiles.h"
#include "runtime/assets/Bundles.h"
#include "runtime/data/Settings.h"

#include <algorithm>
#include <ctime>

namespace App {

REGISTER_SERVICE(App, AssetsCacheManager, IAssetsCacheManager)
JSON_FIELDS(AssetUsageData, JSON_KEYS(AssetUsageData, Type, LastUsageDateString))
JSON_FIELDS(AppCacheConfig, JSON_KEYS(AppCacheConfig, TextureExpirationDays, BundleExpirationDays))

namespace {

constexpr std::string_view SaveKey = "AssetUsageRepoSaveKey";
constexpr const char* DateFormat = "%m/%d/%Y %H:%M:%S";

// Written in UTC and read back by ParseDate as UTC through timegm, so a change of time zone does
// not shift the age of a record.
std::string DateText(Utc time) {
    const std::time_t seconds = std::chrono::system_clock::to_time_t(time);
    std::tm date{};
    std::array<char, 32> text{};
    return {text.data(), std::strftime(text.data(), text.size(), DateFormat, gmtime_r(&seconds, &date))};
}

// Gives nothing for text that does not fit the format, which IsExpired then treats as expired.
std::optional<Utc> ParseDate(const std::string& text) {
    std::tm date{};
    if (!strptime(text.c_str(), DateFormat, &date)) return {};
    return Utc(std::chrono::seconds(timegm(&date)));
}

// Assets of bundles are remembered in square brackets.
std::string RecordKey(std::string_view key, CachedAssetType type) {
    // The key "Shop" becomes "[Shop]" for a bundle and stays "Shop" for a picture, so both can be
    // recorded side by side.
    return type == CachedAssetType::Bundle ? fmt::format("[{}]", key) : std::string(key);
}

// From "[Shop]" this takes the four characters after the bracket and looks for a template of that
// name. It gives null for a picture's record and for an asset that is not found.
const Assets::Entry* AssetOf(std::string_view record) {
    const bool isAsset = record.starts_with('[') && record.ends_with(']');
    return isAsset ? Assets::Find(record.substr(1, record.size() - 2), AssetType<Template>::Name) : nullptr;
}

}

void AssetsCacheManager::Initialize() {
    try {
        ReadJson(_assetUsageRepo, Json::Parse(Settings::Plain().Text(SaveKey, "{}")));
    } catch (const JsonError& error) {
        Log::Warning("The record of used assets starts anew: {}", error.what());
        // Drops whatever was read before the error, so the record is either whole or empty.
        _assetUsageRepo = {};
    }
    RequestConfig();
    _connectionState->CurrentConnectionState.Subscribe(*this, [this](ConnectionState state) {
        if (state == ConnectionState::Connected && !_config) RequestConfig();
    });
}

void AssetsCacheManager::RequestConfig() {
    const std::string address = _hosts->ConfigFile(ReadFromFileHelper::AppCacheConfigFile);
    ReadFromFileHelper::Download(*this, address, [this](const std::string& text) {
        // Empty text leaves _config unset, so the next connection asks again. Two requests may be
        // under way at once; the first usable answer wins, and the clean-up is set going only
        // once.
        if (text.empty() || _config) return;
        _config = FromJson<AppCacheConfig>(Json::Parse(text));
        // Only the catalogue tells which bundle an asset is in.
        When(
            *this, [this] { return _addressablesManager->IsReady(); }, [this] { DeleteExpired(); });
    });
}

void AssetsCacheManager::CacheAssetUsage(std::string_view key, CachedAssetType type) {
    // Overwrites an earlier record of the same key, which starts its days anew.
    _assetUsageRepo[RecordKey(key, type)] = {int(type), DateText(Time::UtcNow())};
    Save();
}

void AssetsCacheManager::RemoveAssetUsage(std::string_view key) {
    // The key alone does not tell its type, so both forms are removed.
    for (auto type : {CachedAssetType::Texture, CachedAssetType::Bundle})
        _assetUsageRepo.erase(RecordKey(key, type));
    Save();
}

void AssetsCacheManager::DeleteExpired() {
    // Walks a copy, because records are erased on the way and key must stay valid after that.
    for (auto& [key, usage] : OrderedMap(_assetUsageRepo)) {
        if (!IsExpired(usage)) continue;
        // The record goes even if the bundle stays. With A and B in one bundle and only A expired,
        // A's record is erased and the bundle is kept for B; it is cleared when B expires too.
        _assetUsageRepo.erase(key);
        if (usage.Type != int(CachedAssetType::Bundle))
            PictureFiles::Delete(key);
        else if (auto* asset = AssetOf(key); asset && !IsBundleInUse(asset->bundle))
            Assets::ClearDownloaded(Bundles::KeyOf(asset->bundle));
    }
    Save();
}

// Needs _config to be set, which holds because the clean-up is started only after that. An unknown
// type gets 0 days. With 7 days, a use exactly 168 hours ago has already expired.
bool AssetsCacheManager::IsExpired(const AssetUsageData& usage) const {
    const int days = usage.Type == int(CachedAssetType::Texture)  ? _config->TextureExpirationDays
                     : usage.Type == int(CachedAssetType::Bundle) ? _config->BundleExpirationDays
                                                                  : 0;
    const auto lastUse = ParseDate(usage.LastUsageDateString);
    return !lastUse || Time::UtcNow() - *lastUse >= std::chrono::days(days);
}

// Expired records do not count, so assets of one bundle that expire together cannot keep it for
// each other.
bool AssetsCacheManager::IsBundleInUse(const std::string& bundle) const {
    return std::any_of(_assetUsageRepo.begin(), _assetUsageRepo.end(), [&](auto& record) {
        auto* asset = AssetOf(record.first);
        return asset && asset->bundle == bundle && !IsExpired(record.second);
    });
}

// Writes the whole record each time, which is why DeleteExpired calls it once after its loop.
void AssetsCacheManager::Save() const {
    Settings::Plain().SetText(SaveKey, ToJson(_assetUsageRepo, JsonMembers::All).View().Write());
}

}
