/*
 * Plays the change by which a popup appears or vanishes. Popup::Animate picks the kind of
 * transition; the simple ones run tweens on the popup's container or canvas group, while an
 * external one is handed to AnimateExternally, which lays a separate object over the popup. Either
 * way whenDone tells the caller of the end, also when something needed is absent and nothing can
 * be played.
 */
#include "engine/hud/popups/PopupTransition.h"

#include "engine/hud/popups/Popup.h"
#include "engine/hud/popups/PopupManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Tween.h"
#include "runtime/data/JsonFields.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client::Popups {

using Data = PopupTransitionAnimationData;
JSON_FIELDS(Data, Optional("Type", &Data::Type), Optional("AdditionalType", &Data::AdditionalType),
            Optional("Duration", &Data::Duration), Optional("Ease", &Data::Ease),
            Optional("ShiftedPosition", &Data::ShiftedPosition))
EXPOSE(PopupExternalAnimation, Component)

void PopupExternalAnimation::Animate(bool show, float duration, std::function<void()> activate,
                                     std::function<void()> whenDone) {
    // When hiding, the popup vanishes at the start; when showing, it appears at the end. With a
    // duration of 0.5, whenDone comes after half a second in both cases.
    if (!show) activate();
    After(*this, duration, [show, activate = std::move(activate), whenDone = std::move(whenDone)] {
        if (show) activate();
        whenDone();
    });
}

void Popup::Animate(const Data& data, PopupTransitionAnimationType type, bool show, std::function<void()> whenDone) {
    auto finish = [&] {
        if (whenDone) whenDone();
    };
    Log::Info("Popup: Animating {}", EnumName(type));
    switch (type) {
    case PopupTransitionAnimationType::None:
        return finish();
    case PopupTransitionAnimationType::Scale:
        // Hiding starts from the full scale too, even if an earlier change left the container at
        // another size.
        Container->SetLocalScale(show ? Vec3() : StartScale);
        Tween::Scale(*Container, show ? StartScale : Vec3(), data.Duration).SetEase(data.Ease).OnComplete(whenDone);
        return;
    case PopupTransitionAnimationType::Fade:
        if (!CanvasGroup) {
            Log::Warning("PopupTransitionAnimation: Can't play fade animation because CanvasGroup was not set");
            return finish();
        }
        // A fade that still runs would write the same alpha as the new one.
        Tween::StopAll(*CanvasGroup);
        CanvasGroup->SetAlpha(show ? 0 : 1);
        Tween::Fade(*CanvasGroup, show ? 1 : 0, data.Duration)
            .SetEase(data.Ease)
            .OnComplete([group = CanvasGroup, whenDone] {
                group->SetAlpha(1); // the next popup lies in the same group
                if (whenDone) whenDone();
            });
        return;
    case PopupTransitionAnimationType::Move: {
        // When showing, the place where the container stands now is the target, so it must be read
        // before the next line moves it away.
        auto target = show ? Container->LocalPosition() : data.ShiftedPosition;
        if (show) Container->SetLocalPosition(data.ShiftedPosition);
        Tween::MoveLocal(*Container, target, data.Duration).SetEase(data.Ease).OnComplete(whenDone);
        return;
    }
    case PopupTransitionAnimationType::External:
        return AnimateExternally(data, show, std::move(whenDone));
    }
}

void Popup::AnimateExternally(const Data& data, bool show, std::function<void()> whenDone) {
    auto* prefab = _popupSettings->Model ? _popupSettings->Model->ExternalAnimation.Get() : nullptr;
    auto* canvas = _popupManager->Container() ? _popupManager->Container()->AnimationCanvas.Get() : nullptr;
    // Needs a model that names the animation and a loaded container with a canvas. Otherwise the
    // change happens without a picture, and whenDone is called at once.
    auto* cover = prefab && canvas ? Instantiate(*prefab, {canvas}).Get<PopupExternalAnimation>() : nullptr;
    if (!cover) {
        Log::Warning("PopupTransitionAnimation: Couldn't find external animation");
        if (whenDone) whenDone();
        return;
    }
    bool isAlone = data.AdditionalType == PopupTransitionAnimationType::None;
    // Alone, the popup waits unseen until the cover calls activate, or stays visible until then
    // when it hides. With an additional type both run together, and the null callback leaves the
    // cover to report the end once. That type must not be External, which would lead back here
    // without end.
    if (isAlone)
        Container->SetActive(!show);
    else
        Animate(data, data.AdditionalType, show, nullptr);
    auto activate = [container = Container, isAlone, show] {
        if (isAlone && container) container->SetActive(show);
    };
    // The cover stays until whenDone has run, and the Ref tells whether it still exists by then.
    cover->Animate(show, data.Duration, activate, [object = Ref(&cover->Object()), whenDone = std::move(whenDone)] {
        if (whenDone) whenDone();
        if (object) object->Destroy();
    });
}

}
