/*
 * Turns a closed outline into bytes that tell how far each texel lies from the glyph's edge.
 * MakeDistanceField sizes the field, Fill marks its texels as inside or outside, Edges drops the
 * parts of the outline that lie within the shape, and Distances replaces the marks near the edge
 * by graded values. Fill has to come before Distances, which reads the marks to choose a side, and
 * it needs the whole outline, because what Edges returns may no longer be closed. The working
 * buffers are kept per thread, so threads do not share them.
 */
#include "runtime/text/DistanceField.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Runtime {
namespace {

// An outline's pieces by their height, because few cross any one.
class Windings {
public:
    // A piece is listed in every row that its height spans, so Around need look in one row only.
    // The 0.001 keeps an outline without height from dividing by zero.
    void Set(const std::vector<OutlinePiece>& outline, const Box& ink) {
        _bottom = ink.min.y;
        _perUnit = float(Rows) / std::max(ink.Height(), 0.001f);
        for (auto& row : _rows)
            row.clear();
        for (auto& piece : outline)
            for (int row = RowAt(std::min(piece.from.y, piece.to.y)); row <= RowAt(std::max(piece.from.y, piece.to.y));
                 ++row)
                _rows[std::size_t(row)].push_back(piece);
    }
    // How often the outline winds around a point; 0 is outside.
    int Around(Vec2 p) const {
        int winding = 0;
        for (auto& [a, b] : _rows[std::size_t(RowAt(p.y))]) {
            // An end exactly at p.y counts as above it, so where the outline passes through a
            // corner it is crossed once, not twice or never. Level pieces are skipped too, which
            // keeps a zero out of the division below.
            if ((a.y <= p.y) == (b.y <= p.y)) continue;
            float x = a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x);
            if (x > p.x) winding += a.y < b.y ? 1 : -1;
        }
        return winding;
    }

    // Letters drawn from overlapping strokes have pieces inside themselves, which are no edge.
    bool AreOnBothSides(const OutlinePiece& piece, float at) {
        // Looks 0.002 em to either side of the piece, `at` of the way along it. The side that was
        // outside last time goes first: if it is outside again, one call of Around settles it. A
        // wrong guess costs a second call and turns the sign for the next piece. The piece must
        // have a length, or it has no direction.
        const Vec2 along = piece.to - piece.from, p = Lerp(piece.from, piece.to, at);
        const Vec2 aside = Vec2{-along.y, along.x} * (_outside / std::sqrt(along.x * along.x + along.y * along.y));
        if (Around(p + aside) == 0) return false;
        if (Around(p - aside) != 0) return true;
        _outside = -_outside;
        return false;
    }

private:
    static constexpr int Rows = 32;
    int RowAt(float y) const { return int(std::clamp((y - _bottom) * _perUnit, 0.0f, float(Rows - 1))); }

    float _bottom = 0, _perUnit = 0;
    float _outside = 0.002f; // ems aside of a piece, towards where the last one had its outside
    std::array<std::vector<OutlinePiece>, Rows> _rows;
};

std::vector<OutlinePiece> Edges(std::vector<OutlinePiece> outline, const Box& ink) {
    constexpr float Step = 0.01f;
    static thread_local Windings windings; // for its room
    windings.Set(outline, ink);
    auto isInside = [&](const OutlinePiece& piece) {
        const Vec2 along = piece.to - piece.from;
        // Another stroke may cover just one end of a long piece, so both ends are tested as well
        // as the middle.
        const bool isLong = std::max(std::abs(along.x), std::abs(along.y)) > Step;
        return windings.AreOnBothSides(piece, 0.5f) ||
               (isLong && (windings.AreOnBothSides(piece, 0.02f) || windings.AreOnBothSides(piece, 0.98f)));
    };
    if (std::ranges::none_of(outline, isInside)) return outline;
    std::vector<OutlinePiece> edges;
    for (auto& piece : outline) {
        // Rounded down: 0.035 em gives 3 parts of about 0.0117. Adjoining parts that are edges are
        // joined again, but `goesOn` starts anew with each piece, because a join across a corner
        // would cut it off.
        int parts = std::max(1, int((piece.to - piece.from).Length() / Step));
        bool goesOn = false;
        for (int i = 0; i < parts; ++i) {
            OutlinePiece part{Lerp(piece.from, piece.to, float(i) / float(parts)),
                              Lerp(piece.from, piece.to, float(i + 1) / float(parts))};
            const bool isEdge = !windings.AreOnBothSides(part, 0.5f);
            if (isEdge && goesOn)
                edges.back().to = part.to;
            else if (isEdge)
                edges.push_back(part);
            goesOn = isEdge;
        }
    }
    return edges;
}

using Four = float __attribute__((vector_size(16)));
using FourTruths = int __attribute__((vector_size(16)));

Four All(float value) {
    return Four{value, value, value, value};
}
Four Least(Four a, Four b) {
    return a < b ? a : b;
}
Four Greatest(Four a, Four b) {
    return a > b ? a : b;
}

