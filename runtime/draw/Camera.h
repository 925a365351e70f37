// Shows a part of the world on the screen, or in a picture of its own.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/draw/Sprite.h"
#include "runtime/draw/View.h"

namespace Runtime {

// Without any camera on the screen, everything is shown as by one with the default values. In a template,
// `"Camera": { "line": "Popups" }` takes depth and layers from the table of layers (runtime/draw/Layers.h).
class Camera : public Component {
public:
    static constexpr float DefaultSize = 5.4f; // 1080 reference pixels high
    static const std::vector<Camera*>& All();  // active ones, first drawn first
    static View MainView();                    // of the first drawn on the screen, or the default one

    float Size() const { return _size; } // half the height that it shows, in world units
    void SetSize(float size) { _size = size; }
    int Depth() const { return _depth; } // those with a higher one draw later, on top
    void SetDepth(int depth);
    int Layers() const { return _layers; } // one bit an object layer; -1: all
    void SetLayers(int layers) { _layers = layers; }
    const std::shared_ptr<Texture>& Target() const { return _target; } // made by CreateTarget; none: the screen
    void SetTarget(std::shared_ptr<Texture> target) { _target = std::move(target); }
    // The screen's first camera fills it with this, one with a target its picture; others draw over what is there.
    Color Background() const { return _background; }
    void SetBackground(Color color) { _background = color; }

    // What lies in a canvas with a camera, that camera alone; anything else by its layer.
    bool Shows(const SceneObject& object) const;
    bool Shows(const Camera* ofCanvas, int layer) const { return ofCanvas ? ofCanvas == this : _layers >> layer & 1; }
    View GetView() const;
    // Draws into its target at once, whether it is enabled or not.
    void Render();

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

    std::string _line;
    float _size = DefaultSize;
    int _depth = 0;
    int _layers = -1;
    std::shared_ptr<Texture> _target;
    Color _background = Color::Clear();
};

}
