#include "platform/drawing/Objects.h"

#include "platform/drawing/context/DeviceContext.h"
#include "platform/drawing/raster/Blending.h"

#include <array>
#include <cstring>
#include <string_view>

using namespace Platform;

namespace {

constexpr int kHatchCount = HS_DIAGCROSS + 1;

HGDIOBJ MakeStock(HGDIOBJ handle) {
    LookUpObject(handle)->isStock = true;
    return handle;
}

HFONT MakeFont(std::wstring_view face, int height, int weight) {
    LOGFONTW font{.lfHeight = height, .lfWeight = weight, .lfCharSet = DEFAULT_CHARSET};
    face.copy(font.lfFaceName, LF_FACESIZE - 1);
    return CreateFontIndirectW(&font);
}

auto MakeStockObjects() {
    std::array<HGDIOBJ, DEFAULT_GUI_FONT + 1> objects{};
    objects[WHITE_BRUSH] = MakeStock(CreateSolidBrush(RGB(255, 255, 255)));
    objects[LTGRAY_BRUSH] = MakeStock(CreateSolidBrush(RGB(192, 192, 192)));
    objects[GRAY_BRUSH] = MakeStock(CreateSolidBrush(RGB(128, 128, 128)));
    objects[DKGRAY_BRUSH] = MakeStock(CreateSolidBrush(RGB(64, 64, 64)));
    objects[BLACK_BRUSH] = MakeStock(CreateSolidBrush(RGB(0, 0, 0)));
    objects[NULL_BRUSH] = MakeStock(AddObject<HBRUSH>(Brush{{BS_NULL}}));
    objects[WHITE_PEN] = MakeStock(CreatePen(PS_SOLID, 0, RGB(255, 255, 255)));
    objects[BLACK_PEN] = MakeStock(CreatePen(PS_SOLID, 0, RGB(0, 0, 0)));
    objects[NULL_PEN] = MakeStock(CreatePen(PS_NULL, 0, RGB(0, 0, 0)));
    objects[SYSTEM_FONT] = MakeStock(MakeFont(L"System", 16, FW_BOLD));
    objects[DEFAULT_GUI_FONT] = MakeStock(MakeFont(L"MS Shell Dlg", -11, FW_NORMAL));
    return objects;
}

template <class Value>
HGDIOBJ Replace(Selected<Value>& selected, HGDIOBJ handle, const Value& value) {
    selected.value = value;
    return std::exchange(selected.handle, handle);
}

template <class Description>
int Describe(const Description& description, int size, void* buffer) {
    if (buffer && size < static_cast<int>(sizeof description))
        return Refuse(ERROR_INVALID_PARAMETER);
    if (buffer)
        std::memcpy(buffer, &description, sizeof description);
    return sizeof description;
}

BITMAP DescriptionOf(const Bitmap& bitmap) {
    Surface& pixels = *bitmap.pixels;
    const WORD depth = bitmap.kind == Bitmap::Kind::Monochrome ? 1 : 32;
    void* bits = bitmap.kind == Bitmap::Kind::Section ? pixels.Memory() : nullptr;
    const SIZE size = pixels.SizeInUnits();
    return {0, size.cx, size.cy, (size.cx * depth + 15) / 16 * 2, 1, depth, bits};
}

} // namespace

std::shared_ptr<Surface> Platform::MakeHatch(int hatch, Fineness fineness) {
    constexpr int kSide = 8, kRow = 3, kColumn = 4;
    auto tile = std::make_shared<Surface>(Surface::OfUnits({kSide, kSide}, fineness));
    const int side = tile->Width(), width = fineness.LineWidth(1);
    const auto isLine = [&](std::int64_t distance) { return (distance + side) % side < width; };
    ChangePixels(*tile, [&](Pixel, int x, int y) {
        const bool level = isLine(y - fineness.ToPixels(kRow)), upright = isLine(x - fineness.ToPixels(kColumn));
        const bool falling = isLine(x - y), rising = isLine(x + y + width);
        const bool lines[kHatchCount] = {level, upright, falling, rising, level || upright, falling || rising};
        return lines[hatch] ? 0 : kColourBits;
    });
    return tile;
}

HBITMAP Platform::StockBitmap() {
    static const HGDIOBJ bitmap = MakeStock(CreateBitmap(1, 1, 1, 1, nullptr));
    return static_cast<HBITMAP>(bitmap);
}

