/*
 * Creates each celebration once, hidden inside the container or, without one, on the view itself,
 * and later finds it by type and id.
 */
#include "engine/wins/WinAnimationsView.h"

#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client::Animations::Win {

EXPOSE(WinAnimationsView, Component, _container, _taps)

void WinAnimationsView::Add(const Template& animation) {
    auto& object = Instantiate(animation, {_container ? _container.Get() : &Object()});
    object.SetActive(false);
    if (auto* found = object.Get<WinAnimation>())
        _animations.push_back(found);
    else
        Log::Error("{} is no WinAnimation", animation.Key());
}

WinAnimation* WinAnimationsView::Find(WinAnimationType type, const std::string& id) const {
    // The first match in order of arrival wins; references whose object has gone are skipped.
    for (auto& animation : _animations)
        if (animation && animation->Type == type && (id.empty() || animation->Id == id)) return animation.Get();
    return nullptr;
}

}
