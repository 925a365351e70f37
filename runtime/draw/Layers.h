// The layers that cameras draw, by name. The table "layers" in the content says which there are, which camera draws
// each, and in which order cameras and sorting layers lie.
//
//     icon.SetLayer(LayerNamed("Popups"));
#pragma once

#include <optional>
#include <string_view>

namespace Runtime {

// For SceneObject::SetLayer. Throws std::out_of_range for a name that the table does not have.
int LayerNamed(std::string_view name);

struct CameraLine {
    int depth = 0;
    int layers = 0; // one bit each
};
std::optional<CameraLine> FindCameraLine(std::string_view camera);

}
