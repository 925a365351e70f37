/*
 * Turns a bundle's pictures into image files and fills in where each one lies. PackPictures first
 * loads them in parallel: drawings pass through Rendered and its cache, textures and large
 * pictures are written out at once, and the small ones stay in memory. Then one thread sorts the
 * small ones, groups them by their users and finds their places with one Placer for each page.
 * Last, the pages are named and drawn in parallel. The jobs need no lock because each writes only
 * to the elements of its own picture or page.
 */
#include "tools/pack/Pictures.h"

#include "runtime/data/Hash.h"

#include <SDL2/SDL_image.h>
#include <fmt/ranges.h>
#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <memory>
#include <optional>

extern char** environ;

namespace Pack {

namespace {

constexpr int pageSize = 2048;
constexpr int largestPicture = 4096;      // what every phone's graphics card takes
constexpr int largestOnSharedPage = 400;  // who shows a large one alone loads no others
constexpr int leastOfATexture = 1025;     // pixels
constexpr int leastOnSharedPage = 60'000; // pixels; pictures of rarer users share a page
constexpr int extrusion = 4;              // repeated edge pixels, against bleeding also in a page's smaller versions
constexpr int pixelBytes = 4;
constexpr int formatVersion = 1; // of pages and rendered drawings; a new one makes them anew

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

// Equal input gives an equal name, so a page that has not changed keeps its file.
std::string PageName(const std::string& madeFrom, const std::string& extension) {
    return Runtime::HashOf(madeFrom).substr(0, 16) + extension;
}

Surface NewSurface(int width, int height) {
    Surface surface(SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface);
    if (!surface) throw std::runtime_error(SDL_GetError());
    return surface;
}

Surface LoadSurface(const fs::path& file) {
    Surface loaded(IMG_Load(file.c_str()), SDL_FreeSurface);
    if (!loaded) throw SourceError(file, IMG_GetError());
    // Draw copies whole pixels without converting them, so all surfaces must have the format that
    // NewSurface uses.
    Surface surface(SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
    if (!surface) throw SourceError(file, SDL_GetError());
    return surface;
}

void Run(const std::vector<std::string>& command, const fs::path& source) {
    std::vector<char*> arguments;
    for (auto& argument : command)
        arguments.push_back(const_cast<char*>(argument.c_str()));
    // posix_spawnp finds the end of the arguments by this null.
    arguments.push_back(nullptr);
    pid_t process;
    if (int error = posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ))
        throw SourceError(source, fmt::format("{}: {}", command[0], std::strerror(error)));
    int status = 0;
    // A signal can interrupt the wait while the child still runs, so it is waited for again.
    while (waitpid(process, &status, 0) < 0 && errno == EINTR) {
    }
    // The raw status is 0 only after an exit with code 0; a child that was killed by a signal
    // counts as failed too.
    if (status != 0) throw SourceError(source, command[0] + " cannot draw it");
}

// The PNG of an SVG drawing, kept by what it was made from.
fs::path Rendered(const Picture& picture, const fs::path& cache) {
    std::string source = ReadFile(picture.file);
    // The scale and the version are hashed along with the source, so a change in any of them
    // misses the cache.
    fs::path png =
        cache / (Runtime::HashOf(fmt::format("{} {} {}", formatVersion, picture.settings.scale, source)) + ".png");
    if (fs::exists(png)) return png;
    fs::create_directories(cache);
    // Two keys may have the same drawing at the same scale and render it at the same time. The
    // hashed key gives each its own temporary file, and either result will do.
    fs::path temporary = png;
    temporary += fmt::format(".{}.new", Runtime::HashOf(picture.key));
    Run({"rsvg-convert", "--format=png", fmt::format("--zoom={}", picture.settings.scale), "--output",
         temporary.string(), picture.file.string()},
        picture.file);
    fs::rename(temporary, png);
    return png;
}

// Where the pictures of one page go: under a skyline, wherever the next one ends highest.
class Placer {
public:
    // Tries the left edge of each step and rests the picture on the deepest step beneath it; on a
    // tie the leftmost place wins. On an empty page, a 100 by 50 picture goes to 0, 0 and leaves
    // the steps {0, 50} and {100, 0}. A second one would end at 100 from x 0, but at 50 from x
    // 100, so it goes to 100, 0.
    std::optional<std::pair<int, int>> Place(int width, int height) {
        // One more than the page holds stands for no place yet, so a picture that ends exactly at
        // pageSize still fits.
        int bestX = 0, bestEnd = pageSize + 1;
        for (std::size_t first = 0; first < _steps.size() && _steps[first].x + width <= pageSize; ++first) {
            int x = _steps[first].x, y = 0;
            for (std::size_t i = first; i < _steps.size() && _steps[i].x < x + width; ++i)
                y = std::max(y, _steps[i].y);
            if (y + height < bestEnd) bestX = x, bestEnd = y + height;
        }
        if (bestEnd > pageSize) return std::nullopt;
        Cover(bestX, bestX + width, bestEnd);
        _width = std::max(_width, bestX + width);
        _height = std::max(_height, bestEnd);
        return std::pair{bestX, bestEnd - height};
    }
    int Width() const { return _width; }
    int Height() const { return _height; }

private:
    struct Step {
        int x, y; // taken down to y, from x to the next step
    };
    // Replaces the steps between `from` and `to` by one at depth y. `from` must be the x of an
    // existing step, as it is when Place calls; so at least one step is covered and
    // std::prev(last) is valid.
    void Cover(int from, int to, int y) {
        auto before = [](const Step& step, int x) { return step.x < x; };
        auto first = std::lower_bound(_steps.begin(), _steps.end(), from, before);
        auto last = std::lower_bound(first, _steps.end(), to, before);
        // Copied before the erase: the last covered step may reach beyond `to`, and that part
        // keeps its old depth.
        Step rest{to, std::prev(last)->y};
        bool cutsAStep = to < pageSize && (last == _steps.end() || last->x > to);
        first = _steps.erase(first, last);
        if (cutsAStep) first = _steps.insert(first, rest);
        _steps.insert(first, {from, y});
    }
    // Sorted by x, the first at 0, the last reaching to the page's right edge. A single step at
    // depth 0 is an empty page.
    std::vector<Step> _steps{{0, 0}};
    int _width = 0, _height = 0;
};

struct Page {
    std::string group;
    Placer placer;
    std::vector<std::size_t> pictures;
};

// The picture with its edge pixels repeated around it.
void Draw(SDL_Surface& page, const SDL_Surface& picture, int left, int top) {
    auto pixels = [](const SDL_Surface& surface, int y) {
        return static_cast<uint8_t*>(surface.pixels) + std::ptrdiff_t(y) * surface.pitch;
    };
    // Rows above and below take the nearest edge row, so the corners are filled as well. The
    // caller must leave `extrusion` pixels free on each side, or this writes over a neighbour or
    // outside the page.
    for (int y = -extrusion; y < picture.h + extrusion; ++y) {
        const uint8_t* from = pixels(picture, std::clamp(y, 0, picture.h - 1));
        uint8_t* to = pixels(page, top + y) + std::ptrdiff_t(left) * pixelBytes;
        std::memcpy(to, from, std::size_t(picture.w) * pixelBytes);
        for (int x = 1; x <= extrusion; ++x) {
            std::memcpy(to - x * pixelBytes, from, pixelBytes);
            std::memcpy(to + (picture.w - 1 + x) * pixelBytes, from + (picture.w - 1) * pixelBytes, pixelBytes);
        }
    }
}

void WritePage(const Page& page, const std::vector<Surface>& surfaces, const std::vector<Picture>& pictures,
               const fs::path& file) {
    // Only as large as the placed pictures reach, borders included, so a page with few pictures
    // stays small.
    Surface surface = NewSurface(page.placer.Width(), page.placer.Height());
    for (std::size_t index : page.pictures)
        Draw(*surface, *surfaces[index], pictures[index].frame[0], pictures[index].frame[1]);
    fs::path temporary = file;
    temporary += ".new";
    if (IMG_SavePNG(surface.get(), temporary.c_str()) != 0) throw SourceError(file, IMG_GetError());
    fs::rename(temporary, file);
}

}

void PackPictures(std::vector<Picture>& pictures, const fs::path& pages, const fs::path& cache) {
    IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG | IMG_INIT_WEBP); // before the threads need it
    fs::create_directories(pages);

