/*
 * Collects messages as encoded bytes, by command and shape, and breaks messages at random to see
 * how the receiver copes. Pass sees each message on its way: it first keeps a sample and then,
 * with the set share as chance, damages the message in place. DamagedSample instead decodes a kept
 * sample and damages that copy. Store and Load carry the samples between runs, in one folder per
 * command with one file per shape. A single mutex guards the samples, the random source and the
 * count, since messages pass on another thread than the test's.
 */
#include "tests/journeys/Answers.h"

#include <fmt/format.h>

#include <fstream>
#include <limits>
#include <set>
#include <sstream>
#include <unistd.h>

namespace Tests {

using namespace Runtime;

namespace {

// Only Pass heeds this limit. Load adds whatever the folder holds, and a command that has 40
// shapes by then gets no new ones.
constexpr std::size_t MostShapes = 40; // of a command, in one journey

// Returns a copy, so the list may change or go away afterwards. The list must not be empty: the
// range asked for would be 0 to -1.
template <class List>
auto AnyOf(const List& list, Random& random) {
    return *std::next(std::begin(list), random.Whole(0, int64_t(std::size(list)) - 1));
}

// Gathers the keys of all depths into one set. Values, nesting and the length of lists leave no
// trace in it, and JSON inside a text is not opened.
void CollectKeys(const KeyValue& value, std::set<std::string>& keys) {
    if (auto* object = std::get_if<KeyValueObject>(&value.value))
        for (auto& [key, inner] : object->Entries()) {
            keys.insert(key);
            CollectKeys(inner, keys);
        }
    if (auto* list = std::get_if<KeyValueArray>(&value.value))
        for (auto& inner : *list)
            CollectKeys(inner, keys);
}

// Its keys, and roughly its length.
std::size_t ShapeOf(const KeyValueObject& message, std::size_t length) {
    // The set sorts the keys and drops repeated ones, so neither their order nor the number of
    // like entries in a list makes a new shape.
    std::set<std::string> keys;
    CollectKeys(message, keys);
    // Lengths count by powers of two: 100 and 127 bytes both give 7, 128 bytes give 8. A much
    // longer message with the same keys is thus a sample of its own.
    std::string all = std::to_string(std::bit_width(length));
    for (auto& key : keys)
        all += key;
    return std::hash<std::string>()(all);
}

// Changes one thing somewhere in a value: also inside texts that hold JSON.
struct Damage {
    // The caller's own source, not a copy: each draw moves it on, so successive damages differ and
    // a seed repeats them all.
    Random& random;

    // Descends one level per call until something is changed. At each level there is a chance of
    // 8% that the whole value gives way to one of any kind, which is how types come to be wrong.
    void To(KeyValue& value) {
        if (random.Chance(0.08)) return void(value = AnyKind());
        if (value.value.index() == 0) return void(value = AnyKind());
        std::visit([this](auto& held) { To(held); }, value.value);
    }

    // Changes one entry, or removes it. An empty object has nothing to break and gets an entry
    // instead.
    void To(KeyValueObject& object) {
        if (object.IsEmpty()) return void(object.Put("error", AnyKind()));
        // The square root tempers the preference for size: an entry of 10000 bytes weighs 100 and
        // one of 100 bytes weighs 10, so it is ten times as likely, not a hundred times.
        std::vector<double> weights; // where there is more, more can break
        for (auto& entry : object.Entries())
            weights.push_back(std::sqrt(double(Encode(KeyValueObject().Put("", entry.value)).size())));
        // Both are copies, so they outlast the removal or replacement of the entry below.
        auto [key, value] = object.Entries()[std::size_t(random.Weighted(weights))];
        if (random.Chance(0.12)) return object.Remove(key);
        To(value);
        object.Put(key, std::move(value));
    }

    template <class T>
    void To(std::vector<T>& list) {
        // The chances follow one another: a filled list is emptied in 10% of cases, cut off before
        // the chosen place in 9%, lengthened in 8.1%, and has one item damaged in the remaining
        // 72.9%.
        if (list.empty() || random.Chance(0.1)) return list.clear();
        const auto place = std::size_t(random.Whole(0, int64_t(list.size()) - 1));
        T item = list[place];
        if (random.Chance(0.1)) return list.resize(place);
        if (random.Chance(0.1)) return list.resize(list.size() + AnyOf(std::array{1u, 3u, 40u}, random), item);
        To(item);
        list[place] = item;
    }

    void To(std::string& text) {
        // Text that does not parse, and one JSON text in ten, falls through to the plain damage
        // below.
        if (text.starts_with('{') && random.Chance(0.9)) try {
                auto inner = KeyValueObject::FromJson(Json::Parse(text, true));
                To(inner);
                return void(text = inner.ToJson().View().Write());
            } catch (const JsonError&) {
            }
        // Halves by bytes, so a character of several bytes can be cut in two.
        text = random.Chance(0.3) ? text.substr(0, text.size() / 2) : AnyText();
    }

