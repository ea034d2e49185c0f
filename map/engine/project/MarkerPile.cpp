#include "map/engine/project/MarkerPile.h"

#include "core/drawing/DcStateGuard.h"
#include "map/engine/device/IJQDevice.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"

#include <algorithm>

namespace jqMap {
namespace {

constexpr std::uint32_t kOpaque = 0xFF000000;

MarkerPicture::Stretch LongestOpaqueStretch(std::span<const std::uint32_t> row) {
    MarkerPicture::Stretch longest, stretch;
    for (const std::uint32_t pixel : row) {
        ++stretch.right;
        if ((pixel & kOpaque) != kOpaque)
            stretch.left = stretch.right;
        else if (stretch.right - stretch.left > longest.right - longest.left)
            longest = stretch;
    }
    return longest;
}

} // namespace

MarkerPicture::MarkerPicture(std::unique_ptr<const MemoryBitmap> bitmap) : m_bitmap(std::move(bitmap)) {
    const auto [width, height] = GetSize();
    const std::span<const std::uint32_t> pixels = m_bitmap->GetPixels();
    for (int row = height - 1; row >= 0; --row) // the lowest is stored first
        m_opaqueRows.push_back(LongestOpaqueStretch(pixels.subspan(std::size_t(row) * width, width)));
}

void MarkerPicture::Draw(HDC dc, const RECT& place) const {
    constexpr BLENDFUNCTION kByOwnAlpha{AC_SRC_OVER, 0, 255, AC_SRC_ALPHA};
    AlphaBlend(dc, place.left, place.top, Width(place), Height(place), m_bitmap->GetDC(), 0, 0, m_bitmap->GetWidth(),
               m_bitmap->GetHeight(), kByOwnAlpha);
}

/// The pixels of an area on which nothing more can show.
class MarkerPile::Cover {
public:
    explicit Cover(const RECT& area)
        : m_area(area), m_wordsInRow(Width(area) / kBits + 1), m_words(m_wordsInRow * Height(area)) {}

    /// What lies outside the area counts as covered.
    bool Hides(RECT place) const {
        if (!IntersectRect(&place, &place, &m_area))
            return true;
        for (int y = place.top; y < place.bottom; ++y)
            if (!ForEachWord(y, place.left, place.right,
                             [&](std::size_t word, std::uint64_t bits) { return (m_words[word] & bits) == bits; }))
                return false;
        return true;
    }

    void Add(const MarkerPicture& picture, const RECT& place) {
        const std::int64_t width = picture.GetSize().cx, height = picture.GetSize().cy;
        for (int y = std::max(place.top, m_area.top); y < std::min(place.bottom, m_area.bottom); ++y) {
            // Only pixels that are opaque throughout.
            const auto row = (2 * std::int64_t{y - place.top} + 1) * height / (2 * Height(place));
            const auto [left, right] = picture.GetOpaqueRows()[row];
            const auto from = place.left + (left * std::int64_t{Width(place)} + width - 1) / width;
            const auto to = place.left + right * std::int64_t{Width(place)} / width;
            ForEachWord(y, std::max<int>(from, m_area.left), std::min<int>(to, m_area.right),
                        [&](std::size_t word, std::uint64_t bits) {
                            m_words[word] |= bits;
                            return true;
                        });
        }
    }

private:
    static constexpr int kBits = 64;

    /// Visits the bits of a stretch of a row, which must lie in the area, as long as the visitor wants more.
    template <class Visit>
    bool ForEachWord(int y, int left, int right, const Visit& visit) const {
        const std::size_t row = std::size_t(y - m_area.top) * m_wordsInRow;
        for (int x = left - m_area.left, end = right - m_area.left; x < end;) {
            const int first = x % kBits, count = std::min(kBits - first, end - x);
            if (!visit(row + x / kBits, ~std::uint64_t{0} >> (kBits - count) << first))
                return false;
            x += count;
        }
        return true;
    }

    RECT m_area;
    std::size_t m_wordsInRow;
    std::vector<std::uint64_t> m_words;
};

void MarkerPile::AddPicture(std::shared_ptr<const MarkerPicture> picture, const RECT& place) {
    m_items.push_back({place, std::move(picture)});
}

void MarkerPile::AddText(const RECT& place, DrawText draw) {
    m_items.push_back({place, nullptr});
    m_texts.push_back(std::move(draw));
}

std::vector<bool> MarkerPile::FindHidden() const {
    constexpr std::size_t kFew = 1000; // of which hardly one is hidden
    std::vector<bool> hidden(m_items.size());
    if (m_items.size() < kFew)
        return hidden;
    RECT area{};
    GetClipBox(DeviceContextOf(m_device), &area);
    Cover cover(area);
    for (std::size_t index = m_items.size(); index-- > 0;) {
        const auto& [place, picture] = m_items[index];
        hidden[index] = cover.Hides(place);
        if (!hidden[index] && picture)
            cover.Add(*picture, place);
    }
    return hidden;
}

void MarkerPile::Draw() {
    if (m_items.empty())
        return;
    const std::vector<bool> hidden = FindHidden();
    const std::deque<Item> items = std::exchange(m_items, {});
    const std::vector<DrawText> texts = std::exchange(m_texts, {});

    const HDC dc = DeviceContextOf(m_device);
    const DcStateGuard state(dc);
    SetBkMode(dc, TRANSPARENT);
    auto text = texts.begin();
    for (std::size_t index = 0; index < items.size(); ++index) {
        const auto& [place, picture] = items[index];
        const DrawText* const drawText = picture ? nullptr : &*text++;
        if (hidden[index])
            continue;
        if (picture)
            picture->Draw(dc, place);
        if (const RECT covered = picture ? place : (*drawText)(m_device); !IsRectEmpty(&covered))
            m_places.push_back(covered);
    }
}

} // namespace jqMap
