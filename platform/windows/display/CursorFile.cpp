#include "platform/windows/display/CursorFile.h"

#include "platform/drawing/Internal.h"
#include "platform/drawing/PicturePixels.h"

#include <vector>

namespace Platform {
namespace {

// A cursor file is an icon file of another type, whose directory entries hold a hot spot.
constexpr std::size_t kTypeAt = 2;
constexpr std::size_t kCountAt = 4;
constexpr std::size_t kEntriesAt = 6;
constexpr std::size_t kEntrySize = 16;
constexpr std::size_t kHotSpotInEntry = 4;
constexpr BYTE kIconType = 1;
constexpr BYTE kCursorType = 2;

LONG WordAt(std::span<const BYTE> bytes, std::size_t at) {
    return bytes[at] | bytes[at + 1] << 8;
}

/// An icon file whose only entry is that of this picture.
std::optional<Surface> ReadPicture(std::span<const BYTE> bytes, std::size_t index) {
    std::vector<BYTE> icon(bytes.begin(), bytes.end());
    icon[kTypeAt] = kIconType;
    icon[kCountAt] = 1;
    std::copy_n(bytes.begin() + kEntriesAt + index * kEntrySize, kEntrySize, icon.begin() + kEntriesAt);
    return ReadPicturePixels(icon, {Surface::kMaxSide, Surface::kMaxSide});
}

} // namespace

HCURSOR CreateCursorFromFile(std::span<const BYTE> bytes) {
    const bool isCursor = bytes.size() >= kEntriesAt + kEntrySize && WordAt(bytes, kTypeAt) == kCursorType;
    if (!isCursor)
        return nullptr;
    std::optional<Surface> pixels = ReadPicture(bytes, 0);
    if (!pixels)
        return nullptr;

    const std::size_t last = std::max(WordAt(bytes, kCountAt), 1) - 1;
    if (!ScreenFineness().IsPlain() && last > 0 && bytes.size() >= kEntriesAt + (last + 1) * kEntrySize) {
        if (std::optional<Surface> fine = ReadPicture(bytes, last); fine && fine->Width() > pixels->Width()) {
            fine->fineness = Fineness(static_cast<double>(fine->Width()) / pixels->Width());
            pixels = std::move(fine);
        }
    }
    const std::size_t hotSpotAt = kEntriesAt + kHotSpotInEntry;
    const POINT hotSpot{WordAt(bytes, hotSpotAt), WordAt(bytes, hotSpotAt + 2)};
    return CreateIconFromPicture({std::move(*pixels), hotSpot, true});
}

} // namespace Platform
