/*
 * Shows one template by itself, on a new canvas in the layer "Highest".
 */
#include "app/ui/ViewSample.h"

#include "runtime/assets/Assets.h"
#include "runtime/draw/Layers.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Canvas.h"

namespace App {

void ViewSample::PlaceAlone(std::string_view key) {
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.SetLayer(LayerNamed("Highest"));
    canvas.Add<Canvas>();
    // The reference is to the scene object, not to a local, so it may be used after this returns.
    Assets::Load<Template>(key).Then(canvas, [&canvas](const Asset<Template>& part) { Instantiate(*part, {&canvas}); });
}

}
