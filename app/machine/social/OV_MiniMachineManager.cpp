/*
 * Fills and frees one seat and turns the spins of its player into effects. A result goes through
 * EffectOf to Play, which sets off the clip named like the effect, while timers switch off the
 * spin effect and end the clips that repeat. SFSSeatIndex marks the seat as taken when it is
 * filled and goes back to 0 when it is cleared.
 */
#include "app/machine/social/OV_MiniMachineManager.h"

#include "app/machine/session/SlotEngineController.h"
#include "app/ui/images/GuestFace.h"
#include "runtime/core/Random.h"
#include "runtime/data/Format.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(OV_MiniMachineManager, Component, MessageBubble, UserDefaultImage, UserImage, UserRawImage, UserFrame,
       UserNameObj, VFXSpin, UserNameTxt, BigWinAmount, Anim, _freeSeat)

namespace {

constexpr int LongestName = 16;
constexpr float SpinSeconds = 1, LongPause = 0.8f, ShortPause = 0.3f;
constexpr float ShortestFreeSpins = 25, LongestFreeSpins = 35;

// In UTF-8 the bytes that continue a character are 10xxxxxx, so counting the others counts
// characters, not bytes.
bool BeginsCharacter(char byte) {
    return (byte & 0xc0) != 0x80;
}

RoomEffect EffectOf(RoomWinType type) {
    switch (type) {
    case RoomWinType::SmallWin:
        return RoomEffect::Win;
    case RoomWinType::BigWin:
    case RoomWinType::Jackpot:
        return RoomEffect::BigWin;
    case RoomWinType::FS:
        return RoomEffect::FreeSpin;
    case RoomWinType::Bonus:
        return RoomEffect::Bonus;
    default:
        return RoomEffect::None;
    }
}

}

OV_MiniMachineManager::OV_MiniMachineManager() = default;
OV_MiniMachineManager::~OV_MiniMachineManager() = default;

// Names without a space or of at most 16 characters stay whole. "Wandering Silver Fox" has 20 and
// becomes "Wandering S. F.".
std::string OV_MiniMachineManager::ShortName(std::string_view name) {
    std::size_t at = name.find(' ');
    if (at == name.npos || std::count_if(name.begin(), name.end(), BeginsCharacter) <= LongestName)
        return std::string(name);
    std::string shortened(name.substr(0, at));
    // Starts on a space, so name[at - 1] is first read when at is 1 or more.
    for (; at < name.size(); ++at) {
        if (name[at] == ' ') {
            shortened += ' ';
        } else if (name[at - 1] == ' ') {
            // Takes the whole first character of the word, which may be several bytes long.
            shortened.append(name.begin() + at, std::find_if(name.begin() + at + 1, name.end(), BeginsCharacter));
            shortened += '.';
        }
    }
    return shortened;
}

void OV_MiniMachineManager::FillMiniMachine(const RoomPlayer& player) {
    SFSSeatIndex = player.Seat;
    ShowComingOrGoing();
    ShowPicture(player);
    UserNameObj->SetActive(true);
    UserFrame->SetActive(true);
    UserNameTxt->SetText(ShortName(player.Name));
}

void OV_MiniMachineManager::ShowPicture(const RoomPlayer& player) {
    _pictureLoad.EndOwned();
    // An AvatarId of -1 is not enough: without a FacebookId the guest face is tried, and then the
    // default picture.
    const bool isFromNetwork = player.AvatarId == -1 && !player.FacebookId.empty();
    SetRawImage(isFromNetwork);
    if (isFromNetwork) return _imageDownloadManager->LoadImage(player.FacebookImage, UserRawImage);
    if (!ShowGuestFace(*UserImage, std::to_string(player.AvatarId), _pictureLoad))
        UserImage->SetSprite(UserDefaultImage);
}

void OV_MiniMachineManager::SetRawImage(bool isFromNetwork) {
    UserRawImage->SetEnabled(isFromNetwork);
    UserImage->SetEnabled(!isFromNetwork);
}

void OV_MiniMachineManager::ClearMachine(bool withEffect) {
    _pictureLoad.EndOwned();
    // A ClearAnim still due from the last player's clip could otherwise cut short an effect of the
    // next one.
    _effectEnd.Stop();
    Anim->Rebind();
    VFXSpin->SetActive(false);
    if (withEffect) ShowComingOrGoing();
    SetRawImage(false);
    UserNameObj->SetActive(false);
    UserFrame->SetActive(false);
    UserImage->SetSprite(_freeSeat);
    UserRawImage->SetSprite(nullptr);
    UserNameTxt->SetText({});
    SFSSeatIndex = 0;
}

// Coming and going share the Enter clip.
void OV_MiniMachineManager::ShowComingOrGoing() {
    if (!_slotEngineController->RoomKeepAlive() && Object().IsActiveInHierarchy()) Play(RoomEffect::Enter);
}

void OV_MiniMachineManager::ShowSpinResult(const RoomSpinResponse& spin) {
    const SlotEngineController& session = *_slotEngineController;
    if (!Object().IsActiveInHierarchy()) return;
    // With RoomKeepAlive, results show only during free spins.
    if (session.RoomKeepAlive() && !session.FreeSpinsHandler.IsInFreeSpins.Value()) return;

    VFXSpin->SetActive(true);
    _spinEnd.Stop();
    _spinEnd = After(*this, SpinSeconds + LongPause, [this] { VFXSpin->SetActive(false); });

    const RoomEffect effect = EffectOf(spin.WinType);
    // A jackpot is a BigWin here too, so its amount is also written.
    if (effect == RoomEffect::BigWin) BigWinAmount->SetText(FormatNumber(spin.WinAmount, "$#,##0"));
    if (effect != RoomEffect::None) Play(effect);
}

// Clips of bonuses and free spins repeat until they are cleared; the others end by themselves.
void OV_MiniMachineManager::Play(RoomEffect effect) {
    using enum RoomEffect;
    const std::string_view name = EnumName(effect);
    // Without such a clip, the end of an earlier one stays due, as _effectEnd has not been stopped
    // yet.
    if (!Anim->Clip(name)) return;
    Anim->SetTrigger(name);
    _effectEnd.Stop();
    if (effect != FreeSpin && effect != Bonus && effect != OnFire) return;
    const float duration =
        effect == FreeSpin ? Random::Shared().Between(ShortestFreeSpins, LongestFreeSpins) : Anim->ClipLength(name);
    // A bonus clip of 2 seconds is cleared after 2.8; free spins after 25 to 35 seconds, picked at
    // random, and 0.3 more.
    _effectEnd =
        After(*this, duration + (effect == Bonus ? LongPause : ShortPause), [this] { Anim->SetTrigger("ClearAnim"); });
}

}
