#include "platform/drawing/DeviceContexts.h"

#include "platform/PluginCalls.h"
#include "platform/Rect.h"
#include "platform/drawing/BatchShapes.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/context/DeviceContext.h"

#include <atomic>
#include <cmath>

using namespace Platform;

namespace {

constexpr int kScreenDotsPerInch = 96;
constexpr double kMillimetresPerInch = 25.4;

constinit std::atomic<SIZE> screenSize{SIZE{1920, 1080}};
constinit std::atomic<Fineness> screenFineness{Fineness()};

SIZE SizeInPixels(const DeviceContext& context) {
    return context.page ? SIZE{Width(context.page->printable), Height(context.page->printable)} : screenSize.load();
}

BOOL SetPoint(HDC dc, POINT DrawingState::*field, POINT point, POINT* previous) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    const POINT replaced = std::exchange(context->state.*field, point);
    if (previous)
        *previous = replaced;
    if (context->IsScaled())
        context->UpdateTarget();
    return TRUE;
}

BOOL MovePoint(HDC dc, POINT DrawingState::*field, Point by, POINT* previous) {
    const Point moved = Widen(ReadState(dc, field)) + by;
    return SetPoint(dc, field, {Narrow(moved.x), Narrow(moved.y)}, previous);
}

BOOL SetExtent(HDC dc, SIZE DrawingState::*field, SIZE extent, SIZE* previous) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    if (extent.cx <= 0 || extent.cy <= 0)
        return Refuse(ERROR_INVALID_PARAMETER);

    if (previous)
        *previous = context->state.*field;
    if (context->state.mapMode == MM_ANISOTROPIC)
        context->state.*field = extent;
    context->UpdateTarget();
    return TRUE;
}

int SetMode(HDC dc, int DrawingState::*field, int mode, int first, int last) {
    return mode >= first && mode <= last ? ExchangeState(dc, field, mode) : Refuse(ERROR_INVALID_PARAMETER);
}

} // namespace

HDC Platform::CreateSurfaceDC(std::shared_ptr<Surface> surface, POINT origin, Region visible) {
    DeviceContext context;
    context.Attach(std::move(surface), origin, std::move(visible));
    return AddObject<HDC>(std::move(context));
}

void Platform::RetargetSurfaceDC(HDC dc, std::shared_ptr<Surface> surface, POINT origin, Region visible) {
    if (DeviceContext* context = FindContext(dc))
        context->Attach(std::move(surface), origin, std::move(visible));
}

void Platform::SetScreenSize(SIZE size) {
    screenSize = size;
}

void Platform::SetScreenFineness(Fineness fineness) {
    screenFineness = fineness;
}

Fineness Platform::ScreenFineness() {
    return screenFineness;
}

Fineness Platform::FinenessOf(HDC dc) {
    const DeviceContext* context = FindContext(dc);
    return context ? context->FinenessOfBitmaps() : Fineness();
}

void Platform::SetFinenessOfStrokes(HDC dc, Fineness fineness) {
    if (DeviceContext* context = FindContext(dc))
        context->finenessOfStrokes = fineness;
}

HDC CreateCompatibleDC(HDC reference) {
    DeviceContext context;
    if (reference) {
        const DeviceContext* model = FindContext(reference);
        if (!model)
            return nullptr;
        context.page = model->page;
    }
    return AddObject<HDC>(std::move(context));
}

BOOL DeleteDC(HDC dc) {
    return FindContext(dc) && RemoveObject(dc);
}

int SaveDC(HDC dc) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return 0;
    context->savedStates.push_back(context->state);
    return static_cast<int>(context->savedStates.size());
}

BOOL RestoreDC(HDC dc, int level) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    auto& saved = context->savedStates;
    const std::ptrdiff_t index = level < 0 ? std::ssize(saved) + level : level - 1;
    if (index < 0 || index >= std::ssize(saved))
        return Refuse(ERROR_INVALID_PARAMETER);
    context->state = std::move(saved[index]);
    saved.resize(index);
    context->UpdateTarget();
    return TRUE;
}

void BatchShapes(HDC dc, bool on) {
    if (DeviceContext* context = FindContext(dc))
        context->BatchShapes(on);
}

BOOL GdiFlush() {
    return TRUE;
}

