// Files on this machine.
#pragma once

#include "runtime/core/Async.h"

#include <string>

namespace Runtime::Files {

std::string CacheFolder(); // for what can come again; the system may empty it. What must stay: Settings::Folder()

bool Exists(const std::string& file);
std::string Read(const std::string& file); // whole; throws an AsyncError of kind Missing
// In the background: under another name first, so that the file is never half there. Makes its folder.
Async<bool> Write(std::string file, std::string content);
void Delete(const std::string& file); // a missing one is fine

}
