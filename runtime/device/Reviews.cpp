/*
 * Acts out the store's review form: while it is up, the game loses focus through Device::Handle,
 * and regains it when the answer is due.
 */
#include "runtime/device/Reviews.h"

#include "runtime/device/Device.h"
#include "runtime/device/PlatformScript.h"
#include "runtime/draw/Window.h"

namespace Runtime::Reviews {

namespace {

void CoverGame(bool isCovered) {
    WindowEvent event{};
    event.kind = isCovered ? WindowEvent::Kind::FocusLost : WindowEvent::Kind::FocusGained;
    Device::Handle(event);
}

}

Async<Form> Prepare() {
    return PlatformScript::Get().Answer(PlatformCall::PrepareReview, []() -> Form { return std::make_shared<int>(); });
}

Async<bool> Show(const Form& form) {
    // Thrown at the call itself, not through the Async.
    if (!form) throw std::invalid_argument("a review form has to be prepared first");
    PlatformScript& script = PlatformScript::Get();
    // With a scripted fault the function below never runs, so focus taken here would not come
    // back.
    const bool isSeen = script.reviewTime > 0 && !script.faults.contains(PlatformCall::ShowReview);
    if (isSeen) CoverGame(true);
    return script.Answer(
        PlatformCall::ShowReview,
        [isSeen] {
            if (isSeen) CoverGame(false);
            return true;
        },
        isSeen ? script.reviewTime : script.delay);
}

}
