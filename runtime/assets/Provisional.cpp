// Bodies that other parts of the runtime replace as they come.
#include "runtime/assets/Assets.h"

namespace Runtime {

[[gnu::weak]] bool Assets::Exists(std::string_view, std::string_view) {
    return false;
}
[[gnu::weak]] std::shared_ptr<void> Assets::Untyped::LoadNow(const AssetReader&, std::string_view) {
    return nullptr;
}

}
