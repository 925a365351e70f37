// Bases of simple views. What a view subscribes to, or starts, ends with it as with every component.
#pragma once

#include "app/core/session/PlayerPrefs.h"
#include "runtime/core/Component.h"

namespace App {

class BaseView : public Component {
public:
    virtual bool IsActive() const { return Object().IsActive(); }
    virtual void SetActive(bool active) { Object().SetActive(active); }
    virtual void Show() {}
    virtual void Hide() {}
};

// A view with a record that the device keeps between runs. `Base` is the component that it is otherwise.
template <class T, class Base = Component>
class BaseViewWithRepository : public Base {
protected:
    virtual std::string RepoKey() const = 0;
    virtual void Save() { PlayerPrefsUtils::Save(RepoKey(), _repository); }
    void Load() { _repository = PlayerPrefsUtils::Load<T>(RepoKey()); }

    T _repository{};
};

}
