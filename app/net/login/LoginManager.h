/*
 * Keeps the names that are waited for in a plain list; the start is ready when it is empty.
 */
#pragma once

#include "app/net/login/ILoginManager.h"

#include <string>
#include <vector>

namespace App {

class LoginManager : public ILoginManager {
public:
    bool IsReady() const override { return _waitObjects.empty(); }
    void RegisterWaitObject(std::string_view name) override { _waitObjects.emplace_back(name); }
    void UnRegisterWaitObject(std::string_view name) override;
    /* For the log that names what is still missing. */
    const std::vector<std::string>& WaitObjects() const { return _waitObjects; }

private:
    /* Own copies, so a caller's string need not live on. */
    std::vector<std::string> _waitObjects;
};

}
