/*
 * Packs each source folder into an output folder and describes all of them in catalogue.json.
 * PackBundles first lists the files of every bundle, because FindUsers needs them all to tell
 * which bundles name a picture; those names go into the stamp that decides whether a bundle is
 * packed again or taken from .cache. PackBundle lays the pictures on pages, checks and copies the
 * other files, and returns its part of the catalogue. CheckKeys compares the parts of all bundles,
 * and only then is the catalogue written.
 */
#include "tools/pack/Bundles.h"

#include "runtime/data/Hash.h"
#include "tools/pack/Pictures.h"

#include <boost/json.hpp>
#include <fmt/ranges.h>
#include <sndfile.h>

#include <algorithm>
#include <map>
#include <set>

namespace Pack {

namespace json = boost::json;

namespace {

constexpr int formatVersion = 2; // of the catalogue; a new one packs everything anew
constexpr const char* settingsFile = "bundle.json";
constexpr const char* pagesFolder = "pages";

struct Source {
    fs::path file;
    std::string path;  // inside the bundle, with '/'
    std::string users; // of a picture: the bundles whose files name it
};

bool IsNote(const fs::path& file) { // licences and the like, for readers of the sources
    std::string extension = file.extension().string();
    return file.filename().string().starts_with(".") || extension == ".md" || extension == ".txt";
}

std::vector<Source> SourcesOf(const fs::path& bundle) {
    std::vector<Source> sources;
    for (auto& entry : fs::recursive_directory_iterator(bundle))
        if (entry.is_regular_file() && !IsNote(entry.path()))
            sources.push_back({entry.path(), entry.path().lexically_relative(bundle).generic_string(), {}});
    // The order in which a folder is listed is not defined; sorted, the same files give the same
    // stamp and the same catalogue.
    std::sort(sources.begin(), sources.end(), [](auto& a, auto& b) { return a.path < b.path; });
    return sources;
}

// Built from sizes and times, so the files need not be read for it. The users are part of it
// because a template in another bundle can move a picture to another page without a change in this
// one.
std::string StampOf(const std::vector<Source>& sources) {
    std::string stamp = std::to_string(formatVersion);
    for (auto& [file, path, users] : sources)
        stamp += fmt::format("\n{} {} {} {}", path, fs::file_size(file),
                             fs::last_write_time(file).time_since_epoch().count(), users);
    return Runtime::HashOf(stamp);
}

json::value ParseJson(const fs::path& file, std::string_view text) {
    json::parse_options options;
    options.allow_comments = true;
    options.max_depth = 256;
    json::stream_parser parser({}, options);
    boost::system::error_code error;
    // write_some stops after the first complete value and returns how far it read, so in "{} {}"
    // the rest has to be looked for by hand. finish reports a text that ends too early, such as
    // {"a": [1.
    std::size_t read = parser.write_some(text.data(), text.size(), error);
    if (!error && read < text.size() && text.find_first_not_of(" \t\r\n", read) != text.npos)
        error = json::error::extra_data;
    if (!error) parser.finish(error);
    if (error) {
        auto line = 1 + std::count(text.begin(), text.begin() + std::ptrdiff_t(read), '\n');
        throw SourceError(fmt::format("{}:{}", file.string(), line), error.message());
    }
    return parser.release();
}

// Entries apply in the order of bundle.json, each on top of those before. If "/" sets a scale of 2
// and "a" then a border, picture a gets both; a scale under "a" would replace the 2. The errors
// thrown here name no file, PackBundle adds it.
PictureSettings SettingsOf(const std::string& key, const json::object& all) {
    PictureSettings settings;
    for (auto& [pattern, value] : all) {
        std::string_view wanted = pattern;
        bool matches = wanted == "/" || (wanted.ends_with('/') ? key.starts_with(wanted) : key == wanted);
        if (!matches) continue;
        for (auto& [name, setting] : value.as_object()) {
            if (name == "scale")
                settings.scale = setting.to_number<double>();
            else if (name == "border")
                settings.border = json::value_to<std::array<double, 4>>(setting);
            else if (name == "pivot")
                settings.pivot = json::value_to<std::array<double, 2>>(setting);
            else if (name == "own")
                settings.own = setting.as_bool();
            else
                throw std::runtime_error(
                    fmt::format("picture \"{}\": unknown setting \"{}\"", wanted, std::string_view(name)));
        }
        if (!(settings.scale > 0)) throw std::runtime_error(fmt::format("picture \"{}\": its scale is 0", wanted));
    }
    return settings;
}

// "templates/popups/Settings.json" is the template "popups/Settings".
struct Name {
    std::string type, key;
    std::vector<std::string> folders;
};
// "pictures/icons/star.svg" gives sprite, "icons/star" and the folder icons; "styles.json",
// outside any folder, gives data and "styles". Other folder names lose a final s, so files in
// sounds are of type sound, while data stays as it is.
Name NameOf(const std::string& path) {
    auto slash = path.find('/');
    std::string folder = slash == path.npos ? "data" : path.substr(0, slash);
    fs::path inside = slash == path.npos ? path : path.substr(slash + 1);
    Name name{folder, inside.replace_extension().generic_string(), {}};
    if (folder == "pictures")
        name.type = "sprite";
    else if (folder.ends_with("s"))
        name.type.pop_back();
    for (auto& part : inside.parent_path())
        name.folders.push_back(part.string());
    return name;
}

void CheckSound(const fs::path& file) {
    SF_INFO info{};
    SNDFILE* sound = sf_open(file.c_str(), SFM_READ, &info);
    if (!sound) throw SourceError(file, sf_strerror(nullptr));
    sf_close(sound);
    if (info.channels > 2) throw SourceError(file, "has more than two channels");
    if (info.frames <= 0) throw SourceError(file, "is empty");
}

void CheckFont(const fs::path& file, std::string_view content) {
    // The first needs its length given: it begins with a zero byte, so it would otherwise be an
    // empty view, and every file starts with that.
    for (std::string_view start : {std::string_view("\0\1\0\0", 4), std::string_view("OTTO"), std::string_view("true"),
                                   std::string_view("ttcf")})
        if (content.starts_with(start)) return;
    throw SourceError(file, "is no TrueType or OpenType font");
}

// Extensions are compared as they are written, so .OGG is refused. A .png that does not begin like
// one ends in the last branch.
void Check(const fs::path& file, std::string_view content) {
    std::string extension = file.extension().string();
    if (extension == ".json")
        ParseJson(file, content);
    else if (extension == ".ogg" || extension == ".wav" || extension == ".flac")
        CheckSound(file);
    else if (extension == ".ttf" || extension == ".otf")
        CheckFont(file, content);
    else if (extension == ".png" && content.starts_with("\x89PNG\r\n"))
        return; // as it stands, for the system
    else
        throw SourceError(file, "is of a kind that the game cannot load");
}

// The bundle's labels come first, then the folders, each label once: with the common label first,
// the picture folder/c gets first and folder.
json::array Labels(const json::value& bundle, const std::vector<std::string>& folders) {
    json::array labels;
    auto add = [&](const json::value& label) {
        if (std::find(labels.begin(), labels.end(), label) == labels.end()) labels.push_back(label);
    };
    if (const json::value* common = bundle.as_object().if_contains("labels"))
        for (const json::value& label : common->as_array())
            add(label.as_string());
    if (const json::value* byFolders = bundle.as_object().if_contains("folderLabels");
        byFolders && !byFolders->as_bool())
        return labels;
    for (auto& folder : folders)
        add(json::value(folder));
    return labels;
}

bool IsPicture(const Source& source) {
    return source.path.starts_with("pictures/");
}

using Bundles = std::map<std::string, std::vector<Source>>;

// Takes two passes, since a picture may be named by a bundle that comes later. The bundle's own
// JSON files count as well, bundle.json among them.
void FindUsers(Bundles& bundles) {
    std::map<std::string, std::set<std::string>> byText; // keys are among the texts
    for (auto& [name, sources] : bundles)
        for (const Source& source : sources) {
            if (!source.path.ends_with(".json")) continue;
            const std::string json = ReadFile(source.file);
            // Each quote ends one text and starts the next, so an escaped quote cannot put the
            // search out of step; the price is that the text between strings is collected too.
            // Without any quote start is npos, start + 1 wraps to 0, and the loop ends at once.
            for (std::size_t start = json.find('"'), end; (end = json.find('"', start + 1)) != json.npos; start = end)
                byText[json.substr(start + 1, end - start - 1)].insert(name);
        }
    // The set keeps the names sorted and single, so two templates of shop count once and the text
    // is the same in each run. A picture named nowhere gets an empty text.
    for (auto& [name, sources] : bundles)
        for (Source& source : sources)
            if (IsPicture(source)) source.users = fmt::format("{}", fmt::join(byText[NameOf(source.path).key], " "));
}

std::vector<Picture> PicturesOf(const std::vector<Source>& sources, const json::object& bundleSettings) {
    json::object settings;
    if (const json::value* found = bundleSettings.if_contains("pictures")) settings = found->as_object();
    std::set<std::string> keys;
    std::vector<Picture> pictures;
    for (const Source& source : sources) {
        if (!IsPicture(source)) continue;
        std::string key = NameOf(source.path).key;
        if (!keys.insert(key).second) throw SourceError(source.file, "is the second picture of this name");
        Picture& picture = pictures.emplace_back();
        picture.key = key;
        picture.file = source.file;
        picture.users = source.users;
        picture.settings = SettingsOf(key, settings);
    }
    // A misspelt picture name is an error, as its settings would otherwise be dropped silently.
    // Patterns that end in / may match nothing.
    for (auto& [pattern, value] : settings) {
        std::string wanted = pattern;
        if (!wanted.ends_with('/') && !keys.contains(wanted))
            throw std::runtime_error(fmt::format("there is no picture \"{}\"", wanted));
    }
    return pictures;
}

// Reads page, frame and isTexture, which are set only once PackPictures has run.
void AddPicture(json::array& assets, const Picture& picture, const json::array& labels) {
    std::string file = fmt::format("{}/{}", pagesFolder, picture.page);
    auto& settings = picture.settings;
    assets.push_back({{"key", picture.key},
                      {"type", "sprite"},
                      {"labels", labels},
                      {"file", file},
                      {"frame", json::value_from(picture.frame)},
                      {"scale", settings.scale},
                      {"border", json::value_from(settings.border)},
                      {"pivot", json::value_from(settings.pivot)}});
    if (!picture.isTexture) return;
    assets.push_back({{"key", picture.key}, {"type", "texture"}, {"labels", labels}, {"file", file}});
}

// The bundle's part of the catalogue.
json::object PackBundle(const std::vector<Source>& sources, const fs::path& folder, const fs::path& output,
                        const fs::path& cache) {
    json::value settings = json::object();
    fs::path settingsPath = folder / settingsFile;
    if (fs::exists(settingsPath)) settings = ParseJson(settingsPath, ReadFile(settingsPath));

    std::vector<Picture> pictures;
    json::array assets;
    try {
        pictures = PicturesOf(sources, settings.as_object());
        PackPictures(pictures, output / pagesFolder, cache);
        for (const Picture& picture : pictures) {
            std::string path = picture.file.lexically_relative(folder).generic_string();
            AddPicture(assets, picture, Labels(settings, NameOf(path).folders));
        }
    } catch (const SourceError&) {
        // This error names its file already. Those without one, such as a setting of the wrong
        // type, get the path of bundle.json below.
        throw;
    } catch (const std::exception& error) {
        throw SourceError(settingsPath, error.what());
    }

    std::vector<Source> others;
    for (const Source& source : sources)
        if (!IsPicture(source) && source.path != settingsFile) others.push_back(source);
    // Each index reads and writes a file of its own. The check comes first, so a broken file is
    // not copied. The assets are added afterwards, outside the parallel part, to keep them in the
    // order of the sources.
    InParallel(others.size(), [&](std::size_t index) {
        std::string content = ReadFile(others[index].file);
        Check(others[index].file, content);
        WriteFile(output / others[index].path, content);
    });
    std::set<std::string> files;
    for (const Source& source : others) {
        Name name = NameOf(source.path);
        assets.push_back({{"key", name.key},
                          {"type", name.type},
                          {"labels", Labels(settings, name.folders)},
                          {"file", source.path}});
        files.insert(source.path);
    }
    for (const Picture& picture : pictures)
        files.insert(fmt::format("{}/{}", pagesFolder, picture.page));

    json::object described;
    for (auto& file : files) {
        std::string content = ReadFile(output / file);
        described[file] = {{"size", content.size()}, {"hash", Runtime::HashOf(content)}};
    }
    // files must be complete by now, pages included, as whatever it does not list is deleted. The
    // cache lies beside the bundle's folder, not in it, and so is not touched.
    RemoveOthers(output, files);
    json::object about = settings.as_object();
    for (const char* forThePacker : {"labels", "folderLabels", "pictures"})
        about.stable_erase(forThePacker);
    return {{"about", about}, {"files", described}, {"assets", assets}};
}

// The same key may stand for a picture and a sound, never for two of a type.
void CheckKeys(const json::object& bundles) {
    std::map<std::string, std::string> places;
    for (auto& [bundle, part] : bundles)
        for (const json::value& asset : part.at("assets").as_array()) {
            std::string place =
                fmt::format("{}/{}", std::string_view(bundle), std::string_view(asset.at("file").as_string()));
            std::string name = fmt::format("{} \"{}\"", std::string_view(asset.at("type").as_string()),
                                           std::string_view(asset.at("key").as_string()));
            // emplace leaves an earlier entry in place, so other is the first asset of this name:
            // with fine.json in kit and in other, the error is thrown for the second and points to
            // kit/fine.json.
            auto [other, isNew] = places.emplace(name, place);
            if (!isNew) throw SourceError(place, fmt::format("{} is there already: {}", name, other->second));
        }
}

}

void PackBundles(const fs::path& source, const fs::path& output) {
    if (!fs::is_directory(source)) throw SourceError(source, "is no folder");
    Bundles sourcesOf;
    for (auto& entry : fs::directory_iterator(source))
        if (entry.is_directory()) sourcesOf[entry.path().filename().string()] = SourcesOf(entry.path());
    FindUsers(sourcesOf);

    fs::path cache = output / ".cache";
    json::object bundles;
    for (auto& [name, sources] : sourcesOf) {
        fs::path known = cache / (name + ".json");
        std::string stamp = StampOf(sources);
        json::value state;
        if (fs::exists(known)) {
            boost::system::error_code broken;
            // A state that cannot be parsed becomes null, which counts as no state, so the bundle
            // is packed anew.
            state = json::parse(ReadFile(known), broken);
        }
        if (!state.is_object() || state.at("stamp") != json::value(stamp)) {
            // Saved only once PackBundle has returned; after a failure the old stamp stays and the
            // next run tries again.
            state = {{"stamp", stamp}, {"bundle", PackBundle(sources, source / name, output / name, cache / name)}};
            WriteFile(known, json::serialize(state));
        }
        bundles[name] = state.at("bundle");
    }
    // Covers the bundles taken from the cache too, since a new key may collide with one in an
    // unchanged bundle.
    CheckKeys(bundles);

    for (auto& entry : fs::directory_iterator(output))
        if (entry.is_directory() && entry.path() != cache && !bundles.contains(entry.path().filename().string()))
            fs::remove_all(entry.path());
    // Comes last, so that a failure further up leaves the former catalogue in place.
    WriteFile(output / "catalogue.json", json::serialize(json::object{{"bundles", bundles}}));
}

}
