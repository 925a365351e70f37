// The lobby's promo boxes, laid out anew whenever the server has told of others.
#pragma once

#include "app/lobby/promo/PromoBoxContainer.h"

namespace App {

struct IPromoBoxDataManager;
class IPromoClickHandler;

class PromosContainer : public Component {
public:
    using OnItemClick = std::function<void(PromoBoxContainer&, const PromoBoxData&)>;

    void Init(const PromoBoxes& data, OnItemClick onItemClick);
    // The completion is called for each box.
    void ScaleContainers(float value, float duration, const std::function<void()>& onComplete);
    void FadeContainers(float value, float duration, const std::function<void()>& onComplete);

private:
    void Start() override;
    std::vector<PromoBoxContainer*> Boxes() const { return Object().GetAllInChildren<PromoBoxContainer>(); }

    Injected<Container> _diContainer;
    Injected<IPromoBoxDataManager> _promoBoxDataManager;
    Injected<IPromoClickHandler> _promoClickHandler;
    Ref<PromoBoxContainer> _promoBoxPrefab;
};

}
