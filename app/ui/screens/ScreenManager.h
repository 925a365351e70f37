// Shows the app's full screens, one at a time: loads the template, lets the screen load what it needs, and shows it.
// What is asked for meanwhile waits in a queue.
#pragma once

#include "app/core/config/Configs.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/screens/ScreenBase.h"
#include "app/ui/screens/ScreensView.h"
#include "app/ui/stage/Covers.h"

#include <deque>

namespace App {

// One request for a screen.
struct ScreenDefinition : std::enable_shared_from_this<ScreenDefinition> {
    std::string ScreenType; // the class that was asked for
    std::string ScreenName; // the key of its template
    std::string Theme;
    bool NestedInCanvas = true;
    CoverKind Cover = CoverKind::Screen;
    std::function<void(ScreenBase&)> Prepare;

    Ref<ScreenBase> Screen; // none until its template has come
    Ref<App::ScreenFrame> ScreenFrame;
    bool Interrupted = false; // closed
    bool HasCrown = false;    // the player is told to wait for it
    RoutineHandle Loading;
    TimerHandle Timeout;
    std::shared_ptr<ScreenDefinition> Replaced; // goes when this one is shown or closed, and stays when this one fails
};

class ScreenManager : public IScreenManager, public IInitializable, public IDisposable, public Owner {
public:
    static constexpr Color LogColor{0, 0, 1};

    void Initialize() override;
    void Dispose() override;

    void DisplayScreen(std::string_view screen, std::string_view theme = {},
                       std::function<void(ScreenBase&)> prepare = nullptr) override;
    void ReplaceActiveScreen(std::string_view screen, std::string_view theme = {}) override;
    void CloseScreen(std::shared_ptr<ScreenDefinition> screen, bool forceClose = false) override;

    std::shared_ptr<ScreenDefinition> ActiveScreenDefinition() const override { return _active; }
    bool IsActive(std::string_view screen) const override;
    bool IsProcessingScreen(std::string_view screen) const override;
    void PreloadScreen(std::string_view screen); // so that it opens quickly

private:
    using Definition = std::shared_ptr<ScreenDefinition>;

    Definition Define(std::string_view screen, std::string_view theme) const;
    Routine MakeScreen(Definition definition);
    void Create(ScreenDefinition& definition, const Template& original);
    void BeginLoading(const Definition& definition);
    Routine Load(Definition definition);
    void OnLoaded(const Definition& definition);
    void Fail(const Definition& definition, std::string_view reason);
    void Drop(const Definition& definition, bool forceClose);
    void DropReplaced(ScreenDefinition& definition);
    void Unload(const ScreenDefinition& definition);
    void MakeNext();
    void SetActive(Definition screen);

    void ShowCrown(ScreenDefinition& definition, std::string_view step);
    void HideCrown(ScreenDefinition& definition, std::string_view step);

    Definition _active;
    Cover _cover; // from the moment it begins to load
    std::deque<Definition> _pendingScreensQueue;
    Ref<ScreensView> _view;
    Injected<const ScreensConfig> _screensConfig;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<ILoadingManager> _loadingManager;
};

}
