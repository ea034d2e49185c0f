#include "platform/drawing/Icons.h"

#include "platform/drawing/Internal.h"
#include "platform/drawing/context/Pictures.h"
#include "platform/drawing/raster/Blending.h"

using namespace Platform;

namespace {

using Icon = std::shared_ptr<const IconPicture>;

HBITMAP BitmapFrom(Surface pixels, Bitmap::Kind kind) {
    return AddObject<HBITMAP>(Bitmap{std::make_shared<Surface>(std::move(pixels)), kind});
}

} // namespace

HICON Platform::CreateIconFromPicture(IconPicture picture) {
    return AddObject<HICON>(std::make_shared<const IconPicture>(std::move(picture)));
}

Icon Platform::FindIconPicture(HICON handle) {
    const Icon* icon = FindObject<Icon>(handle);
    return icon ? *icon : nullptr;
}

HICON CreateIconIndirect(const ICONINFO* info) {
    const auto colours = FindBitmapSurface(info->hbmColor);
    const auto mask = info->hbmMask ? FindBitmapSurface(info->hbmMask) : nullptr;
    if (!colours || (info->hbmMask && !mask))
        return nullptr;
    Surface pixels = colours->Copy(colours->Bounds());
    if (!HasAlpha(pixels))
        SetAlphaFromMask(pixels, mask.get());
    const POINT centre{pixels.SizeInUnits().cx / 2, pixels.SizeInUnits().cy / 2};
    const POINT hotSpot = info->fIcon ? centre : POINT{Narrow(info->xHotspot), Narrow(info->yHotspot)};
    return CreateIconFromPicture({std::move(pixels), hotSpot, !info->fIcon});
}

BOOL DestroyIcon(HICON icon) {
    return FindObject<Icon>(icon) && RemoveObject(icon);
}

BOOL GetIconInfo(HICON handle, ICONINFO* info) {
    const Icon icon = FindIconPicture(handle);
    if (!icon)
        return FALSE;
    const Surface& pixels = icon->pixels;
    Surface mask = pixels.Copy(pixels.Bounds());
    ChangePixels(mask, [](Pixel pixel, int, int) { return AlphaOf(pixel) == 0 ? kColourBits : 0; });
    *info = {!icon->isCursor, static_cast<DWORD>(icon->hotSpot.x), static_cast<DWORD>(icon->hotSpot.y),
             BitmapFrom(std::move(mask), Bitmap::Kind::Monochrome),
             BitmapFrom(pixels.Copy(pixels.Bounds()), Bitmap::Kind::Colour)};
    return TRUE;
}

BOOL DrawIconEx(HDC dc, int x, int y, HICON handle, int width, int height, UINT, HBRUSH background, UINT flags) {
    const Icon icon = FindIconPicture(handle);
    if (!icon)
        return FALSE;
    if (flags != DI_NORMAL)
        return Refuse(ERROR_NOT_SUPPORTED);
    const SIZE own = icon->pixels.SizeInUnits();
    const Area area{{x, y}, width ? width : own.cx, height ? height : own.cy};
    if (const RECT rect = RectOf(area); background)
        FillRect(dc, &rect, background);
    return DrawPicture(dc, icon->pixels, area);
}
