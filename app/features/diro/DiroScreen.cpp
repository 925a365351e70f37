// The screen of the pot game, and what on it is neither pot nor score.
#include "app/core/events/EventsManager.h"
#include "app/features/diro/DiroPots.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/BaseResponseService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/screens/ScreenBase.h"
#include "runtime/animation/Skeleton.h"

namespace App {

namespace {

constexpr float MusicVolume = 0.5f;
constexpr double SummaryDelay = 3, MusicDelay = 2; // seconds

// Clears a container before it is filled again, so that boards or dots do not pile up.
void DestroyChildren(SceneObject& parent) {
    for (SceneObject* child : parent.Children())
        child->Destroy();
}

}

class DiroScreen : public ScreenBase {
public:
    void ScreenDisplayed() override {
        ScreenBase::ScreenDisplayed();
        // The handle is kept until UnloadScreen lets it go.
        _silence = _slotMachineManager->HoldSilence();
    }
    // The order matters: the game's music is stopped before the lobby is asked to play, since a
    // stop afterwards could cut off the lobby's music. The base class comes last, as it takes down
    // the screen whose members are used above.
    void UnloadScreen(bool forceClose) override {
        _audioManager->StopMusicSource(); // over a machine none takes its place
        _lobbyManager->PlayMusic.Execute();
        _silence.reset();
        _requestService->GetProfileData();
        ScreenBase::UnloadScreen(forceClose);
    }

private:
    Injected<ILobbyManager> _lobbyManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IRequestService> _requestService;
    Injected<IAudioManager> _audioManager;
    std::shared_ptr<void> _silence; // of the machine below
};
EXPOSE(DiroScreen, ScreenBase)

// Sets up the board, and plays the music that the strikes call for.
class DiroController : public Component {
public:
    void OnInfoClick() { InfoPopup->Object().IsActive() ? InfoPopup->Hide() : InfoPopup->Show(); }
    // Picks the track from the strikes in the model at the time of the call, so a caller that
    // wants the change to fit an effect has to delay the call itself.
    void PlayMusic();

private:
    void Awake() override;
    void Start() override;
    void OnLastStrikeUndo();

    Injected<DiroManager> _diroManager;
    Injected<IAudioManager> _audioManager;
    Injected<ILoadingManager> _loadingManager;

    Ref<Popup> InfoPopup;
    Ref<SceneObject> DiroSummaryPanel, ThemePotsContainer;
    Ref<SceneObject> LightningPrefab, Theme30VasesPrefab, Theme40VasesPrefab;
    Asset<SoundClip> DiroBgMusic1, DiroBgMusic2, DiroBgMusic3, LightningSound, PositiveSound;
    Ref<DiroPotGlowController> _glowController;
};
EXPOSE(DiroController, Component, InfoPopup, DiroSummaryPanel, ThemePotsContainer, LightningPrefab, Theme30VasesPrefab,
       Theme40VasesPrefab, DiroBgMusic1, DiroBgMusic2, DiroBgMusic3, LightningSound, PositiveSound, OnInfoClick)

void DiroController::Awake() {
    const DiroTheme theme = _diroManager->Model.Theme;
    // The theme comes from the server as a number and may be one that the enum does not name. Then
    // no board is made and _glowController stays empty, which is why the handlers in Start check
    // it.
    if (EnumName(theme).empty()) return Log::Error("DiroController: no board has the theme {}", int(theme));
    DestroyChildren(*ThemePotsContainer);
    const SceneObject& board = theme == DiroTheme::Vases30 ? *Theme30VasesPrefab : *Theme40VasesPrefab;
    _glowController = Instantiate(board, *ThemePotsContainer).Get<DiroPotGlowController>();
}

void DiroController::Start() {
    // At step 0 no pot has been broken yet, so the rules are shown to begin with. A game that is
    // resumed goes straight to the board.
    if (_diroManager->Model.CurrentStep == 0) InfoPopup->Show();
    PlayMusic();
    // Awake has built the board by now, so the loading can go. This is also reached when no board
    // fits the theme.
    _loadingManager->RemoveCrownLoading("DiroController Start");
    _diroManager->OnCollectedResponse.Subscribe(*this, [this](const DiroModel& model) {
        // A broken pot starts the idle wait again; a tap alone does not.
        if (_glowController) _glowController->ResetAllPotsGlow();
        // Waits for the lightning, which falls 2 seconds after the answer.
        if (model.CollectedItem->Type == DiroItemType::strike) After(*this, MusicDelay, [this] { PlayMusic(); });
    });
    _diroManager->OnGameEnded.Subscribe(*this, [this] {
        if (_glowController) _glowController->DisableGlow();
        // The missed pots open half a second after the end, which leaves the player 2.5 seconds to
        // look at them before the summary covers the board.
        After(*this, SummaryDelay, [this] { DiroSummaryPanel->SetActive(true); });
    });
    _diroManager->OnGetResponse.Subscribe(*this, [this](const DiroModel& model) {
        // Other whole games, such as one fetched again after a lost answer, leave the music and
        // the effects alone.
        if (model.JustPurchased) OnLastStrikeUndo();
    });
}

void DiroController::PlayMusic() {
    const int64_t strikes = _diroManager->Model.CurrentStrikes;
    // No strikes give the first track, 1 the second, and 2 or more the third.
    const auto& music = strikes == 0 ? DiroBgMusic1 : strikes == 1 ? DiroBgMusic2 : DiroBgMusic3;
    _audioManager->PlayAudioEffectMusic(MusicVolume, music, true, false, true);
}

// Relies on the strike marks leaving StrikeAnimationTarget alone when JustPurchased is set, so the
// lightning hits the mark that has just been freed. The music follows the strike count that came
// with the same answer.
void DiroController::OnLastStrikeUndo() {
    FlashDiroEffect(*LightningPrefab, *Object().Parent(), _diroManager->StrikeAnimationTarget);
    _audioManager->PlayAudioEffectSFX(1, LightningSound);
    _audioManager->PlayAudioEffectSFX(1, PositiveSound);
    PlayMusic();
}

// These names are passed to the skeleton as they stand, so their spelling must match its
// animations. Correcting one here alone would break the lookup.
NAMED_ENUM(DiroAnimationType, adle, happy, sad, suprise, win)

// Diro himself, who cheers at a multiplier and starts at a strike.
class DiroCharacter : public Component {
    void Start() override {
        Play(DiroAnimationType::adle);
        _diroManager->OnCollectedResponse.Subscribe(*this, [this](const DiroModel& model) {
            if (model.CollectedItem) StartRoutine(React(model.CollectedItem->Type));
        });
    }

