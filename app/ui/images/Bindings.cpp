#include "app/core/start/Bindings.h"

#include "app/ui/images/IImageDownloadManager.h"

namespace App {

void BindImageDownloadManager(Container& services) {
    services.BindNone<IImageDownloadManager>();
}

}
