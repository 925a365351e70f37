#include "game/Show.h"

#include "game/Options.h"
#include "runtime/core/Log.h"
#include "runtime/core/World.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Image.h"

using namespace Runtime;

namespace {

constexpr int BackgroundOrder = -1000;
constexpr float FrameLength = 1.0f / 60;

void AddBackground() {
    SceneObject& background = SceneObject::Create("Background");
    background.Add<Canvas>().SetOrder(BackgroundOrder);
    SceneObject& picture = SceneObject::Create("Picture", &background);
    picture.SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
    picture.Add<Image>().SetSprite(Assets::LoadNow<Sprite>("background"));
}

void Place(const Template& shown) {
    if (!shown.Root().HasRect() || shown.Root().Get<Canvas>()) {
        Instantiate(shown);
        return;
    }
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.Add<Canvas>();
    Instantiate(shown, {&canvas});
}

}

bool Stage(std::string_view key) {
    Assets::AddBundles(Assets::ContentFolder());
    auto shown = Assets::LoadNow<Template>(key);
    if (!shown) return false;
    AddBackground();
    Place(*shown);
    return true;
}

int ShowTemplate(const Options& options) {
    const std::string& key = options.show;
    const bool toFile = !options.picture.empty() || !Window::HasDisplay();
    auto time = toFile ? std::make_shared<TestTime>() : nullptr;
    World world(time ? std::shared_ptr<TimeSource>(time) : std::make_shared<MachineTime>());
    Window window({.title = "Lumaveil: " + key, .offscreen = toFile});

    if (!Stage(key)) {
        Log::Error("there is no template {}", key);
        return 1;
    }

    if (!toFile) {
        while (!Device::IsQuitting()) {
            world.RunFrame();
            Device::KeepPace();
        }
        return 0;
    }
    world.waitsForPending = true;
    for (float lived = 0; lived < options.after; lived += FrameLength) {
        time->Advance(FrameLength);
        world.RunFrame();
    }
    const std::string file = options.picture.empty() ? "build/show.png" : options.picture;
    Renderer::Get().TakePicture().Save(file);
    Log::Info("{} is drawn in {}", key, file);
    return 0;
}
