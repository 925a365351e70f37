// The lobby's banners. The game waits at its start until the first picture of each is there.
#pragma once

#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

namespace App {

class IImageDownloadManager;
class ILoginManager;
struct PromoBoxesResponse;

struct IPromoBoxDataManager {
    Property<PromoBoxes> PromoBoxData;
};

class PromoBoxDataManager : public IPromoBoxDataManager, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void DownloadFirstImages();
    void Finish();

    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IResponseService<PromoBoxesResponse>> _promoBoxResponses;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<ILoginManager> _loginManager;
};

}
