/*
 * Gives a lobby tile the face of its machine. Init passes the machine to SlotItem, applies the
 * configured sizes and places, and starts LoadIcon. That tries an animated template, a skeleton
 * and a still picture in turn, and ends with the coming-soon face if none loads. An animation or
 * skeleton arrives after Init, so it is given the image's current colour when shown.
 * SEMachineItemsContainer hands machines to its inactive items.
 */
#include "app/lobby/tiles/SEMachineItem.h"

#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(SEMachineItem, SlotItem, SmallClickAnimation, TutorialPointerTransform, TutorialBubbleTransform,
       _unityAnimationContainer, _comingSoonPrefab, _placeholder, _skeletonAnimation, _maskImage, _frameImage, _mask)
EXPOSE(SEMachineItemsContainer, Component, _items)
OPTIONAL_REFERENCES(SEMachineItem, SmallClickAnimation, _maskImage, _frameImage, _mask)

namespace {

constexpr float ProviderImageSide = 260;

// Leaves `asset` empty where there is none, or it cannot be loaded.
template <class T>
Routine TryLoad(std::string key, Asset<T>* asset) {
    // A missing asset is an ordinary case here, since LoadIcon tries several kinds, so it is ruled
    // out without a failed load.
    if (!Assets::Exists(key, AssetType<T>::Name)) co_return;
    try {
        *asset = co_await Assets::Load<T>(key);
    } catch (const AsyncError&) { // the log has its key
    }
}

}

void SEMachineItem::Init(MachinePtr machine) {
    SlotItem::Init(std::move(machine));
    ApplyTransformConfig();
    StartRoutine(LoadIcon());
    // The frame and mask belong to provider machines. Their references are optional, hence the
    // check for null.
    for (Component* part : std::initializer_list<Component*>{_frameImage.Get(), _maskImage.Get(), _mask.Get()})
        if (part) part->SetEnabled(Data()->IsProviderMachine());
}

void SEMachineItem::SetColor(Color color) {
    SlotItem::SetColor(color);
    if (Skeleton* skeleton = SkeletonAnimation()) skeleton->SetColor(color);
    if (UnityAnimation) UnityAnimation->SetColor(color);
}

Skeleton* SEMachineItem::SkeletonAnimation() const {
    // A skeleton without data counts as absent, so SetColor leaves it alone until ShowSkeleton has
    // supplied the data.
    return _skeletonAnimation->Data() ? _skeletonAnimation.Get() : nullptr;
}

void SEMachineItem::OnUnlocked() {
    SlotItem::OnUnlocked();
    if (UnityAnimation) UnityAnimation->PlayIdleAnimation();
}

void SEMachineItem::ApplyTransformConfig() {
    const auto& configs = _lobbyConfig->MachineItemTransformConfigs;
    const auto config = std::find_if(configs.begin(), configs.end(), [this](const MachineItemTransformConfig& one) {
        // The size is part of the match, so one icon can have separate entries for its big and
        // small tiles.
        return one.ClientName == Data()->IconAnimationName() && one.IsBig == IsBig();
    });
    if (config == configs.end()) return;

    const auto place = [](SceneObject& object, Vec2 position, Vec3 scale) {
        // Zero is read as unset, so an entry cannot ask for a position of exactly (0, 0).
        if (position != Vec2{}) object.SetAnchoredPosition(position);
        if (scale != Vec3{}) object.SetLocalScale(scale);
    };
    if (config->Size != Vec2{}) Object().SetSize(config->Size);
    place(_image->Object(), config->ImagePos, config->ImageScale);
    place(_skeletonAnimation->Object(), config->SkeletonPos, config->SkeletonScale);
    place(*_unityAnimationContainer, config->UnityAnimPos, config->UnityAnimScale);
}

Routine SEMachineItem::LoadIcon() {
    const std::string_view size = IsBig() ? "Big" : "";
    // A small tile of a provider machine skips both animated kinds and goes straight to its still
    // picture.
    if (Data()->IsNotProviderMachine() || IsBig()) {
        Asset<Template> icon;
        co_await TryLoad(Data()->AnimatedIconPath(), &icon);
        if (icon) co_return ShowAnimation(*icon);

        Asset<SkeletonData> skeleton;
        // A big tile looks under SpineBigMachineIcons, a small one under SpineMachineIcons.
        co_await TryLoad(fmt::format("Spine{}MachineIcons/{}/animation.asset", size, Data()->ClientName), &skeleton);
        if (skeleton) co_return ShowSkeleton(skeleton);
    }
    Asset<Sprite> still;
    co_await TryLoad(Data()->IconAddressablesPath(), &still);
    still ? ShowImage(still) : ShowMissingFace();
}

void SEMachineItem::ShowAnimation(const Template& icon) {
    _placeholder->SetActive(false);
    UnityAnimation = Instantiate(icon, {_unityAnimationContainer.Get()}).Get<MachineIconUnityAnimation>();
    // A template without this component still serves as the face, but is neither tinted nor told
    // about the lock.
    if (!UnityAnimation) return;
    SetColor(_image->GetColor());
    UnityAnimation->Init(*this);
}

void SEMachineItem::ShowSkeleton(Asset<SkeletonData> data) {
    _placeholder->SetActive(false);
    _image->Object().SetActive(false);
    _skeletonAnimation->Object().SetActive(true);
    _skeletonAnimation->SetStart("animation", true);
    _skeletonAnimation->SetData(std::move(data));
    // Must follow SetData, because SetColor reaches the skeleton only once it has data.
    SetColor(_image->GetColor());
}

void SEMachineItem::ShowImage(Asset<Sprite> sprite) {
    _placeholder->SetActive(false);
    _image->SetSprite(sprite);
    _image->SetEnabled(true);
    // A big tile takes the picture's own size, and a small provider tile scales it to the mask.
    // Other small tiles keep the size they already have.
    if (IsBig())
        _image->SetNativeSize();
    else if (Data()->IsProviderMachine())
        FitProviderImage(sprite->size);
}

void SEMachineItem::ShowMissingFace() {
    _placeholder->SetActive(false);
    _image->Object().SetActive(false);
    SceneObject& face = Instantiate(*_comingSoonPrefab, *_contentObject);
    // First among its siblings, so that the rest of the tile's content is drawn over it.
    face.SetAsFirstSibling();
    face.SetSize(Object().Size());
}

// Its shorter side fills the mask.
void SEMachineItem::FitProviderImage(Vec2 size) {
    if (size.x != size.y) Log::Info("Not square slot image, centering - {}", Data()->ClientName);
    // A picture of 600 by 400 is scaled by 260 / 400 = 0.65 to 390 by 260, so its longer side
    // reaches beyond the square.
    _image->Object().SetSize(size * (ProviderImageSide / std::min(size.x, size.y)));
}

SEMachineItem& SEMachineItemsContainer::Init(MachinePtr machine) {
    // An item is free while its object is inactive. If none is, the index equals the number of
    // items and at() throws.
    const auto free = std::find_if(_items.begin(), _items.end(), [](auto& item) { return !item->Object().IsActive(); });
    SEMachineItem& item = *_items.at(std::size_t(free - _items.begin()));
    // This also marks the item as taken, so the next call moves on to another.
    item.Object().SetActive(true);
    item.Init(std::move(machine));
    return item;
}

}
