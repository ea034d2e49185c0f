#include "api/symbols/objects/SymbolSupport.h"
#include "api/symbols/painters/Painters.h"
#include "api/util/values/Geometry.h"
#include "map/engine/device/JQGraphLibScaleDevice.h"
#include "platform/objects/Object.h"

#include <numeric>

using namespace jqMap;
using namespace VeskCore;

namespace VeskUtil {

namespace {

constexpr double kTenthsPerMillimetre = 10;

/// One pixel of the finished picture, which is two while the device draws at twice the size.
int ThinnestLineOf(IJQDevice& device) {
    const auto* sizes = dynamic_cast<const JQGraphLibScaleDevice*>(&device);
    return sizes ? ToCoordinate(sizes->GetSymbolScaleFactor(kFixedSymbolScale)) : 1;
}

class SimpleLineSymbol final : public Object<Private::ISimpleLineSymbolInternal, ScalableSymbol, TransparentSymbol> {
public:
    SimpleLineSymbol(SimpleLineStyle style, double width, OLE_COLOR colour)
        : m_style(style), m_width(width), m_colour(colour) {}

    HRESULT get_Style(SimpleLineStyle* style) override {
        return ApiResult(style, [&] { return m_style; });
    }
    HRESULT put_Style(SimpleLineStyle style) override {
        m_painter.reset();
        return Keep(m_style, style);
    }

    HRESULT get_Color(OLE_COLOR* colour) override {
        return ApiResult(colour, [&] { return m_colour; });
    }
    HRESULT put_Color(OLE_COLOR colour) override { return Keep(m_colour, colour); }

    HRESULT get_Width(double* width) override {
        return ApiResult(width, [&] { return m_width; });
    }
    HRESULT put_Width(double width) override { return Keep(m_width, width); }

    HRESULT Draw(IMapDevice* device, VARIANT points, VARIANT sizes, VARIANT) override {
        return DrawParts(device, points, sizes, std::bind_front(&SimpleLineSymbol::DrawLine, this));
    }

    HRESULT DrawSample(HDC dc, IDevRect* area) override {
        return ApiCall([&] {
            RequireArgument(area);
            const RECT rect = ReadDevRect(area);
            const LONG middle = std::midpoint(rect.top, rect.bottom);
            const POINT ends[] = {{rect.left, middle}, {rect.right, middle}};
            DrawSamplePart(dc, rect, ends, std::bind_front(&SimpleLineSymbol::DrawLine, this));
        });
    }

    HRESULT CloneHighlighted(OLE_COLOR colour, ISymbol** result) override {
        return ApiResult(result, [&] {
            const auto clone = MakeObject<SimpleLineSymbol>(m_style, m_width, colour);
            clone->m_alpha = m_alpha;
            return clone;
        });
    }

    HRESULT IsPointInside(IMapDevice*, IMapPoint*, VARIANT, VARIANT, VARIANT, VARIANT_BOOL*) override {
        return E_NOTIMPL;
    }

    void DrawLine(IJQDevice& device, int scale, DeviceParts parts) override {
        if (!m_painter)
            m_painter = line_symbol_details::make_line_painter(m_style);
        if (!m_painter)
            return;

        const int width = ScaleLength(device, scale, ToCoordinate(m_width * kTenthsPerMillimetre));
        AggCanvas canvas(device);
        m_painter->paint(canvas, PathsOf(parts), std::max(width, ThinnestLineOf(device)), WithAlpha(m_colour));
    }

private:
    SimpleLineStyle m_style;
    double m_width;
    OLE_COLOR m_colour;
    std::unique_ptr<line_symbol_details::line_painter> m_painter;
};

} // namespace

ComPtr<ISimpleLineSymbol> CreateSimpleLineSymbol(SimpleLineStyle style, double millimetres, OLE_COLOR colour) {
    return MakeObject<SimpleLineSymbol>(style, millimetres, colour);
}

} // namespace VeskUtil
