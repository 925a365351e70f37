// Whatever a frame leaves out, cuts or fills in other ways, what is seen stays the same: random heaps of pictures,
// drawn for the window and, as they are, into a texture.
#include "DrawTest.h"
#include "runtime/draw/Gpu.h"
#include "runtime/draw/LineRenderer.h"

#include <random>

namespace Tests {

namespace {

constexpr int Width = 400, Height = 300;

// Its rectangle is a plain field: writing it calls nothing, so the renderer can learn of the
// change only by asking CutRect again.
class Cutting : public DrawScope {
public:
    Box rect;

protected:
    Cut Cuts() const override { return Cut::Rectangle; }
    Box CutRect() const override { return rect; }
};

class Line : public LineRenderer {
public:
    void Show(std::shared_ptr<Sprite> sprite, float width) { _sprite = std::move(sprite), _width = width; }
};

// Scenes come from a seed. UsePopups, if wanted, comes before Fill, which hands out its layer;
// ChangeSome and AsItIs need a filled scene, and Clear has to come before the next Fill, which
// overwrites _scene without destroying the old one.
class RandomPictures : public DrawTest {
public:
    RandomPictures() { AddCamera(); }

    // From now on some of them, and what darkens the others, are drawn by a camera above.
    void UsePopups() {
        // SetLayers takes one bit per layer: 1 shows layer 0 alone and 1 << 3 = 8 layer 3 alone,
        // so nothing is drawn by both cameras.
        _popups = 3;
        Camera::All().front()->SetLayers(1);
        Camera& above = AddCamera();
        above.SetDepth(1);
        above.SetLayers(1 << _popups);
    }

    void Fill(unsigned seed) {
        _random.seed(seed);
        _objects.clear(), _drawn.clear();
        _scene = &SceneObject::Create("scene");
        // Made anew for each scene, because ChangeSome paints into their textures. Pictures, lines
        // and masks share these four, so one such stroke can change several places on the screen
        // at once.
        const std::shared_ptr<Sprite> sprites[] = {Plain(300), Plain(30), Patches(256), Patches(512)};
        std::vector<SceneObject*> parents{_scene};
        // None to three. Each joins the possible parents at once, so a later one may hang inside
        // an earlier one and a turned rectangle may cut within another.
        for (int i = Below(4); i > 0; --i) {
            auto& cutting = SceneObject::Create("cutting", Any(parents)).Add<Cutting>();
            cutting.rect = AnyRect();
            cutting.Object().SetLocalRotation(Any(_turns));
            parents.push_back(&cutting.Object());
            // Five entries raise the odds in ChangeSome: with two of these, no mask and ten
            // sprites, half of the twenty entries are a cutting.
            _objects.insert(_objects.end(), 5, &cutting.Object()); // these matter most
        }
        for (int i = Below(3); i > 0; --i) {
            auto& mask = SceneObject::Create("mask", _scene).Add<SpriteMask>();
            mask.SetSprite(sprites[Below(4)]);
            mask.Object().SetLocalPosition(Place());
            _objects.insert(_objects.end(), 5, &mask.Object());
            if (Below(3) == 0) mask.SetRange("", 5 + Below(5), Below(5));
        }
        for (int i = 5 + Below(30); i > 0; --i) {
            const Color color{Between(0.5f, 1), Between(0.5f, 1), Between(0, 1), Any(_alphas)};
            auto& sprite = AddSprite(sprites[Below(4)], color, Place(), Any(parents));
            sprite.SetSize({Between(0.2f, 4), Between(0.2f, 4)});
            sprite.SetOrder(Below(10));
            sprite.SetMaskMode(Any(_masks));
            sprite.SetEffect(Any(_effects));
            sprite.SetEffectAmount(0.5f);
            sprite.Object().SetLocalRotation(Any(_turns));
            if (Below(5) == 0) sprite.Object().SetLocalScale({-1, 1});
            if (Below(10) == 0) sprite.SetSmear({0, Between(0, 1)});
            // The number is drawn even where _popups is still 0, so a seed gives both tests the
            // same scene but for the layers.
            if (Below(3) == 0) sprite.Object().SetLayer(_popups);
            _objects.push_back(&sprite.Object());
            _drawn.push_back(&sprite);
        }
        for (int i = Below(3); i > 0; --i) {
            auto& line = SceneObject::Create("line", Any(parents)).Add<Line>();
            line.Show(sprites[Below(4)], Between(0.1f, 1));
            line.SetPoints({Place(), Place(), Place()});
            line.SetOrder(Below(10));
            _drawn.push_back(&line);
        }
        if (Below(2) == 0) return;
        auto plain = std::make_shared<Sprite>();
        plain->size = {2 * Width, 2 * Height};
        auto& dimmer = AddSprite(std::move(plain), Color{0, 0, 0.2f, 0.7f}, {}, _scene);
        dimmer.SetOrder(5);
        dimmer.Object().SetLayer(_popups);
        _drawn.insert(_drawn.end(), 3, &dimmer);
    }

