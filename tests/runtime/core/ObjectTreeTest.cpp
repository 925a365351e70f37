#include "tests/Fixture.h"

using namespace Tests;

namespace {

using ObjectTreeTest = WorldTest;

// Writes its hooks into a shared list, as "name.Hook", and does what a test asks for inside of one.
struct Recorder : Component {
    static inline std::vector<std::string> calls;
    static inline std::function<void(Recorder&, std::string_view)> react;

    static std::string Take() {
        std::string text;
        for (auto& call : std::exchange(calls, {}))
            text += (text.empty() ? "" : " ") + call;
        return text;
    }
    void Record(std::string_view hook) {
        calls.push_back(Object().Name() + "." + std::string(hook));
        if (react) react(*this, hook);
    }
    void Awake() override { Record("Awake"); }
    void OnEnable() override { Record("OnEnable"); }
    void Start() override { Record("Start"); }
    void Update() override { Record("Update"); }
    void LateUpdate() override { Record("LateUpdate"); }
    void OnDisable() override { Record("OnDisable"); }
    void OnDestroy() override { Record("OnDestroy"); }
};

}

TEST_F(ObjectTreeTest, HooksComeInOrder) {
    auto& parent = SceneObject::Create("parent");
    parent.Add<Recorder>();
    EXPECT_EQ(Recorder::Take(), "parent.Awake parent.OnEnable");
    Frames();
    EXPECT_EQ(Recorder::Take(), "parent.Start parent.Update parent.LateUpdate");
    parent.Destroy();
    Frames();
    EXPECT_EQ(Recorder::Take(), "parent.Update parent.LateUpdate parent.OnDisable parent.OnDestroy");
}
