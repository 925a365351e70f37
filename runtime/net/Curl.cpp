/*
 * Prepares libcurl once for the process and makes its handles. A handle may speak plain http just
 * with this machine. That rule is kept in two places: in the protocols allowed when the handle is
 * made, and again whenever a socket is opened, because a redirection can change the host in
 * between.
 */
#include "runtime/net/Curl.h"

#include "runtime/core/World.h"

#include <arpa/inet.h>
#include <curl/curl.h>
#include <sys/socket.h>

#include <cstdlib>

namespace Runtime {

void StartCurl() {
    static const struct Started {
        Started() {
            World::Pending first("the network"); // makes what the network's threads use until their end
            curl_global_init(CURL_GLOBAL_DEFAULT);
        }
    } started;
}

bool IsThisMachine(const std::string& host) {
    in_addr v4{};
    in6_addr v6{};
    if (inet_pton(AF_INET, host.c_str(), &v4) == 1) return ntohl(v4.s_addr) >> 24 == 127;
    if (inet_pton(AF_INET6, host.c_str(), &v6) == 1) return IN6_IS_ADDR_LOOPBACK(&v6);
    return host == "localhost";
}

namespace {

// Empty if the address cannot be parsed or lacks the part, so a broken one counts as neither https
// nor local.
std::string PartOf(const std::string& url, CURLUPart part) {
    CURLU* parts = curl_url();
    char* text = nullptr;
    std::string found;
    if (curl_url_set(parts, CURLUPART_URL, url.c_str(), 0) == CURLUE_OK &&
        curl_url_get(parts, part, &text, 0) == CURLUE_OK)
        found = text;
    curl_free(text);
    curl_url_cleanup(parts);
    return found;
}

bool IsHere(const std::string& url) {
    const std::string host = PartOf(url, CURLUPART_HOST);
    // IPv6 hosts come in brackets: "[::1]" has five characters, and the three from the second on
    // are "::1".
    return IsThisMachine(host.starts_with('[') ? host.substr(1, host.size() - 2) : host);
}

// Also for each step of a redirection, which may lead from this machine to another.
curl_socket_t OpenSocket(void* handle, curlsocktype, curl_sockaddr* address) noexcept {
    // No exception may pass through libcurl's C code; a bad socket makes the connection fail
    // instead.
    try {
        char* url = nullptr;
        curl_easy_getinfo(handle, CURLINFO_EFFECTIVE_URL, &url);
        if (!url || (PartOf(url, CURLUPART_SCHEME) != "https" && !IsHere(url))) return CURL_SOCKET_BAD;
        return socket(address->family, address->socktype | SOCK_CLOEXEC, address->protocol);
    } catch (...) {
        return CURL_SOCKET_BAD;
    }
}

}

void* MakeCurl(const std::string& url) {
    CURL* handle = curl_easy_init();
    if (!handle) throw std::bad_alloc();
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    // Nothing crosses a network in the clear.
    const bool isHere = IsHere(url);
    for (auto option : {CURLOPT_PROTOCOLS_STR, CURLOPT_REDIR_PROTOCOLS_STR})
        curl_easy_setopt(handle, option, isHere ? "http,https" : "https");
    curl_easy_setopt(handle, CURLOPT_OPENSOCKETFUNCTION, &OpenSocket);
    curl_easy_setopt(handle, CURLOPT_OPENSOCKETDATA, handle);
    if (isHere) curl_easy_setopt(handle, CURLOPT_PROXY, "");
    // Keeps libcurl from using signals for its timeouts, which would not do beside other threads.
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    // Progress callbacks are off by default, and Http.cpp needs them to cancel and to notice
    // stalls.
    curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
    // As other programs that use OpenSSL do; the library alone does not look at it.
    if (const char* certificates = std::getenv("SSL_CERT_FILE")) curl_easy_setopt(handle, CURLOPT_CAINFO, certificates);
    return handle;
}

}
