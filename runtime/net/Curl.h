// What every connection through libcurl has in common.
#pragma once

#include <string>

namespace Runtime {

void StartCurl();                       // once; before any thread that uses it
void* MakeCurl(const std::string& url); // https, or http on this machine; frees with curl_easy_cleanup
bool IsThisMachine(const std::string& host);

}
