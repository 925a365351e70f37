// What lies over the game now, so that the player cannot play on below it: the one place that is asked whether
// something may be shown, begun or bet. Whoever covers the game says so for as long as it does, mostly through its base
// class.
//
//     _cover.Lay(*_covers, CoverKind::Menu, "the menu");  // a member `Cover _cover`; it ends with its owner
//     _cover.Lift();
//
//     if (_covers->IsFree()) ...                                      // nothing does
//     if (_covers->IsFree({CoverKind::Menu, CoverKind::Tutorial})) ... // nothing but these
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Ref.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/streams/Subject.h"

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace App {

NAMED_ENUM(CoverKind, Popup, Promotion, Screen, Loading, Crown, Menu, Inbox, Paytable, Tutorial, Maintenance)

class Covers;

class Cover : public Tracked {
public:
    Cover() = default;
    ~Cover() override { Lift(); }

    void Lay(Covers& covers, CoverKind kind, std::string name); // the name is for the log; once more: with these
    void Lift();
    bool IsLying() const { return bool(_covers); }

private:
    friend class Covers;
    Ref<Covers> _covers;
    CoverKind _kind{};
    std::string _name;
};

class Covers : public Tracked {
public:
    using Kinds = std::initializer_list<CoverKind>;

    bool IsFree(Kinds butFor = {}) const { return Topmost(butFor).empty(); }
    std::string_view Topmost(Kinds butFor = {}) const; // the name of what came last; "" when nothing covers

    Subject<> Changed; // something lies there or has gone

private:
    friend class Cover;
    std::vector<const Cover*> _lying; // in the order in which they came
};

}
