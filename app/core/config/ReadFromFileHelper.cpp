/*
 * Fetches a text for a callback. A failed request, an empty file and a callback that throws all
 * end in one path, which logs the reason and hands over an empty text.
 */
#include "app/core/config/ReadFromFileHelper.h"

#include "runtime/core/Log.h"
#include "runtime/net/Http.h"

namespace App {

void ReadFromFileHelper::Download(Owner& owner, const std::string& address,
                                  std::function<void(const std::string&)> onText) {
    auto fail = [address, onText](std::string_view reason) {
        Log::Error("File in path '{}' Error: {}", address, reason);
        // Outside the try below, so onText must accept an empty text without throwing.
        onText("");
    };
    auto deliver = [onText, fail](const std::string& text) {
        if (text.empty()) return fail("the file is empty");
        try {
            onText(text);
        } catch (const std::exception& error) {
            fail(error.what());
        }
    };
    Http::Get(owner, address).Then(owner, deliver, [fail](const AsyncError& error) { fail(error.what()); });
}

}
