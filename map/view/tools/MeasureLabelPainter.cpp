#include "map/view/tools/MeasureLabelPainter.h"

#include "core/drawing/DcStateGuard.h"
#include "core/drawing/WinImage.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/device/JQResourceManager.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/device/MemoryBitmap.h"
#include "map/view/IJQMapView.h"
#include "map/view/tools/ToolResources.h"
#include "platform/Rect.h"
#include "platform/windows/Cursors.h"

#include <cstring>

namespace jqMap {
namespace {

constexpr int kMarkerSize = 16;
constexpr int kDeleteMarkSize = 11;

/// Pixels of the screen, or what an output device makes of them.
struct LabelMetrics {
    SIZE padding{8, 4};
    int gap = 18; ///< between the box and its vertex
    int radius = 5;
    int extraWidth = 0; ///< on the right of the text
};

/// Black on white in the given font, until it goes.
class LabelStyle {
public:
    LabelStyle(HDC dc, const LOGFONTW& font) : m_font(CreateFontIndirectW(&font)), m_state(dc) {
        SelectObject(dc, m_font.get());
        SelectObject(dc, GetStockObject(BLACK_PEN));
        SelectObject(dc, GetStockObject(WHITE_BRUSH));
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, RGB(0, 0, 0));
    }

private:
    GdiObject m_font;
    DcStateGuard m_state;
};

SIZE MeasureText(HDC dc, const std::wstring& text) {
    RECT rect{};
    DrawTextW(dc, text.c_str(), -1, &rect, DT_CALCRECT);
    return {Width(rect), Height(rect)};
}

void DrawUpright(HDC dc, int x, int top, int bottom) {
    MoveToEx(dc, x, top, nullptr);
    LineTo(dc, x, bottom);
}

void DrawStem(HDC dc, POINT vertex, int top, int radius) {
    DrawUpright(dc, vertex.x - 2, top, vertex.y);
    DrawUpright(dc, vertex.x + 1, top, vertex.y);
    Ellipse(dc, vertex.x - radius, vertex.y - radius, vertex.x + radius, vertex.y + radius);
    const ScopedSelection pen(dc, GetStockObject(WHITE_PEN));
    DrawUpright(dc, vertex.x, top - 1, vertex.y);
    DrawUpright(dc, vertex.x - 1, top - 1, vertex.y);
}

/// Returns the box of the text.
RECT DrawSignpost(HDC dc, POINT vertex, const std::wstring& text, const LabelMetrics& metrics) {
    constexpr int kLeastWidth = 34, kCorner = 6;
    const SIZE size = MeasureText(dc, text);
    const int halfWidth = std::max(size.cx + metrics.padding.cx, kLeastWidth) / 2;
    const int bottom = vertex.y - metrics.gap;
    RECT box{vertex.x - halfWidth, bottom - size.cy - metrics.padding.cy, vertex.x + halfWidth, bottom};
    RoundRect(dc, box.left, box.top, box.right + metrics.extraWidth, box.bottom, kCorner, kCorner);
    DrawTextW(dc, text.c_str(), -1, &box, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    DrawStem(dc, vertex, bottom, metrics.radius);
    return box;
}

RECT SquareAt(int left, int top, int size) {
    return {left, top, left + size, top + size};
}

/// Puts the picture, with its alpha, into the top left corner.
void CopyPixels(const JQRaster& picture, MemoryBitmap& target) {
    fipImage image(*picture.GetImage());
    if (!image.convertTo32Bits())
        return;
    const int rowsBelow = target.GetHeight() - picture.GetHeight();
    for (int row = 0; row < picture.GetHeight(); ++row)
        std::memcpy(&target.GetPixels()[(rowsBelow + row) * target.GetWidth()], image.getScanLine(row),
                    picture.GetWidth() * sizeof(std::uint32_t));
}

} // namespace

std::wstring FormatDistance(std::wstring_view prefix, double length) {
    constexpr double kUnitsPerMetre = 100, kMetresPerKilometre = 1000;
    const double metres = length / kUnitsPerMetre;
    if (metres < kMetresPerKilometre)
        return std::wstring(prefix) + std::to_wstring(ToCoordinate(std::floor(metres + 0.5))) + L" м";
    // Not by "%.2f", whose decimal point follows the locale.
    const long long hundredths = std::llround(metres / kMetresPerKilometre * 100);
    const std::wstring fraction = std::to_wstring(100 + hundredths % 100).substr(1);
    return std::wstring(prefix) + std::to_wstring(hundredths / 100) + L"." + fraction + L" км";
}

MeasureLabelPainter::MeasureLabelPainter(IJQMapView& view)
    : m_view(view), m_pointer(view.GetResourceManager().GetRaster(kPictureMeasurePointer)),
      m_marker(view.GetResourceManager().GetRaster(kPictureVertex)),
      m_deleteMark(view.GetResourceManager().GetRaster(kPictureDeleteVertex)) {
    GetObjectW(GetStockObject(DEFAULT_GUI_FONT), sizeof m_font, &m_font);
}

MeasureLabelPainter::~MeasureLabelPainter() {
    if (m_cursor)
        DestroyCursor(m_cursor);
}

void MeasureLabelPainter::DrawLabel(IJQDevice& device, POINT vertex, double length, bool last) {
    constexpr int kDeleteMarkMargin = 3;
    const HDC dc = DeviceContextOf(device);
    const LabelStyle style(dc, m_font);
    const bool deletable = last && m_deleteMark;
    const RECT box = DrawSignpost(dc, vertex, FormatDistance({}, length),
                                  {.extraWidth = deletable ? kDeleteMarkSize + kDeleteMarkMargin : 0});
    if (deletable) {
        m_deleteMarkRect = SquareAt(box.right + 1, box.top + (Height(box) - kDeleteMarkSize) / 2, kDeleteMarkSize);
        m_deleteMark->GetImage()->draw(dc, m_deleteMarkRect);
    }
    if (m_marker)
        m_marker->GetImage()->draw(dc, SquareAt(vertex.x - kMarkerSize / 2, vertex.y - kMarkerSize / 2, kMarkerSize));
}

void MeasureLabelPainter::DrawOutputLabel(IJQDevice& device, POINT vertex, double length) const {
    const IJQDeviceGraphLibScale* output = device.GetGraphLibScale();
    const JQTransformationDevice* screen = m_view.GetTransformationDevice();
    if (!output || !screen)
        return;
    const auto scaled = [&](int size) { return output->ScaleLength(size, &kFixedSymbolScale); };
    LOGFONTW font = m_font;
    const int height =
        output->ScaleLengthNonZero(screen->FromDevicePixels(std::abs(font.lfHeight)), &kFixedSymbolScale);
    font.lfHeight = font.lfHeight < 0 ? -height : height;

    const LabelMetrics plain;
    const HDC dc = DeviceContextOf(device);
    const LabelStyle style(dc, font);
    DrawSignpost(dc, vertex, FormatDistance({}, length),
                 {{scaled(plain.padding.cx), scaled(plain.padding.cy)}, scaled(plain.gap), scaled(plain.radius)});
}

HCURSOR MeasureLabelPainter::GetCursor(double total, double segment) {
    std::wstring text = FormatDistance(L"Всего=", total) + L"\n" + FormatDistance(L"Сегмент=", segment);
    if (text == m_cursorText)
        return m_cursor;
    if (const HCURSOR old = std::exchange(m_cursor, CreateLengthCursor(text)))
        DestroyCursor(old);
    m_cursorText = std::move(text);
    return m_cursor;
}

HCURSOR MeasureLabelPainter::CreateLengthCursor(const std::wstring& text) const {
    constexpr SIZE kPadding{10, 5};
    constexpr int kCorner = 10;
    constexpr std::uint32_t kUnpainted = 0x00FF00FF, kOpaque = 0xFF000000;
    MemoryBitmap picture;
    if (!m_pointer || !picture.Create(nullptr, 1, 1))
        return nullptr;
    const SIZE size = [&] {
        const LabelStyle style(picture.GetDC(), m_font);
        return MeasureText(picture.GetDC(), text);
    }();
    const int left = m_pointer->GetWidth() + 1;
    RECT box{left, 1, left + size.cx + 2 * kPadding.cx, 1 + size.cy + 2 * kPadding.cy};
    if (!picture.Create(nullptr, box.right, std::max(box.bottom, m_pointer->GetHeight())))
        return nullptr;

    std::ranges::fill(picture.GetPixels(), kUnpainted);
    const LabelStyle style(picture.GetDC(), m_font);
    RoundRect(picture.GetDC(), box.left, box.top, box.right, box.bottom, kCorner, kCorner);
    InflateRect(&box, -kPadding.cx, -kPadding.cy);
    DrawTextW(picture.GetDC(), text.c_str(), -1, &box, DT_NOCLIP);
    for (std::uint32_t& pixel : picture.GetPixels())
        pixel = pixel == kUnpainted ? 0 : pixel | kOpaque;
    CopyPixels(*m_pointer, picture);

    const ICONINFO cursor{FALSE, 0, 0, nullptr, picture.GetBitmap()};
    return CreateIconIndirect(&cursor);
}

} // namespace jqMap
