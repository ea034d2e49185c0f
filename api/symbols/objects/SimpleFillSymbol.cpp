#include "api/symbols/objects/SymbolSupport.h"
#include "api/symbols/painters/Painters.h"
#include "api/util/values/Geometry.h"
#include "platform/objects/Object.h"

using namespace jqMap;
using namespace VeskCore;

namespace VeskUtil {

namespace {

/// Unlike every other colour of the API it is 0xAARRGGBB.
AggCanvas::Colour DecodeBackground(OLE_COLOR colour) {
    if (colour == kNoBackground)
        return {0, 0, 0, 0};
    return {BYTE(colour >> 16), BYTE(colour >> 8), BYTE(colour), BYTE(colour >> 24)};
}

class SimpleFillSymbol final : public Object<Private::ISimpleFillSymbolInternal, TransparentSymbol> {
public:
    SimpleFillSymbol(SimpleFillStyle style, OLE_COLOR foreground, OLE_COLOR background, ComPtr<ILineSymbol> outline)
        : m_style(style), m_foreground(foreground), m_background(background), m_outline(std::move(outline)) {}

    HRESULT get_Outline(ILineSymbol** outline) override {
        return ApiResult(outline, [&] { return FalseIfNull(m_outline); });
    }
    HRESULT putref_Outline(ILineSymbol* outline) override { return Keep(m_outline, outline); }

    HRESULT get_Style(SimpleFillStyle* style) override {
        return ApiResult(style, [&] { return m_style; });
    }
    HRESULT put_Style(SimpleFillStyle style) override {
        if (style != m_style)
            m_painter.reset();
        return Keep(m_style, style);
    }

    HRESULT get_ColorFg(OLE_COLOR* colour) override {
        return ApiResult(colour, [&] { return m_foreground; });
    }
    HRESULT put_ColorFg(OLE_COLOR colour) override { return Keep(m_foreground, colour); }

    HRESULT get_ColorBg(OLE_COLOR* colour) override {
        return ApiResult(colour, [&] { return m_background; });
    }
    HRESULT put_ColorBg(OLE_COLOR colour) override { return Keep(m_background, colour); }

    HRESULT Draw(IMapDevice* device, VARIANT points, VARIANT sizes, VARIANT) override {
        return DrawParts(device, points, sizes, std::bind_front(&SimpleFillSymbol::DrawFill, this));
    }

    HRESULT DrawSample(HDC dc, IDevRect* area) override {
        return ApiCall([&] {
            RequireArgument(area);
            const RECT rect = ReadDevRect(area);
            const auto [left, top, right, bottom] = rect;
            const POINT ring[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
            DrawSamplePart(dc, rect, ring, std::bind_front(&SimpleFillSymbol::DrawFill, this));
        });
    }

    HRESULT CloneHighlighted(OLE_COLOR colour, ISymbol** result) override {
        return ApiResult(result, [&] {
            const ComPtr<ISymbol> outline = m_outline ? Ask(m_outline, &ISymbol::CloneHighlighted, colour) : nullptr;
            const auto clone = MakeObject<SimpleFillSymbol>(m_style, colour, m_background, outline.As<ILineSymbol>());
            clone->m_alpha = m_alpha;
            return clone;
        });
    }

    HRESULT IsPointInside(IMapDevice*, IMapPoint*, VARIANT, VARIANT, VARIANT, VARIANT_BOOL*) override {
        return E_NOTIMPL;
    }

    void DrawFill(IJQDevice& device, int scale, DeviceParts parts) override {
        if (!m_painter)
            m_painter = fill_symbol_details::make_filler(m_style);
        if (m_painter) {
            AggCanvas canvas(device);
            m_painter->fill(canvas, PathsOf(parts),
                            {WithAlpha(m_foreground), DecodeBackground(m_background), PixelUnitOf(device)});
        }

        if (const auto outline = m_outline.As<Private::ISimpleLineSymbolInternal>())
            outline->DrawLine(device, scale, parts);
    }

private:
    SimpleFillStyle m_style;
    OLE_COLOR m_foreground;
    OLE_COLOR m_background;
    ComPtr<ILineSymbol> m_outline;
    std::unique_ptr<fill_symbol_details::filler> m_painter;
};

} // namespace

ComPtr<ISimpleFillSymbol> CreateSimpleFillSymbol(SimpleFillStyle style, OLE_COLOR foreground, OLE_COLOR background,
                                                 ILineSymbol* outline) {
    return MakeObject<SimpleFillSymbol>(style, foreground, background, outline);
}

} // namespace VeskUtil
