// A window of the tester's menu that sends what was typed into it.
#pragma once

#include "app/net/requests/IRequestService.h"
#include "runtime/streams/Container.h"
#include "runtime/templates/Expose.h"
#include "runtime/ui/TextInput.h"

#include <charconv>

namespace App {

// Digits with an optional sign, between blanks. None for anything else, and for what does not fit.
template <class T = int32_t>
std::optional<T> ParseWhole(std::string_view text) {
    constexpr std::string_view Blanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size()));
    text = text.substr(0, text.find_last_not_of(Blanks) + 1);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

class TestToolWindow : public Component {
protected:
    Injected<IRequestService> _requestService;
};

}
