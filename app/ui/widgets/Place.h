// A part of the screen that features fill, so that none of them edits the view around it (see docs/screen.md).
//
//     "Place": { "name": "MachineLeftRail" }, "VerticalLayout": {}
//
// gets a child for every template "places/MachineLeftRail/<order>-<Name>" of any bundle, lowest order first. The child
// is called <Name>, and is injected as the place is.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Container.h"

namespace App {

class Place : public Component {
public:
    const std::string& Name() const { return _name; }

protected:
    void Start() override { StartRoutine(Fill()); }

private:
    Routine Fill();

    Injected<Container> _container;
    std::string _name;
};

}
