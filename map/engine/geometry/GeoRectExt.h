#pragma once

#include "map/engine/data/AttributeBag.h"
#include "map/engine/geometry/GeoRect.h"

#include <optional>
#include <string>
#include <string_view>

namespace jqMap {

/// Bounds with attributes: what parts and objects have in common.
class GeoRectExt : public GeoRect {
public:
    bool HasHeight() const { return m_attributes.Has(kTagHeight); }
    std::int32_t GetHeight() const { return m_attributes.GetNumber<std::int32_t>(kTagHeight, 0); }
    /// 0 removes the height.
    void SetHeight(std::int32_t height);

    bool HasLabelPoint() const { return m_attributes.Has(kTagLabelOffset); }
    /// The minimum corner plus the stored offset, if there is one.
    tagGeoPoint GetLabelPoint() const;
    /// Set it once the bounds are final.
    void SetLabelPoint(tagGeoPoint point) { m_attributes.SetNumber(kTagLabelOffset, PointSub(point, GetMin())); }

    bool HasText() const { return m_attributes.Has(kTagText); }
    std::optional<std::wstring> GetText() const { return m_attributes.GetWideText(); }
    void SetText(std::wstring_view text) { m_attributes.SetWideText(text); }

    std::uint16_t GetStyle() const { return GetShortAttribute(kTagStyle, 0); }
    void SetStyle(std::uint16_t style) { m_attributes.SetNumber(kTagStyle, style); }

    /// Whether the label is shown.
    bool IsVisible() const { return m_attributes.GetNumber<std::uint8_t>(kTagVisible, 1) != 0; }
    void SetVisible(bool visible);

    /// -1 when there is none; setting a negative code removes it.
    std::int32_t GetLogoCode() const { return m_attributes.GetNumber<std::int32_t>(kTagLogoCode, -1); }
    void SetLogoCode(std::int32_t code);

    std::uint16_t GetShortAttribute(char tag, std::uint16_t absent) const {
        return m_attributes.GetNumber(tag, absent);
    }
    AttributeBag::Data GetAttributeBytes() const { return m_attributes.GetBytes(); }
    const AttributeBag& GetAttributes() const { return m_attributes; }
    AttributeBag& GetAttributes() { return m_attributes; }

protected:
    // The length-prefixed attribute bytes with which the serialised forms of parts and objects begin.
    int AttributeBlockSize() const;
    std::uint8_t* WriteAttributeBlock(std::uint8_t* buffer) const;
    /// Takes the block off the front of `buffer`.
    static std::span<const std::uint8_t> ReadAttributeBlock(std::span<const std::uint8_t>& buffer);

private:
    AttributeBag m_attributes;
};

} // namespace jqMap
