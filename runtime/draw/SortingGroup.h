// Everything below it is drawn as one thing, with one layer and order.
#pragma once

#include "runtime/draw/DrawScope.h"

namespace Runtime {

class SortingGroup : public DrawScope {
public:
    const std::string& SortingLayerName() const { return _layer; }
    void SetSortingLayer(std::string name);
    int Order() const { return _order; }
    void SetOrder(int order);

protected:
    const Group* SortsAsGroup() const override;

    std::string _layer;
    int _order = 0;

private:
    mutable Group _group;
};

}
