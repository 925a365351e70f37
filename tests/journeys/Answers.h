// What the server of a journey says: kept as samples, one of each shape, and damaged on demand.
#pragma once

#include "runtime/core/Random.h"
#include "runtime/data/KeyValueObject.h"

#include <filesystem>
#include <map>
#include <mutex>

namespace Tests {

class Answers {
public:
    using Sample = std::pair<std::string, Runtime::KeyValueObject>; // a command, and what was said to it

    void Pass(const std::string& command, Runtime::KeyValueObject& parameters); // on the server's thread
    void DamageWhatPasses(double share, uint64_t seed);
    int Damaged() const;

    std::vector<std::string> Commands() const; // of which there are samples
    Sample DamagedSample(const std::string& command, Runtime::Random& random);

    void Store(const std::filesystem::path& folder) const;
    void Load(const std::filesystem::path& folder);

private:
    mutable std::mutex _mutex;
    std::map<std::string, std::map<std::size_t, std::string>, std::less<>> _samples; // bytes, by command and shape
    Runtime::Random _random{1};
    double _share = 0;
    int _damaged = 0;
};

}
