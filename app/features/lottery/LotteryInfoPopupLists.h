// The two lists of the lottery's information: the prizes by place, and the machines that take part.
#pragma once

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/models/MiniGameResponses.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/text/Text.h"
#include "runtime/ui/CanvasGroup.h"
#include "runtime/ui/Image.h"

namespace App {

// Both setters write straight into texts bound through Ref, so an item has nothing to keep of the
// prize it shows.
class LotteryInfoPopupPrizeItemView : public Component {
public:
    void SetPositionText(std::string_view position);
    void SetPercentageText(std::string_view percentage);

private:
    Ref<Text> _positionText, _percentageText;
};

class LotteryInfoPopupPrizesList : public Component {
public:
    void RemoveAllPrizeListItems();
    void AddPrizeItem(const std::vector<int64_t>& prizes);
    // The two overloads differ in input: this one takes ready-made texts for one row, the other
    // takes the prize amounts themselves.
    void AddPrizeItem(std::string_view position, std::string_view percentage);

private:
    Asset<Template> _prizeItemPrefab;
};

class ParticipatingMachineView : public Component {
public:
    // This and SetSymbolAsset share Load and differ in the target image alone; both references are
    // followed at once, so they must be bound before an address is given.
    void SetMachineImage(const std::string& address) { Load(address, *_machineImage); }
    void SetSymbolAsset(const std::string& address) { Load(address, *_symbolImage); }
    void SetSymbolCount(int64_t count);
    void SetUnlockLevel(int64_t level);
    void SetLocked();
    void ShowUnlockLevel(); // for a while

private:
    void Load(const std::string& address, Image& image);

    Injected<IImageDownloadManager> _imageDownloadManager;
    Ref<CanvasGroup> _unlockLevelCanvasGroup;
    Ref<Image> _machineImage, _symbolImage, _lockImage;
    Ref<Text> _symbolCountText, _unlockLevelText;
    TimerHandle _fadeOut;
};

class ParticipatingMachineController : public Component {
public:
    // Has to come before a click can mean anything, since OnMachineClick takes no argument and
    // must work from stored fields.
    void InitMachine(const LotteryMachineData& machine);

private:
    void OnMachineClick();

    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IMachineDataManager> _machineDataManager;
    Ref<ParticipatingMachineView> _view;
    // Held by value, so once stored it does not depend on the vector handed to AddMachineItem.
    LotteryMachineData _data;
    // False until set otherwise, so a new item begins as unlocked.
    bool _locked = false;
};

class LotteryInfoPopupMachinesList : public Component {
public:
    void RemoveAllMachineListItems();
    void AddMachineItem(const std::vector<LotteryMachineData>& machines);
    void AddMachineItem(const LotteryMachineData& machine);

private:
    Asset<Template> _machineItemPrefab;
};

}
