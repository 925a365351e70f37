#include "runtime/text/DistanceField.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Runtime {
namespace {

// An outline's pieces by their height, because few cross any one.
class Windings {
public:
    explicit Windings(const std::vector<OutlinePiece>& outline) {
        Box ink;
        for (auto& piece : outline)
            ink.Include(piece.from), ink.Include(piece.to);
        _bottom = ink.min.y;
        _perUnit = float(Rows) / std::max(ink.Height(), 0.001f);
        for (auto& piece : outline)
            for (int row = RowAt(std::min(piece.from.y, piece.to.y)); row <= RowAt(std::max(piece.from.y, piece.to.y));
                 ++row)
                _rows[std::size_t(row)].push_back(piece);
    }
    // How often the outline winds around a point; 0 is outside.
    int Around(Vec2 p) const {
        int winding = 0;
        for (auto& [a, b] : _rows[std::size_t(RowAt(p.y))]) {
            if ((a.y <= p.y) == (b.y <= p.y)) continue;
            float x = a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x);
            if (x > p.x) winding += a.y < b.y ? 1 : -1;
        }
        return winding;
    }

private:
    static constexpr int Rows = 32;
    int RowAt(float y) const { return int(std::clamp((y - _bottom) * _perUnit, 0.0f, float(Rows - 1))); }

    float _bottom, _perUnit;
    std::array<std::vector<OutlinePiece>, Rows> _rows;
};

// Letters drawn from overlapping strokes have pieces inside themselves, which are no edge.
bool IsInside(const Windings& outline, const OutlinePiece& piece, float at) {
    constexpr float Aside = 0.002f;
    Vec2 along = piece.to - piece.from;
    float length = along.Length();
    Vec2 aside = Vec2{-along.y, along.x} * (Aside / length);
    Vec2 p = Lerp(piece.from, piece.to, at);
    return outline.Around(p + aside) != 0 && outline.Around(p - aside) != 0;
}

std::vector<OutlinePiece> Edges(std::vector<OutlinePiece> outline) {
    const Windings windings(outline);
    bool overlaps = std::ranges::any_of(outline, [&](const OutlinePiece& piece) {
        return IsInside(windings, piece, 0.02f) || IsInside(windings, piece, 0.5f) || IsInside(windings, piece, 0.98f);
    });
    if (!overlaps) return outline;
    constexpr float Step = 0.01f;
    std::vector<OutlinePiece> edges;
    for (auto& piece : outline) {
        int parts = std::max(1, int((piece.to - piece.from).Length() / Step));
        for (int i = 0; i < parts; ++i) {
            OutlinePiece part{Lerp(piece.from, piece.to, float(i) / float(parts)),
                              Lerp(piece.from, piece.to, float(i + 1) / float(parts))};
            if (!IsInside(windings, part, 0.5f)) edges.push_back(part);
        }
    }
    return edges;
}

}

DistanceField MakeDistanceField(std::vector<OutlinePiece> outline, float texelsPerEm) {
    DistanceField field;
    field.texelsPerEm = texelsPerEm;
    if (outline.empty()) return field;
    Box ink;
    for (auto& piece : outline)
        ink.Include(piece.from), ink.Include(piece.to);

    float reach = FieldOutside * texelsPerEm + 1;
    float left = std::floor(ink.min.x * texelsPerEm - reach), top = std::floor(ink.min.y * texelsPerEm - reach);
    field.width = int(std::ceil(ink.max.x * texelsPerEm + reach) - left);
    field.height = int(std::ceil(ink.max.y * texelsPerEm + reach) - top);
    field.origin = {-left, -top};
    auto edges = Edges(outline);
    for (auto* pieces : {&outline, &edges})
        for (auto& piece : *pieces)
            piece = {piece.from * texelsPerEm + field.origin, piece.to * texelsPerEm + field.origin};

    // Squared distances to the nearest piece, each of which reaches only its surroundings.
    std::vector<float> squares(std::size_t(field.width) * std::size_t(field.height), reach * reach);
    for (auto& [a, b] : edges) {
        int x0 = std::max(0, int(std::min(a.x, b.x) - reach)),
            x1 = std::min(field.width, int(std::max(a.x, b.x) + reach) + 1);
        int y0 = std::max(0, int(std::min(a.y, b.y) - reach)),
            y1 = std::min(field.height, int(std::max(a.y, b.y) + reach) + 1);
        Vec2 along = b - a;
        float perSquare = 1 / std::max(1e-12f, along.x * along.x + along.y * along.y);
        for (int y = y0; y < y1; ++y) {
            float* row = &squares[std::size_t(y) * std::size_t(field.width)];
            float dy = float(y) + 0.5f - a.y;
            for (int x = x0; x < x1; ++x) {
                float dx = float(x) + 0.5f - a.x;
                float t = std::clamp((dx * along.x + dy * along.y) * perSquare, 0.0f, 1.0f);
                float ex = dx - along.x * t, ey = dy - along.y * t;
                row[x] = std::min(row[x], ex * ex + ey * ey);
            }
        }
    }

    field.texels.resize(squares.size());
    std::vector<std::pair<float, int>> crossings;
    for (int y = 0; y < field.height; ++y) {
        float middle = float(y) + 0.5f;
        crossings.clear();
        for (auto& [a, b] : outline)
            if ((a.y <= middle) != (b.y <= middle))
                crossings.emplace_back(a.x + (middle - a.y) / (b.y - a.y) * (b.x - a.x), a.y < b.y ? 1 : -1);
        std::ranges::sort(crossings);
        int winding = 0;
        std::size_t next = 0;
        for (int x = 0; x < field.width; ++x) {
            while (next < crossings.size() && crossings[next].first <= float(x) + 0.5f)
                winding += crossings[next++].second;
            auto index = std::size_t(y) * std::size_t(field.width) + std::size_t(x);
            float distance = std::sqrt(squares[index]) / texelsPerEm;
            float value = FieldValue(winding ? -distance : distance);
            field.texels[index] = uint8_t(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f);
        }
    }
    return field;
}

}
