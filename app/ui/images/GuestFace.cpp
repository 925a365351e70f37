/*
 * Puts a numbered avatar sprite on an image. True means only that the asset exists: the face is
 * set when its load completes, if the image is still there.
 */
#include "app/ui/images/GuestFace.h"

#include "runtime/assets/Assets.h"

namespace App {

bool ShowGuestFace(Image& image, std::string_view number, Owner& owner) {
    const std::string key = fmt::format("Sprites/GuestImages/avatar_{}.png", number);
    if (!Assets::Exists(key)) return false;
    Assets::Load<Sprite>(key).Then(owner, [image = Ref<Image>(&image)](const Asset<Sprite>& face) {
        if (image) image->SetSprite(face);
    });
    return true;
}

}
