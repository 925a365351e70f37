// A part of what a slot shows of its challenge.
#pragma once

#include "app/features/challengesv2/ChallengesV2Manager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/ui/Image.h"

namespace App {

class ChallengesV2Widget : public Component {
protected:
    // The template's own picture stays when there is none, or it cannot be had.
    void LoadIcon(const std::string& url, Ref<Image> image) {
        if (!url.empty())
            _imageDownloadManager->LoadImage(
                url, std::move(image), [](auto&) {}, true, {}, false);
    }

    Injected<ChallengesV2State> _challengeState;
    Injected<ChallengesV2Manager> _challengeManager;

private:
    Injected<IImageDownloadManager> _imageDownloadManager;
};

namespace ChallengesV2Helpers {
std::string FormatTimeLeft(double seconds); // the less there is, the rounder: "3 Days", "05:10:00", "20m", "40s"
}

}