    std::vector<Surface> surfaces;
    for (std::size_t i = 0; i < pictures.size(); ++i)
        surfaces.emplace_back(nullptr, SDL_FreeSurface);
    std::vector<std::string> hashes(pictures.size()), rendered(pictures.size());
    InParallel(pictures.size(), [&](std::size_t index) {
        Picture& picture = pictures[index];
        fs::path file = picture.file;
        if (file.extension() == ".svg") {
            file = Rendered(picture, cache);
            rendered[index] = file.filename().string();
        }
        Surface surface = LoadSurface(file);
        if (std::max(surface->w, surface->h) > largestPicture)
            throw SourceError(picture.file, fmt::format("is larger than {} pixels", largestPicture));
        picture.frame = {0, 0, surface->w, surface->h};
        std::string content = ReadFile(file);
        hashes[index] = Runtime::HashOf(content);
        const int side = std::max(surface->w, surface->h);
        // A side of 1025 or more makes a texture even without `own`. From 401 to 1024 a picture
        // still gets a file of its own but is no texture, and up to 400 it goes to a shared page.
        picture.isTexture = picture.settings.own || side >= leastOfATexture;
        if (picture.isTexture || side > largestOnSharedPage) {
            picture.page = PageName(hashes[index], file.extension().string());
            // Written byte for byte, not encoded anew; the surface has only served to check and
            // measure it.
            WriteFile(pages / picture.page, content);
        } else {
            // A surface kept here marks the picture for the shared pages; the loop below goes by
            // that.
            surfaces[index] = std::move(surface);
        }
    });

