/*
 * Shows and hides two waiting displays that work independently. The loading view is a single
 * request: ShowLoading starts the Show routine, which waits for the background and the template
 * and then sets Visible, and HideLoading undoes it all. Fills asked for before that wait for
 * Visible, then move Progress, which drives the bar. The crown is counted instead: each display
 * adds one, each removal takes one away, and it is hidden at zero.
 */
#include "app/ui/loading/LoadingManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "app/ui/ViewSample.h"

namespace App {

REGISTER_SERVICE(App, LoadingManager, ILoadingManager)

void LoadingManager::Initialize() {
    // The first value is skipped. Later ones reach the bar only while a view exists, so Progress
    // can also move without one.
    Progress.Skip(1).Subscribe(*this, [this](float progress) {
        if (LoadingView) LoadingView->SetProgress(progress);
    });
}

// --- the loading view

void LoadingManager::ShowLoading(ShowSettings settings) {
    // Tests and claims in one step. The flag stays set until HideLoading, so a second request is
    // dropped together with its OnComplete.
    if (std::exchange(_isLoading, true)) return;
    // Laid before the routine starts, so the cover does not wait for the view to load.
    _loadingCover.Lay(*this, CoverKind::Loading, "the loading view");
    OnShowAsked.OnNext();
    StartRoutine(_request, Show(std::move(settings)));
}

Routine LoadingManager::Show(ShowSettings settings) {
    Asset<Sprite> picture;
    if (settings.Type == LoadingViewType::SlotLoadingWithBg) {
        PreloadSlotLoadingBg(settings.MachineName);
        // The entry is sure to exist, since the preload above creates it under
        // _currentMachineName. The shared pointer is copied, so it outlives the map entry.
        const auto background = _loadedSlotLoadingBgs.at(_currentMachineName);
        // Ends in one of two ways: the sprite has arrived, or Exists became false because there is
        // no asset or its load failed. In the second case the default view is shown.
        co_await Until([background] { return !background->Exists || background->Sprite; });
        picture = background->Sprite;
        if (!picture) settings.Type = LoadingViewType::Default;
    }
    CurrentLoadingViewType = settings.Type;
    ShowTime = Time::Now();
    MaxProgress = settings.MaxProgress;
    _audioManager->StopMusicSource();

    const LoadingViewData* view = FindView(settings.Type);
    if (!view) co_return;
    try {
        const Asset<Template> original = co_await _addressablesManager->GetViewAsset(view->ResourceLocation);
        CreateView(*original, picture);
    } catch (const AsyncError& error) { // the load goes on unseen, since its steps wait for the bar
        Log::Error("there is no loading view: {}", error.what());
    }
    // Set after the view is created, because this releases a waiting fill, whose progress should
    // find a bar to move.
    Visible.Set(true);
    if (settings.OnComplete) settings.OnComplete();
}

const LoadingViewData* LoadingManager::FindView(LoadingViewType type) const {
    const auto view = std::ranges::find(_loadingConfig->ViewData, type, &LoadingViewData::Type);
    return view == _loadingConfig->ViewData.end() ? nullptr : &*view;
}

void LoadingManager::CreateView(const Template& original, Asset<Sprite> background) {
    SceneObject& object = Instantiate(original, {.container = _diContainer.Get()});
    Scene::KeepAlive(object);
    LoadingView = object.Get<App::LoadingView>();
    if (auto* view = object.Get<SlotLoadingWithBgView>()) view->SetBackground(std::move(background));
}

void LoadingManager::PreloadSlotLoadingBg(std::string_view clientName) {
    _currentMachineName = clientName.empty() ? _slotMachineModel->MachineClientName : clientName;
    auto& background = _loadedSlotLoadingBgs[_currentMachineName];
    // A null pointer means that this machine was not asked for yet. The entry is filled before the
    // load begins, so a second call during the load returns here and starts no other.
    if (background) return;
    // The view that shows it comes along: asked for later, it would wait behind all that the machine loads.
    if (auto* view = FindView(LoadingViewType::SlotLoadingWithBg))
        _addressablesManager->GetViewAsset(view->ResourceLocation);
    background = std::make_shared<LoadingBgSprite>();
    // The name is used twice: "abc" gives "abc/Sprites/Loading/abc_loading_bg.png".
    const std::string key = fmt::format("{0}/Sprites/Loading/{0}_loading_bg.png", _currentMachineName);
    background->Exists = Assets::Exists(key);
    if (!background->Exists) return;
    Assets::Load<Sprite>(key).Then(
        *this, [background](const Asset<Sprite>& picture) { background->Sprite = picture; },
        [background](const AsyncError&) { background->Exists = false; });
}

void LoadingManager::FillToMaxProgress(float maxProgress, float seconds, std::function<void()> onComplete) {
    // Stops both the running fill and one still waiting, so the latest call wins.
    _fill.Stop();
    _fillToCome.Stop();
    if (!Visible.Value()) {
        _fillToCome = When(
            _request, [this] { return Visible.Value(); },
            [=, this] { FillToMaxProgress(maxProgress, seconds, onComplete); });
        return;
    }
    MaxProgress = maxProgress;
    // Starts from the present value and always takes the full time: after a fill to 0.7, a fill to
    // 1 in one second covers the last 0.3 in that second.
    _fill = Tween::Value(_request, Progress.Value(), maxProgress, seconds, [this](float now) { Progress.Set(now); })
                .SetEase(Ease::Linear)
                .OnComplete(std::move(onComplete));
}

void LoadingManager::HideLoading() {
    // First ends what _request owns: the Show routine, a waiting fill and a running one. Otherwise
    // one of them could still create a view or move the bar after the hiding.
    _request.EndOwned();
    _isLoading = false;
    // The reference is cleared before Progress returns to 0, so the bar that is going away does
    // not jump back.
    if (auto view = std::exchange(LoadingView, nullptr)) view->Hide();
    auto background = _loadedSlotLoadingBgs.find(_currentMachineName);
    // Lets go of the sprite once it was used. An entry whose Exists is false stays, so a missing
    // background is not looked for again.
    if (background != _loadedSlotLoadingBgs.end() && background->second->Exists)
        _loadedSlotLoadingBgs.erase(background);
    Progress.Set(0);
    _loadingCover.Lift();
    Visible.Set(false);
}

// --- the crown

void LoadingManager::DisplayCrownLoading(std::string_view source) {
    ++_crownLoadingShowCounter;
    InnerLog(*this, "DisplayCrownLoading (source: {}): _crownLoadingShowCounter={}", source, _crownLoadingShowCounter);
    // With a crown there it is shown at once. While it loads, raising the count is enough, since
    // LoadCrown reads it at the end.
    if (_crown)
        ShowCrown(std::string(source));
    else if (!_crownLoad.IsRunning())
        _crownLoad = StartRoutine(*this, LoadCrown(std::string(source)));
}

// When it cannot be loaded the count goes on without it, and the next request tries again.
Routine LoadingManager::LoadCrown(std::string source) {
    const Asset<Template> original = co_await _addressablesManager->GetViewAsset("CrownLoadingView");
    _crown.Create(*this, *original).Object().SetActive(false);
    // The requests may all have been removed during the load; then the crown stays inactive, ready
    // for the next one.
    if (_crownLoadingShowCounter > 0) ShowCrown(source);
}

// Each time-out takes one request away: forgotten ones never lock the game for good.
void LoadingManager::ShowCrown(const std::string& source) {
    _crown->Object().SetActive(true);
    _crownTimeout.Stop();
    // Each new request starts the interval again. With three requests open and no more calls, the
    // crown goes after three intervals, as the timer runs on until the count is zero.
    _crownTimeout = Every(*this, _loadingConfig->CrownMaxDisplayTime, [this, source] { RemoveCrownLoading(source); });
    _crownCover.Lay(*this, CoverKind::Crown, "the crown");
    CrownLoadingVisible.Set(true);
}

void LoadingManager::RemoveCrownLoading(std::string_view source) {
    // Held at zero, so that a removal too many does not swallow a later request. The count also
    // falls while the crown is still loading.
    _crownLoadingShowCounter = std::max(0, _crownLoadingShowCounter - 1);
    if (!_crown || _crownLoadingShowCounter > 0)
        return InnerLog(*this, "RemoveCrownLoading (source: {}): Not removed: CrownLoadingView == null: {}, counter={}",
                        source, !_crown, _crownLoadingShowCounter);
    InnerLog(*this, "RemoveCrownLoading (source: {}): Removed", source);
    _crownTimeout.Stop();
    _crown->Object().SetActive(false);
    _crownCover.Lift();
    CrownLoadingVisible.Set(false);
}

namespace {

template <LoadingViewType Type>
void ShowSample(Container& services) {
    services.Resolve<ILoadingManager>().ShowLoading(Type);
    // Can follow at once, because the fill waits until the view is up.
    services.Resolve<ILoadingManager>().FillToMaxProgress(0.7f, 1);
}
const ViewSample samples[] = {
    {"LoadingView", ShowSample<LoadingViewType::Default>},
    {"AllInLoadingView", ShowSample<LoadingViewType::AllInLoading>},
    {"CrownLoadingView", [](Container& services) { services.Resolve<ILoadingManager>().DisplayCrownLoading(); }}};

}

}
