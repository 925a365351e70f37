// Bundles that a test makes from a few lines, packed as the game's own.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace Tests {

class TestBundles {
public:
    TestBundles();
    ~TestBundles();

    void Add(const std::string& path, std::string_view content); // "bundle/data/file.json"
    void Pack();
    void Use(); // packs them, unless that is done, and adds them to the game's
    // Changes a packed file; "" removes it.
    void Spoil(const std::string& path, std::string_view content);
    const std::filesystem::path& Folder() const { return _packed; }

    static std::string Square(int size, std::string_view color = "red"); // an SVG drawing
    static std::string Silence();                                        // a WAV file

private:
    std::filesystem::path _source, _packed;
    bool _isPacked = false;
};

}