HPEN CreatePen(int style, int width, COLORREF colour) {
    const UINT knownStyle = style >= PS_SOLID && style <= PS_INSIDEFRAME ? style : PS_SOLID;
    return AddObject<HPEN>(LOGPEN{knownStyle, {std::abs(Narrow(width)), 0}, colour});
}

HPEN CreatePenIndirect(const LOGPEN* pen) {
    return CreatePen(static_cast<int>(pen->lopnStyle), pen->lopnWidth.x, pen->lopnColor);
}

HBRUSH CreateSolidBrush(COLORREF colour) {
    return AddObject<HBRUSH>(Brush{{BS_SOLID, colour}});
}

HBRUSH CreateHatchBrush(int hatch, COLORREF colour) {
    if (hatch < 0 || hatch >= kHatchCount)
        return Refuse<HBRUSH>(ERROR_INVALID_PARAMETER);
    return AddObject<HBRUSH>(Brush{{BS_HATCHED, colour, hatch}, {MakeHatch(hatch, {}), Bitmap::Kind::Monochrome}});
}

HBRUSH CreatePatternBrush(HBITMAP bitmap) {
    const Bitmap* source = FindObject<Bitmap>(bitmap);
    if (!source)
        return nullptr;
    const Bitmap copy{std::make_shared<Surface>(source->pixels->Copy(source->pixels->Bounds())), source->kind};
    return AddObject<HBRUSH>(Brush{{BS_PATTERN, 0, reinterpret_cast<LONG_PTR>(bitmap)}, copy});
}

HBRUSH CreateBrushIndirect(const LOGBRUSH* brush) {
    switch (brush->lbStyle) {
    case BS_SOLID: return CreateSolidBrush(brush->lbColor);
    case BS_NULL: return static_cast<HBRUSH>(GetStockObject(NULL_BRUSH));
    case BS_HATCHED: return CreateHatchBrush(Narrow(brush->lbHatch), brush->lbColor);
    case BS_PATTERN: return CreatePatternBrush(reinterpret_cast<HBITMAP>(brush->lbHatch));
    default: return Refuse<HBRUSH>(ERROR_INVALID_PARAMETER);
    }
}

HGDIOBJ GetStockObject(int number) {
    static const auto objects = MakeStockObjects();
    return number >= 0 && number < std::ssize(objects) ? objects[number] : nullptr;
}

HGDIOBJ SelectObject(HDC dc, HGDIOBJ handle) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return nullptr;
    DrawingObject* object = LookUpObject(handle);
    if (const auto* pen = ValueOf<LOGPEN>(object))
        return Replace(context->state.pen, handle, *pen);
    if (const auto* brush = ValueOf<Brush>(object))
        return Replace(context->state.brush, handle, *brush);
    if (const auto* font = ValueOf<LOGFONTW>(object))
        return Replace(context->state.font, handle, *font);
    const auto* bitmap = ValueOf<Bitmap>(object);
    if (!bitmap || !context->IsMemory())
        return Refuse<HGDIOBJ>(ERROR_INVALID_HANDLE);
    const HGDIOBJ previous = Replace(context->state.bitmap, handle, *bitmap);
    context->UpdateTarget();
    return previous;
}

BOOL DeleteObject(HGDIOBJ object) {
    return RemoveObject(object) || Refuse(ERROR_INVALID_HANDLE);
}

HGDIOBJ GetCurrentObject(HDC dc, UINT type) {
    const DeviceContext* context = FindContext(dc);
    if (!context)
        return nullptr;
    switch (type) {
    case OBJ_PEN: return context->state.pen.handle;
    case OBJ_BRUSH: return context->state.brush.handle;
    case OBJ_FONT: return context->state.font.handle;
    case OBJ_BITMAP: return context->state.bitmap.handle;
    default: return Refuse<HGDIOBJ>(ERROR_INVALID_PARAMETER);
    }
}

int GetObjectW(HGDIOBJ handle, int size, void* buffer) {
    DrawingObject* object = LookUpObject(handle);
    if (const auto* pen = ValueOf<LOGPEN>(object))
        return Describe(*pen, size, buffer);
    if (const auto* brush = ValueOf<Brush>(object))
        return Describe(brush->description, size, buffer);
    if (const auto* font = ValueOf<LOGFONTW>(object))
        return Describe(*font, size, buffer);
    if (const auto* bitmap = ValueOf<Bitmap>(object))
        return Describe(DescriptionOf(*bitmap), size, buffer);
    return Refuse(ERROR_INVALID_HANDLE);
}
