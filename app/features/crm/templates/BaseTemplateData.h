// Lays a promotional popup's model out. Every showing starts from the pictures that the template came with.
#pragma once

#include "app/core/shortcuts/Countdown.h"
#include "app/core/views/RawImageProperties.h"
#include "app/features/crm/OV_CRMPopupModel.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

class CrmPopup;

class BaseTemplateData : public Component {
public:
    void SetUp(CrmPopup& popup); // for its model
    virtual void OnHideStarted([[maybe_unused]] float fadeDuration) {}
    virtual void CleanUp();

    void OnButtonClick(int32_t buttonIndex);
    void ClosePopup();

protected:
    virtual void SetUpTemplate(const OV_CRMPopupModel& model) = 0;

    void LoadImageWithOneFrameDelay(const std::string& url, Image& slot); // the template hides until it may be there
    // Takes a second off the model's time at once, and then one each second.
    void StartCountdown(Text& label, std::function<void()> onEnd = nullptr); // in place of one that runs
    void StopCountdown() { _countdown.Stop(); }
    static void ShowText(Text& label, std::string_view text, bool isShown);
    static std::string_view CaptionOrDefault(const OV_CRMPopupModel& model);

    Ref<CrmPopup> _crmPopup;
    Owner _showing; // what ends with the popup

private:
    Routine LoadImage(std::string url, Ref<Image> slot);
    Routine HideWhileImagesLoad();

    int ImagesToReady = 0;
    Countdown _countdown;
    std::vector<std::pair<Ref<Image>, RawImageProperties>> _textureStore;
    Injected<IImageDownloadManager> _imageDownloadManager;
};

}
