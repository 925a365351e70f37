// What the app lays over every machine.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Property.h"

namespace App {

class MachineUI;

class IMachineUIController {
public:
    virtual ~IMachineUIController() = default;

    virtual const Property<bool>& IsLoaded() const = 0;
    virtual MachineUI* UI() const = 0;        // none until it is loaded
    virtual void DisablePds(bool usable) = 0; // whether testers can choose a predefined spin
};

}
