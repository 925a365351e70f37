// One thing that can be said in the quick chat, or the picture of an emoji.
#pragma once

#include "app/net/data/SocialDataManager.h"
#include "runtime/text/Text.h"

namespace App {

class ChatDataModel : public Component {
public:
    void Send(); // through the panel that it lies in

    std::string Id, Value, AssetUrl;

protected:
    void Start() override;

private:
    Injected<ISocialDataManager> _socialDataManager;
    Ref<Text> textField; // emojis have none
};

}
