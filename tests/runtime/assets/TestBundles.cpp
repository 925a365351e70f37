/*
 * Writes the files of a test into a temporary folder, packs them with the real packer and
 * registers the result with the game. Add fills the source folder and Pack turns it into the
 * packed one; Use packs only if something was added since.
 */
#include "tests/runtime/assets/TestBundles.h"

#include "runtime/assets/Assets.h"
#include "tools/pack/Bundles.h"

#include <fmt/format.h>
#include <unistd.h>

namespace Tests {

namespace fs = std::filesystem;

TestBundles::TestBundles() {
    // The process number keeps parallel runs apart, the counter several sets within one run.
    static int number = 0;
    fs::path folder = fs::temp_directory_path() / fmt::format("bundles-{}-{}", getpid(), ++number);
    _source = folder / "content";
    _packed = folder / "packed";
}

TestBundles::~TestBundles() {
    // Takes the error, because a destructor must not throw.
    std::error_code ignored;
    fs::remove_all(_source.parent_path(), ignored);
}

void TestBundles::Add(const std::string& path, std::string_view content) {
    Pack::WriteFile(_source / path, content);
    _isPacked = false;
}

void TestBundles::Pack() {
    Pack::PackBundles(_source, _packed);
    _isPacked = true;
}

void TestBundles::Use() {
    if (!_isPacked) Pack();
    Runtime::Assets::AddBundles(_packed.string());
}

void TestBundles::Spoil(const std::string& path, std::string_view content) {
    fs::remove(_packed / path);
    if (!content.empty()) Pack::WriteFile(_packed / path, content);
}

std::string TestBundles::Square(int size, std::string_view color) {
    return fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="{0}">)"
                       R"(<rect width="{0}" height="{0}" fill="{1}"/></svg>)",
                       size, color);
}

std::string TestBundles::Silence() {
    using namespace std::string_view_literals;
    // The header contains zero bytes, so the literal carries its length; a plain C string would
    // end at the first zero.
    return std::string("RIFF\x26\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0data\2\0\0\0\0\0"sv);
}

}
