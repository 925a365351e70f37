// The rules by which promotional popups read and write texts.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace App::CrmTexts {

std::string TimeLeft(int64_t seconds);     // "49:30:15", or "12 days left"
std::string Footer(std::string_view text); // two lines at most; the server writes the break as "/n"
std::optional<std::vector<int32_t>> PopupIds(std::string_view list); // "12, 14"; none when one is no number
std::string MachineKey(std::string_view name);                       // of its assets
bool IsMailAddress(std::string_view text);
std::string VideoPath(std::string_view url); // where it lies on the device; empty when the address names no file

}
