/*
 * Ties the client's service accounts to their JSON keys and hands on two of them, the chosen
 * Facebook app and the AppsFlyer ids. The Braze and LevelPlay values are only mapped here.
 */
#include "app/stock/ClientConfig.h"

#include "app/net/analytics/AppsFlyerObjectHandler.h"
#include "runtime/device/Accounts.h"

namespace App {

JSON_FIELDS(ClientAppsFlyerData, JSON_KEYS(ClientAppsFlyerData, DevKey, IosAppId, AndroidAppId, ForWebSetInIndexHtml))
JSON_FIELDS(ClientBrazeData,
            JSON_KEYS(ClientBrazeData, IosApiKey, IosEndpoint, AndroidApiKey, AndroidEndpoint, AndroidFirebaseSenderId))
JSON_FIELDS(ClientLevelPlayData, JSON_KEYS(ClientLevelPlayData, IosAppKey, AndroidAppKey))
JSON_FIELDS(ClientConfig, JSON_KEYS(ClientConfig, FacebookSelectedAppIndex, AppsFlyerData, BrazeData, LevelPlayData))

void ClientConfig::SetFacebookAppIdIndex() const {
    Accounts::SelectApp(AccountProvider::Facebook, FacebookSelectedAppIndex);
}

void ClientConfig::SetAppsFlyerData(AppsFlyerObjectHandler& handler) const {
    if (!AppsFlyerData) return;
    // Each field is tested alone, so a config with just a DevKey replaces that and leaves both app
    // ids.
    if (!AppsFlyerData->DevKey.empty()) handler.devKey = AppsFlyerData->DevKey;
    if (!AppsFlyerData->IosAppId.empty()) handler.appIdIos = AppsFlyerData->IosAppId;
    if (!AppsFlyerData->AndroidAppId.empty()) handler.appIdAndroid = AppsFlyerData->AndroidAppId;
}

}
