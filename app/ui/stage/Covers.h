// What lies over the game now, so that the player cannot play on below it: the one place that is asked whether
// something may be shown, begun or bet. Whoever covers the game says so for as long as it does, mostly through its base
// class, or by a line of its template.
//
//     _cover.Lay(*this, CoverKind::Menu, "the menu"); // a member `Cover _cover`
//     _cover.Lift();
//     "CoversGame": { "kind": "Menu" }                // in a template: while the object is active
//
//     if (_covers->IsFree()) ...                                       // nothing does
//     if (_covers->IsFree({CoverKind::Menu, CoverKind::Tutorial})) ... // nothing but these
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Subject.h"

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace App {

// Game: a screen that is played to its end. MachinePopup: part of a round, which holds the machine by itself.
NAMED_ENUM(CoverKind, Popup, Promotion, Screen, Game, Loading, Crown, Menu, Inbox, Paytable, MachinePopup, Tutorial,
           Maintenance)

class Cover;

class Covers {
public:
    using Kinds = std::initializer_list<CoverKind>;

    bool IsFree(Kinds butFor = {}) const { return Topmost(butFor).empty(); }
    bool Has(Kinds kinds) const;                       // one of these lies there
    std::string_view Topmost(Kinds butFor = {}) const; // the name of what came last; "" when nothing covers
    std::optional<double> Since(CoverKind kind) const; // the last one of it lies there

    Subject<> Changed; // something lies there or has gone

private:
    friend class Cover;
    void Add(const Cover& cover);
    void Remove(const Cover& cover);

    std::vector<const Cover*> _lying; // in the order in which they came
};

// It ends with its owner.
class Cover : OwnedLink {
public:
    ~Cover() override { Lift(); }

    // The name is for the log. Once more: on top.
    void Lay(Owner& owner, CoverKind kind, std::string name);
    void Lift() noexcept;
    bool IsLying() const { return GetOwner(); }

private:
    friend class Covers;
    void OnOwnerEnded() noexcept override;

    CoverKind _kind{};
    std::string _name;
    double _since = 0;
    Injected<Covers> _covers;
};

class CoversGame : public Component {
public:
    void Set(CoverKind kind, std::string name);

private:
    void OnEnable() override;
    void OnDisable() override { _cover.Lift(); }

    std::optional<CoverKind> _kind; // covers nothing without it
    std::string _name;
    Cover _cover;
};

}
