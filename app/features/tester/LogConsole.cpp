/*
 * Shows the end of the log as coloured, shortened lines, and keeps that console alive only while
 * the player is a tester.
 */
#include "app/features/tester/LogConsole.h"

#include "app/core/start/Services.h"
#include "runtime/templates/Expose.h"

namespace App {

REGISTER_SERVICE(App, LogConsoleManager)
EXPOSE(LogConsole, Component, _text)

namespace {

constexpr std::size_t LongestLine = 110; // bytes
constexpr std::string_view ColorTags[] = {"<color", "</color", "<Color", "</Color"};

// Its beginning, without the colours that it brings.
std::string Shortened(std::string_view line) {
    std::string shown;
    while (!line.empty() && line[0] != '\n') {
        // UTF-8 continuation bytes look like 10xxxxxx. Cutting only before other bytes keeps
        // characters whole, even if the text then runs slightly past 110 bytes.
        const bool beginsCharacter = (line[0] & 0xc0) != 0x80;
        if (shown.size() >= LongestLine && beginsCharacter) return shown + "...";
        const bool isColor = std::ranges::any_of(ColorTags, [&](auto tag) { return line.starts_with(tag); });
        if (!isColor) shown += line[0] == '<' ? '[' : line[0];
        // A colour tag is skipped through its '>', or to the end of the line if it has none.
        line.remove_prefix(isColor ? std::min(line.find('>'), line.size() - 1) + 1 : 1);
    }
    return shown;
}

}

void LogConsole::Update() {
    // A hidden text leaves _shown untouched, so lines logged meanwhile appear once it is visible
    // again.
    if (!_text->IsActiveAndEnabled() || std::exchange(_shown, _tail->Count()) == _tail->Count()) return;
    constexpr std::string_view Colors[] = {"#b9a4ee", "#f1e8ff", "#ffd23f", "#ff7a7a"};
    std::string text;
    for (auto& [level, line] : _tail->Lines())
        text += fmt::format("{}<color={}>{}</color>", text.empty() ? "" : "\n", Colors[int(level)], Shortened(line));
    _text->SetText(text);
}

void LogConsoleManager::Initialize() {
    _playerProfileManager->IsTester.Subscribe(*this, [this](bool isTester) {
        // Ending the old ownership first prevents a second console when the value repeats.
        _whileTester.EndOwned();
        if (!isTester) return;
        _addressablesManager->GetViewAsset("LogConsole").Then(_whileTester, [this](const Asset<Template>& view) {
            _console.Create(_whileTester, *view);
        });
    });
}

}
