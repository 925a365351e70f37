/*
 * Registers a sample that shows the download view with fixed text and a bar filled to the same
 * 60%, and exposes the view's two references.
 */
#include "app/ui/assets/AssetDownloadView.h"

#include "app/ui/ViewSample.h"

namespace App {

namespace {

const ViewSample sample("AssetDownloadView", [](Container&) {
    auto& view = *Scene::FindByType<AssetDownloadView>(true);
    After(view, 0.5, [&view] { // once the lobby's own downloads are through
        view.SetActive(true);
        view.SetInfoActive(true);
        view.SetInfo("Getting the store 60%");
        view.SetProgress(0.6f);
    });
});

}

EXPOSE(AssetDownloadView, Component, _infoText, _progressBar)

}
