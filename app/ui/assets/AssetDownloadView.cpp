#include "app/ui/assets/AssetDownloadView.h"

namespace App {

EXPOSE(AssetDownloadView, Component, _infoText, _progressBar)

}
