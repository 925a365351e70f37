// pack SOURCE_FOLDER OUTPUT_FOLDER: makes the bundles that the game loads.
#include "tools/pack/Bundles.h"

#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fputs("Usage: pack SOURCE_FOLDER OUTPUT_FOLDER\n", stderr);
        return 2;
    }
    try {
        Pack::PackBundles(argv[1], argv[2]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
