#include "runtime/core/Component.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace Runtime {

// On a text beside a number, "SHOTS": what it says beside a 1, "SHOT".
class CountedWord : public Component {
protected:
    void Awake() override { _many = Get<Text>()->GetText(); }
    void LateUpdate() override { Get<Text>()->SetText(_number->GetText() == "1" ? _one : _many); }

    Ref<Text> _number;
    std::string _one, _many;
};
EXPOSE(CountedWord, Component, _number, _one)

}
