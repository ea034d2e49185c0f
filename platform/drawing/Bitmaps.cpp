#include "platform/drawing/Bitmaps.h"

#include "platform/PluginCalls.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/context/DeviceContext.h"
#include "platform/drawing/context/DibFormat.h"
#include "platform/drawing/raster/Blending.h"
#include "platform/drawing/raster/Transfer.h"
#include "platform/programs/Resources.h"

#include <cstring>

using namespace Platform;

namespace {

constexpr WORD kColourDepth = 32;

/// Makes a bitmap and lets `fill(surface)` set its pixels.
template <class Fill>
HBITMAP NewBitmap(SIZE size, Bitmap::Kind kind, Surface::RowOrder order, Fill fill, Fineness fineness = {}) {
    if (size.cx < 0 || size.cy < 0)
        return Refuse<HBITMAP>(ERROR_INVALID_PARAMETER);
    try {
        const bool empty = size.cx == 0 || size.cy == 0;
        auto pixels = std::make_shared<Surface>(Surface::OfUnits(empty ? SIZE{1, 1} : size, fineness, order));
        if (!empty)
            fill(*pixels);
        return AddObject<HBITMAP>(Bitmap{std::move(pixels), kind});
    } catch (const std::bad_alloc&) {
        return Refuse<HBITMAP>(ERROR_NOT_ENOUGH_MEMORY);
    }
}

SIZE SizeOf(const BITMAPINFOHEADER& header) {
    return {header.biWidth, std::abs(Narrow(header.biHeight))};
}

void ReadMonochromeRows(const BYTE* bits, Surface& surface) {
    const std::size_t rowBytes = (surface.Width() + 15) / 16 * 2;
    ChangePixels(surface,
                 [=](Pixel, int x, int y) { return bits[y * rowBytes + x / 8] & 0x80 >> x % 8 ? kColourBits : 0; });
}

BITMAPINFOHEADER HeaderOf(const Bitmap& bitmap) {
    const WORD depth = bitmap.kind == Bitmap::Kind::Monochrome ? 1 : kColourDepth;
    const SIZE size = bitmap.pixels->SizeInUnits();
    return {sizeof(BITMAPINFOHEADER), size.cx, size.cy, 1, depth, BI_RGB};
}

} // namespace

std::shared_ptr<Surface> Platform::FindBitmapSurface(HBITMAP handle) {
    const Bitmap* bitmap = FindObject<Bitmap>(handle);
    return bitmap ? bitmap->pixels : nullptr;
}

void Platform::SetFineness(HBITMAP bitmap, Fineness fineness) {
    if (const auto surface = FindBitmapSurface(bitmap))
        surface->fineness = fineness;
}

HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height) {
    const DeviceContext* context = FindContext(dc);
    return context ? NewBitmap(
                         {width, height}, Bitmap::Kind::Colour, Surface::RowOrder::TopDown, [](Surface&) {},
                         context->FinenessOfBitmaps())
                   : nullptr;
}

HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits) {
    if (planes != 1 || (bitsPerPixel != 1 && bitsPerPixel != kColourDepth))
        return Refuse<HBITMAP>(ERROR_NOT_SUPPORTED);
    const auto kind = bitsPerPixel == 1 ? Bitmap::Kind::Monochrome : Bitmap::Kind::Colour;
    return NewBitmap({width, height}, kind, Surface::RowOrder::TopDown, [=](Surface& surface) {
        if (bits && bitsPerPixel == 1)
            ReadMonochromeRows(static_cast<const BYTE*>(bits), surface);
        else if (bits)
            std::memcpy(surface.Memory(), bits, sizeof(Pixel) * width * height);
    });
}

HBITMAP CreateDIBSection(HDC, const BITMAPINFO* info, UINT usage, void** bits, HANDLE section, DWORD) {
    if (bits)
        *bits = nullptr;
    if (!info || usage != DIB_RGB_COLORS || info->bmiHeader.biWidth == 0 || info->bmiHeader.biHeight == 0)
        return Refuse<HBITMAP>(ERROR_INVALID_PARAMETER);
    const BITMAPINFOHEADER& header = info->bmiHeader;
    if (section || header.biBitCount != kColourDepth || header.biCompression != BI_RGB)
        return Refuse<HBITMAP>(ERROR_NOT_SUPPORTED);
    const auto order = header.biHeight > 0 ? Surface::RowOrder::BottomUp : Surface::RowOrder::TopDown;
    const HBITMAP bitmap = NewBitmap(SizeOf(header), Bitmap::Kind::Section, order, [](Surface&) {});
    if (bitmap && bits)
        *bits = FindBitmapSurface(bitmap)->Memory();
    return bitmap;
}

