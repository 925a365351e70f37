/*
 * Keeps the index of one chosen text and lets players pick another from a list. Open lays a clear
 * blocker over the canvas, raises the list one step above it and copies the template item for each
 * option; the blocker's existence is also what marks the list as open. A tapped item goes through
 * Choose, a tapped blocker just closes. Listeners hear of changes through SetValue, not of those
 * that SetOptions makes.
 */
#include "runtime/ui/Dropdown.h"

#include "runtime/input/EventTrigger.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Layout.h"
#include "runtime/ui/ScrollView.h"
#include "runtime/ui/Toggle.h"

namespace Runtime {

namespace {
constexpr int ListOrder = 30'000; // above every popup
}

void Dropdown::SetValue(int value) {
    // Without options the upper bound is -1 too, so any value becomes none. With three options, 7
    // becomes 2.
    value = std::clamp(value, -1, int(_options.size()) - 1);
    if (value == _value) return;
    _value = value;
    ShowValue();
    onValueChanged.Invoke(value);
}

void Dropdown::SetOptions(std::vector<std::string> options) {
    // The items on show hold indices into the old options, so they go first. The selection keeps
    // its index, not its text: 4 becomes 1 when two options are left, and none becomes the first.
    Close();
    _options = std::move(options);
    _value = std::min(_value, int(_options.size()) - 1);
    if (_value < 0 && !_options.empty()) _value = 0;
    ShowValue();
}

const std::string& Dropdown::SelectedText() const {
    static const std::string None;
    return _value >= 0 && _value < int(_options.size()) ? _options[std::size_t(_value)] : None;
}

void Dropdown::ShowValue() {
    if (_caption) _caption->SetText(SelectedText());
}

void Dropdown::OnPointerClick(const PointerEvent&) {
    if (!IsUsable()) return;
    PlaySound(_sound);
    IsOpen() ? Close() : Open();
}

void Dropdown::Open() {
    if (IsOpen() || !_list || !_item) return;
    SceneObject* canvas = &Object();
    while (canvas->Parent() && canvas->Parent()->GetInParents<Canvas>())
        canvas = canvas->Parent();

    SceneObject& blocker = SceneObject::Create("Blocker", canvas);
    blocker.SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
    blocker.SetLayer(Object().Layer());
    auto raise = [around = canvas->Get<Canvas>()](SceneObject& object, int order) {
        auto& own = object.GetOrAdd<Canvas>();
        if (around) own.SetSortingLayer(around->SortingLayerName());
        own.SetOrder(order);
        own.SetOverridesOrder(true);
    };
    raise(blocker, ListOrder);
    blocker.Add<Image>().SetColor(Color::Clear());
    blocker.Add<Button>().onClick.Add(*this, [this] { Close(); });
    _blocker = &blocker;

    _list->SetActive(true);
    _list->GetOrAdd<EventTrigger>(); // a tap between the options does nothing
    raise(*_list, ListOrder + 1);
    // Copies are filled in while hidden and switched on at the end of each turn.
    _item->SetActive(false);
    for (int i = 0; i < int(_options.size()); ++i) {
        SceneObject& item = Instantiate(*_item, *_item->Parent());
        _items.emplace_back(&item);
        item.SetName(_options[std::size_t(i)]);
        if (auto* text = item.GetInChildren<Text>(true)) text->SetText(_options[std::size_t(i)]);
        if (auto* toggle = item.Get<Toggle>()) {
            toggle->SetOnQuietly(i == _value);
            // The bool is ignored, so a tap that switches the selected toggle off chooses it as
            // well; SetValue then finds nothing new.
            toggle->onValueChanged.Add(*this, [this, i](bool) { Choose(i); });
        } else if (auto* button = item.Get<Button>()) {
            button->onClick.Add(*this, [this, i] { Choose(i); });
        }
        item.SetActive(true);
    }
    if (auto* view = _list->GetInChildren<ScrollView>()) FitList(*view);
}

// A list that scrolls is no longer than it has to be, and shows what is selected.
void Dropdown::FitList(ScrollView& view) {
    // Kept from the first opening, because the list is resized below and would otherwise never
    // grow again.
    if (_longest == 0) _longest = _list->Size().y;
    Layout::Now(*_list);
    const Vec2 size = _list->Size();
    // What the list has besides the view. A list of 300 with a view of 280 has 20: content of 100
    // makes it 120 long, content of 900 leaves it at 300.
    const float around = size.y - view.Object().Size().y;
    _list->SetSize({size.x, std::min(_longest, view.Content().Size().y + around)});
    if (_value >= 0) view.ShowElement(*_items[std::size_t(_value)]);
}

void Dropdown::Choose(int value) {
    // Closed before listeners are called, so they find the dropdown shut and can open it again.
    Close();
    SetValue(value);
}

void Dropdown::Close() {
    if (_blocker) _blocker->Destroy();
    _blocker = nullptr;
    for (auto& item : _items)
        if (item) item->Destroy();
    _items.clear();
    if (_list) _list->SetActive(false);
}

void Dropdown::OnEnable() {
    Control::OnEnable();
    if (_list) _list->SetActive(false);
    ShowValue();
}

void Dropdown::OnDisable() {
    Control::OnDisable();
    Close();
}

EXPOSE(Dropdown, Control, _options, _value, _caption, _list, _item, onValueChanged, SetValue)

}
