#include "core/drawing/AddToImageList.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/WinImage.h"

#include <cstring>

int AddToImageList(HIMAGELIST list, const fipWinImage& picture) {
    fipWinImage colours = picture;
    colours.convertTo32Bits();
    if (!colours.isValid())
        return -1;

    // Both have their lowest row first, and no gaps between rows.
    const auto [width, height] = colours.getSize();
    const BITMAPINFO format{{sizeof(BITMAPINFOHEADER), width, height, 1, 32, BI_RGB}};
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, &format, DIB_RGB_COLORS, &bits, nullptr, 0);
    if (!bitmap)
        return -1;
    std::memcpy(bits, colours.Row(0).data(), sizeof(RGBQUAD) * width * height);

    const int index = ImageList_Add(list, bitmap, nullptr);
    DeleteObject(bitmap);
    return index;
}
