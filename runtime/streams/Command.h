// An action that others may hear of, and that can be impossible for a while.
#pragma once

#include "runtime/streams/Property.h"
#include "runtime/streams/Subject.h"

namespace Runtime {

//     Command<int> _collect{_state.Select(&State::CanCollect)};
//     _collect.CanExecute().Subscribe(*this, [this](bool can) { _button->SetInteractable(can); });
//     _button->onClick.Add(*this, [this] { _collect.Execute(_chest); });
template <class T = Unit>
class Command : public Subject<T> {
public:
    Command() = default;
    explicit Command(const Observable<bool>& canExecute, bool initially = true)
        : _canExecute(std::make_shared<DerivedProperty<bool>>(canExecute, initially)) {}

    const Property<bool>& CanExecute() const {
        if (!_canExecute) _canExecute = std::make_shared<Property<bool>>(true);
        return *_canExecute;
    }
    // False, and nobody hears of it, while it cannot execute.
    bool Execute(const T& value) {
        if (_canExecute && !_canExecute->Value()) return false;
        this->OnNext(value);
        return true;
    }
    bool Execute()
        requires std::is_same_v<T, Unit>
    {
        return Execute(Unit());
    }

private:
    mutable std::shared_ptr<Property<bool>> _canExecute; // none: always
};

}
