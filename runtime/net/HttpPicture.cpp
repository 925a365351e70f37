/*
 * Fetches an address with Get, has a worker turn the bytes into a texture and passes it, or the
 * failure of either step, to the Async that the caller already holds.
 */
#include "runtime/draw/Sprite.h"
#include "runtime/net/Http.h"

#include <fmt/format.h>

namespace Runtime::Http {

Async<std::shared_ptr<Texture>> GetPicture(Owner& owner, std::string url, Options options) {
    Async<std::shared_ptr<Texture>>::Source source;
    auto bytes = Get(owner, url, std::move(options));
    bytes.WhenDone([bytes, source, url] {
        if (bytes.Error()) return source.Fail(bytes.Error());
        // The worker gets its own string of bytes, and the span in it points into that string.
        auto picture = OnWorker("picture " + url, [data = bytes.Value(), url] {
            try {
                return Texture::FromFile(std::as_bytes(std::span(data)));
            } catch (const std::exception& error) {
                throw AsyncError(AsyncError::Kind::Broken, fmt::format("{}: {}", url, error.what()));
            }
        });
        picture.WhenDone([picture, source] {
            if (picture.Error())
                source.Fail(picture.Error());
            else
                source.Succeed(picture.Value());
        });
    });
    return source.Result();
}

}
