#include "map/engine/device/JQMapDevice.h"

#include "core/drawing/DcStateGuard.h"
#include "map/engine/device/GdiObject.h"
#include "platform/Rect.h"
#include "platform/drawing/BatchShapes.h"
#include "platform/system/Errors.h"

#include <stdexcept>

namespace jqMap {
namespace {

/// Fewer take more memory, more take longer: each is drawn with all that reaches into it.
constexpr int kSmoothBands = 4;

/// The rows of a picture in so many parts.
std::vector<RECT> BandsOf(SIZE size, int count) {
    const int height = (size.cy + count - 1) / count;
    std::vector<RECT> bands;
    for (int top = 0; top < size.cy; top += height)
        bands.push_back({0, top, size.cx, std::min<int>(top + height, size.cy)});
    return bands;
}

} // namespace

JQMapDevice::JQMapDevice(HDC reference, const IJQMapProject* project, const RECT& rect)
    : JQMapDevice(reference, MapSpace::Of(*project), rect) {}

JQMapDevice::JQMapDevice(HDC reference, const MapSpace& space, const RECT& rect) : JQTransformationDevice(space, rect) {
    SetPixelsPerMillimetre(GetPixelsPerMillimetre(reference));
    if (!reference)
        return;
    m_dc = CreateCompatibleDC(nullptr);
    m_stockBitmap = GetCurrentObject(m_dc, OBJ_BITMAP);
}

JQMapDevice::~JQMapDevice() {
    if (!m_dc)
        return;
    SelectObject(m_dc, m_stockBitmap);
    DeleteDC(m_dc);
}

void JQMapDevice::DrawWaitingShapes() const {
    BatchShapes(m_dc, !m_pass.IsNone());
}

void* JQMapDevice::GetBits() const {
    DrawWaitingShapes();
    return (m_pass.smooth ? m_smoothBitmap : m_bitmap).GetBits();
}

void JQMapDevice::SetDeviceRect(const RECT& rect) {
    const Oversampling oversampling = GetOversampling();
    SetOversampling({});
    JQTransformationDevice::SetDeviceRect(rect);
    SetOversampling(oversampling);
}

double JQMapDevice::GetSymbolScaleFactor(const SymbolScale& scale) const {
    SymbolScale shown = scale;
    if (shown.scale == 0 && shown.reference != 0)
        shown.scale = m_transform.GetScale();
    return JQTransformationDevice::GetSymbolScaleFactor(shown) * GetOversampling().Times();
}

void JQMapDevice::ScalePointByDpi(POINT& result, const POINT& point) {
    JQTransformationDevice::ScalePointByDpi(result, point);
    const double times = GetOversampling().Times();
    result = {ToCoordinate(result.x * times), ToCoordinate(result.y * times)};
}

void JQMapDevice::ScalePoints(POINT* points, std::size_t count, const SymbolScale* scale) const {
    JQTransformationDevice::ScalePoints(points, count, scale);
    if (m_dc && GetMapMode(m_dc) == MM_TEXT)
        for (POINT& point : std::span(points, count))
            point.y = -point.y;
}

int JQMapDevice::ToDevicePixels(int tenths) const {
    return static_cast<int>(JQTransformationDevice::ToDevicePixels(tenths) * GetOversampling().Times());
}

int JQMapDevice::FromDevicePixels(int pixels) const {
    return static_cast<int>(JQTransformationDevice::FromDevicePixels(pixels) / GetOversampling().Times());
}

void JQMapDevice::SetOversampling(const Oversampling& oversampling) {
    if (GetOversampling() == oversampling)
        return;
    m_transform.SetOversampling(oversampling);
    RECT rect;
    JQInfoDevice::SetDeviceRect(m_transform.GetDeviceRect(rect));
}

void JQMapDevice::ProvideBitmap(DibSection& bitmap, SIZE size, const char* noMemory, const char* failure) {
    if (bitmap.GetSize() != size && !bitmap.Create(size))
        throw std::runtime_error(GetLastError() == ERROR_NOT_ENOUGH_MEMORY ? noMemory : failure);
}

void JQMapDevice::ProvideSmoothBitmap(SIZE size) {
    ProvideBitmap(m_smoothBitmap, size, "Insufficient memory for map antialiasing bitmap",
                  "Failed map antialiasing bitmap creation");
}

void JQMapDevice::Clear(const GeoRect* area, COLORREF colour) {
    if (!m_dc)
        return;
    GeoRect clip;
    m_transform.PrepareClip(clip, area);
    BatchShapes(m_dc, false);
    SelectObject(m_dc, m_stockBitmap);
    m_pass = {};
    m_groundPass = {};
    m_finished = false;
    RECT rect;
    if (IsRectEmpty(&m_transform.GetDeviceRect(rect)))
        return m_bitmap.Release();

    const int reduction = GetOversampling().smooth ? 2 : 1;
    ProvideBitmap(m_bitmap, {rect.right / reduction, rect.bottom / reduction}, "Insufficient memory for map bitmap",
                  "Failed map bitmap creation");
    if (GetOversampling().smooth)
        ProvideSmoothBitmap({rect.right, rect.bottom});
    m_pass = GetOversampling();
    m_groundPass = BeginGround(colour);
    const HBITMAP canvas = (m_pass.smooth ? m_smoothBitmap : m_bitmap).GetHandle();
    // While the map is drawn, coordinates are the bitmap's pixels.
    Platform::SetFineness(canvas, {});
    Platform::SetFinenessOfStrokes(m_dc, m_pass.fineness);
    SelectObject(m_dc, canvas);
    DrawWaitingShapes();
    for (const RECT& part : m_groundPass.newParts)
        FillBackground(part);
}

JQMapDevice::GroundPass JQMapDevice::BeginGround(COLORREF background) {
    const Look look{m_transform.GetResolution(), m_pass.fineness, m_bitmap.GetSize(), background};
    const bool hasOnlyMoved = std::exchange(m_look, look) == look && m_groundMode == Ground::Moving;
    const KeptGround last = std::exchange(m_ground, {});
    const PixelOrigin origin = m_transform.GetOrigin();
    GroundPass pass{.isSmooth = m_groundMode == Ground::Smooth};
    pass.isKept = hasOnlyMoved || pass.isSmooth;
    if (hasOnlyMoved && last.Shows(m_bitmap, origin)) {
        pass.shown = last;
        pass.way = last.GetWay(origin);
        pass.isSmooth = last.isSmooth;
        pass.newParts = pass.shown.PutInto(m_bitmap, origin);
    } else {
        const DibSection& canvas = m_pass.smooth ? m_smoothBitmap : m_bitmap;
        pass.newParts = BandsOf(canvas.GetSize(), pass.isSmooth ? kSmoothBands : 1);
    }
    // Smooth grounds follow each other, and their hatches stay in place on the map.
    if (pass.isSmooth)
        pass.way = {static_cast<LONG>(origin.x), static_cast<LONG>(origin.y)};
    return pass;
}

void JQMapDevice::FillBackground(const RECT& part) {
    const GdiObject brush(CreateSolidBrush(m_look->background));
    FillRect(m_dc, &part, static_cast<HBRUSH>(brush.get()));
}

/// While it lives, only a part of the canvas is drawn on: on the smooth bitmap, if the ground is smooth.
class JQMapDevice::PartialDrawing {
public:
    PartialDrawing(JQMapDevice& device, const RECT& part)
        : m_device(device), m_pass(device.m_pass), m_state(device.m_dc) {
        const HDC dc = device.m_dc;
        const auto& [shown, newParts, way, isSmooth, isKept] = device.m_groundPass;
        POINT corner{}; // of the canvas, among the pixels that are drawn
        if (isSmooth) {
            device.m_pass.smooth = true;
            device.SetOversampling(device.m_pass);
            SelectObject(dc, device.m_smoothBitmap.GetHandle());
            corner = {2 * part.left, 2 * part.top};
            SetViewportOrgEx(dc, -corner.x, -corner.y, nullptr);
        }
        const int times = isSmooth ? 2 : 1;
        const RECT drawn{part.left * times, part.top * times, part.right * times, part.bottom * times};
        IntersectClipRect(dc, drawn.left, drawn.top, drawn.right, drawn.bottom);
        // Hatches go on where they are cut.
        SetBrushOrgEx(dc, way.x * times - corner.x, way.y * times - corner.y, nullptr);
        device.m_transform.ShowOnly(&drawn);
        if (isSmooth)
            device.FillBackground(drawn);
    }
    PartialDrawing(const PartialDrawing&) = delete;
    PartialDrawing& operator=(const PartialDrawing&) = delete;
    ~PartialDrawing() {
        m_device.DrawWaitingShapes();
        m_device.m_transform.ShowOnly(nullptr);
        m_device.m_pass = m_pass;
        m_device.SetOversampling(m_pass);
    }

private:
    JQMapDevice& m_device;
    const Oversampling m_pass;
    const DcStateGuard m_state;
};

void JQMapDevice::DrawGround(const std::function<bool()>& draw) {
    const auto& [shown, newParts, way, isSmooth, isKept] = m_groundPass;
    const bool isDrawnAtOnce = shown.IsEmpty() && !isSmooth;
    const bool isWhole =
        isDrawnAtOnce ? draw() : std::ranges::all_of(newParts, [&](const RECT& part) { return DrawPart(part, draw); });
    DrawWaitingShapes();
    if (isWhole && isKept)
        KeepDrawnGround();
}

bool JQMapDevice::DrawPart(const RECT& part, const std::function<bool()>& draw) {
    DrawWaitingShapes();
    if (m_groundPass.isSmooth)
        ProvideSmoothBitmap({2 * Width(part), 2 * Height(part)});
    bool isWhole = false;
    {
        const PartialDrawing partial(*this, part);
        isWhole = draw();
    }
    if (m_groundPass.isSmooth)
        m_bitmap.ReduceFrom(m_smoothBitmap, {part.left, part.top});
    return isWhole;
}

void JQMapDevice::KeepDrawnGround() {
    const PixelOrigin origin = m_transform.GetOrigin();
    const SIZE size = m_bitmap.GetSize();
    KeptGround ground = m_groundPass.shown;
    if (!ground.IsEmpty())
        for (const RECT& part : m_groundPass.newParts)
            ground.Keep(m_bitmap, origin, part);
    else if (m_groundBitmap.GetSize() == size || m_groundBitmap.Create(size))
        ground.Keep(m_bitmap, origin, m_groundBitmap);
    ground.isSmooth = m_groundPass.isSmooth;
    m_ground = ground;
}

void JQMapDevice::ReleaseSpareMemory() {
    m_smoothBitmap.Release();
    // The next movement begins with a smooth ground.
    if (!m_ground.isSmooth) {
        m_ground.Forget();
        m_groundBitmap.Release();
    }
}

void JQMapDevice::EndDraw() {
    if (std::exchange(m_finished, true))
        return;
    if (const Oversampling pass = std::exchange(m_pass, {}); !pass.IsNone()) {
        BatchShapes(m_dc, false);
        if (pass.smooth)
            m_bitmap.ReduceFrom(m_smoothBitmap, {});
        Platform::SetFineness(m_bitmap.GetHandle(), pass.fineness);
        Platform::SetFinenessOfStrokes(m_dc, {});
        SelectObject(m_dc, m_bitmap.GetHandle());
    }
    SetOversampling({});
}

void JQMapDevice::BlitFrom(const MemoryBitmap& source) {
    BitBlt(m_dc, 0, 0, source.GetWidth(), source.GetHeight(), source.GetDC(), 0, 0, SRCCOPY);
}

void JQMapDevice::CopyTo(MemoryBitmap& target) const {
    RECT rect;
    GetPixelRect(rect);
    if (target.Create(m_dc, rect.right, rect.bottom, Platform::FinenessOf(m_dc)))
        BitBlt(target.GetDC(), 0, 0, rect.right, rect.bottom, m_dc, 0, 0, SRCCOPY);
}

} // namespace jqMap
