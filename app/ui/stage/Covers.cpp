/*
 * Keeps the list of what lies over the game. A Cover enters it by Lay and leaves it by Lift or
 * with the end of its owner, and Changed tells of both. The queries pass over covers whose owner
 * is an inactive component, though these stay in the list.
 */
#include "app/ui/stage/Covers.h"

#include "app/core/start/Services.h"
#include "runtime/core/Clock.h"
#include "runtime/core/World.h"
#include "runtime/templates/Expose.h"

#include <algorithm>

namespace App {

REGISTER_SERVICE(App, Covers)
EXPOSE(CoversGame, Component, _kind, _name)

namespace {

// A popup may step aside for a while.
bool IsSeen(const Owner* owner) {
    // An owner that is no component, such as ScreenManager, cannot be inactive, so its cover
    // counts.
    auto* view = dynamic_cast<const Component*>(owner);
    return !view || view->Object().IsActiveInHierarchy();
}

}

std::string_view Covers::Topmost(Kinds butFor) const {
    for (auto cover = _lying.rbegin(); cover != _lying.rend(); ++cover)
        if (std::ranges::find(butFor, (*cover)->_kind) == butFor.end() && IsSeen((*cover)->GetOwner()))
            return (*cover)->_name;
    return {};
}

bool Covers::Has(Kinds kinds) const {
    return std::ranges::any_of(_lying, [&](auto* cover) {
        return std::ranges::find(kinds, cover->_kind) != kinds.end() && IsSeen(cover->GetOwner());
    });
}

std::optional<double> Covers::Since(CoverKind kind) const {
    std::optional<double> latest;
    for (const Cover* cover : _lying)
        if (cover->_kind == kind && IsSeen(cover->GetOwner())) latest = cover->_since;
    return latest;
}

void Covers::Add(const Cover& cover) {
    // Taken out first, so that a cover laid again moves to the top and is not listed twice.
    std::erase(_lying, &cover);
    _lying.push_back(&cover);
    Changed.OnNext();
}

void Covers::Remove(const Cover& cover) {
    if (std::erase(_lying, &cover) > 0) Changed.OnNext();
}

void Cover::Lay(Owner& owner, CoverKind kind, std::string name) {
    _kind = kind;
    // The name must not be empty: IsFree takes an empty answer from Topmost to mean that nothing
    // covers.
    _name = name.empty() ? EnumName(kind) : std::move(name);
    _since = Time::Now();
    AttachTo(owner);
    if (GetOwner()) _covers->Add(*this);
}

void Cover::Lift() noexcept {
    if (!IsLying()) return;
    Detach();
    OnOwnerEnded();
}

void Cover::OnOwnerEnded() noexcept {
    // Remove runs the listeners of Changed, and what they throw must not leave a noexcept method.
    if (Covers* covers = _covers.Get())
        Guarded(nullptr, "what waited for a cover to go", [&] { covers->Remove(*this); });
}

void CoversGame::Set(CoverKind kind, std::string name) {
    _kind = kind;
    _name = std::move(name);
    // While already enabled, it lays the cover again with the new kind; otherwise OnEnable does so
    // later.
    if (IsActiveAndEnabled()) OnEnable();
}

void CoversGame::OnEnable() {
    if (_kind) _cover.Lay(*this, *_kind, _name.empty() ? Object().Name() : _name);
}

}
