// Fades the canvas group that a bus event names, and lets it be touched exactly when it is there.
#pragma once

#include "app/Runtime.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

struct UIFaderData {
    Ref<SceneObject> Object; // has the canvas group
    float Duration = 1;
    bool IsFadeIn = false;
};

class OV_UIFader : public Component {
    void Awake() override;
    void OnEnable() override { m_CanvasGroup = nullptr; }
    void FixedUpdate() override;

    Ref<CanvasGroup> m_CanvasGroup; // while it fades
    bool m_FadeIn = false;
    float m_FadeDuration = 1;
};

}
