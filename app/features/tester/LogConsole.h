// The log's last lines, in a box over the game.
#pragma once

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/stage/LastingView.h"
#include "runtime/core/LogTail.h"
#include "runtime/text/Text.h"

namespace App {

class LogConsole : public Component {
protected:
    void OnEnable() override { _tail.emplace(Lines); }
    void OnDisable() override { _tail.reset(); }
    void Update() override;

private:
    static constexpr std::size_t Lines = 20;

    Ref<Text> _text;
    std::optional<Log::Tail> _tail;
    int64_t _shown = 0; // the tail's count
};

// Testers have the console, and nobody else.
class LogConsoleManager : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IAddressablesManager> _addressablesManager;
    LastingView<LogConsole> _console;
    Owner _whileTester;
};

}