HBITMAP CreateDIBitmap(HDC, const BITMAPINFOHEADER* header, DWORD init, const void* bits, const BITMAPINFO* info,
                       UINT usage) {
    const auto format = init & CBM_INIT ? DibFormat::From(info, usage) : std::nullopt;
    if (!header || (init & CBM_INIT && !format))
        return Refuse<HBITMAP>(ERROR_INVALID_PARAMETER);
    return NewBitmap(SizeOf(*header), Bitmap::Kind::Colour, Surface::RowOrder::TopDown, [&](Surface& surface) {
        if (format)
            format->Read(bits, 0, format->Height(), surface);
    });
}

int SetDIBits(HDC, HBITMAP bitmap, UINT firstRow, UINT rows, const void* bits, const BITMAPINFO* info, UINT usage) {
    const auto surface = FindBitmapSurface(bitmap);
    const auto format = DibFormat::From(info, usage);
    if (!surface || !format)
        return 0;
    if (surface->fineness.IsPlain())
        return format->Read(bits, firstRow, rows, *surface);
    Surface plain = Refined(*surface, {});
    const int count = format->Read(bits, firstRow, rows, plain);
    Transfer{plain, AreaOf(plain), AreaOf(*surface)}.Run(*surface, surface->Bounds(), CopyRow);
    return count;
}

int GetDIBits(HDC, HBITMAP handle, UINT firstRow, UINT rows, void* bits, BITMAPINFO* info, UINT usage) {
    const Bitmap* bitmap = FindObject<Bitmap>(handle);
    if (!bitmap)
        return 0;
    if (info && !bits && info->bmiHeader.biBitCount == 0)
        info->bmiHeader = HeaderOf(*bitmap);
    const auto format = DibFormat::From(info, usage);
    if (!format || !format->CanWrite())
        return Refuse(ERROR_INVALID_PARAMETER);
    info->bmiHeader.biSizeImage = static_cast<DWORD>(format->RowBytes() * format->Height());
    if (!bits)
        return format->Height();
    if (info->bmiHeader.biBitCount == 1) {
        constexpr Pixel kBlackAndWhite[] = {0, kColourBits};
        std::memcpy(reinterpret_cast<BYTE*>(info) + info->bmiHeader.biSize, kBlackAndWhite, sizeof kBlackAndWhite);
    }
    if (bitmap->pixels->fineness.IsPlain())
        return format->Write(*bitmap->pixels, firstRow, rows, bits);
    return format->Write(Refined(*bitmap->pixels, {}), firstRow, rows, bits);
}

HBITMAP LoadBitmapW(HINSTANCE module, const wchar_t* name) {
    const std::span<const BYTE> resource = ResourceBytes(module, name, RT_BITMAP);
    if (resource.size() < sizeof(BITMAPINFOHEADER))
        return nullptr;
    const auto format = DibFormat::From(reinterpret_cast<const BITMAPINFO*>(resource.data()), DIB_RGB_COLORS);
    if (!format || format->PackedBitsOffset() + format->RowBytes() * format->Height() > resource.size())
        return Refuse<HBITMAP>(ERROR_INVALID_PARAMETER);
    const SIZE size{format->Width(), format->Height()};
    return NewBitmap(size, Bitmap::Kind::Colour, Surface::RowOrder::TopDown, [&](Surface& surface) {
        format->Read(resource.data() + format->PackedBitsOffset(), 0, size.cy, surface);
    });
}

HANDLE CopyImage(HANDLE handle, UINT type, int width, int height, UINT flags) {
    if (type != IMAGE_BITMAP)
        return Refuse<HANDLE>(ERROR_NOT_SUPPORTED);
    const Bitmap* bitmap = FindObject<Bitmap>(handle);
    if (!bitmap)
        return nullptr;
    const Surface& source = *bitmap->pixels;
    const SIZE own = source.SizeInUnits();
    const SIZE size{width ? width : own.cx, height ? height : own.cy};
    const auto kind = bitmap->kind == Bitmap::Kind::Section ? Bitmap::Kind::Colour : bitmap->kind;
    const HBITMAP copy = NewBitmap(
        size, kind, Surface::RowOrder::TopDown,
        [&](Surface& target) {
            Transfer{source, AreaOf(source), AreaOf(target)}.Run(target, target.Bounds(), CopyRow);
        },
        source.fineness);
    if (copy && flags & LR_COPYDELETEORG)
        DeleteObject(handle);
    return copy;
}
