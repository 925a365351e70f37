// How a listed tutorial's view comes to the player: fetched behind the loading screen, and shown in the lobby.
#pragma once

#include "app/features/tutorials/ITutorialsManager.h"
#include "app/net/login/ILoginManager.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

namespace TutorialUtils {
std::string_view GetViewNameById(TutorialFeatureId id); // empty: it has no view
}

// Holds the start back until the list has come, and the tutorial with it if it is listed.
class TutorialDownloaderOnLoading : public IInitializable, public Owner {
public:
    TutorialDownloaderOnLoading(TutorialFeatureId id, bool alsoLoad) : _id(id), _alsoLoad(alsoLoad) {}
    void Initialize() override;

private:
    void Download();
    void Load();
    void Release();

    const TutorialFeatureId _id;
    const bool _alsoLoad;
    Injected<ITutorialsManager> _tutorialsManager;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<ILoginManager> _loginManager;
};

// Plays the tutorial in the scene that binds this, if it is listed.
class TutorialLoader : public IInitializable, public Owner {
public:
    explicit TutorialLoader(TutorialFeatureId id) : _id(id) {}
    void Initialize() override;

private:
    const TutorialFeatureId _id;
    Injected<Container> _services;
    Injected<ITutorialsManager> _tutorialsManager;
    Injected<IAddressablesManager> _addressablesManager;
};

}