// How far texels are from the nearest edge. Squares of texels are quartered until only those edges are left that can be
// the nearest for any of theirs. All in texels.
class Distances {
public:
    // The field's texels say what is inside (255, otherwise 0), and then how far each is from the edge.
    void Measure(DistanceField& field, const std::vector<OutlinePiece>& outline) {
        _field = &field;
        // Texels further out than FieldOutside become 0 anyway, so larger distances do not matter.
        // At 48 texels per em this is 0.2 * 48 + 1 = 10.6.
        _reach = FieldOutside * field.texelsPerEm + 1;
        _edges.clear();
        _all.clear();
        for (auto& [from, to] : outline) {
            const Vec2 along = to - from;
            _all.push_back(uint32_t(_edges.size()));
            _edges.push_back({from, along, 1 / std::max(1e-12f, along.x * along.x + along.y * along.y)});
        }
        for (int y = 0; y < field.height; y += Largest)
            for (int x = 0; x < field.width; x += Largest)
                Quarter(x, y, Largest, 0, _all);
    }

private:
    // Squares of 32 are split into 16, 8 and 4, which makes three levels of Quarter. Depth has to
    // match, since each level has its own _near and _aimed.
    static constexpr int Largest = 32, Smallest = 4, Depth = 3;

    struct Edge {
        Vec2 from, along;
        float perSquare;

        // From its nearest point to another.
        void Aim(Four& x, Four& y) const {
            // x and y come in as points and go out as vectors from the edge's nearest point. `t`
            // is how far along the edge that point lies, held within 0 to 1 so that beyond an end
            // the end itself counts.
            x -= from.x, y -= from.y;
            const Four t = Least(Greatest((x * along.x + y * along.y) * perSquare, All(0)), All(1));
            x -= along.x * t, y -= along.y * t;
        }
    };
    struct Aimed {
        Four x, y, square;
    };

    // Measures from the centres of a square's four quarters, one in each lane, to the edges handed
    // down, then passes on to each quarter those that may be nearest to one of its texels. `edges`
    // can point into the list of the level above, which is why a level writes to its own list
    // alone.
    void Quarter(int left, int top, int size, std::size_t depth, std::span<const uint32_t> edges) {
        auto& near = _near[depth];
        auto& aimed = _aimed[depth];
        const int half = size / 2;
        const float quarter = float(half) / 2;
        const Four x = float(left) + Four{quarter, 3 * quarter, quarter, 3 * quarter},
                   y = float(top) + Four{quarter, quarter, 3 * quarter, 3 * quarter};
        if (aimed.size() < edges.size()) aimed.resize(edges.size()), near.resize(edges.size());
        Aimed nearest{{}, {}, All(4 * _reach * _reach)};
        for (std::size_t i = 0; i < edges.size(); ++i) {
            Aimed aim{x, y, {}};
            _edges[edges[i]].Aim(aim.x, aim.y);
            aim.square = aim.x * aim.x + aim.y * aim.y;
            aimed[i] = aim;
            const FourTruths isNearer = aim.square < nearest.square;
            nearest.x = isNearer ? aim.x : nearest.x;
            nearest.y = isNearer ? aim.y : nearest.y;
            nearest.square = isNearer ? aim.square : nearest.square;
        }
        // Across the square a distance changes by `toCorner` at most, and two distances differ the less in how they
        // change the closer together their edges lie.
        const float toCorner = float(half - 1) * 0.7072f;
        Four distance;
        for (int i = 0; i < 4; ++i)
            distance[i] = std::sqrt(nearest.square[i]);
        // `toCorner` reaches to the middle of a corner texel, half a texel short of the border
        // each way: 15 * 0.7072 = 10.6 for a quarter of 16.
        const Four bend = toCorner / Greatest(distance, All(0.01f));
        for (std::size_t i = 0; i < edges.size(); ++i) {
            const Four x = aimed[i].x - nearest.x, y = aimed[i].y - nearest.y;
            const Four apart = Greatest(x, -x) + Greatest(y, -y);
            // An edge further from the centre than this is nearest to no texel of the quarter.
            // Moving by `toCorner` brings it closer by that much at most and takes the nearest one
            // away by no more, hence the cap of twice that. The 0.001 allows for rounding.
            const Four furthest = distance + Least((apart + toCorner / 2) * bend, All(2 * toCorner)) + 0.001f;
            aimed[i].square -= furthest * furthest;
        }
        for (int i = 0; i < 4; ++i) {
            const int quarterLeft = left + i % 2 * half, quarterTop = top + i / 2 * half;
            // A quarter that is out of reach as a whole keeps the 0 or 255 from Fill, which its
            // texels would come to anyway.
            if (distance[i] - toCorner >= _reach || quarterLeft >= _field->width || quarterTop >= _field->height)
                continue;
            uint32_t* end = near.data();
            for (std::size_t edge = 0; edge < edges.size(); ++edge) {
                *end = edges[edge];
                end += aimed[edge].square[i] <= 0;
            }
            const std::span<const uint32_t> kept(near.data(), end);
            if (half == Smallest)
                Finish(quarterLeft, quarterTop, kept);
            else
                Quarter(quarterLeft, quarterTop, half, depth + 1, kept);
        }
    }

