/*
 * Binds ImageDownloadManager in the container as the IImageDownloadManager service, marked
 * AtStart.
 */
#include "app/core/start/Bindings.h"

#include "app/ui/images/ImageDownloadManager.h"

namespace App {

void BindImageDownloadManager(Container& services) {
    services.Bind<ImageDownloadManager>().As<IImageDownloadManager>().AtStart();
}

}