    // Has to wait until all names are known. Drawings that this call did not use are removed, so
    // calls with different pictures must not share a cache folder.
    if (fs::exists(cache)) RemoveOthers(cache, {rendered.begin(), rendered.end()});

    std::vector<std::size_t> shared;
    std::map<std::string, int> pixelsOfUsers;
    for (std::size_t index = 0; index < pictures.size(); ++index) {
        if (!surfaces[index]) continue;
        shared.push_back(index);
        pixelsOfUsers[pictures[index].users] += surfaces[index]->w * surfaces[index]->h;
    }
    // Tall ones first, so that lower ones fill the gaps beside them. The stable sort keeps the
    // given order among equal heights, so the same input gives the same pages.
    std::stable_sort(shared.begin(), shared.end(),
                     [&](std::size_t a, std::size_t b) { return surfaces[a]->h > surfaces[b]->h; });

    std::vector<Page> shares;
    for (std::size_t index : shared) {
        const std::string& users = pictures[index].users;
        // Five pictures of 100 by 100 make 50,000 pixels and go to the rare ones; a sixth brings
        // their users to 60,000 and so to pages of their own.
        const std::string group = pixelsOfUsers[users] < leastOnSharedPage ? "rare" : users;
        int width = surfaces[index]->w + 2 * extrusion, height = surfaces[index]->h + 2 * extrusion;
        std::optional<std::pair<int, int>> place;
        // The first page of the group with room is taken, so later, smaller pictures still fill
        // earlier pages. The loop ends because a new page has room: the longest side here is 400 +
        // 2 * 4 = 408.
        for (std::size_t page = 0; !place; ++page) {
            if (page == shares.size()) shares.push_back({group, {}, {}});
            if (shares[page].group != group) continue;
            place = shares[page].placer.Place(width, height);
            if (place) shares[page].pictures.push_back(index);
        }
        pictures[index].frame[0] = place->first + extrusion;
        pictures[index].frame[1] = place->second + extrusion;
    }
    InParallel(shares.size(), [&](std::size_t number) {
        // Content and frames both enter the name, so a page that exists under it already shows the
        // same and need not be drawn.
        std::string madeFrom = std::to_string(formatVersion);
        for (std::size_t index : shares[number].pictures)
            madeFrom += fmt::format(" {} {}", hashes[index], fmt::join(pictures[index].frame, ","));
        std::string name = PageName(madeFrom, ".png");
        for (std::size_t index : shares[number].pictures)
            pictures[index].page = name;
        if (!fs::exists(pages / name)) WritePage(shares[number], surfaces, pictures, pages / name);
    });
}

}
