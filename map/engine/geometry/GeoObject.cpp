#include "map/engine/geometry/GeoObject.h"

#include "map/engine/geometry/GeoBytes.h"

namespace jqMap {
namespace {

using Parts = std::vector<GeoComplex>;

double SumOver(const Parts& parts, double (GeoComplex::*measure)() const) {
    double sum = 0;
    for (const GeoComplex& part : parts)
        sum += (part.*measure)();
    return sum;
}

template <class Test>
bool AnyUsable(const Parts& parts, const Test& test) {
    return std::ranges::any_of(parts, [&](const GeoComplex& part) { return part.IsUsable() && test(part); });
}

bool HasAllUsable(const GeoSet& container, const Parts& parts) {
    return std::ranges::any_of(parts, &GeoComplex::IsUsable) &&
           !AnyUsable(parts, [&](const GeoComplex& part) { return !container.Contains(part); });
}

const Parts& PartsOf(const GeoSet& object) {
    return static_cast<const GeoObject&>(object).GetParts();
}

bool IsNearer(double distance, double best) {
    return distance != kNoDistance && (best == kNoDistance || distance < best);
}

} // namespace

int GeoObject::AddPart(GeoComplex part) {
    if (part.IsEmpty())
        return -1;
    SetBounds(Union(*this, part));
    m_parts.push_back(std::move(part));
    return GetPartCount() - 1;
}

GeoComplex GeoObject::RemovePart(int index) {
    if (index < 0 || index >= GetPartCount())
        return {};
    std::swap(m_parts[index], m_parts.back());
    GeoComplex removed = std::move(m_parts.back());
    m_parts.pop_back();
    UpdateBounds();
    return removed;
}

void GeoObject::UpdateBounds() {
    GeoRect bounds;
    for (const GeoComplex& part : m_parts)
        bounds = Union(bounds, part);
    SetBounds(bounds);
}

int GeoObject::HitTestPart(tagGeoPoint point, int radius, bool outlineOnly, bool firstHit) const {
    const GeoRect square(PointSub(point, {radius, radius}), PointAdd(point, {radius, radius}));
    int outerRing = 0;
    for (int number = 1; number <= GetPartCount(); ++number) {
        const GeoComplex& part = m_parts[number - 1];
        const bool isHole = part.GetOrientation() < 0;
        const bool asArea = part.GetType() == kPartRing && !outlineOnly;
        if (asArea ? !part.ContainsPoint(point) : !part.OutlineIntersects(square))
            continue;
        if (!asArea || firstHit)
            return isHole ? -number : number;
        if (isHole)
            return 0;
        if (outerRing == 0)
            outerRing = number;
    }
    return outerRing;
}

void GeoObject::SetEmpty() {
    GeoRect::SetEmpty();
    m_parts.clear();
}

double GeoObject::GetLength() const {
    return SumOver(m_parts, &GeoComplex::GetLength);
}

double GeoObject::GetArea() const {
    return SumOver(m_parts, &GeoComplex::GetArea);
}

double GeoObject::GetPerimeter() const {
    return SumOver(m_parts, &GeoComplex::GetPerimeter);
}

bool GeoObject::Intersects(const GeoSet& other) const {
    if (IsEmpty() || other.IsEmpty())
        return false;
    switch (other.GetKind()) {
    case kKindSet: return other.Intersects(*this);
    case kKindObject: return AnyUsable(PartsOf(other), [this](const GeoComplex& part) { return Intersects(part); });
    default: return AnyUsable(m_parts, [&](const GeoComplex& part) { return part.Intersects(other); });
    }
}

bool GeoObject::Contains(const GeoSet& other) const {
    if (IsEmpty() || other.IsEmpty() || other.GetKind() == kKindSet)
        return false;
    return other.GetKind() == kKindObject ? HasAllUsable(*this, PartsOf(other)) : ContainsSimple(other);
}

/// `other` is a rectangle or a part.
bool GeoObject::ContainsSimple(const GeoSet& other) const {
    int depth = 0;
    for (const GeoComplex& part : m_parts) {
        const bool isRing = part.GetType() == kPartRing;
        if (part.Contains(other)) {
            if (!isRing)
                return true;
            depth += part.GetOrientation();
        } else if ((isRing && other.Contains(part)) || (part.Intersects(other) && !part.Touches(other))) {
            return false;
        }
    }
    return depth > 0;
}

bool GeoObject::IsWithin(const GeoSet& other) const {
    if (IsEmpty() || other.IsEmpty())
        return false;
    switch (other.GetKind()) {
    case kKindRect: return static_cast<const GeoRect&>(other).BoundsCover(*this);
    case kKindComplex: return HasAllUsable(other, m_parts);
    default: return other.Contains(*this);
    }
}

bool GeoObject::Touches(const GeoSet& other) const {
    switch (other.GetKind()) {
    case kKindSet: return other.Touches(*this);
    case kKindObject: return AnyUsable(PartsOf(other), [this](const GeoComplex& part) { return Touches(part); });
    default: return AnyUsable(m_parts, [&](const GeoComplex& part) { return part.Touches(other); });
    }
}

bool GeoObject::IsPointInArea(tagGeoPoint point) const {
    bool inside = false;
    for (const GeoComplex& part : m_parts) {
        if (!part.ContainsPoint(point))
            continue;
        if (part.GetOrientation() < 0)
            return false;
        inside = true;
    }
    return inside;
}

double GeoObject::DistanceTo(const GeoSet& other, int mode) const {
    double best = kNoDistance;
    for (auto part = m_parts.begin(); part != m_parts.end() && best != 0; ++part) {
        if (const double distance = part->DistanceTo(other, mode); IsNearer(distance, best))
            best = distance;
    }
    return best;
}

double GeoObject::DistanceToPoint(tagGeoPoint point, int mode, tagGeoPoint* nearest) const {
    double best = kNoDistance;
    for (auto part = m_parts.begin(); part != m_parts.end() && best != 0; ++part) {
        tagGeoPoint found{};
        const double distance = part->DistanceToPoint(point, mode, &found);
        if (!IsNearer(distance, best))
            continue;
        best = distance;
        if (nearest)
            *nearest = found;
    }
    return best;
}

void GeoObject::Transform(const GeoTransformation& transformation, bool inverse) {
    if (IsEmpty())
        return;
    for (GeoComplex& part : m_parts)
        part.Transform(transformation, inverse);
    UpdateBounds();
}

int GeoObject::GetSerializedSize() const {
    int size = AttributeBlockSize() + sizeof(std::int16_t);
    for (const GeoComplex& part : m_parts)
        size += part.GetSerializedSize();
    return size;
}

std::uint8_t* GeoObject::Serialize(std::uint8_t* buffer) const {
    buffer = GeoBytes::PutCount(WriteAttributeBlock(buffer), m_parts.size());
    for (const GeoComplex& part : m_parts)
        buffer = part.Serialize(buffer);
    return buffer;
}

const std::uint8_t* GeoObject::Deserialize(std::span<const std::uint8_t> buffer) {
    const auto attributes = ReadAttributeBlock(buffer);
    const std::size_t count = GeoBytes::TakeCount(buffer);
    Parts parts;
    while (parts.size() < count)
        buffer = buffer.subspan(parts.emplace_back().Deserialize(buffer) - buffer.data());

    m_parts = std::move(parts);
    LoadAttributes(attributes);
    if (m_parts.empty())
        SetRect(0, 0, 0, 0);
    else
        UpdateBounds();
    return buffer.data();
}

} // namespace jqMap
