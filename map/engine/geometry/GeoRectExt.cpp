#include "map/engine/geometry/GeoRectExt.h"

#include "map/engine/geometry/GeoBytes.h"

namespace jqMap {
namespace {

/// In place of a 16-bit length: a 32-bit length follows.
constexpr std::uint16_t kLongLength = 0xFFFF;

} // namespace

void GeoRectExt::SetHeight(std::int32_t height) {
    if (height == 0)
        m_attributes.Remove(kTagHeight);
    else
        m_attributes.SetNumber(kTagHeight, height);
}

tagGeoPoint GeoRectExt::GetLabelPoint() const {
    return PointAdd(GetMin(), m_attributes.GetNumber(kTagLabelOffset, tagGeoPoint{}));
}

void GeoRectExt::SetVisible(bool visible) {
    if (visible)
        m_attributes.Remove(kTagVisible);
    else
        m_attributes.SetNumber<std::uint8_t>(kTagVisible, 0);
}

void GeoRectExt::SetLogoCode(std::int32_t code) {
    if (code < 0)
        m_attributes.Remove(kTagLogoCode);
    else
        m_attributes.SetNumber(kTagLogoCode, code);
}

int GeoRectExt::AttributeBlockSize() const {
    const std::size_t length = GetAttributeBytes().size();
    return static_cast<int>(sizeof(std::uint16_t) + (length < kLongLength ? 0 : sizeof(std::uint32_t)) + length);
}

std::uint8_t* GeoRectExt::WriteAttributeBlock(std::uint8_t* buffer) const {
    const auto bytes = GetAttributeBytes();
    if (bytes.size() < kLongLength)
        buffer = GeoBytes::Put(buffer, static_cast<std::uint16_t>(bytes.size()));
    else
        buffer = GeoBytes::Put(GeoBytes::Put(buffer, kLongLength), static_cast<std::uint32_t>(bytes.size()));
    return std::ranges::copy(bytes, buffer).out;
}

std::span<const std::uint8_t> GeoRectExt::ReadAttributeBlock(std::span<const std::uint8_t>& buffer) {
    std::uint32_t length = GeoBytes::Take<std::uint16_t>(buffer);
    if (length == kLongLength)
        length = GeoBytes::Take<std::uint32_t>(buffer);
    return GeoBytes::TakeBytes(buffer, length);
}

} // namespace jqMap
