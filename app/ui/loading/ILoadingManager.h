// What tells the player to wait: a view over the whole screen with a bar, and for short waits a small crown.
//
//     _loadingManager->ShowLoading({.Type = LoadingViewType::SlotLoadingWithBg});
//     _loadingManager->FillToMaxProgress(1, 0.5f, Bound(*this, [this] { _loadingManager->HideLoading(); }));
#pragma once

#include "app/core/config/Configs.h"
#include "runtime/streams/Property.h"
#include "runtime/streams/Subject.h"

#include <functional>
#include <string>
#include <string_view>

namespace App {

class LoadingView;

class ILoadingManager {
public:
    struct ShowSettings {
        LoadingViewType Type = LoadingViewType::Default;
        std::string MachineName; // whose background it shows; empty: the current machine's
        float MaxProgress = 1;
        std::function<void()> OnComplete; // once the view is up
    };

    virtual ~ILoadingManager() = default;

    virtual void ShowLoading(ShowSettings settings) = 0; // ignored while another one is asked for or up
    void ShowLoading(LoadingViewType type) { ShowLoading(ShowSettings{.Type = type}); }
    virtual void PreloadSlotLoadingBg(std::string_view clientName = {}) = 0;
    // From where the bar stands, as soon as a view is up. A later fill and HideLoading end it without its completion.
    virtual void FillToMaxProgress(float maxProgress, float seconds, std::function<void()> onComplete = nullptr) = 0;
    virtual void HideLoading() = 0;

    // The crown stays, and takes every touch, while more was asked for than removed. The source is for the log.
    virtual void DisplayCrownLoading(std::string_view source = {}) = 0;
    virtual void RemoveCrownLoading(std::string_view source = {}) = 0;
    bool IsCrownLoadingContainerActiveInHierarchy() const { return CrownLoadingVisible.Value(); }

    Subject<> OnShowAsked; // at once, while Visible waits for the view to load
    Property<bool> Visible, CrownLoadingVisible;
    Property<float> Progress; // of the bar, 0 to 1
    float MaxProgress = 1;    // where it is heading
    double ShowTime = 0;      // Time::Now when the view was asked for, after the wait for its background
    LoadingViewType CurrentLoadingViewType = LoadingViewType::Default;
    Ref<App::LoadingView> LoadingView;
};

}
