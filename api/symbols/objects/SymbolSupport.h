#pragma once

#include "api/idl/Map.h"
#include "api/symbols/Symbols.h"
#include "api/util/ApiCall.h"
#include "map/engine/device/IJQDevice.h"
#include "map/view/AggCanvas.h"

#include <functional>

// What the symbols share.

namespace VeskUtil {

class ScalableSymbol : public VeskCore::IScalableSymbol {
public:
    HRESULT get_Scalable(VARIANT_BOOL* scalable) override;
    HRESULT put_Scalable(VARIANT_BOOL scalable) override;
    HRESULT get_ReferenceScale(LONG* scale) override;
    HRESULT put_ReferenceScale(LONG scale) override;
    HRESULT get_MinScale(LONG* scale) override;
    HRESULT put_MinScale(LONG scale) override;
    HRESULT get_MaxScale(LONG* scale) override;
    HRESULT put_MaxScale(LONG scale) override;

protected:
    bool IsScalable() const { return m_scalable; }
    /// From tenths of a millimetre to the device's pixels at that scale of the map.
    int ScaleLength(jqMap::IJQDevice& device, int scale, int tenths) const;

private:
    bool m_scalable = false;
    LONG m_referenceScale = 0;
    LONG m_minScale = 0;
    LONG m_maxScale = 0;
};

class TransparentSymbol : public VeskHidden::ITransparentSymbol {
public:
    HRESULT get_Transparency(BYTE* alpha) override;
    HRESULT put_Transparency(BYTE alpha) override;

protected:
    jqMap::AggCanvas::Colour WithAlpha(COLORREF colour) const;

    BYTE m_alpha = 255;
};

/// The body of a setter that checks nothing.
template <class Member, class Value>
HRESULT Keep(Member& member, Value value) {
    member = value;
    return S_OK;
}

/// Refuses null with E_INVALIDARG, and throws "unknown device" for one that is not the program's or has gone.
jqMap::IJQDevice& RequireMapDevice(VeskCore::IMapDevice* device);

/// Refuses the call with the reader's answer, which is S_FALSE for no points, unless that is S_OK.
std::vector<jqMap::tagGeoPoint> RequirePoints(const VARIANT& list);

std::vector<POINT> MapPointsToDevice(jqMap::IJQDevice& device, std::span<const jqMap::tagGeoPoint> points);

/// The device's pixels to one of an ordinary screen.
int PixelUnitOf(jqMap::IJQDevice& device);

using PartsDrawer = std::function<void(jqMap::IJQDevice& device, int scale, DeviceParts parts)>;

/// ISymbol::Draw of a line or a fill.
HRESULT DrawParts(VeskCore::IMapDevice* device, const VARIANT& points, const VARIANT& sizes, const PartsDrawer& draw);

/// Draws one part into the rectangle of a bare context, and nothing outside.
void DrawSamplePart(HDC dc, const RECT& rect, std::span<const POINT> points, const PartsDrawer& draw);

} // namespace VeskUtil
