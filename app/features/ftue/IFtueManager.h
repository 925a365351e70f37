// The first-time experience, which other features make room for.
#pragma once

namespace App {

class IFtueManager {
public:
    virtual ~IFtueManager() = default;
    virtual bool IsActive() const = 0;
};

}
