#include "platform/windows/display/CursorFile.h"

#include "platform/drawing/ImageLibrary.h"
#include "platform/drawing/Internal.h"

#include <cstring>
#include <vector>

namespace Platform {
namespace {

// A cursor file is an icon file of another type, whose directory entries hold a hot spot.
constexpr std::size_t kTypeAt = 2;
constexpr std::size_t kHotSpotAt = 10;
constexpr std::size_t kFirstEntryEnd = 22;
constexpr BYTE kIconType = 1;
constexpr BYTE kCursorType = 2;

struct Unload {
    void operator()(FIBITMAP* image) const { FreeImage_Unload(image); }
};
using Image = std::unique_ptr<FIBITMAP, Unload>;

LONG WordAt(std::span<const BYTE> bytes, std::size_t at) {
    return bytes[at] | bytes[at + 1] << 8;
}

Image Decode(std::span<const BYTE> bytes) {
    std::vector<BYTE> icon(bytes.begin(), bytes.end());
    icon[kTypeAt] = kIconType;
    FIMEMORY* memory = FreeImage_OpenMemory(icon.data(), static_cast<DWORD>(icon.size()));
    const Image loaded(FreeImage_LoadFromMemory(FIF_ICO, memory, ICO_MAKEALPHA));
    FreeImage_CloseMemory(memory);
    return Image(loaded ? FreeImage_ConvertTo32Bits(loaded.get()) : nullptr);
}

} // namespace

HCURSOR CreateCursorFromFile(std::span<const BYTE> bytes) {
    const bool isCursor = bytes.size() >= kFirstEntryEnd && WordAt(bytes, kTypeAt) == kCursorType;
    const Image image = isCursor ? Decode(bytes) : nullptr;
    if (!image)
        return nullptr;
    Surface pixels(static_cast<int>(FreeImage_GetWidth(image.get())),
                   static_cast<int>(FreeImage_GetHeight(image.get())));
    for (int y = 0; y < pixels.Height(); ++y)
        std::memcpy(pixels.Row(y), FreeImage_GetScanLine(image.get(), pixels.Height() - 1 - y),
                    pixels.Width() * sizeof(Pixel));
    const POINT hotSpot{WordAt(bytes, kHotSpotAt), WordAt(bytes, kHotSpotAt + 2)};
    return CreateIconFromPicture({std::move(pixels), hotSpot, true});
}

} // namespace Platform
