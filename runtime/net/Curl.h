// What every connection through libcurl has in common. For source files of this folder.
#pragma once

#include <curl/curl.h>

#include <string>

namespace Runtime {

void StartCurl();                       // once; before any thread that uses it
CURL* MakeCurl(const std::string& url); // http or https; frees with curl_easy_cleanup
bool IsThisMachine(const std::string& host);

template <class T>
void SetOption(CURL* handle, CURLoption option, T value) {
    curl_easy_setopt(handle, option, value);
}

}
