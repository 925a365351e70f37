// The base of the app's full screens, on the root of their templates. ScreenManager shows them.
#pragma once

#include "app/core/views/AssetAwaiter.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Container.h"

namespace App {

class ScreenBase : public Component {
public:
    // What happens to it, in this order. It is hidden until it has loaded: LoadScreen has ended, and what InitScreen
    // gave to the AssetAwaiter is ready.
    virtual void InitScreen() {}
    virtual Routine LoadScreen() { co_return; }
    virtual void ScreenDisplayed() { _isDisplayed = true; }
    virtual void UnloadScreen([[maybe_unused]] bool forceClose) { _isDisplayed = false; }

    virtual bool CanClose() const { return true; } // asked unless closing is forced
    void CloseScreen(bool forceClose = false);
    bool IsDisplayed() const { return _isDisplayed; }

    App::AssetAwaiter AssetAwaiter;
    std::weak_ptr<ScreenDefinition> Definition;

protected:
    Injected<IScreenManager> _screenManager;

private:
    bool _isDisplayed = false;
};

// One that is asked for with a parameter.
template <class TParam>
class ScreenWith : public ScreenBase {
public:
    TParam ScreenParameter{}; // there before it loads
};

}
