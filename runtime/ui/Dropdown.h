// One of several texts, chosen from a list that opens above everything else.
#pragma once

#include "runtime/templates/Event.h"
#include "runtime/ui/Control.h"

#include <string>
#include <vector>

namespace Runtime {

class ScrollView;
class Text;

class Dropdown : public Control {
public:
    Dropdown() { _pressedScale = 0.97f; }

    Event<int> onValueChanged;

    int Value() const { return _value; } // -1: none
    void SetValue(int value);
    const std::vector<std::string>& Options() const { return _options; }
    void SetOptions(std::vector<std::string> options);
    const std::string& SelectedText() const; // "" for none

    void Open();
    void Close();
    bool IsOpen() const { return bool(_blocker); }
    void OnPointerClick(const PointerEvent&) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Choose(int value);
    void ShowValue();
    void FitList(ScrollView& view);

    std::vector<std::string> _options;
    int _value = 0;
    Ref<Text> _caption;
    Ref<SceneObject> _list; // hidden until it opens
    Ref<SceneObject> _item; // in the list: copied for each option; a Toggle or a Button with a text below it
    std::vector<Ref<SceneObject>> _items;
    float _longest = 0;        // how long the list may be
    Ref<SceneObject> _blocker; // a tap beside the list closes it
};

}
