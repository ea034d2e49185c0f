#include "map/engine/project/MarkerPile.h"

#include "core/drawing/DcStateGuard.h"
#include "map/engine/device/IJQDevice.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"

#include <algorithm>
#include <bit>
#include <map>
#include <ranges>
#include <tuple>

namespace jqMap {
namespace {

constexpr std::uint32_t kOpaque = 0xFF000000;

using Stretch = MarkerPicture::Stretch;

Stretch LongestOpaqueStretch(std::span<const std::uint32_t> row) {
    Stretch longest, stretch;
    for (const std::uint32_t pixel : row) {
        ++stretch.right;
        if ((pixel & kOpaque) != kOpaque)
            stretch.left = stretch.right;
        else if (stretch.right - stretch.left > longest.right - longest.left)
            longest = stretch;
    }
    return longest;
}

Stretch VisibleStretch(std::span<const std::uint32_t> row) {
    const auto isClear = [](std::uint32_t pixel) { return pixel == 0; };
    const auto left = std::ranges::find_if_not(row, isClear);
    const auto right = std::ranges::find_if_not(row.rbegin(), std::make_reverse_iterator(left), isClear).base();
    return {static_cast<int>(left - row.begin()), static_cast<int>(right - row.begin())};
}

} // namespace

MarkerPicture::MarkerPicture(std::unique_ptr<const MemoryBitmap> bitmap) : m_bitmap(std::move(bitmap)) {
    const auto [width, height] = GetSize();
    const std::span<const std::uint32_t> pixels = m_bitmap->GetPixels();
    for (int row = height - 1; row >= 0; --row) { // the lowest is stored first
        const auto stored = pixels.subspan(std::size_t(row) * width, width);
        m_rows.push_back({LongestOpaqueStretch(stored), VisibleStretch(stored)});
    }
}

void MarkerPicture::Draw(HDC dc, const RECT& place, const RECT& visible) const {
    constexpr BLENDFUNCTION kByOwnAlpha{AC_SRC_OVER, 0, 255, AC_SRC_ALPHA};
    const auto [width, height] = GetSize();
    const int across = Width(place) / width, down = Height(place) / height;
    RECT from{0, 0, width, height}, to = place;
    // A part looks as it does in the whole when each pixel is repeated as often.
    if (across * width == Width(place) && down * height == Height(place)) {
        from = {(visible.left - place.left) / across, (visible.top - place.top) / down,
                (visible.right - place.left + across - 1) / across, (visible.bottom - place.top + down - 1) / down};
        to = {place.left + from.left * across, place.top + from.top * down, place.left + from.right * across,
              place.top + from.bottom * down};
    }
    AlphaBlend(dc, to.left, to.top, Width(to), Height(to), m_bitmap->GetDC(), from.left, from.top, Width(from),
               Height(from), kByOwnAlpha);
}

/// The pixels of an area on which nothing more can show. Each word has 64 of a row, and lies between those above and
/// below it, for a marker is a few rows in one or two columns of words.
class MarkerPile::Cover {
public:
    explicit Cover(const RECT& area) : m_area(area), m_words(std::size_t(Width(area) / kBits + 1) * Height(area)) {}

    /// What lies outside the area counts as covered.
    bool Hides(RECT place) const {
        if (!IntersectRect(&place, &place, &m_area))
            return true;
        return ForEachWord(place.top, place.left, place.right, [&](std::size_t word, std::uint64_t bits) {
            const auto first = m_words.begin() + word;
            return std::all_of(first, first + Height(place),
                               [bits](std::uint64_t covered) { return (covered & bits) == bits; });
        });
    }

    /// Around all pixels of the picture that show and aren't clear; empty when there are none.
    RECT FindVisible(const MarkerPicture& picture, const RECT& place) {
        RECT visible{};
        ForEachRow(picture, place, &Row::visible, [&](std::size_t word, std::uint64_t bits) {
            const std::uint64_t open = bits & ~m_words[word];
            if (open == 0)
                return;
            const int x = m_area.left + static_cast<int>(word / Height(m_area) * kBits);
            const int y = m_area.top + static_cast<int>(word % Height(m_area));
            const RECT pixels{x + std::countr_zero(open), y, x + int{kBits} - std::countl_zero(open), y + 1};
            UnionRect(&visible, &visible, &pixels);
        });
        return visible;
    }

    void Add(const MarkerPicture& picture, const RECT& place) {
        ForEachRow(picture, place, &Row::opaque, [&](std::size_t word, std::uint64_t bits) { m_words[word] |= bits; });
    }

private:
    using Row = MarkerPicture::Row;
    static constexpr unsigned kBits = 64;