int GetDeviceCaps(HDC dc, int index) {
    const DeviceContext* context = FindContext(dc);
    if (!context)
        return 0;
    const int dotsPerInch = context->page ? context->page->dotsPerInch : kScreenDotsPerInch;
    const SIZE pixels = SizeInPixels(*context);
    const auto millimetres = [&](LONG length) { return length * kMillimetresPerInch / dotsPerInch; };
    const PrinterPage page = context->page.value_or(PrinterPage{});
    switch (index) {
    case HORZSIZE: return static_cast<int>(std::lround(millimetres(pixels.cx)));
    case VERTSIZE: return static_cast<int>(std::lround(millimetres(pixels.cy)));
    case HORZRES: return pixels.cx;
    case VERTRES: return pixels.cy;
    case BITSPIXEL: return 32;
    case PLANES: return 1;
    case LOGPIXELSX:
    case LOGPIXELSY: return dotsPerInch;
    case PHYSICALWIDTH: return page.sheet.cx;
    case PHYSICALHEIGHT: return page.sheet.cy;
    case PHYSICALOFFSETX: return page.printable.left;
    case PHYSICALOFFSETY: return page.printable.top;
    default: return Refuse(ERROR_INVALID_PARAMETER);
    }
}

int GetMapMode(HDC dc) {
    return ReadState(dc, &DrawingState::mapMode);
}

int SetMapMode(HDC dc, int mode) {
    if (mode != MM_TEXT && mode != MM_ANISOTROPIC)
        return Refuse(ERROR_INVALID_PARAMETER);
    if (mode == MM_TEXT) {
        SetWindowExtEx(dc, 1, 1, nullptr);
        SetViewportExtEx(dc, 1, 1, nullptr);
    }
    return ExchangeState(dc, &DrawingState::mapMode, mode);
}

BOOL SetWindowExtEx(HDC dc, int width, int height, SIZE* previous) {
    return SetExtent(dc, &DrawingState::windowExtent, {width, height}, previous);
}

BOOL SetViewportExtEx(HDC dc, int width, int height, SIZE* previous) {
    return SetExtent(dc, &DrawingState::viewportExtent, {width, height}, previous);
}

BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* previous) {
    return SetPoint(dc, &DrawingState::windowOrigin, {x, y}, previous);
}

BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* previous) {
    return SetPoint(dc, &DrawingState::viewportOrigin, {x, y}, previous);
}

BOOL OffsetViewportOrgEx(HDC dc, int dx, int dy, POINT* previous) {
    return MovePoint(dc, &DrawingState::viewportOrigin, {dx, dy}, previous);
}

BOOL GetViewportOrgEx(HDC dc, POINT* origin) {
    return OffsetViewportOrgEx(dc, 0, 0, origin);
}

BOOL SetBrushOrgEx(HDC dc, int x, int y, POINT* previous) {
    return SetPoint(dc, &DrawingState::brushOrigin, {x, y}, previous);
}

BOOL MoveToEx(HDC dc, int x, int y, POINT* previous) {
    return SetPoint(dc, &DrawingState::position, {x, y}, previous);
}

COLORREF SetTextColor(HDC dc, COLORREF colour) {
    return ExchangeState(dc, &DrawingState::textColour, colour, CLR_INVALID);
}

COLORREF GetTextColor(HDC dc) {
    return ReadState(dc, &DrawingState::textColour, CLR_INVALID);
}

COLORREF SetBkColor(HDC dc, COLORREF colour) {
    return ExchangeState(dc, &DrawingState::backgroundColour, colour, CLR_INVALID);
}

COLORREF GetBkColor(HDC dc) {
    return ReadState(dc, &DrawingState::backgroundColour, CLR_INVALID);
}

int SetBkMode(HDC dc, int mode) {
    return SetMode(dc, &DrawingState::backgroundMode, mode, TRANSPARENT, OPAQUE);
}

int GetBkMode(HDC dc) {
    return ReadState(dc, &DrawingState::backgroundMode);
}

int SetROP2(HDC dc, int mode) {
    return SetMode(dc, &DrawingState::mix, mode, R2_BLACK, R2_WHITE);
}

int GetROP2(HDC dc) {
    return ReadState(dc, &DrawingState::mix);
}

int SetPolyFillMode(HDC dc, int mode) {
    return SetMode(dc, &DrawingState::fillMode, mode, ALTERNATE, WINDING);
}

int SetStretchBltMode(HDC dc, int mode) {
    return SetMode(dc, &DrawingState::stretchMode, mode, COLORONCOLOR, HALFTONE);
}
