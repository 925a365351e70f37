// The HUD's buttons, but for those that spin. A press means one signal, and the rest of the machine knows what to do.
#pragma once

#include "engine/core/signals/AutoSpin.h"
#include "engine/core/signals/Bet.h"
#include "engine/core/signals/Paytable.h"
#include "engine/core/signals/SlotMenu.h"
#include "engine/core/signals/UI.h"
#include "engine/hud/SimpleButton.h"

namespace KVR::SlotEngine::Client {

template <class... Signals>
class SignalButton : public SimpleButton {
protected:
    void OnMouseUpAsButton() override { (SignalHub::Global().Dispatch<Signals>(), ...); }
};

class CloseMenuButton : public SignalButton<Project::SlotMenu::DeactivateMenuSignal> {};
class ClosePaytableButton : public SignalButton<Project::Paytable::DeactivatePanelSignal> {};
class PaytableArrowLeftButton : public SignalButton<Project::Paytable::ArrowLeftSignal> {};
class PaytableArrowRightButton : public SignalButton<Project::Paytable::ArrowRightSignal> {};
class ReturnToLobbyButton : public SignalButton<Project::UI::LevelExitedSignal, Project::UI::LevelSelect> {};
class TurboButton : public SignalButton<Project::UI::TurboButtonPressedSignal> {};
class AddCoinsButton : public SignalButton<Project::UI::AddCoinsSignal> {};

class OpenMenuButton : public SignalButton<Project::SlotMenu::ActivateMenuSignal> {
protected:
    void Awake() override;
};

// Off while the reels spin, their wins show or are celebrated.
class OpenPaytableButton : public SignalButton<Project::Paytable::ActivatePanelSignal> {
protected:
    void Awake() override;
};

// The bet can be changed while no spin runs, no feature holds it and nothing covers the machine.
class BetButton : public SimpleButton {
public:
    void SetHasFurtherStep(bool hasFurtherStep);

protected:
    void Awake() override;

private:
    void Refresh();

    bool isEnabled = true;
    bool isSpinning = false;
    bool isLocked = false;
    bool _hasFurtherStep = true;
};

class BetIncreaseButton : public BetButton {
protected:
    void OnMouseUpAsButton() override { SignalHub::Global().Dispatch<Project::Bet::BetIncreaseSignal>(); }
};

class BetDecreaseButton : public BetButton {
protected:
    void OnMouseUpAsButton() override { SignalHub::Global().Dispatch<Project::Bet::BetDecreaseSignal>(); }
};

// Its first click explains it, every later one also spins.
class MaxBetButton : public BetButton {
protected:
    void Awake() override;
    void OnMouseUpAsButton() override;

private:
    void OnSpritesChanged(const OrderedMap<SpriteName, Asset<Sprite>>& sprites);

    bool hasDisplayedToolTip = false;
};

// Offers a number of automatic spins; -1 runs until a special feature.
class AutoSpinButton : public Component, public PressHandler {
public:
    int autoSpinValue = 0;

    void OnPointerClick(const PointerEvent&) override {
        SignalHub::Global().Dispatch<Project::AutoSpin::AutoSpinButtonPressedSignal>(autoSpinValue);
    }
};

}
