#include "map/engine/device/GraphLib.h"
#include "map/engine/geometry/GeoPoint.h"
#include "platform/drawing/PictureText.h"

namespace jqMap {

namespace {

constexpr int kCrossArm = 2;
constexpr int kVertexMarkRadius = 4;
constexpr int kSmallestLettersOnPath = 3;
constexpr COLORREF kColourBits = 0x00FFFFFF;

std::span<const POINT> PointsOf(const POINT* points, int count) {
    return {points, static_cast<std::size_t>(std::max(count, 0))};
}

RECT SquareAround(POINT point, double reach) {
    return {ToCoordinate(point.x - reach), ToCoordinate(point.y - reach), ToCoordinate(point.x + reach),
            ToCoordinate(point.y + reach)};
}

void DrawCross(HDC dc, POINT point) {
    const RECT box = SquareAround(point, kCrossArm);
    MoveToEx(dc, box.left, point.y, nullptr);
    LineTo(dc, box.right, point.y);
    MoveToEx(dc, point.x, box.top, nullptr);
    LineTo(dc, point.x, box.bottom);
}

/// Where the middle of the text's top edge goes.
POINT CentredAnchor(std::span<const POINT> points, int textHeight) {
    if (points.size() != 2)
        return {points[0].x, ToCoordinate(double(points[0].y) - textHeight / 2)};
    // Rounded down on both sides of zero, or a text would jump as it crosses the window's edge.
    return {ToCoordinate(std::floor((double(points[0].x) + points[1].x) / 2)),
            ToCoordinate(std::floor((double(points[0].y) + points[1].y - textHeight) / 2))};
}

int HaloWidth(IJQDevice& device, const EdgedFontSymbol& symbol) {
    return device.GetGraphLibScale()->ScaleEvenWidth(symbol.GetEdge().width, symbol.GetEdge().GetScale());
}

} // namespace

bool GraphLib::DrawPoints(IJQDevice& device, const POINT* points, int count, int code, bool highlight,
                          int pictureMode) {
    if (!Provide(device, kPointSymbol, code, highlight, kCasingPass))
        return false;
    if (m_selection.linePicture) {
        m_selection.linePicture->DrawAtPoints(device, points, count, highlight, pictureMode);
        return true;
    }
    const ScopedSelection pen(m_selection.dc, GetStockObject(BLACK_PEN));
    for (const POINT point : PointsOf(points, count))
        DrawCross(m_selection.dc, point);
    return true;
}

bool GraphLib::DrawPolyline(IJQDevice& device, const POINT* points, int count, int code, bool highlight, int lineMode) {
    if (!Provide(device, kLineSymbol, code, highlight, lineMode))
        return false;
    StrokeLine(device, points, count);
    if (highlight)
        ReleaseObjects(device);
    else if (m_vertexMarks)
        MarkVertices(points, count);
    return true;
}

void GraphLib::StrokeLine(IJQDevice& device, const POINT* points, int count) {
    if (m_selection.pen) {
        const ScopedSetting background(m_selection.dc, SetBkMode, TRANSPARENT);
        Polyline(m_selection.dc, points, count);
    } else if (m_selection.linePicture) {
        m_selection.linePicture->DrawAlongLine(device, points, count, m_selection.highlightsPicture);
    }
}

void GraphLib::MarkVertices(const POINT* points, int count) {
    const ScopedSelection pen(m_selection.dc, GetStockObject(BLACK_PEN));
    const ScopedSelection brush(m_selection.dc, GetStockObject(WHITE_BRUSH));
    for (const POINT point : PointsOf(points, count)) {
        const RECT box = SquareAround(point, kVertexMarkRadius);
        Ellipse(m_selection.dc, box.left, box.top, box.right, box.bottom);
    }
}

bool GraphLib::DrawPolyPolygon(IJQDevice& device, const POINT* points, const int* partSizes, int partCount, int code,
                               bool highlight, int lineMode) {
    if (!Provide(device, kAreaSymbol, code, highlight, lineMode))
        return false;
    if (m_selection.brush)
        PolyPolygon(m_selection.dc, points, partSizes, partCount);
    else if (m_selection.areaPicture)
        m_selection.areaPicture->FillPolyPolygon(device, points, partSizes, partCount, false);

    const bool outlined = m_selection.brush && m_selection.pen;
    const bool marked = m_vertexMarks && m_selection.pen && !(highlight && m_highlightOutlineOnly);
    for (int part = 0; part < partCount; points += partSizes[part++]) {
        if (!outlined)
            StrokeLine(device, points, partSizes[part]);
        if (marked)
            MarkVertices(points, partSizes[part]);
    }
    if (highlight)
        ReleaseObjects(device);
    return true;
}

bool GraphLib::DrawText(IJQDevice& device, const POINT* points, int count, std::wstring_view text, int code,
                        bool highlight, int labelKind) {
    const HDC dc = DeviceContextOf(device);
    if (!dc || !m_symbolsEnabled)
        return dc != nullptr;
    const PictureText label;
    if (labelKind < kLabelTopLeft)
        return DrawTextOnPath(device, PointsOf(points, count), text, code, highlight, labelKind == kLabelCentredOnPath);
    if (labelKind > kLabelCentred || count <= 0)
        return false;

    Provide(device, kTextSymbol, code, highlight, kCasingPass);
    const bool centred = labelKind == kLabelCentred;
    const POINT at = centred ? CentredAnchor(PointsOf(points, count), xDrawStyle(dc).Measure(text).cy) : points[0];
    const ScopedSetting background(dc, SetBkMode, TRANSPARENT);
    const ScopedSetting alignment(dc, SetTextAlign, (centred ? TA_CENTER : TA_LEFT) | TA_TOP);
    const EdgedFontSymbol& symbol = Find(kTextSymbol, code).GetFontSymbol();
    OutlineText(dc, at.x, at.y, text, HaloWidth(device, symbol), symbol.GetEdge().colour);
    TextOutW(dc, at.x, at.y, text.data(), static_cast<int>(text.size()));
    return true;
}

bool GraphLib::DrawTextOnPath(IJQDevice& device, std::span<const POINT> path, std::wstring_view text, int code,
                              bool highlight, bool centred) {
    const TGraphObject& object = Find(kTextSymbol, code);
    const EdgedFontSymbol& symbol = object.GetFontSymbol();
    const LOGFONTW font = symbol.GetScaledFont(*device.GetGraphLibScale());
    if (std::abs(font.lfHeight) < kSmallestLettersOnPath)
        return false;

    const HDC dc = DeviceContextOf(device);
    const COLORREF plain = highlight ? m_highlightColour : symbol.GetTextColor();
    const ScopedSetting colour(dc, SetTextColor, GetROP2(dc) == R2_XORPEN ? ~m_xorColour & kColourBits : plain);
    m_pathWriters[object.GetCode()].DrawAlongPath(dc, path, font, text, centred, HaloWidth(device, symbol),
                                                  symbol.GetEdge().colour);
    return true;
}

SIZE GraphLib::MeasureText(IJQDevice& device, std::wstring_view text, int code, int labelKind) {
    const HDC dc = DeviceContextOf(device);
    if (!dc)
        return {};
    const TGraphObject& object = Find(kTextSymbol, code);
    const LOGFONTW font = object.GetFontSymbol().GetScaledFont(*device.GetGraphLibScale());
    SIZE size = m_pathWriters[object.GetCode()].Measure(dc, font, text);
    if (labelKind < kLabelTopLeft)
        size.cx += static_cast<int>(text.size()) * LTextPath::kLetterSpacing;
    return size;
}

} // namespace jqMap
