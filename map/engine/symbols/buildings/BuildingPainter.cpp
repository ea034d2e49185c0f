#include "map/engine/symbols/buildings/BuildingPainter.h"

#include "map/engine/device/IJQDevice.h"
#include "platform/drawing/Drawing.h"

#include <algorithm>

namespace jqMap {

namespace {

/// Ordering parts takes cubic time at worst, so a building of more is drawn as a whole.
constexpr std::size_t kMostOrderedParts = 64;

COLORREF WallColour(COLORREF roof) {
    const auto darker = [](BYTE value) { return BYTE(value * 4 / 5); };
    return RGB(darker(GetRValue(roof)), darker(GetGValue(roof)), darker(GetBValue(roof)));
}

bool IsRing(const GeoComplex& part) {
    return part.GetType() == kPartRing && part.GetPointCount() > 1;
}

} // namespace

BuildingPainter::BuildingPainter(IJQDevice& device, const IJQMapProject* project)
    : m_transform(*device.GetTransform()), m_project(project), m_dc(DeviceContextOf(device)), m_savedState(m_dc) {}

void BuildingPainter::DrawEntry(std::span<const GeoComplex> parts, const BuildingColours& colours) {
    SetColours(colours);
    const auto isCourtyard = [](const GeoComplex& part) { return part.GetOrientation() < 0; };
    if (parts.size() == 1 || parts.size() > kMostOrderedParts || std::ranges::any_of(parts, isCourtyard))
        DrawObject(parts);
    else
        DrawPartsInOrder(parts);
}

void BuildingPainter::SetColours(const BuildingColours& colours) {
    if (m_colours == colours)
        return;
    m_colours = colours;
    m_pen.reset(CreatePen(PS_SOLID, 1, colours.outline));
    m_wallBrush.reset(CreateSolidBrush(WallColour(colours.fill)));
    m_roofBrush.reset(CreateSolidBrush(colours.fill));
    SelectObject(m_dc, m_pen.get());
}

void BuildingPainter::DrawPartsInOrder(std::span<const GeoComplex> parts) {
    for (const GeoComplex& part : parts)
        if (IsRing(part))
            m_remaining.emplace_back(std::span(&part, 1), m_project);
    while (!m_remaining.empty()) {
        const auto next = NextToDraw();
        DrawObject(next->parts);
        m_remaining.erase(next);
    }
}

std::vector<Block>::iterator BuildingPainter::NextToDraw() {
    const auto free = std::ranges::find_if(m_remaining, [this](const Block& block) {
        return std::ranges::none_of(
            m_remaining, [&](const Block& other) { return &other != &block && Occludes(block, other, m_project); });
    });
    if (free != m_remaining.end())
        return free;
    return std::ranges::min_element(m_remaining, {}, [](const Block& block) { return block.parts[0].y1; });
}

void BuildingPainter::DrawObject(std::span<const GeoComplex> parts) {
    m_transform.ResetParts();
    m_walls.clear();
    for (const GeoComplex& part : parts)
        if (IsRing(part))
            AppendRoof(part);
    if (m_transform.GetPartCount() == 0)
        return;
    DrawWalls();
    SelectObject(m_dc, m_roofBrush.get());
    PolyPolygon(m_dc, m_transform.GetDevicePoints(), m_transform.GetPartSizes(), m_transform.GetPartCount());
}

void BuildingPainter::AppendRoof(const GeoComplex& ring) {
    constexpr double kLimit = IJQDeviceTransformation::kCoordinateLimit;
    const double height = std::clamp(m_transform.MapLengthToDevice(ring.GetHeight()), -kLimit, kLimit);
    const tagGeoPoint lift = HeightOffset(m_project, static_cast<int>(height));
    const GeoChain ground = ring.GetPoints();
    const std::size_t firstVertex = m_transform.GetDevicePointCount();
    for (POINT& point : std::span(m_transform.AppendPart(ground.data(), ground.size()), ground.size()))
        point = {point.x + lift.x, point.y - lift.y};

    // The roof of a flat building covers its walls.
    if (lift == tagGeoPoint{})
        return;
    for (std::size_t index = 0; index + 1 < ground.size(); ++index)
        if (const tagGeoPoint p = ground[index], q = ground[index + 1]; !IsHiddenWall(p, q))
            m_walls.push_back({lift, std::max(p.y, q.y), std::min(p.x, q.x), firstVertex + index});
}

void BuildingPainter::DrawWalls() {
    std::ranges::sort(m_walls, [](const WallEntry& a, const WallEntry& b) {
        return std::tie(a.bottomRow, b.leftColumn, a.firstVertex) < std::tie(b.bottomRow, a.leftColumn, b.firstVertex);
    });
    SelectObject(m_dc, m_wallBrush.get());
    const POINT* roof = m_transform.GetDevicePoints();
    for (const WallEntry& wall : m_walls) {
        const auto foot = [&](POINT top) { return POINT{top.x - wall.lift.x, top.y + wall.lift.y}; };
        const POINT first = roof[wall.firstVertex];
        const POINT second = roof[wall.firstVertex + 1];
        const POINT corners[] = {first, foot(first), foot(second), second};
        Polygon(m_dc, corners, std::size(corners));
    }
}

} // namespace jqMap
