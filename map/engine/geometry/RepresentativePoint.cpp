#include "map/engine/geometry/RepresentativePoint.h"

#include <algorithm>

namespace jqMap {
namespace {

constexpr int kScanLines = 3;

tagGeoPoint MiddleOfLine(const GeoComplex& line) {
    const double half = line.GetLength() / 2;
    if (half == 0)
        return line.GetMin();

    const auto& points = line.GetPoints();
    std::size_t end = 0;
    double walked = 0;
    double length = 0;
    while (walked < half && end + 1 < points.size()) {
        ++end;
        length = PointDistance(points[end - 1], points[end]);
        walked += length;
    }
    double share = 1 - (walked - half) / length;
    if (share < 0 || share > 1)
        share = 0.5;
    const auto between = [share](double from, double to) {
        return ToCoordinate(std::floor(from + share * (to - from)));
    };
    return {between(points[end - 1].x, points[end].x), between(points[end - 1].y, points[end].y)};
}

/// The y values, ascending, at which the ring passes the vertical line.
std::vector<double> CrossingsAt(std::int32_t x, GeoChain ring) {
    std::vector<double> crossings;
    for (std::size_t i = 1; i < ring.size(); ++i) {
        const tagGeoPoint from = ring[i - 1];
        const tagGeoPoint to = ring[i];
        if ((from.x <= x) == (to.x <= x))
            continue;
        const double share = (double(x) - from.x) / (double(to.x) - from.x);
        crossings.push_back(from.y + std::trunc(share * (double(to.y) - from.y)));
    }
    std::ranges::sort(crossings);
    return crossings;
}

tagGeoPoint MiddleOfLongestChord(const GeoComplex& ring) {
    tagGeoPoint middle = ring.GetMin();
    double longest = 0;
    for (int line = 1; line <= kScanLines; ++line) {
        const auto x = static_cast<std::int32_t>(ring.x1 + line * (ring.SpanX() / (kScanLines + 1)));
        const std::vector<double> crossings = CrossingsAt(x, ring.GetPoints());
        for (std::size_t i = 1; i < crossings.size(); i += 2) {
            if (crossings[i] - crossings[i - 1] <= longest)
                continue;
            longest = crossings[i] - crossings[i - 1];
            middle = {x, ToCoordinate((crossings[i - 1] + crossings[i]) / 2)};
        }
    }
    return middle;
}

} // namespace

tagGeoPoint ComputePartPoint(const GeoComplex& part) {
    if (part.IsEmpty())
        return {0, 0};
    switch (part.GetType()) {
    case kPartPolyline: return MiddleOfLine(part);
    case kPartRing: return MiddleOfLongestChord(part);
    default: return part.GetMin();
    }
}

tagGeoPoint PartRepresentativePoint(const GeoComplex& part) {
    return part.HasLabelPoint() ? part.GetLabelPoint() : ComputePartPoint(part);
}

tagGeoPoint MedianOfParts(const GeoObject& object, tagGeoPoint (*pointOfPart)(const GeoComplex&)) {
    if (object.IsEmpty())
        return {0, 0};
    if (object.GetPartCount() == 1)
        return pointOfPart(object.GetPart(0));
    std::vector<tagGeoPoint> points(object.GetPartCount());
    std::ranges::transform(object.GetParts(), points.begin(), pointOfPart);
    std::ranges::stable_sort(points, {}, &tagGeoPoint::y);
    return points[points.size() / 2];
}

tagGeoPoint ObjectRepresentativePoint(const GeoObject& object) {
    return object.HasLabelPoint() ? object.GetLabelPoint() : MedianOfParts(object, PartRepresentativePoint);
}

} // namespace jqMap
