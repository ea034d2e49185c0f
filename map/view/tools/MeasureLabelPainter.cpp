#include "map/view/tools/MeasureLabelPainter.h"

#include "core/drawing/DcStateGuard.h"
#include "core/drawing/OwnedDC.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/device/JQResourceManager.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/device/MemoryBitmap.h"
#include "map/view/IJQMapView.h"
#include "map/view/tools/ToolResources.h"
#include "platform/Rect.h"
#include "platform/drawing/WinImage.h"
#include "platform/windows/Cursors.h"

#include <functional>
#include <vector>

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

/// Draws on a clear picture: what differs between a black and a white ground shows through. The alpha of the result is
/// how far each pixel is covered.
void DrawOnNothing(MemoryBitmap& picture, const std::function<void(HDC)>& draw) {
    constexpr std::uint32_t kBlack = 0, kWhite = 0xFFFFFF;
    const std::span<std::uint32_t> pixels = picture.GetPixels();
    std::ranges::fill(pixels, kWhite);
    draw(picture.GetDC());
    const std::vector<std::uint32_t> onWhite(pixels.begin(), pixels.end());
    std::ranges::fill(pixels, kBlack);
    draw(picture.GetDC());
    std::ranges::transform(pixels, onWhite, pixels.begin(), [](std::uint32_t black, std::uint32_t white) {
        constexpr int kGreen = 8, kFull = 0xFF;
        const auto channel = [](std::uint32_t pixel, int shift) { return static_cast<int>(pixel >> shift & kFull); };
        const int alpha = std::clamp(kFull - channel(white, kGreen) + channel(black, kGreen), 0, kFull);
        std::uint32_t result = static_cast<std::uint32_t>(alpha) << 24;
        for (int shift = 0; alpha > 0 && shift < 24; shift += 8)
            result |= static_cast<std::uint32_t>(std::min(channel(black, shift) * kFull / alpha, kFull)) << shift;
        return result;
    });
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
    const OwnedDC screen(CreateCompatibleDC(nullptr));
    if (!m_pointer || !screen)
        return nullptr;
    const SIZE size = [&] {
        const LabelStyle style(screen.get(), m_font);
        return MeasureText(screen.get(), text);
    }();
    const int left = m_pointer->GetWidth() + 1;
    const RECT box{left, 1, left + size.cx + 2 * kPadding.cx, 1 + size.cy + 2 * kPadding.cy};
    const SIZE whole{box.right, std::max<LONG>(box.bottom, m_pointer->GetHeight())};
    MemoryBitmap picture;
    if (!picture.Create(nullptr, whole.cx, whole.cy, Platform::FinenessOf(screen.get())))
        return nullptr;

    DrawOnNothing(picture, [&](HDC dc) {
        const LabelStyle style(dc, m_font);
        RoundRect(dc, box.left, box.top, box.right, box.bottom, kCorner, kCorner);
        RECT place = box;
        InflateRect(&place, -kPadding.cx, -kPadding.cy);
        DrawTextW(dc, text.c_str(), -1, &place, DT_NOCLIP);
        m_pointer->GetImage()->draw(dc, {0, 0, m_pointer->GetWidth(), m_pointer->GetHeight()});
    });
    const ICONINFO cursor{FALSE, 0, 0, nullptr, picture.GetBitmap()};
    return CreateIconIndirect(&cursor);
}

} // namespace jqMap
