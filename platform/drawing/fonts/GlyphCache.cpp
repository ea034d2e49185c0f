#include "platform/drawing/fonts/GlyphCache.h"

#include <utility>
#include <vector>

namespace Platform {
namespace {

constexpr int kMaxPenWidth = 255;
constexpr std::size_t kGenerationBytes = 8 << 20;
constexpr std::size_t kBytesPerEntry = 200;

struct Key {
    std::uint32_t face;
    char32_t character;
    std::int16_t angle;
    std::int16_t phase;
    int penWidth;

    bool operator==(const Key&) const = default;
};

/// A hash table in one block of memory: a map asks for thousands of different glyphs, and finds few in the
/// processor's cache.
class Generation {
public:
    /// Null for a key that is not here.
    const std::shared_ptr<const Glyph>& Find(const Key& key) const { return m_slots[PlaceOf(key)].glyph; }

    void Add(const Key& key, std::shared_ptr<const Glyph> glyph) {
        if (2 * ++m_count > m_slots.size())
            Grow();
        m_slots[PlaceOf(key)] = {key, std::move(glyph)};
    }

private:
    static constexpr int kFirstSizeBits = 10;

    struct Slot {
        Key key;
        std::shared_ptr<const Glyph> glyph;
    };

    /// The key's slot, or the free one that it would take.
    std::size_t PlaceOf(const Key& key) const {
        constexpr std::uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;
        const std::uint64_t look =
            ((std::uint64_t{key.face} * (kMaxPenWidth + 1) + key.penWidth) * kFullAngle + key.angle) * kPhases +
            key.phase;
        std::size_t place = (look << 16 ^ key.character) * kGoldenRatio >> (64 - m_sizeBits);
        while (m_slots[place].glyph && m_slots[place].key != key)
            place = (place + 1) & (m_slots.size() - 1);
        return place;
    }

    void Grow() {
        for (Slot& slot : std::exchange(m_slots, std::vector<Slot>(std::size_t{1} << ++m_sizeBits)))
            if (slot.glyph)
                m_slots[PlaceOf(slot.key)] = std::move(slot);
    }

    int m_sizeBits = kFirstSizeBits;
    std::vector<Slot> m_slots = std::vector<Slot>(1 << kFirstSizeBits);
    std::size_t m_count = 0;
};

/// Keeps two generations. When the young one is full it replaces the old one, and a glyph in use comes back into it.
class GlyphCache {
public:
    std::shared_ptr<const Glyph> Find(const Key& key) {
        const std::lock_guard lock(m_mutex);
        if (const auto& young = m_young.Find(key))
            return young;
        auto old = m_old.Find(key);
        if (old)
            Keep(key, old);
        return old;
    }

    void Add(const Key& key, const std::shared_ptr<const Glyph>& glyph) {
        const std::lock_guard lock(m_mutex);
        Keep(key, glyph);
    }

private:
    void Keep(const Key& key, const std::shared_ptr<const Glyph>& glyph) {
        if (m_youngBytes > kGenerationBytes) {
            m_old = std::exchange(m_young, {});
            m_youngBytes = 0;
        }
        m_young.Add(key, glyph);
        m_youngBytes += kBytesPerEntry + glyph->coverage.values.size();
    }

    std::mutex m_mutex;
    Generation m_young;
    Generation m_old;
    std::size_t m_youngBytes = 0;
};

Glyph Render(FontFace& face, const Key& key) {
    std::vector<Contour> contours = face.Outline(key.character, key.angle);
    for (Contour& contour : contours) {
        for (OutlinePoint& point : contour)
            point.x += static_cast<float>(key.phase) / kPhases;
    }

    Glyph glyph{key.penWidth > 0 ? StrokeOutline(contours, key.penWidth) : FillOutline(contours), 0};
    for (const Contour& contour : contours)
        glyph.outlinePoints += static_cast<int>(contour.size());
    return glyph;
}

/// Small letters look alike over a few degrees, and names along curved lines would ask for them at every angle.
/// No point of a letter moves by more than a third of a pixel, which is less than its origin is rounded by.
int PaintedAngle(const FontFace& face, int angle) {
    constexpr int kSmallLine = 16; // pixels
    constexpr int kStep = 30;
    return face.Height() > kSmallLine ? angle : (angle + kStep / 2) / kStep * kStep % kFullAngle;
}

} // namespace

std::shared_ptr<const Glyph> FindGlyph(FontFace& face, const GlyphShape& shape) {
    static auto& cache = *new GlyphCache; // Never destroyed: other threads may draw while the process ends.
    const Key key{face.Id(), shape.character, static_cast<std::int16_t>(shape.angle),
                  static_cast<std::int16_t>(shape.phase), std::min(shape.penWidth, kMaxPenWidth)};
    auto glyph = cache.Find(key);
    if (!glyph) {
        glyph = std::make_shared<const Glyph>(Render(face, key));
        cache.Add(key, glyph);
    }
    return glyph;
}

std::shared_ptr<const Glyph> FindVisibleGlyph(const RECT& visible, FontFace& face, const GlyphShape& shape,
                                              Point origin) {
    if (!Extent{origin, origin}.Touches(visible, face.Reach() + std::min(shape.penWidth, kMaxPenWidth)))
        return nullptr;
    return FindGlyph(face, {shape.character, PaintedAngle(face, shape.angle), shape.penWidth, shape.phase});
}

} // namespace Platform
