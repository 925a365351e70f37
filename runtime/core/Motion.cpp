/*
 * Computes gradient noise. Hash gives each lattice point a direction, Slope tells how far a place
 * lies along it, and PerlinNoise blends the four corners around the place.
 */
#include "runtime/core/Motion.h"

#include <cstdint>

namespace Runtime {

namespace {

uint32_t Hash(int x, int y) {
    uint32_t hash = uint32_t(x) * 0x9E3779B1u ^ uint32_t(y) * 0x85EBCA77u;
    hash = (hash ^ (hash >> 15)) * 0x2C1B3C6Du;
    hash = (hash ^ (hash >> 12)) * 0x297A2D39u;
    return hash ^ (hash >> 15);
}

// How far the slope of a lattice point has risen at a distance from it.
float Slope(int x, int y, float dx, float dy) {
    float angle = float(Hash(x, y)) * (2 * Pi / 4294967296.0f);
    return std::cos(angle) * dx + std::sin(angle) * dy;
}

// Flat at 0 and 1, so neighbouring cells join without a crease.
float Fade(float t) {
    return t * t * t * (t * (t * 6 - 15) + 10);
}

}

float PerlinNoise(float x, float y) {
    // Floor, not a cast: -0.25 belongs to cell -1, at 0.75.
    float floorX = std::floor(x), floorY = std::floor(y);
    int left = int(floorX), bottom = int(floorY);
    float dx = x - floorX, dy = y - floorY;
    float below = Lerp(Slope(left, bottom, dx, dy), Slope(left + 1, bottom, dx - 1, dy), Fade(dx));
    float above = Lerp(Slope(left, bottom + 1, dx, dy - 1), Slope(left + 1, bottom + 1, dx - 1, dy - 1), Fade(dx));
    constexpr float Highest = 0.70710678f; // of the sum above
    // At a lattice point the blend is 0 and the result 0.5.
    return Clamp01(0.5f + Lerp(below, above, Fade(dy)) / (2 * Highest));
}

}
