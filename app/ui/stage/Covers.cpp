#include "app/ui/stage/Covers.h"

#include <algorithm>

namespace App {

void Cover::Lay(Covers& covers, CoverKind kind, std::string name) {
    if (_covers) std::erase(_covers->_lying, this);
    _covers = &covers;
    _kind = kind;
    _name = std::move(name);
    covers._lying.push_back(this);
    covers.Changed.OnNext();
}

void Cover::Lift() {
    const Ref<Covers> covers = std::exchange(_covers, nullptr);
    if (!covers) return;
    std::erase(covers->_lying, this);
    covers->Changed.OnNext();
}

std::string_view Covers::Topmost(Kinds butFor) const {
    for (auto cover = _lying.rbegin(); cover != _lying.rend(); ++cover)
        if (std::ranges::find(butFor, (*cover)->_kind) == butFor.end()) return (*cover)->_name;
    return {};
}

}
