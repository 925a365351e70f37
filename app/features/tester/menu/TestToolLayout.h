// What the tester's menu holds: buttons in categories, both in the order in which they were added.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/SceneObject.h"
#include "runtime/data/OrderedMap.h"

#include <functional>
#include <string>

namespace App {

struct TestToolSettings {
    std::function<void()> ButtonAction;
    bool OnlyShowInMachine = false;
};
using TestToolCategory = OrderedMap<std::string, TestToolSettings>;
using TestToolLayoutStructure = OrderedMap<std::string, TestToolCategory>;

class TestToolLayout : public Owner {
public:
    // These throw when the category has a button of that name.
    void AddButton(const std::string& category, const std::string& name, std::function<void()> action,
                   bool onlyInMachine = false);
    void AddButton(const std::string& category, const std::string& name, SceneObject& window,
                   bool onlyInMachine = false);

    TestToolLayoutStructure Layout;

private:
    void Toggle(SceneObject& window);

    Ref<SceneObject> _lastOpenedWindow;
};

}
