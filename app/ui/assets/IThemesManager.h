// The looks that the server chooses for features.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Property.h"

namespace App {

class IThemesManager {
public:
    virtual ~IThemesManager() = default;
    virtual const Property<bool>& Initialized() const = 0; // what is loaded from now on has its theme
};

}
