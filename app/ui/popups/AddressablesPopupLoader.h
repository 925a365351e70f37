// Fetches popups' templates, and shows the crown when one takes its time.
#pragma once

#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/assets/Assets.h"
#include "runtime/streams/Container.h"

#include <vector>

namespace App {

class AddressablesPopupLoader : public Owner {
public:
    using Completion = std::function<void(const Template&)>;

    // It has failed too when onLoaded throws. Neither is called when it was cancelled meanwhile.
    void Load(std::string_view popup, Completion onLoaded, std::function<void()> onFailed);
    void Cancel(std::string_view popup); // one of its loads
    void Unload(std::string_view popup); // in the next frame, unless it is needed again by then

    // A popup stands here once for each load, until that is completed.
    const std::vector<std::string>& LoadingPopups() const { return _loadingPopups; }
    bool IsLoading(std::string_view popup) const;

private:
    Routine LoadTemplate(std::string popup, Completion onLoaded, std::function<void()> onFailed);

    std::vector<std::string> _loadingPopups;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<IPopupManager> _popupManager;
};

}