    void Finish(int left, int top, std::span<const uint32_t> edges) {
        Four squares[Smallest];
        std::ranges::fill(squares, All(_reach * _reach));
        for (uint32_t edge : edges)
            for (int row = 0; row < Smallest; ++row) {
                Four x = float(left) + Four{0.5f, 1.5f, 2.5f, 3.5f}, y = All(float(top + row) + 0.5f);
                _edges[edge].Aim(x, y);
                squares[row] = Least(squares[row], x * x + y * y);
            }
        // Byte steps per texel of distance. The edge itself is at 0.8 * 255 = 204 and an em is
        // worth 1020 steps, so at 48 texels per em a texel is worth 21.25. Two texels outside,
        // that gives 204.5 - 42.5 = 162.
        const float perTexel = (FieldValue(0) - FieldValue(1)) * 255 / _field->texelsPerEm;
        const int width = std::min(Smallest, _field->width - left), height = std::min(Smallest, _field->height - top);
        for (int row = 0; row < height; ++row) {
            uint8_t* texels = &_field->texels[std::size_t(top + row) * std::size_t(_field->width) + std::size_t(left)];
            Four distance;
            for (int column = 0; column < Smallest; ++column)
                distance[column] = std::sqrt(squares[row][column]);
            distance *= perTexel;
            const Four inside = Least(All(255), All(FieldValue(0) * 255 + 0.5f) + distance),
                       outside = Greatest(All(0), All(FieldValue(0) * 255 + 0.5f) - distance);
            // Reads the mark from Fill and overwrites it, which works because the squares do not
            // overlap and a texel has its turn just once.
            for (int column = 0; column < width; ++column)
                texels[column] = uint8_t(int(texels[column] ? inside[column] : outside[column]));
        }
    }

    DistanceField* _field = nullptr;
    float _reach = 0;
    std::vector<Edge> _edges;
    std::vector<uint32_t> _all, _near[Depth];
    std::vector<Aimed> _aimed[Depth];
};

// 255 inside the outline, 0 outside.
void Fill(DistanceField& field, const std::vector<OutlinePiece>& outline) {
    static thread_local std::vector<int8_t> turns; // where a row's winding changes
    turns.assign(field.texels.size() + 1, 0);
    for (auto& [a, b] : outline) {
        const auto [top, bottom] = std::minmax(a.y, b.y);
        // Takes the rows whose middle lies from `top` up to, but not including, `bottom`. Two
        // pieces that meet at a middle are so not both counted, and level pieces, which would
        // divide by zero, get no row.
        for (int y = int(std::ceil(top - 0.5f)); float(y) + 0.5f < bottom; ++y) {
            const float x = a.x + (float(y) + 0.5f - a.y) / (b.y - a.y) * (b.x - a.x);
            // The change starts at the first texel whose middle is not left of the crossing: 3.2
            // gives texel 3, 3.6 gives texel 4.
            turns[std::size_t(y * field.width + int(std::ceil(x - 0.5f)))] += a.y < b.y ? 1 : -1;
        }
    }
    int winding = 0; // 0 again at the end of each row
    for (std::size_t i = 0; i < field.texels.size(); ++i) {
        winding += turns[i];
        field.texels[i] = winding ? 255 : 0;
    }
}

}

DistanceField MakeDistanceField(std::vector<OutlinePiece> outline, float texelsPerEm) {
    DistanceField field;
    field.texelsPerEm = texelsPerEm;
    if (outline.empty()) return field;
    Box ink;
    for (auto& piece : outline)
        ink.Include(piece.from), ink.Include(piece.to);

    // Room for the widest glow and a texel more. For ink from 0.1 to 0.5 em at 48 texels per em,
    // `left` is floor(4.8 - 10.6) = -6 and the right side ceil(24 + 10.6) = 35, so the width is 41
    // and the origin lies 6 texels in.
    float reach = FieldOutside * texelsPerEm + 1;
    float left = std::floor(ink.min.x * texelsPerEm - reach), top = std::floor(ink.min.y * texelsPerEm - reach);
    field.width = int(std::ceil(ink.max.x * texelsPerEm + reach) - left);
    field.height = int(std::ceil(ink.max.y * texelsPerEm + reach) - top);
    field.origin = {-left, -top};
    field.texels.resize(std::size_t(field.width) * std::size_t(field.height));

    auto toTexels = [&](std::vector<OutlinePiece> pieces) {
        for (auto& piece : pieces)
            piece = {piece.from * texelsPerEm + field.origin, piece.to * texelsPerEm + field.origin};
        return pieces;
    };
    Fill(field, toTexels(outline));
    static thread_local Distances distances; // for its room
    distances.Measure(field, toTexels(Edges(std::move(outline), ink)));
    return field;
}

}
