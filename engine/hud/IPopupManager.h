// Shows the popups inside a machine.
#pragma once

#include "runtime/core/ClassInfo.h"
#include "runtime/core/Ref.h"
#include "runtime/streams/Subject.h"

#include <functional>
#include <memory>

namespace Runtime {
class Camera;
}

namespace KVR::SlotEngine::Client::Popups {

using namespace Runtime;

class Popup;
using PopupType = const ClassInfo*; // the popup's component class

class IPopupManager {
public:
    static inline std::function<std::unique_ptr<IPopupManager>()> Make; // set by those who have it

    virtual ~IPopupManager() = default;
    virtual void Initialize() = 0; // for each machine
    virtual void Dispose() = 0;    // all machines are unloaded
    // Through which popups are seen; none: the main one.
    virtual void SetPopupCamera(Camera* camera) = 0;

    struct Loaded {
        PopupType type;
        bool success;
    };
    Subject<PopupType> OnPopupModelStartedLoading;
    Subject<Loaded> OnPopupModelFinishedLoading;
    Subject<Ref<Popup>> OnPopupShow;
    Subject<Ref<Popup>> OnPopupHide;
    Subject<PopupType> OnPopupNotFound;
};

}
