/*
 * Picks and shows the picture of a product: its own sprite or the default of its type at once,
 * then the one from its address once that is loaded.
 */
#include "app/ui/products/GameProducts.h"

#include "app/ui/images/IImageDownloadManager.h"

namespace App {

// Each of the three may be missing, so a product sent without an amount keeps its default of 1.
JSON_FIELDS(GameProductData, Optional("type", &GameProductData::Type), Optional("amount", &GameProductData::Amount),
            Optional("url", &GameProductData::IconUrl))
JSON_FIELDS(GameProductSprite, JSON_KEYS(GameProductSprite, Type, Sprite))
JSON_FIELDS(GameProductsDefaultSpritesConfig, JSON_KEYS(GameProductsDefaultSpritesConfig, Products))
EXPOSE(GameProductItem, Component, _image, _rawImage, _amountText)

Asset<Sprite> GameProductsManager::GetSprite(GameProductType type) const {
    const auto found = std::ranges::find(_config->Products, type, &GameProductSprite::Type);
    // A type may be absent from the config; Init then switches the image off.
    return found == _config->Products.end() ? nullptr : found->Sprite;
}

// The local picture stands in until the remote one has come, and stays when that fails.
void GameProductItem::Init(const GameProductData& product) {
    const Asset<Sprite> sprite = product.Sprite ? product.Sprite : _defaultSprites->GetSprite(product.Type);
    _image->SetSprite(sprite);
    _image->SetEnabled(sprite != nullptr);
    // Off again on each Init, so an item used anew does not keep the former remote picture.
    _rawImage->SetEnabled(false);
    if (product.IconUrl.empty()) return;
    _imageDownloadManager->LoadImage(product.IconUrl, _rawImage, Bound(*this, [this](const std::string& loaded) {
                                         if (loaded.empty()) return;
                                         _image->SetEnabled(false);
                                         _rawImage->SetEnabled(true);
                                     }));
}

}
