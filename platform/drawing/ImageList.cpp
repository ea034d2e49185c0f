#include "platform/drawing/ImageList.h"

#include "platform/PluginCalls.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/context/Pictures.h"
#include "platform/drawing/raster/Blending.h"
#include "platform/drawing/raster/Geometry.h"

using namespace Platform;

namespace {

constexpr UINT kDepthFlags = 0xFE;

struct ImageList {
    SIZE size;
    UINT flags;
    std::vector<Surface> pictures;
};

/// `mask` may be null.
int AddPictures(ImageList& list, const Surface& bitmap, const Surface* mask) {
    const SIZE size = bitmap.SizeInUnits();
    if (size.cx < list.size.cx) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return -1;
    }
    Surface strip = bitmap.Copy(bitmap.Bounds());
    if ((list.flags & kDepthFlags) != ILC_COLOR32 || !HasAlpha(strip))
        SetAlphaFromMask(strip, list.flags & ILC_MASK ? mask : nullptr);
    const int first = static_cast<int>(list.pictures.size());
    for (int left = 0; left + list.size.cx <= size.cx; left += list.size.cx) {
        const RECT part{left, 0, left + list.size.cx, std::min(list.size.cy, size.cy)};
        list.pictures.push_back(strip.Copy(Scaled(part, strip.fineness)));
    }
    return first;
}

} // namespace

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int, int) {
    if (width <= 0 || height <= 0)
        return Refuse<HIMAGELIST>(ERROR_INVALID_PARAMETER);
    return AddObject<HIMAGELIST>(ImageList{{width, height}, flags});
}

BOOL ImageList_Destroy(HIMAGELIST list) {
    return FindObject<ImageList>(list) && RemoveObject(list);
}

int ImageList_Add(HIMAGELIST handle, HBITMAP bitmap, HBITMAP mask) {
    ImageList* list = FindObject<ImageList>(handle);
    const auto pixels = FindBitmapSurface(bitmap);
    const auto maskPixels = mask ? FindBitmapSurface(mask) : nullptr;
    return list && pixels && (!mask || maskPixels) ? AddPictures(*list, *pixels, maskPixels.get()) : -1;
}

int ImageList_AddMasked(HIMAGELIST handle, HBITMAP bitmap, COLORREF transparent) {
    ImageList* list = FindObject<ImageList>(handle);
    const auto pixels = FindBitmapSurface(bitmap);
    if (!list || !pixels)
        return -1;
    Surface mask = pixels->Copy(pixels->Bounds());
    ChangePixels(
        mask, [key = ToPixel(transparent)](Pixel pixel, int, int) { return IsBlack(pixel ^ key) ? kColourBits : 0; });
    return AddPictures(*list, *pixels, &mask);
}

HIMAGELIST ImageList_LoadImageW(HINSTANCE module, const wchar_t* name, int width, int grow, COLORREF transparent, UINT,
                                UINT) {
    const HBITMAP bitmap = LoadBitmapW(module, name);
    const auto pixels = bitmap ? FindBitmapSurface(bitmap) : nullptr;
    if (!pixels)
        return nullptr;
    const HIMAGELIST list = ImageList_Create(width, pixels->Height(), ILC_MASK, 0, grow);
    if (list)
        ImageList_AddMasked(list, bitmap,
                            transparent == CLR_DEFAULT ? ToColour(*pixels->Row(0) & kColourBits) : transparent);
    DeleteObject(bitmap);
    return list;
}

int ImageList_GetImageCount(HIMAGELIST handle) {
    const ImageList* list = FindObject<ImageList>(handle);
    return list ? static_cast<int>(list->pictures.size()) : 0;
}

BOOL ImageList_GetIconSize(HIMAGELIST handle, int* width, int* height) {
    const ImageList* list = FindObject<ImageList>(handle);
    if (!list)
        return FALSE;
    *width = list->size.cx;
    *height = list->size.cy;
    return TRUE;
}

BOOL ImageList_Draw(HIMAGELIST handle, int index, HDC dc, int x, int y, UINT) {
    const ImageList* list = FindObject<ImageList>(handle);
    if (!list)
        return FALSE;
    if (index < 0 || index >= std::ssize(list->pictures))
        return Refuse(ERROR_INVALID_PARAMETER);
    const Surface& picture = list->pictures[index];
    const SIZE size = picture.SizeInUnits();
    return DrawPicture(dc, picture, {{x, y}, size.cx, size.cy});
}

HICON ImageList_GetIcon(HIMAGELIST handle, int index, UINT) {
    const ImageList* list = FindObject<ImageList>(handle);
    if (!list)
        return nullptr;
    if (index < 0 || index >= std::ssize(list->pictures))
        return Refuse<HICON>(ERROR_INVALID_PARAMETER);
    const Surface& picture = list->pictures[index];
    const SIZE size = picture.SizeInUnits();
    return CreateIconFromPicture({picture.Copy(picture.Bounds()), {size.cx / 2, size.cy / 2}, false});
}
