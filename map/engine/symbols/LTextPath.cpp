#include "map/engine/symbols/LTextPath.h"

#include "map/engine/geometry/GeoPoint.h"
#include "platform/drawing/Text.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace jqMap {

namespace {

/// Keeps a value that is whole but for rounding from falling to the number below.
constexpr double kRoundingSlack = 1e-9;
/// How far the baseline of centred text lies beside the line, in letter heights.
constexpr double kCentringShift = 0.25;

struct Vector {
    double x = 0;
    double y = 0;

    Vector operator+(Vector other) const { return {x + other.x, y + other.y}; }
    Vector operator-(Vector other) const { return {x - other.x, y - other.y}; }
    Vector operator*(double factor) const { return {x * factor, y * factor}; }
    double LengthSquared() const { return x * x + y * y; }
};

int AngleOf(Vector direction) {
    const double degrees = std::atan2(std::abs(direction.y), direction.x) * 180 / std::numbers::pi;
    const int whole = static_cast<int>(degrees + kRoundingSlack);
    return direction.y < 0 ? std::min(whole, 179) : -whole;
}

/// Walks along the line. It counts from the line's first point, so that its rounding is the same wherever that lies.
class GlyphWalker {
public:
    GlyphWalker(std::span<const POINT> points, bool centred) : m_points(points), m_centred(centred) {}

    TextPiece PlaceGlyph(int advance, int height) {
        const std::optional<Vector> end = FindEnd(advance);
        const Vector step = end ? *end - m_position : m_stepPerPixel * advance;
        const double length = end ? std::sqrt(step.LengthSquared()) : advance;
        const double shift = m_centred ? height * kCentringShift : 0;
        const Vector origin = m_position + Vector{-step.y, step.x} * (shift / length);

        m_position = m_position + step;
        m_stepPerPixel = step * (1.0 / advance);
        return {ToCoordinate(m_points[0].x + std::floor(origin.x + kRoundingSlack)),
                ToCoordinate(m_points[0].y + std::floor(origin.y + kRoundingSlack)), advance, height, AngleOf(step)};
    }

private:
    Vector PointAt(std::size_t index) const {
        return {double(m_points[index].x) - m_points[0].x, double(m_points[index].y) - m_points[0].y};
    }

    bool Reaches(Vector point, int advance) const {
        return (point - m_position).LengthSquared() + kRoundingSlack >= double(advance) * advance;
    }

    /// The first place further along the line that is `advance` away as the crow flies.
    std::optional<Vector> FindEnd(int advance) {
        Vector from = m_position;
        for (; m_next < m_points.size(); ++m_next) {
            const Vector point = PointAt(m_next);
            if (!Reaches(point, advance))
                from = point;
            else if (const auto end = WalkTowards(from, point, advance))
                return end;
        }
        return std::nullopt;
    }

    std::optional<Vector> WalkTowards(Vector from, Vector to, int advance) const {
        const Vector way = to - from;
        const Vector pixel = way * (1 / std::max(std::abs(way.x), std::abs(way.y)));
        for (int steps = 1; steps <= advance; ++steps)
            if (const Vector candidate = from + pixel * steps; Reaches(candidate, advance))
                return candidate;
        return std::nullopt;
    }

    /// For a line that is shorter than its first letter.
    Vector OverallDirection() const {
        const Vector whole = PointAt(m_points.size() - 1);
        const double length = std::sqrt(whole.LengthSquared());
        return length > 0 ? whole * (1 / length) : Vector{1, 0};
    }

    std::span<const POINT> m_points;
    bool m_centred;
    std::size_t m_next = 1;
    Vector m_position;
    Vector m_stepPerPixel = OverallDirection(); ///< of the previous letter
};

} // namespace

SIZE xDrawStyle::Measure(std::wstring_view text) const {
    SIZE size{};
    GetTextExtentPoint32W(m_dc, text.data(), static_cast<int>(text.size()), &size);
    return size;
}

bool LTextPath::Layout(std::wstring_view text, std::span<const POINT> points, const LDrawStyle& style, bool centred) {
    m_pieces.clear();
    if (points.empty())
        return false;
    GlyphWalker walker(points, centred);
    for (const wchar_t& letter : text) {
        const SIZE size = style.Measure({&letter, 1});
        m_pieces.push_back(walker.PlaceGlyph(std::max(size.cx, 0) + kLetterSpacing, size.cy));
    }
    return true;
}

} // namespace jqMap
