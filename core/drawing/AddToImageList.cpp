#include "core/drawing/AddToImageList.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/ImageLibrary.h"

#include <cstring>

int AddToImageList(HIMAGELIST list, const fipImage& picture) {
    fipImage colours = picture;
    if (!colours.convertTo32Bits())
        return -1;

    // Both have their lowest row first, and no gaps between rows.
    const auto width = static_cast<LONG>(colours.getWidth()), height = static_cast<LONG>(colours.getHeight());
    const BITMAPINFO format{{sizeof(BITMAPINFOHEADER), width, height, 1, 32, BI_RGB}};
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, &format, DIB_RGB_COLORS, &bits, nullptr, 0);
    if (!bitmap)
        return -1;
    std::memcpy(bits, colours.accessPixels(), sizeof(RGBQUAD) * width * height);

    const int index = ImageList_Add(list, bitmap, nullptr);
    DeleteObject(bitmap);
    return index;
}
