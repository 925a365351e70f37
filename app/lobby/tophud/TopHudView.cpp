/*
 * Implements the top bar's view: it slides the container out and in, and puts copies of the loaded
 * buttons into the middle in place of the logo. Start records the resting position, which both
 * moves are measured from, so it has to run before them.
 */
#include "app/lobby/tophud/BalancePanel.h"
#include "app/lobby/tophud/ITopHudView.h"
#include "app/lobby/tophud/LevelPanel.h"
#include "app/lobby/tophud/MenuPanel.h"
#include "app/lobby/tophud/ProfilePhoto.h"
#include "app/lobby/tophud/StoreButton.h"
#include "runtime/templates/Expose.h"
#include "runtime/ui/Canvas.h"

namespace App {

EXPOSE(ITopHudView, LobbyViewBehavior, BalancePanel, LevelPanel, ProfilePhoto, MenuPanel, MenuButton, HomeButton,
       StoreButtonNotInteractableDuration)

class TopHudView : public ITopHudView {
public:
    void SetInteractable(bool interactable) override { _graphicRaycaster->SetRaycaster(interactable); }
    void MoveOut(std::function<void()> onComplete) override {
        // With a container 120 high the target lies 170 above the resting position: the height
        // plus Clearance.
        MoveTo(_startPosition + Vec2{0, Container->Size().y + Clearance}, std::move(onComplete));
    }
    void MoveIn(std::function<void()> onComplete) override { MoveTo(_startPosition, std::move(onComplete)); }
    // Last here and first for What's Hot, so their order is the same whichever loads first.
    void SetStoreButton(const SceneObject& original) override { Replace(StoreButton, original).SetAsLastSibling(); }
    void SetWhatsHotButton(const SceneObject& original) override {
        Replace(WhatsHotButton, original).SetAsFirstSibling();
    }

protected:
    void Start() override { _startPosition = Container->AnchoredPosition(); }

private:
    static constexpr float MoveSeconds = 0.2f, Clearance = 50;

    void MoveTo(Vec2 position, std::function<void()> onComplete) {
        Tween::MoveAnchored(*Container, position, MoveSeconds).OnComplete(std::move(onComplete));
    }

    template <class T>
    SceneObject& Replace(Ref<T>& button, const SceneObject& original) {
        // A repeated load replaces the earlier copy, whose click subscriptions do not carry over
        // to the new one.
        if (button) button->Object().Destroy();
        _logo->SetActive(false);
        SceneObject& copy = Instantiate(original, *_centerButtonsContainer);
        button = copy.Get<T>();
        return copy;
    }

    Ref<SceneObject> Container, _centerButtonsContainer;
    Ref<SceneObject> _logo; // in the middle, while no button is
    Ref<Canvas> _graphicRaycaster;
    Vec2 _startPosition;
};
EXPOSE(TopHudView, ITopHudView, Container, _centerButtonsContainer, _logo, _graphicRaycaster)

}
