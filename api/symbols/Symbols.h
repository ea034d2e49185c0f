#pragma once

#include "api/idl/Rasters.h"
#include "api/idl/Symbols.h"
#include "map/engine/geometry/GeoPoint.h"
#include "platform/objects/ComPtr.h"

#include <span>
#include <string_view>

// The symbols that plug-ins draw with. For the UI thread. The private interfaces draw in a device's own pixels; `scale`
// is the map's, for symbols that follow it, or 0.

namespace jqMap {
class IJQDevice;
class MarkerPile;
} // namespace jqMap

namespace VeskHidden {

/// Of lines and fills: the alpha of their colour, from 0 for invisible to 255, which they start with.
struct ITransparentSymbol : IUnknown {
    static constexpr IID kIid{0xBB46D902, 0x40A1, 0x4C1D, {0x86, 0x41, 0xC2, 0x4B, 0xAB, 0x8D, 0xFD, 0x0F}};

    virtual HRESULT get_Transparency(BYTE* alpha) = 0;
    virtual HRESULT put_Transparency(BYTE alpha) = 0;
};

} // namespace VeskHidden

namespace VeskUtil {

/// The points of all parts in a row, and how many each part has. No size is negative, and the points suffice for all.
struct DeviceParts {
    std::span<const POINT> points;
    std::span<const int> sizes;
};

namespace Private {

struct ISimpleLineSymbolInternal : VeskCore::ISimpleLineSymbol {
    static constexpr IID kIid{0xB37D9D56, 0xA17C, 0x4069, {0x87, 0xDF, 0x6A, 0x57, 0x03, 0x78, 0x3C, 0x14}};
    using Base = ISimpleLineSymbol;

    virtual void DrawLine(jqMap::IJQDevice& device, int scale, DeviceParts parts) = 0;
};

struct ISimpleFillSymbolInternal : VeskCore::ISimpleFillSymbol {
    static constexpr IID kIid{0x72E7A4C6, 0xB746, 0x4C2D, {0x9C, 0xEE, 0x3A, 0x9D, 0x34, 0x17, 0x03, 0xFE}};
    using Base = ISimpleFillSymbol;

    /// With the outline, unless that is a plug-in's own object.
    virtual void DrawFill(jqMap::IJQDevice& device, int scale, DeviceParts parts) = 0;
};

struct MarkerExtent {
    SIZE size;
    int reach; ///< how far it goes from its hot spot
};

/// All throw for a marker without a raster.
struct IMarkerSymbolInternal : IUnknown {
    static constexpr IID kIid{0xB36AC963, 0x82AD, 0x4066, {0x8E, 0x4D, 0x51, 0x1C, 0x7E, 0x88, 0x4B, 0xBF}};

    /// The symbol may change before the pile is drawn.
    virtual MarkerExtent DrawMarkers(jqMap::MarkerPile& pile, int scale, std::span<const POINT> hotSpots) = 0;
    /// What they cover in the device's pixels.
    virtual void AddPlaces(jqMap::IJQDevice& device, int scale, std::span<const POINT> hotSpots,
                           std::vector<RECT>& places) = 0;
    /// Whether the position lies in the marker of any of the points.
    virtual bool HitTest(jqMap::IJQDevice& device, jqMap::tagGeoPoint position,
                         std::span<const jqMap::tagGeoPoint> points) = 0;
};

struct ITextSymbolInternal : VeskCore::ITextSymbol {
    static constexpr IID kIid{0xE9B09BC4, 0x95B9, 0x4A67, {0x89, 0xCA, 0xA4, 0xD8, 0x46, 0x2C, 0x41, 0xB4}};
    using Base = ITextSymbol;

    /// The alignment is that of SetTextAlign. The symbol may change before the pile is drawn, but not its font.
    virtual void DrawText(jqMap::MarkerPile& pile, POINT point, std::wstring_view text, UINT alignment) = 0;
};

} // namespace Private

/// As the background of a hatch.
constexpr OLE_COLOR kNoBackground = 0xFFFFFFFF;

ComPtr<VeskCore::ISimpleLineSymbol>
CreateSimpleLineSymbol(VeskCore::SimpleLineStyle style = VeskCore::SimpleLineStyleSolid, double millimetres = 0.1,
                       OLE_COLOR colour = 0x800000);
ComPtr<VeskCore::ISimpleFillSymbol>
CreateSimpleFillSymbol(VeskCore::SimpleFillStyle style = VeskCore::SimpleFillStyleSolid,
                       OLE_COLOR foreground = 0x008000, OLE_COLOR background = kNoBackground,
                       VeskCore::ILineSymbol* outline = nullptr);
/// The raster may be null. Its scale is only kept.
ComPtr<VeskCore::IRasterMarkerSymbol> CreateRasterMarkerSymbol(VeskCore::IRaster* raster, double rasterScale);
ComPtr<VeskCore::ITextSymbol> CreateTextSymbol(IUnknown* font, OLE_COLOR colour);

/// The symbol's sample, transparent wherever the symbol is not quite opaque. Throws unless both sides are 1 to 1024.
ComPtr<VeskCore::IRaster> CreateRasterSampleOfSymbol(SIZE size, VeskCore::ISymbol& symbol);

} // namespace VeskUtil