    /// As large as it is drawn. Only pixels that are opaque throughout count as such.
    const std::vector<Row>& RowsOf(const MarkerPicture& picture, SIZE drawn) {
        std::vector<Row>& rows = m_rows[{&picture, drawn.cx, drawn.cy}];
        const std::int64_t width = picture.GetSize().cx, height = picture.GetSize().cy;
        const auto scaledDown = [&](int x) { return static_cast<int>(x * std::int64_t{drawn.cx} / width); };
        const auto scaledUp = [&](int x) { return static_cast<int>((x * std::int64_t{drawn.cx} + width - 1) / width); };
        while (std::ssize(rows) < drawn.cy) {
            const auto& [opaque, visible] = picture.GetRows()[(2 * std::ssize(rows) + 1) * height / (2 * drawn.cy)];
            rows.push_back({{scaledUp(opaque.left), scaledDown(opaque.right)},
                            {scaledDown(visible.left), scaledUp(visible.right)}});
        }
        return rows;
    }

    template <class Visit>
    void ForEachRow(const MarkerPicture& picture, const RECT& place, Stretch Row::*stretch, const Visit& visit) {
        const std::vector<Row>& rows = RowsOf(picture, {Width(place), Height(place)});
        for (int y = std::max(place.top, m_area.top); y < std::min(place.bottom, m_area.bottom); ++y) {
            const auto [left, right] = rows[y - place.top].*stretch;
            ForEachWord(y, std::max(place.left + left, m_area.left), std::min(place.left + right, m_area.right),
                        [&](std::size_t word, std::uint64_t bits) {
                            visit(word, bits);
                            return true;
                        });
        }
    }

    /// Visits the bits of a stretch of a row, which must lie in the area, as long as the visitor wants more.
    template <class Visit>
    bool ForEachWord(int y, int left, int right, const Visit& visit) const {
        if (left >= right)
            return true;
        const unsigned end = right - m_area.left;
        for (unsigned x = left - m_area.left; x < end;) {
            const unsigned first = x % kBits, count = std::min(kBits - first, end - x);
            if (!visit(std::size_t{x / kBits} * Height(m_area) + (y - m_area.top), ~std::uint64_t{0} >> (kBits - count)
                                                                                                            << first))
                return false;
            x += count;
        }
        return true;
    }

    RECT m_area;
    std::vector<std::uint64_t> m_words;
    std::map<std::tuple<const MarkerPicture*, LONG, LONG>, std::vector<Row>> m_rows;
};

void MarkerPile::AddPicture(const std::shared_ptr<const MarkerPicture>& picture, const RECT& place) {
    if (m_pictures.empty() || m_pictures.back() != picture)
        m_pictures.push_back(picture);
    Add({place, place, picture.get(), nullptr});
}

void MarkerPile::AddText(const RECT& place, DrawText draw) {
    Add({place, place, nullptr, &m_texts.emplace_back(std::move(draw))});
}

void MarkerPile::Add(const Item& item) {
    constexpr std::size_t kMost = 32768; // they stay in the processor's cache
    m_items.push_back(item);
    if (m_items.size() < std::max(kMost, 4 * m_shownBefore))
        return;
    RemoveHidden(false);
    m_shownBefore = m_items.size();
}

void MarkerPile::RemoveHidden(bool findVisibleParts) {
    const HDC dc = DeviceContextOf(m_device);
    RECT area{};
    GetClipBox(dc, &area);
    Cover cover(area);
    // Elsewhere a picture may be drawn finer than it is, or smoothed, and then its parts don't fit together.
    findVisibleParts = findVisibleParts && Platform::FinenessOf(dc).IsPlain() && m_device.GetGraphic()->GetBits();
    auto shown = m_items.end();
    for (Item item : m_items | std::views::reverse) {
        if (cover.Hides(item.place))
            continue;
        if (item.picture && findVisibleParts)
            item.visible = cover.FindVisible(*item.picture, item.place);
        if (item.picture && !IsRectEmpty(&item.visible))
            cover.Add(*item.picture, item.place);
        *--shown = item;
    }
    m_items.erase(m_items.begin(), shown);
}

void MarkerPile::Draw() {
    constexpr std::size_t kFew = 1000; // of which hardly one is hidden
    if (m_items.empty())
        return;
    if (m_items.size() >= kFew)
        RemoveHidden(true);
    m_shownBefore = 0;
    const auto items = std::exchange(m_items, {});
    const auto pictures = std::exchange(m_pictures, {});
    const auto texts = std::exchange(m_texts, {});

    const HDC dc = DeviceContextOf(m_device);
    const DcStateGuard state(dc);
    SetBkMode(dc, TRANSPARENT);
    for (const auto& [place, visible, picture, drawText] : items) {
        if (picture && !IsRectEmpty(&visible))
            picture->Draw(dc, place, visible);
        // Names of the map keep off the whole place.
        if (const RECT covered = picture ? place : (*drawText)(m_device); !IsRectEmpty(&covered))
            m_places.push_back(covered);
    }
}

} // namespace jqMap
