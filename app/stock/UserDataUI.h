// The player's level and the way to the next one.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Slider.h"

namespace App {

class IPlayerProfileManager;

class UserDataUI : public Component {
public:
    void updateLevel(int64_t level);
    void updateXP(float part);
    void updateBalance(double balance);

    Ref<Text> BalanceText, LuckyCoinsText, LevelText; // each may be left out
    Ref<Slider> XPSlider;

private:
    void Awake() override;

    Injected<IPlayerProfileManager> _playerProfileManager;
};

}
