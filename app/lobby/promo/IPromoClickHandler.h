// Does what a promo box that was tapped stands for. Bound in the lobby's scene.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Owner.h"

namespace App {

struct PromoBoxData;

class IPromoClickHandler {
public:
    virtual ~IPromoClickHandler() = default;
    virtual void Handle(Owner& promoBox, const PromoBoxData& data) = 0; // what it waits for ends with the box
};

}
