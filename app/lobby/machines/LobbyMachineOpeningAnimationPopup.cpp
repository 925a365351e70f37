/*
 * Plays a tapped tile's animation on a copy above the lobby, then closes a foreground over it and
 * starts the game behind that. Start chooses the animation by what the tile carries, and every
 * branch, even that of a vanished tile, ends in FadeForeground, which calls StartGame. The popup
 * closes when the loading view appears, or when the wait for it runs out. Init must have stored
 * the settings before Start, which does nothing without them.
 */
#include "app/lobby/machines/LobbyMachineOpeningAnimationPopup.h"

#include "runtime/draw/Camera.h"
#include "runtime/draw/SortingGroup.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(LobbyMachineOpeningAnimationPopup, Popup, _backgroundTint, _foregroundTint, _particleSystem)

namespace {

constexpr float BackgroundAlpha = 0.93f, BackgroundSeconds = 0.5f, ForegroundSeconds = 0.2f, DimmerSeconds = 0.2f;
constexpr float SkeletonSeconds = 1.5f;
constexpr double LongestWaitForLoadingView = 5; // a game that declines to start shows none
constexpr int Particles = 200, IconOrder = 50;

// A tile that a promo box opens may lie anywhere along its strip.
Vec3 OnScreen(Vec3 position, const SceneObject& icon) {
    // With half a screen of 10 and an icon 5 wide, reach is 7, so a tile at 12 is moved to 7. An
    // icon too wide for the screen gives 0 and is centred; a negative reach would turn the clamp's
    // bounds around.
    const float reach = std::max(Camera::MainView().halfSize.x - icon.WorldRect().Width() * 0.6f, 0.0f);
    return {std::clamp(position.x, -reach, reach), position.y};
}

}

void LobbyMachineOpeningAnimationPopup::Init(std::shared_ptr<PopupSettings> settings) {
    // Cast before the pointer is moved on. Settings of another type give null here, and Start then
    // leaves at once.
    _settings = std::dynamic_pointer_cast<Settings>(settings);
    Popup::Init(std::move(settings));
}

void LobbyMachineOpeningAnimationPopup::Start() {
    if (!_settings) return;
    const SEMachineItem* tile = _settings->Tile.Get();
    if (!tile)
        FadeForeground(0); // its category was built anew meanwhile
    else if (tile->UnityAnimation)
        InitUnityAnimation(*tile);
    else if (tile->SkeletonAnimation())
        InitSpineAnimation(*tile);
    else
        InitSmallAnimation(*tile);
    _loadingManager->Visible.FirstEquals(true).Subscribe(*this, &LobbyMachineOpeningAnimationPopup::Finish);
}

void LobbyMachineOpeningAnimationPopup::InitUnityAnimation(const SEMachineItem& tile) {
    const SceneObject& icon = *tile.UnityAnimation->Object().Parent();
    auto* copy = PrepareAnimation(icon, icon.Position()).GetInChildren<MachineIconUnityAnimation>();
    // The name goes along by value, since the tile may be gone by the time this runs.
    After(*this, 0, [this, copy, name = tile.Data()->ClientName] {
        copy->PlayClickAnimation(name, nullptr, [this] { FadeForeground(0); });
    });
}

void LobbyMachineOpeningAnimationPopup::InitSpineAnimation(const SEMachineItem& tile) {
    PrepareAnimation(tile.SkeletonAnimation()->Object(), tile.Object().Position());
    // Nothing reports the end of this animation, so the foreground waits a fixed time instead.
    FadeForeground(SkeletonSeconds);
}

void LobbyMachineOpeningAnimationPopup::InitSmallAnimation(const SEMachineItem& tile) {
    const SceneObject& icon = *tile.SmallClickAnimation->Object().Parent();
    auto* copy = PrepareAnimation(icon, icon.Position()).GetInChildren<SmallMachineIconClickAnimation>(true);
    After(*this, 0, [this, copy] { copy->Play([this] { FadeForeground(0); }); });
}

SceneObject& LobbyMachineOpeningAnimationPopup::PrepareAnimation(const SceneObject& icon, Vec3 position) {
    Tween::Fade(*_backgroundTint, BackgroundAlpha, BackgroundSeconds).OnComplete([this] {
        _particleSystem->Emit(Particles);
    });
    _popupDimmer->SetDimmerActive(false);
    position = OnScreen(position, icon);
    // The particles burst from where the copy stands, shifted like it if the tile lay off the
    // screen.
    _particleSystem->Object().Parent()->SetPosition(position);

    SceneObject& copy = Instantiate(icon, Object());
    copy.SetRect({.sizeDelta = icon.Size()});
    // Makes up for the popup's own scale: an icon at 2 in the world under a popup at 0.5 needs a
    // local 4 to look the same size.
    copy.SetLocalScale(icon.LossyScale().x / Object().LossyScale().x);
    copy.SetPosition(position);
    copy.SetLayer(Object().Layer(), true);
    copy.GetOrAdd<SortingGroup>().SetOrder(IconOrder);
    return copy;
}

void LobbyMachineOpeningAnimationPopup::FadeForeground(float delay) {
    // The game starts only when the foreground is opaque, so the change behind it isn't seen.
    Tween::Fade(*_foregroundTint, 1, ForegroundSeconds).SetDelay(delay).OnComplete([this] {
        for (SceneObject* child : Object().Children()) // they would shine through the popup as it fades
            child->SetActive(child == &_foregroundTint->Object());
        // Set before StartGame, so that the popup's time is limited even if the game never shows a
        // loading view.
        After(*this, LongestWaitForLoadingView, [this] { Finish(); });
        _settings->StartGame();
    });
}

void LobbyMachineOpeningAnimationPopup::Finish() {
    ClosePopup();
    if (_globalDimmerManager->View) _globalDimmerManager->View->AnimateDimmerOut(DimmerSeconds);
}

}
