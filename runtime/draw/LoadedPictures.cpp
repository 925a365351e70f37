#include "runtime/draw/LoadedPictures.h"

#include "runtime/core/Async.h"
#include "runtime/draw/Gpu.h"
#include "runtime/draw/GpuTexture.h"
#include "runtime/draw/Picture.h"

#include <GLES3/gl3.h>

#include <chrono>
#include <deque>
#include <mutex>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Runtime {

namespace {

// Screen-sized pictures from files that are small and quick to decode. Of the many that a game holds ready, for other
// modes and shapes of the screen, few are seen.
struct Backdrops {
    static bool Is(const Picture& picture, std::span<const std::byte> file) {
        constexpr int LeastPixels = 1'000'000;
        const bool isPng = file[1] == std::byte('P');
        return !isPng && picture.width * picture.height >= LeastPixels;
    }
    std::mutex mutex;
    std::vector<std::weak_ptr<GpuTexture>> all;
};
Backdrops& TheBackdrops() {
    static auto* backdrops = new Backdrops;
    return *backdrops;
}

std::deque<std::weak_ptr<GpuTexture>> expected;
std::vector<GpuTexture*> hidden; // in the frame that was just drawn

// Files that were decoded before, as textures that will be decoded when they are drawn.
class DecodedFiles {
public:
    static std::shared_ptr<GpuTexture> Find(std::span<const std::byte> file) {
        std::lock_guard lock(_mutex);
        const auto size = _sizes.find(Hash(file));
        if (size == _sizes.end()) return nullptr;
        auto texture = std::make_shared<GpuTexture>(size->second.first, size->second.second, TextureUse::Picture);
        if (Gpu::Current()) texture->RestAs(file);
        return texture;
    }
    static void Add(std::span<const std::byte> file, const Picture& picture) {
        std::lock_guard lock(_mutex);
        _sizes[Hash(file)] = {picture.width, picture.height};
    }

private:
    static std::size_t Hash(std::span<const std::byte> file) {
        return std::hash<std::string_view>()({reinterpret_cast<const char*>(file.data()), file.size()});
    }
    static inline std::mutex _mutex;
    static inline std::unordered_map<std::size_t, std::pair<int, int>> _sizes; // by the file's hash
};

// It may be drawn, changed or let go of meanwhile: what was decoded for it is then let go of too.
void MakeReady(const std::shared_ptr<GpuTexture>& picture) {
    if (!picture->Rests()) return LoadedPictures::Expect(picture);
    if (LoadedPictures::decodesWhenDrawn) return;
    auto decoded = std::make_shared<GpuTexture>(picture->Width(), picture->Height(), TextureUse::Picture);
    RunOnWorker(
        "decode a picture that will be seen",
        [decoded, file = picture->File()] {
            decoded->Take(0, 0, decoded->Width(), decoded->Height(), Picture::Decode(file).rgba);
        },
        [decoded, waiting = std::weak_ptr(picture)](const std::exception_ptr& error) {
            const auto picture = waiting.lock();
            if (!picture || error) return;
            picture->WakeAs(*decoded);
            LoadedPictures::Expect(picture);
        });
}

}

void LoadedPictures::Expect(const std::shared_ptr<Texture>& picture) {
    expected.push_back(std::static_pointer_cast<GpuTexture>(picture));
}

void LoadedPictures::ExpectHidden(const DrawList::Data& frame) {
    for (auto& call : frame.calls) {
        const bool isHidden = call.op == DrawList::Data::Op::Draw && call.count == 0;
        auto* page = const_cast<GpuTexture*>(static_cast<const GpuTexture*>(call.state.texture));
        if (isHidden && page && !page->HasAllTaken()) hidden.push_back(page);
    }
}

void LoadedPictures::TakeAhead() {
    constexpr std::chrono::milliseconds Share(6); // of a frame
    constexpr int MostPixels = 500'000;           // whoever makes room for more has had its share
    const auto end = std::chrono::steady_clock::now() + Share;
    auto hasTime = [end] { return GpuTexture::madePixels < MostPixels && std::chrono::steady_clock::now() < end; };
    glActiveTexture(GL_TEXTURE0);
    for (GpuTexture* page : hidden)
        while (hasTime() && !page->TakeSomeAhead()) {
        }
    hidden.clear();
    while (!expected.empty() && hasTime()) {
        const auto next = expected.front().lock();
        if (!next || next->TakeSomeAhead()) expected.pop_front();
    }
    GpuTexture::madePixels = 0;
}

void LoadedPictures::RestUnusedBackdrops() {
    std::lock_guard lock(TheBackdrops().mutex);
    std::erase_if(TheBackdrops().all, [](auto& kept) {
        const auto backdrop = kept.lock();
        if (backdrop) backdrop->RestIfUnused();
        return !backdrop;
    });
}

AwaitedPicture::AwaitedPicture(const std::shared_ptr<Texture>& picture)
    : _picture(std::static_pointer_cast<GpuTexture>(picture)) {
    if (_picture && _picture->awaited++ == 0 && !_picture->HasAllTaken()) MakeReady(_picture);
}

AwaitedPicture::~AwaitedPicture() {
    if (_picture) --_picture->awaited;
}

bool AwaitedPicture::IsReady() const {
    return !_picture || _picture->HasAllTaken() || LoadedPictures::decodesWhenDrawn;
}

std::shared_ptr<Texture> Texture::FromFile(std::span<const std::byte> pngJpegOrWebp) {
    if (auto texture = LoadedPictures::decodesWhenDrawn ? DecodedFiles::Find(pngJpegOrWebp) : nullptr) return texture;
    Picture picture = Picture::Decode(pngJpegOrWebp);
    if (LoadedPictures::decodesWhenDrawn) DecodedFiles::Add(pngJpegOrWebp, picture);
    auto texture = std::make_shared<GpuTexture>(picture.width, picture.height, TextureUse::Picture);
    if (!Gpu::Current()) return texture;
    texture->Take(0, 0, picture.width, picture.height, std::move(picture.rgba));
    if (Backdrops::Is(picture, pngJpegOrWebp)) {
        texture->KeepFile(pngJpegOrWebp);
        std::lock_guard lock(TheBackdrops().mutex);
        TheBackdrops().all.push_back(texture);
    }
    return texture;
}

}
