#include "plugins/layers/api/JQShapeStyles.h"

#include "platform/drawing/Text.h"
#include "platform/objects/OleFont.h"

using namespace VeskCore;

namespace LumoLayer {

TMapRectRec TJQShapeStyle::GetBounds(const ComPtr<IMapDevice>&, std::span<const TMapPointRec> points) const {
    return BoundsOfPoints(points);
}

HRESULT TJQShapeStylePoint::CreateSymbol(const ComPtr<IVeskObjectFactory>& factory) {
    if (!factory)
        return E_INVALIDARG;
    m_symbol = nullptr;
    HRESULT result = m_settings.Raster.Initialize(factory);
    if (SUCCEEDED(result))
        result = factory->CreateRasterMarkerSymbol(m_settings.Raster.GetRaster().Get(), m_settings.Scale,
                                                   m_symbol.Receive());
    if (FAILED(result) || !m_symbol)
        return result;
    m_factory = factory;
    m_symbol->put_Angle(m_settings.Angle);
    m_symbol->SetHotSpot(m_settings.Raster.HotX, m_settings.Raster.HotY);
    return S_OK;
}

void TJQShapeStylePoint::UpdateSymbol() {
    m_settings.Raster.Initialize(m_factory);
    m_symbol->put_Angle(m_settings.Angle);
    m_symbol->SetHotSpot(m_settings.Raster.HotX, m_settings.Raster.HotY);
    m_symbol->SetRaster(m_settings.Raster.GetRaster().Get(), m_settings.Scale);
}

TMapRectRec TJQShapeStylePoint::GetBounds(const ComPtr<IMapDevice>& device,
                                          std::span<const TMapPointRec> points) const {
    const auto size = m_settings.Raster.GetSize();
    if (!device || points.empty() || !size || !m_symbol)
        return BoundsOfPoints(points);
    const double width = Ask(device, &IMapDevice::DeviceToMapMeasure, size->cx);
    const double height = Ask(device, &IMapDevice::DeviceToMapMeasure, size->cy);
    const double left = points[0].X - m_settings.Raster.HotX * width;
    const double top = points[0].Y - m_settings.Raster.HotY * height;
    return {left, top, left + width, top + height};
}

void TJQShapeStylePoint::Terminate() {
    TJQStyleOf::Terminate();
    m_settings.Raster.Terminate();
    m_factory = nullptr;
}

static double Millimetres(LONG screenPixels) {
    constexpr double kScreenPixelsPerInch = 96;
    return screenPixels * 25.4 / kScreenPixelsPerInch;
}

HRESULT TJQShapeStyleLine::CreateSymbol(const ComPtr<IVeskObjectFactory>& factory) {
    return factory ? factory->CreateSimpleLineSymbol(m_settings.Style, Millimetres(m_settings.Width), m_settings.Color,
                                                     m_symbol.Receive())
                   : E_INVALIDARG;
}

void TJQShapeStyleLine::UpdateSymbol() {
    m_symbol->put_Style(m_settings.Style);
    m_symbol->put_Color(m_settings.Color);
    m_symbol->put_Width(Millimetres(m_settings.Width));
}

HRESULT TJQShapeStylePolygon::CreateSymbol(const ComPtr<IVeskObjectFactory>& factory) {
    if (!factory)
        return E_INVALIDARG;
    m_outline.Assign(m_settings.Outline);
    m_outline.CreateSymbol(factory);
    const auto border = m_outline.GetSymbol().As<ILineSymbol>();
    const HRESULT result = factory->CreateSimpleFillSymbol(m_settings.Style, m_settings.ColorFg, m_settings.ColorBg,
                                                           border.Get(), m_symbol.Receive());
    if (FAILED(result))
        m_outline.Terminate();
    return result;
}

void TJQShapeStylePolygon::UpdateSymbol() {
    m_outline.Assign(m_settings.Outline);
    m_symbol->put_Style(m_settings.Style);
    m_symbol->put_ColorFg(m_settings.ColorFg);
    m_symbol->put_ColorBg(m_settings.ColorBg);
}

void TJQShapeStylePolygon::Terminate() {
    TJQStyleOf::Terminate();
    m_outline.Terminate();
}

static ComPtr<IFont> MakeFont(const TTextSettings& text) {
    const FONTDESC description{.cbSizeofstruct = sizeof(FONTDESC),
                               .lpstrName = text.Name.c_str(),
                               .cySize = {std::abs(text.Size) * 10000LL},
                               .sWeight = static_cast<short>(text.Bold ? FW_BOLD : FW_NORMAL),
                               .sCharset = DEFAULT_CHARSET,
                               .fItalic = text.Italic,
                               .fUnderline = text.Underline,
                               .fStrikethrough = text.StrikeOut};
    ComPtr<IFont> font;
    OleCreateFontIndirect(&description, IFont::kIid, reinterpret_cast<void**>(font.Receive()));
    return font;
}

HRESULT TJQShapeStyleText::CreateSymbol(const ComPtr<IVeskObjectFactory>& factory) {
    return factory ? factory->CreateTextSymbol(MakeFont(m_settings).Get(), m_settings.Color, m_symbol.Receive())
                   : E_INVALIDARG;
}

void TJQShapeStyleText::UpdateSymbol() {
    m_symbol->putref_Font(MakeFont(m_settings).Get());
    m_symbol->put_Color(m_settings.Color);
}

} // namespace LumoLayer
