// The app's real services without a game server, with every bundle at hand.
#pragma once

#include "app/core/start/ProjectContext.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"

namespace Tests {

// Files given here are in use before the app starts, so its services find them from the first
// frame on. Without files the packed content is all there is.
class StageTest : public WorldTest {
protected:
    using Files = std::initializer_list<std::pair<std::string, std::string>>;

    explicit StageTest(Files files = {}) {
        for (auto& [path, content] : files)
            _bundles.Add(path, content);
        if (files.size() > 0) _bundles.Use();
        _app.emplace(App::HostsConfig{.StaticAssets = Assets::ContentFolder()});
        Frames(3);
    }

    template <class T>
    T& Get() {
        return _app->Services().Resolve<T>();
    }

    Log::Capture log;

private:
    // Declared before the app and so destroyed after it.
    TestBundles _bundles;
    std::optional<App::ProjectContext> _app;
};

}
