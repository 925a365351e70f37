// Hears which advertisement or link brought the player here: its bonus code waits for the lobby, and its source is told
// at the login. The first one stays for the whole run.
#pragma once

#include "app/features/bonuscodes/IBonusManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "runtime/core/Component.h"
#include "runtime/device/Attribution.h"
#include "runtime/streams/Container.h"

namespace App {

class AppsFlyerObjectHandler : public Component {
public:
    static constexpr std::string_view LinkSourceKey = "link_source"; // in the plain settings, until the login

    std::string devKey, appIdIos, appIdAndroid; // read when it starts

private:
    void Awake() override;
    void Start() override;
    void OnNews(const AttributionNews& news);
    void ReadBonusCode(JsonView link);
    void ReadLinkSource(JsonView link);

    bool isDebug = false, getConversionData = true;
    Injected<IBonusManager> _bonusManager;
    Injected<SmartfoxConnectionState> _state;
};

}