    template <std::signed_integral T>
    void To(T& number) {
        using Limits = std::numeric_limits<T>;
        // Starts again at 0, because adding one to the largest signed number would overflow.
        const T next = number < Limits::max() ? number + 1 : 0;
        number = AnyOf(std::array<T, 9>{0, -1, 1, next, 17, 1000, INT32_MAX, Limits::min(), Limits::max()}, random);
    }
    void To(double& number) {
        using Limits = std::numeric_limits<double>;
        // Beyond the extremes of the type, 9.3e18 lies just above what an int64_t holds (about
        // 9.22e18), and neither infinity nor NaN converts to a whole number.
        number =
            AnyOf(std::array{0.0, -1.0, 0.5, 1e-300, 9.3e18, -9.3e18, 1e300, Limits::infinity(), Limits::quiet_NaN()},
                  random);
    }
    void To(bool& flag) { flag = !flag; }
    // std::visit needs an overload for each alternative, also for the one without content.
    void To(std::monostate&) {}

    std::string AnyText() {
        static const std::string texts[] = {"",
                                            "0",
                                            "-1",
                                            "{}",
                                            "[]",
                                            "{0} {",
                                            "%s%n",
                                            "<size=",
                                            "<color=#f",
                                            "../../x",
                                            "\xff\xc3",
                                            "\n",
                                            "http://",
                                            "日本語 🎰 عربي",
                                            std::string(3000, 'W')};
        return AnyOf(texts, random);
    }
    // The list is built anew on each call, so a text is drawn even when another kind is chosen.
    KeyValue AnyKind() {
        const KeyValue kinds[] = {KeyValue(),
                                  true,
                                  -1,
                                  INT64_MAX,
                                  INT64_MIN,
                                  1e300,
                                  AnyText(),
                                  KeyValueArray(),
                                  KeyValueArray{KeyValue()},
                                  KeyValueObject()};
        return AnyOf(kinds, random);
    }
};

// At least one change, and after each a chance of 40% for another: about 1.7 on average. Later
// changes can hit what earlier ones made.
void DamageSome(KeyValueObject& message, Random& random) {
    do
        Damage{random}.To(message);
    while (random.Chance(0.4));
}

}

void Answers::Pass(const std::string& command, KeyValueObject& parameters) {
    std::lock_guard lock(_mutex);
    // The sample is taken before any damage, and the first message of a shape stays.
    if (auto& shapes = _samples[command]; shapes.size() < MostShapes) {
        std::string bytes = Encode(parameters);
        shapes.try_emplace(ShapeOf(parameters, bytes.size()), std::move(bytes));
    }
    if (_share == 0 || !_random.Chance(_share)) return;
    DamageSome(parameters, _random);
    ++_damaged;
}

// The same seed and the same order of messages give the same damage. The count goes on from where
// it was.
void Answers::DamageWhatPasses(double share, uint64_t seed) {
    std::lock_guard lock(_mutex);
    _share = share;
    _random = Random(seed);
}

int Answers::Damaged() const {
    std::lock_guard lock(_mutex);
    return _damaged;
}

// Draws from the caller's source, so the damage in Pass keeps its own sequence. A command without
// samples throws std::out_of_range; Commands lists those that exist.
Answers::Sample Answers::DamagedSample(const std::string& command, Random& random) {
    std::lock_guard lock(_mutex);
    Sample sample{command, Decode(AnyOf(_samples.at(command), random).second)};
    DamageSome(sample.second, random);
    ++_damaged;
    return sample;
}

std::vector<std::string> Answers::Commands() const {
    std::lock_guard lock(_mutex);
    std::vector<std::string> commands;
    for (auto& [command, shapes] : _samples)
        commands.push_back(command);
    return commands;
}

// Other tests store theirs there at the same time.
void Answers::Store(const std::filesystem::path& folder) const {
    std::lock_guard lock(_mutex);
    for (auto& [command, shapes] : _samples) {
        std::filesystem::create_directories(folder / command);
        for (auto& [shape, bytes] : shapes) {
            const auto file = folder / command / std::to_string(shape);
            if (std::filesystem::exists(file)) continue;
            // The process number keeps two writers apart, and the rename shows others the file
            // only once it is whole. The stream is a temporary, so it is closed before that.
            const std::string unfinished = fmt::format("{}.{}", file.string(), getpid());
            std::ofstream(unfinished, std::ios::binary) << bytes;
            std::filesystem::rename(unfinished, file);
        }
    }
}

// Expects the layout that Store writes: the parent folder is the command and the file name the
// shape, and a name that does not begin with a number throws. A loaded sample replaces one of the
// same shape.
void Answers::Load(const std::filesystem::path& folder) {
    std::lock_guard lock(_mutex);
    for (auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.is_regular_file())
            _samples[file.path().parent_path().filename()][std::stoull(file.path().filename())] =
                (std::stringstream() << std::ifstream(file.path(), std::ios::binary).rdbuf()).str();
}

}
