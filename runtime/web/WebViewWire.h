// What the game and the program that runs a web view tell each other: one packet a message, its kind and then text.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <sys/socket.h>

namespace Runtime::WebViewWire {

inline constexpr int Socket = 3, Pixels = 4; // the program's file descriptors; the second one is shared memory, RGBA
inline constexpr int LongestSide = 2048;
inline constexpr std::size_t PixelBytes = std::size_t(LongestSide) * LongestSide * 4, LongestPacket = 64 * 1024;

enum class Kind : char {
    // to the page
    Resize = 'a', // "WIDTH HEIGHT"
    AddScript,
    Load,
    Reload,
    Post, // a string literal
    Move, // "X Y", as the next two
    Press,
    Release,
    PictureTaken, // the shared memory may be written again
    Mute,         // "1", or "0" for the opposite
    // to the game
    Ready,
    Picture, // "WIDTH HEIGHT"
    Message,
    LoadStarted,
    LoadFinished,
    LoadFailed,
    Terminated,
};

inline void Send(int socket, Kind kind, std::string_view text = {}, int flags = 0) {
    const std::string packet = char(kind) + std::string(text);
    if (packet.size() <= LongestPacket) send(socket, packet.data(), packet.size(), MSG_NOSIGNAL | flags);
}

}
