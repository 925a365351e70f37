/*
 * Runs the pots from tap to reveal. A tap marks the pot as picked and goes to DiroManager; when
 * the answer comes back as OnCollectedResponse, the pot at that position breaks and starts the
 * routine for what it held. A whole game from the server brings the pots in line with the model's
 * collected list instead, without sounds or waits, and the end of the game shows what the unbroken
 * pots held. Meanwhile DiroPotGlowController lets one random pot at a time glow when no pot has
 * been broken for a while.
 */
#include "app/features/diro/DiroPots.h"

#include "app/core/shortcuts/Lists.h"
#include "app/core/texts/NumberExtensions.h"
#include "runtime/core/Clock.h"
#include "runtime/templates/Expose.h"

namespace App {

using NumberExtensions::FormatWithThousandsSuffix;

namespace {

constexpr float EffectLife = 2, MissedDelay = 0.5f; // seconds

// Texts are hidden until they have something to say.
void Say(Text& text, std::string words) {
    text.SetText(std::move(words));
    text.Object().SetActive(true);
}

}

void FlashDiroEffect(const SceneObject& effect, SceneObject& parent, Vec3 position) {
    SceneObject& copy = Instantiate(effect, parent);
    copy.SetPosition(position);
    copy.Destroy(EffectLife);
}

EXPOSE(DiroPotController, Component, PotPosition, DesignType, BrownBreakingAnimationPrefab,
       GreenBreakingAnimationPrefab, PurpleBreakingAnimationPrefab, MultiplierCoinRevealPrefab, StrikeCoinRevealPrefab,
       LightningPrefab, PotsDesigns, PotsGlowDesigns, PotsGrayScale, PotSR, PotGlow, StaticRa, StaticSeth,
       PotGlowAnimation, CoinsText, MultiplierText, RaMultiplierText, MissedCoins, BreakingSoundFull, WinSmall,
       WinMultiplied, MultiplierSound, MultiplierFlyingSound, StrikeSound, LightningSound, OnClicked)
ANIMATION_NEEDS(DiroPotController, "PotGlowAnimation", Parameter("GlowOn"))

void DiroPotController::Awake() {
    _diroManager->OnCollectedResponse.Subscribe(*this, [this](const DiroModel& model) {
        if (model.CollectedItem->Pos == PotPosition) Break(*model.CollectedItem);
    });
    _diroManager->OnGetResponse.Subscribe(*this, [this] { Restore(); }); // its pick may have been lost, or the answer
    _diroManager->OnGameEnded.Subscribe(*this, [this] {
        // The content is copied because the pointer leads into UncollectedList, which may be
        // replaced before the half second is over. A pot that is not in that list shows nothing.
        if (const DiroPotModel* missed = FindIn(_diroManager->Model.UncollectedList))
            After(*this, MissedDelay, [this, content = *missed] { RevealAsMissed(content); });
    });
}

void DiroPotController::Start() {
    PotSR->SetSprite(PotsDesigns.at(std::size_t(DesignType)));
    PotGlow->SetSprite(PotsGlowDesigns.at(std::size_t(DesignType)));
    // A game can open with pots already broken, and no event tells a newly made pot about them.
    Restore();
}

const DiroPotModel* DiroPotController::FindIn(const std::vector<DiroPotModel>& pots) const {
    const auto found = std::find_if(pots.begin(), pots.end(), [this](auto& pot) { return pot.Pos == PotPosition; });
    return found == pots.end() ? nullptr : &*found;
}

void DiroPotController::OnClicked() {
    if (!_diroManager->ReadyToCollect.Value() || isCollected) return;
    // Set before the answer comes, so a second tap on this pot sends nothing. If the pick is lost,
    // Restore clears it once the whole game arrives without this pot among the collected.
    isCollected = true;
    _diroManager->ReportPotClicked(PotPosition, DesignType);
}

void DiroPotController::ActivateGlow(bool on) {
    // A request to glow is dropped for a pot that is picked or whose pictures are off, while a
    // request to stop gets through in any case.
    PotGlowAnimation->SetBool("GlowOn", on && !isCollected && PotGlow->IsEnabled() && PotSR->IsActiveAndEnabled());
}

// Follows the server's list both ways: a pot missing from it can be picked again, and one in it
// that still looks whole is shown as broken. A pot already opened is left alone, or its content
// would be put up twice.
void DiroPotController::Restore() {
    const DiroPotModel* content = FindIn(_diroManager->Model.CollectedList);
    isCollected = content != nullptr;
    if (!content || !IsWhole()) return;
    PotSR->Object().SetActive(false);
    if (content->Type == DiroItemType::coins) Say(*CoinsText, FormatWithThousandsSuffix(content->CoinsMultiplied));
    if (content->Type == DiroItemType::strike) PutBehindTexts(*StrikeCoinRevealPrefab);
    if (content->Type != DiroItemType::multiplier) return;
    Say(*RaMultiplierText, fmt::format("x{}", content->Multiplier));
    StaticRa->SetColor(Color::White());
    StaticRa->Object().SetActive(true);
}

void DiroPotController::Break(const DiroPotModel& content) {
    // In the order of DiroPotDesignType, since the design is the index: brown 0, green 1, purple
    // 2.
    const Ref<SceneObject> shards[] = {BrownBreakingAnimationPrefab, GreenBreakingAnimationPrefab,
                                       PurpleBreakingAnimationPrefab};
    FlashDiroEffect(*shards[int(DesignType)], *Object().Parent(), Object().Position());
    _audioManager->PlayOneShot(BreakingSoundFull);
    PotSR->Object().SetActive(false);
    if (content.Type == DiroItemType::multiplier) StartRoutine(RevealMultiplier(content.Multiplier));
    if (content.Type == DiroItemType::strike) StartRoutine(RevealStrike());
    if (content.Type == DiroItemType::coins) StartRoutine(RevealCoins(content));
}

// The coin appears after 1 second, the text after 2 and the flying sound at 2.3. The ladder moves
// on at 3 (LadderDelay), so longer waits here would let the rung light up first.
Routine DiroPotController::RevealMultiplier(int64_t multiplier) {
    _audioManager->PlayOneShot(MultiplierSound);
    co_await Seconds(1);
    PutBehindTexts(*MultiplierCoinRevealPrefab);
    co_await Seconds(1);
    Say(*RaMultiplierText, fmt::format("x{}", multiplier));
    co_await Seconds(0.3);
    _audioManager->PlayOneShot(MultiplierFlyingSound);
}

// The lightning falls 2 seconds after the answer, when the mark fills in (MarkDelay) and the music
// changes (MusicDelay). These delays are set separately, so a change to one calls for the others.
Routine DiroPotController::RevealStrike() {
    _audioManager->PlayOneShot(StrikeSound);
    co_await Seconds(1);
    const Vec3 mark = _diroManager->StrikeAnimationTarget; // before the next pot can move it
    PutBehindTexts(*StrikeCoinRevealPrefab);
    co_await Seconds(1);
    FlashDiroEffect(*LightningPrefab, *Object().Parent(), mark);
    _audioManager->PlayOneShot(LightningSound);
}

// Takes the content by value, since the routine outlives the call and the next pot replaces the
// model's CollectedItem. With Coins 500, Multiplier 3 and CoinsMultiplied 1500, it shows 500 after
// 1 second, x3 after 2, and then counts up to 1500. With a multiplier of 0 or 1 the plain amount
// stays.
Routine DiroPotController::RevealCoins(DiroPotModel content) {
    const bool isMultiplied = content.Multiplier > 1;
    co_await Seconds(1);
    Say(*CoinsText, FormatWithThousandsSuffix(content.Coins));
    co_await Seconds(0.5);
    _audioManager->PlayOneShot(isMultiplied ? WinSmall : WinMultiplied);
    if (!isMultiplied) co_return;
    co_await Seconds(0.5);
    Say(*MultiplierText, fmt::format("x{}", content.Multiplier));
    MultiplierText->Get<Animator>()->SetEnabled(true);
    Tween::Number(*this, content.Coins, content.CoinsMultiplied, 1,
                  [this](double coins) { CoinsText->SetText(FormatWithThousandsSuffix(std::trunc(coins))); });
}

// Missed coins leave the pot standing in grey with the amount on it. Otherwise the pot is taken
// away and a still picture shows the strike or the multiplier.
void DiroPotController::RevealAsMissed(const DiroPotModel& content) {
    if (content.Type == DiroItemType::coins) {
        PotSR->SetSprite(PotsGrayScale.at(std::size_t(DesignType)));
        return Say(*MissedCoins, FormatWithThousandsSuffix(content.CoinsMultiplied));
    }
    PotSR->Object().SetActive(false);
    (content.Type == DiroItemType::strike ? StaticSeth : StaticRa)->Object().SetActive(true);
}

void DiroPotController::PutBehindTexts(const SceneObject& effect) {
    SceneObject& copy = Instantiate(effect, *Object().Parent());
    copy.SetPosition(Object().Position());
    // Later siblings are drawn on top, so as the first one the copy cannot cover the amounts.
    // Unlike the copies of FlashDiroEffect, it has no time limit.
    copy.SetAsFirstSibling();
}

EXPOSE(DiroPotGlowController, Component, _idleTimeThreshold, _idleGlowDuration)

void DiroPotGlowController::Awake() {
    for (DiroPotController* pot : Object().GetAllInChildren<DiroPotController>())
        _potsControllers.emplace_back(pot);
}

void DiroPotGlowController::ResetAllPotsGlow() {
    if (_currentGlowingPot) _currentGlowingPot->ActivateGlow(false);
    _currentGlowingPot = {};
    _idleTimer = 0;
    // Full rather than zero, so a pot glows as soon as the idle time is over: with the defaults, 5
    // seconds after the reset instead of 10.
    _glowDurationTimer = _idleGlowDuration;
}

void DiroPotGlowController::DisableGlow() {
    ResetAllPotsGlow();
    SetEnabled(false);
}

void DiroPotGlowController::Update() {
    if (_idleTimer < _idleTimeThreshold) {
        _idleTimer += Time::Delta();
    } else if (_glowDurationTimer < _idleGlowDuration) {
        _glowDurationTimer += Time::Delta();
    } else if (!_potsControllers.empty()) {
        const DiroPotController* last = _currentGlowingPot.Get();
        if (last) _currentGlowingPot->ActivateGlow(false);
        // Draws again until the pot differs from the last one, which could not happen with a
        // single pot, hence the size check. A broken pot can be drawn too; ActivateGlow refuses
        // it, and that turn passes without a glow.
        do
            _currentGlowingPot = Util_ListsIterations::RandomElement(_potsControllers);
        while (_currentGlowingPot.Get() == last && _potsControllers.size() > 1);
        _currentGlowingPot->ActivateGlow(true);
        _glowDurationTimer = 0;
    }
}

}
