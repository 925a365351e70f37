// A bar and a line of text, for downloads that the player should know of.
#pragma once

#include "app/Runtime.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

class AssetDownloadView : public Component {
public:
    void SetActive(bool active) { Object().SetActive(active); }
    void SetInfoActive(bool active) { _infoText->SetEnabled(active); }
    void SetProgress(float progress) { _progressBar->SetFillAmount(progress); }
    void SetInfo(const std::string& label) { _infoText->SetText(label); }

private:
    Ref<Text> _infoText;
    Ref<Image> _progressBar;
};

}