    // As from one frame to the next.
    void ChangeSome() {
        SceneObject& object = *Any(_objects);
        Drawable& drawn = *Any(_drawn);
        if (auto* cutting = object.Get<Cutting>(); cutting && Below(2) == 0) {
            cutting->rect = AnyRect(); // and not what is in it
            return;
        }
        switch (Below(8)) {
        case 0:
            return object.SetLocalPosition(object.LocalPosition().XY() + Vec2{Between(-0.01f, 0.01f), 0});
        case 1:
            return object.SetLocalPosition(Place());
        case 2:
            return object.SetLocalRotation(Any(_turns));
        case 3:
            return object.SetActive(!object.IsActive());
        case 4:
            return drawn.SetColor(drawn.GetColor().WithAlpha(Any(_alphas)));
        case 5:
            return drawn.SetOrder(Below(10));
        case 6:
            return drawn.SetEffect(Any(_effects));
        default:
            // Starting at 0 to 9 and 20 wide, the patch ends at 29 at the latest and fits into a
            // texture of 30. Nothing is called on the picture itself, and lines, which the cast
            // turns away, stay as they are.
            const Picture part(20, 20, {Between(0, 1), 1, 0, Any(_alphas)});
            if (auto* sprite = dynamic_cast<SpriteRenderer*>(&drawn); sprite && sprite->GetSprite()->texture)
                sprite->GetSprite()->texture->Update(Below(10), Below(10), 20, 20, part.rgba);
        }
    }

    // Adds a sprite far outside the view and a camera to the scene, so the window's picture has to
    // be taken before. The camera is disabled and draws just when told to here; both go with the
    // scene in Clear.
    Picture AsItIs() {
        // One that asks for the outside of masks keeps them from being cut as rectangles.
        AddSprite(Plain(), Color::White(), {100, 0}, _scene).SetMaskMode(MaskMode::Outside);
        Camera& camera = AddCamera(_scene);
        camera.SetEnabled(false);
        camera.SetTarget(Texture::CreateTarget(Width, Height));
        camera.SetBackground(Color::Black());
        camera.Render();
        return Gpu::Current()->Read(camera.Target().get());
    }

    void Clear() { _scene->DestroyNow(); }

private:
    Camera& AddCamera(SceneObject* parent = nullptr) {
        auto& camera = SceneObject::Create("camera", parent).Add<Camera>();
        camera.SetSize(float(Height) / 2 / PixelsPerUnit);
        return camera;
    }

    float Between(float from, float to) { return std::uniform_real_distribution(from, to)(_random); }
    // The distribution includes both ends, hence end - 1. An end of 0 would give it no valid
    // range, so Any needs a list that is not empty.
    int Below(int end) { return std::uniform_int_distribution(0, end - 1)(_random); }
    Vec2 Place() { return {Between(-2, 2), Between(-1.5f, 1.5f)}; }
    Box AnyRect() { return Box::Around(Place() * 0.5f, {Between(0.5f, 4), Between(0.5f, 3)}); }
    template <class T>
    T Any(const std::vector<T>& all) {
        return all[std::size_t(Below(int(all.size())))];
    }

    // Clear, opaque and faded ones.
    std::shared_ptr<Sprite> Patches(int size) {
        // No divisor of 256 or 512, so the last patches are cut to 16 or 32. Fades do not start
        // with the patches either: from x = 48 one begins at 16/32 = 0.5, reaches 31/32 at 63 and
        // drops to 0 at 64.
        constexpr int Side = 48;
        Picture picture(size, size);
        for (int top = 0; top < size; top += Side)
            for (int left = 0; left < size; left += Side)
                for (int kind = Below(3), y = top; y < std::min(top + Side, size); ++y)
                    for (int x = left; x < std::min(left + Side, size); ++x)
                        picture.Set(x, y,
                                    {float(x % 64) / 64, float(y) / float(size), 0.5f,
                                     kind == 2 ? float(x % 32) / 32 : float(kind)});
        return Sprite::Whole(Texture::Create(size, size, picture.rgba));
    }

