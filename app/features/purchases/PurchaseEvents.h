// What happens in the life of a purchase.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

#include <string>

namespace App {

struct PurchaseVerificationCompletedEventArgs {
    bool Success = false;
    std::string ProductId, Signature;
};

class PurchaseEvents {
public:
    Command<PurchaseVerificationCompletedEventArgs> OnPurchaseVerificationCompleted;
};

}