    // Timed to the pot's reveal. At a strike he starts at 1.4 seconds, between the coin at 1 and
    // the lightning at 2; at a multiplier he cheers at 1.5, and his voice follows at 1.9, just
    // before the number appears. Coins bring no reaction.
    Routine React(DiroItemType found) {
        if (found == DiroItemType::strike) {
            co_await Seconds(1.4);
            Play(DiroAnimationType::suprise);
        } else if (found == DiroItemType::multiplier) {
            co_await Seconds(1.5);
            Play(DiroAnimationType::happy);
            co_await Seconds(0.4);
            _audioManager->PlayOneShot(_diroHappy);
        }
    }

    // The idle animation is queued behind the one asked for, so he goes back to it by himself and
    // no caller has to reset him.
    void Play(DiroAnimationType animation) {
        auto& skeleton = *Get<Skeleton>();
        skeleton.Play(0, EnumName(animation), false);
        skeleton.Queue(0, EnumName(DiroAnimationType::adle), true);
    }

    Injected<DiroManager> _diroManager;
    Injected<IAudioManager> _audioManager;
    Asset<SoundClip> _diroHappy;
};
EXPOSE(DiroCharacter, Component, _diroHappy)
ANIMATION_NEEDS(DiroCharacter, "", State("adle"), State("happy"), State("sad"), State("suprise"), State("win"))

class DiroInfoPopup : public Popup {
public:
    void OnPositiveButtonClick() {
        EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
        ClosePopup();
    }

private:
    void Start() override { Log::Info("DiroInfoPopup Start"); }
};
EXPOSE(DiroInfoPopup, Popup, OnPositiveButtonClick)

// Shows a tester what each pot holds. Nobody else sees it.
class DiroTestingPanel : public Component {
public:
    void CreateDots();

private:
    // Read once, when the panel starts; CreateDots asks again each time it is called.
    void Start() override { Object().SetActive(_playerProfileManager->IsTester.Value()); }

    Injected<DiroManager> _diroManager;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Ref<SceneObject> _dotsContainer;
};
EXPOSE(DiroTestingPanel, Component, _dotsContainer, CreateDots)

void DiroTestingPanel::CreateDots() {
    // Indexed by DiroItemType: red for a strike, green for a multiplier, yellow for coins. A new
    // type needs a colour here.
    constexpr Color colors[] = {{1, 0, 0}, {0, 1, 0}, {1, 0.92156863f, 0.015686275f}}; // by type
    if (!_playerProfileManager->IsTester.Value()) return;
    DestroyChildren(*_dotsContainer);
    // Searches from the parent, since the pots are not children of this panel.
    for (DiroPotController* pot : Object().Parent()->GetAllInChildren<DiroPotController>()) {
        const DiroPotModel* content = pot->FindIn(_diroManager->Model.UncollectedList);
        // Pots already broken are not in the uncollected list and get no dot.
        if (!content) continue;
        // Must come before the colour is looked up, as an unknown type would index past the end of
        // the array.
        if (EnumName(content->Type).empty()) throw std::out_of_range("a pot holds something unknown");
        SceneObject& dot = SceneObject::Create("Dot", _dotsContainer.Get());
        // With the scale of 0.1 below, the dot comes out 24 units wide.
        dot.SetRect({.sizeDelta = {240, 240}});
        dot.SetPosition(pot->Object().Position() + Vec3{-0.3f, 0.3f, 0});
        dot.SetLocalScale(0.1f);
        Image& image = dot.Add<Image>();
        image.SetColor(colors[int(content->Type)]);
        // Otherwise the dot would catch taps meant for what lies under it.
        image.SetRaycastTarget(false);
    }
}

namespace {

const ViewSample sample("DiroScreen", [](Container& services) {
    // Feeds in a game that is under way, as if the server had sent it. Theme 1 is Vases30, and
    // step 4 keeps the info popup closed. The sum fits the pots: 3000 and 15000 make 18000, less
    // 10 percent for the one strike is 16200. The cast to a reference throws if the service cannot
    // deserialize.
    dynamic_cast<ISpecificResponseService&>(services.Resolve<IResponseService<DiroGetResponse>>())
        .Deserialize(
            R"({"diroId": "sample", "theme": 1, "sum_collected": 16200, "current_step": 4, "current_strikes": 1,
            "max_strikes": 3, "strikes_penalty": [10, 25, 50], "current_multiplier": 2, "multiplier_list": [1, 2, 3, 5, 10],
            "collected": [{"pos": 2, "type": 2, "coins_m": 3000}, {"pos": 11, "type": 1, "m": 2},
                          {"pos": 17, "type": 2, "coins_m": 15000}, {"pos": 21, "type": 0}]})");
});

}

}
