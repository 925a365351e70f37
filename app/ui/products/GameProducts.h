// What a reward is made of, and how one such thing is shown.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Config.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

class IImageDownloadManager;

NAMED_ENUM(GameProductType, None, Coin, Vip, GoldRushBomb, Blast, Diro, FunFair, Lottery)

// The server sends "type", "amount" and "url".
struct GameProductData {
    GameProductType Type = GameProductType::None;
    double Amount = 1;
    std::string IconUrl;
    bool Animate = false;
    Asset<Runtime::Sprite> Sprite; // shown when there is no address
};

struct GameProductSprite {
    GameProductType Type = GameProductType::None;
    Asset<Runtime::Sprite> Sprite;
};
struct GameProductsDefaultSpritesConfig {
    static constexpr std::string_view Key = "Configs/GameProducts/GameProductsDefaultSpritesConfig";

    std::vector<GameProductSprite> Products;
};

class IGameProductDefaultSprites {
public:
    virtual ~IGameProductDefaultSprites() = default;
    virtual Asset<Sprite> GetSprite(GameProductType type) const = 0; // none when the type has none
};

// In the lobby's scene: `container.Bind<GameProductsManager>(config).As<IGameProductDefaultSprites>()`.
class GameProductsManager : public IGameProductDefaultSprites {
public:
    explicit GameProductsManager(Asset<GameProductsDefaultSpritesConfig> config) : _config(std::move(config)) {}

    Asset<Sprite> GetSprite(GameProductType type) const override;

private:
    Asset<GameProductsDefaultSpritesConfig> _config;
};

// The picture of a reward; the template "widgets/GameProduct" has one. Whoever shows it writes the amount.
class GameProductItem : public Component {
public:
    virtual void Init(const GameProductData& product);
    Text& AmountText() const { return *_amountText; }

protected:
    Ref<Image> _image, _rawImage; // the latter for pictures from the network
    Ref<Text> _amountText;

private:
    Injected<IGameProductDefaultSprites> _defaultSprites;
    Injected<IImageDownloadManager> _imageDownloadManager;
};

}

template <>
struct Runtime::AssetType<App::GameProductsDefaultSpritesConfig> : ConfigAsset<App::GameProductsDefaultSpritesConfig> {
};