    // Repeated entries are weights for Any: four of seven turns are 0, four of six alphas are 1
    // and five of eight effects are Normal.
    const std::vector<float> _turns{0, 0, 0, 0, 90, 25, 200}, _alphas{0, 0.5f, 1, 1, 1, 1};
    const std::vector<MaskMode> _masks{MaskMode::None, MaskMode::Inside};
    const std::vector<Effect> _effects{Effect::Normal, Effect::Normal, Effect::Normal,   Effect::Normal,
                                       Effect::Normal, Effect::Gray,   Effect::Additive, Effect::Flash};
    Window _window{{.width = Width, .height = Height, .offscreen = true, .samples = 0}};
    std::mt19937 _random;
    int _popups = 0; // layer
    SceneObject* _scene = nullptr;
    std::vector<SceneObject*> _objects;
    std::vector<Drawable*> _drawn;
};

// Single lines do not count: an edge may lie in the middle of its pixels.
int CountDifferences(const Picture& p, const Picture& q) {
    auto differ = [&](int x, int y) {
        const std::size_t first = std::size_t(y * Width + x) * 4;
        for (std::size_t part = first; part < first + 3; ++part)
            if (std::abs(p.rgba[part] - q.rgba[part]) > 16) return true;
        return false;
    };
    int count = 0;
    for (int y = 1; y < Height; ++y)
        for (int x = 1; x < Width; ++x)
            count += differ(x, y) && differ(x - 1, y) && differ(x, y - 1) && differ(x - 1, y - 1);
    return count;
}

}

TEST_F(RandomPictures, AreTheSameWhateverIsLeftOut) {
    const char* count = std::getenv("SCENES");
    for (unsigned seed = 1; seed <= (count ? unsigned(std::atoi(count)) : 20); ++seed) {
        Fill(seed);
        Renderer::Get().TakePicture(); // what can be left out is known once its pages have been drawn
        // Taken in this order, because AsItIs adds a sprite that would keep masks from being cut
        // as rectangles in the window's picture too.
        const Picture picture = Renderer::Get().TakePicture(), asItIs = AsItIs();
        // A block of 3 by 3 gives 2 * 2 = 4 and fails, one of 2 by 4 gives 3 and passes.
        EXPECT_LT(CountDifferences(picture, asItIs), 4) << "of scene " << seed;
        Clear();
    }
}

// Where only what has changed is filled.
TEST_F(RandomPictures, AreTheSameFrameByFrameAsDrawnAnew) {
    if (!Gpu::DrawsBest().changesOnly) GTEST_SKIP() << "a card fills all of it";
    Renderer::Get().drawsOffscreenFrames = true;
    UsePopups();
    const char* count = std::getenv("SCENES");
    for (unsigned seed = 1; seed <= (count ? unsigned(std::atoi(count)) : 20); ++seed) {
        Fill(seed);
        Frames(2);
        for (int step = 0; step < 10; ++step) {
            for (int frame = 0; frame < 3; ++frame) {
                ChangeSome();
                Frames();
            }
            Frames(1, 0.5); // what lies behind a dimmer may come a little later
            // What the frames have left in the window is read first, before TakePicture draws the
            // scene again.
            const Picture shown = Gpu::Current()->Read(nullptr), anew = Renderer::Get().TakePicture();
            int different = 0;
            // Counts parts of colours, not pixels: one that is off in red, green and blue adds 3,
            // so 24 leaves room for eight of them.
            for (std::size_t i = 0; i < anew.rgba.size(); ++i)
                different += std::abs(shown.rgba[i] - anew.rgba[i]) > 8;
            constexpr int Most = 24; // some single pixels: a turned picture's edge may round them either way
            EXPECT_LE(different, Most) << "in scene " << seed << ", step " << step;
            if (const char* folder = std::getenv("PICTURES"); folder && different > Most) {
                const std::string name = fmt::format("{}/{}-{}", folder, seed, step);
                shown.Save(name + "-shown.png"), anew.Save(name + "-anew.png");
            }
        }
        Clear();
    }
}

}
