/*
 * Takes a fade from the event bus and carries it out in fixed steps; m_CanvasGroup is set only
 * while one runs. A new event replaces the fade in progress.
 */
#include "app/stock/OV_UIFader.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"

namespace App {

EXPOSE(OV_UIFader, Component)

void OV_UIFader::Awake() {
    EventsManager::Instance().Subscribe(NotificationNames::TriggerFadeInOut, *this, [this](const UIFaderData& fade) {
        m_CanvasGroup = fade.Object->Get<CanvasGroup>();
        m_FadeDuration = fade.Duration;
        m_FadeIn = fade.IsFadeIn;
    });
}

void OV_UIFader::FixedUpdate() {
    if (!m_CanvasGroup) return;
    const float alpha = m_CanvasGroup->Alpha(), target = m_FadeIn ? 1 : 0;
    // A duration of 0 gives a step of 1, the whole way at once.
    const float step = m_FadeDuration > 0 ? Time::FixedStep() / m_FadeDuration : 1;
    m_CanvasGroup->SetAlpha(std::clamp(target, alpha - step, alpha + step));
    // This is the alpha from before the step, so the group's touch flags change one tick after the
    // target is reached.
    if (alpha != target) return;
    m_CanvasGroup->SetInteractable(m_FadeIn);
    m_CanvasGroup->SetBlocksTouches(m_FadeIn);
    m_CanvasGroup = nullptr;
}

}
