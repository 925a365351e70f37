// The base of the popups inside a machine, on the root of their templates. PopupManager shows them, one at a time.
#pragma once

#include "engine/hud/popups/PopupModels.h"
#include "engine/hud/popups/PopupTransition.h"
#include "runtime/draw/Camera.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/CanvasGroup.h"

namespace KVR::SlotEngine::Client::Popups {

class PopupManager;

// What a popup is shown with. Popups that want more derive their own.
struct PopupSettings {
    virtual ~PopupSettings() = default;

    Ref<PopupModel> Model; // may be absent
    std::function<void(Popup&)> OnLoaded;
    std::function<void()> OnShow;        // again when it comes back from below another one
    std::function<void()> Callback;      // the player has pressed its button; before it closes
    std::function<void()> OnHide;        // once it has gone, or could not be shown at all
    const ClassInfo* MissedAs = nullptr; // what is reported when it cannot be shown, if not its own class
};

class Popup : public Component {
public:
    // Overrides fill in what the settings bring, and call this first.
    virtual void Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings);
    virtual void Show();
    void Hide(); // and destroys it
    void TempHide() { Object().SetActive(false); }
    void DestroyImmediate(); // the machine is left
    void SetCamera(Camera& camera);

    bool HasDimmer() const { return _hasDimmer; }
    float DimmerAlpha() const { return _dimmerAlpha; } // for an app with a dimmer of its own
    bool IsVisible() const { return _isVisible; }      // also while it waits below another one

protected:
    void Awake() override;
    void HideFromScene() { Hide(); } // for buttons and animations
    void OnClick();

    template <class Model>
    Model* ModelAs() const {
        return dynamic_cast<Model*>(_popupSettings->Model.Get());
    }
    // The model's pictures, where it has some. All but the model may be absent.
    void FillUI(const PopupModel* model, const Ref<Image>& background, const Ref<Button>& button) const;

    void MoveOnly(SceneObject& part); // from now on

    std::shared_ptr<PopupSettings> _popupSettings;

private:
    // PopupTransition.cpp
    void Animate(const PopupTransitionAnimationData& data, PopupTransitionAnimationType type, bool show,
                 std::function<void()> whenDone);
    void AnimateExternally(const PopupTransitionAnimationData& data, bool show, std::function<void()> whenDone);
    void OnHidden();
    void StopSound();

    PopupTransitionAnimationData _showAnimation, _hideAnimation;
    bool _hasDimmer = true;
    float _dimmerAlpha = 0.8f;
    Ref<SceneObject> Container; // the part that moves
    Ref<Runtime::CanvasGroup> CanvasGroup;
    PopupManager* _popupManager = nullptr; // it outlives its popups
    Vec3 StartScale;
    bool _isVisible = false;
    bool _isHiding = false;
};

}
