#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Tests {

// A web server on this machine. It answers each request with the text that stands for its path, byte by byte as given.
class WebPeer {
public:
    WebPeer();
    ~WebPeer();
    std::string Address(std::string_view path) const;
    static std::string Answer(std::string_view status, std::string_view body, std::string_view headers = {});
    void Set(std::string path, std::string answer);
    std::string LastRequest();

private:
    class Server;
    std::unique_ptr<Server> _server;
};

}
