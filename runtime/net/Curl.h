// What every connection through libcurl has in common. For source files of this folder.
#pragma once

#include <string>

namespace Runtime {

void StartCurl();                       // once; before any thread that uses it
void* MakeCurl(const std::string& url); // http or https; frees with curl_easy_cleanup
bool IsThisMachine(const std::string& host);

}
