#include "platform/windows/display/CursorFile.h"

#include "platform/drawing/Internal.h"
#include "platform/drawing/PicturePixels.h"

#include <vector>

namespace Platform {
namespace {

// A cursor file is an icon file of another type, whose directory entries hold a hot spot.
constexpr std::size_t kTypeAt = 2;
constexpr std::size_t kHotSpotAt = 10;
constexpr std::size_t kFirstEntryEnd = 22;
constexpr BYTE kIconType = 1;
constexpr BYTE kCursorType = 2;

LONG WordAt(std::span<const BYTE> bytes, std::size_t at) {
    return bytes[at] | bytes[at + 1] << 8;
}

} // namespace

HCURSOR CreateCursorFromFile(std::span<const BYTE> bytes) {
    const bool isCursor = bytes.size() >= kFirstEntryEnd && WordAt(bytes, kTypeAt) == kCursorType;
    if (!isCursor)
        return nullptr;
    std::vector<BYTE> icon(bytes.begin(), bytes.end());
    icon[kTypeAt] = kIconType;
    std::optional<Surface> pixels = ReadPicturePixels(icon, {Surface::kMaxSide, Surface::kMaxSide});
    if (!pixels)
        return nullptr;
    const POINT hotSpot{WordAt(bytes, kHotSpotAt), WordAt(bytes, kHotSpotAt + 2)};
    return CreateIconFromPicture({std::move(*pixels), hotSpot, true});
}

} // namespace Platform
