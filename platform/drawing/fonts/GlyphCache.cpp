#include "platform/drawing/fonts/GlyphCache.h"

#include <unordered_map>
#include <utility>

namespace Platform {
namespace {

constexpr int kMaxPenWidth = 255;
constexpr std::size_t kGenerationBytes = 24 << 20;
constexpr std::size_t kBytesPerEntry = 160;

struct Key {
    std::uint32_t face;
    char32_t character;
    int angle;
    int penWidth;

    bool operator==(const Key&) const = default;
};

struct KeyHash {
    std::size_t operator()(const Key& key) const noexcept {
        return ((std::size_t{key.face} * (kMaxPenWidth + 1) + key.penWidth) * kFullAngle + key.angle) << 16 ^
               key.character;
    }
};

/// Keeps two generations. When the young one is full it replaces the old one, and a glyph in use moves back into it.
class GlyphCache {
public:
    std::shared_ptr<const Glyph> Find(const Key& key) {
        const std::lock_guard lock(m_mutex);
        if (const auto young = m_young.find(key); young != m_young.end())
            return young->second;
        const auto old = m_old.extract(key);
        if (old.empty())
            return nullptr;
        Keep(key, old.mapped());
        return old.mapped();
    }

    void Add(const Key& key, const std::shared_ptr<const Glyph>& glyph) {
        const std::lock_guard lock(m_mutex);
        Keep(key, glyph);
    }

private:
    using Generation = std::unordered_map<Key, std::shared_ptr<const Glyph>, KeyHash>;

    void Keep(const Key& key, const std::shared_ptr<const Glyph>& glyph) {
        if (m_youngBytes > kGenerationBytes) {
            m_old = std::exchange(m_young, {});
            m_youngBytes = 0;
        }
        m_young.emplace(key, glyph);
        m_youngBytes += kBytesPerEntry + glyph->coverage.values.size();
    }

    std::mutex m_mutex;
    Generation m_young;
    Generation m_old;
    std::size_t m_youngBytes = 0;
};

Glyph Render(FontFace& face, const Key& key) {
    const std::vector<Contour> contours = face.Outline(key.character, key.angle);
    Glyph glyph{key.penWidth > 0 ? StrokeOutline(contours, key.penWidth) : FillOutline(contours), 0};
    for (const Contour& contour : contours)
        glyph.outlinePoints += static_cast<int>(contour.size());
    return glyph;
}

} // namespace

std::shared_ptr<const Glyph> FindGlyph(FontFace& face, const GlyphShape& shape) {
    static auto& cache = *new GlyphCache; // Never destroyed: other threads may draw while the process ends.
    const Key key{face.Id(), shape.character, shape.angle, std::min(shape.penWidth, kMaxPenWidth)};
    auto glyph = cache.Find(key);
    if (!glyph) {
        glyph = std::make_shared<const Glyph>(Render(face, key));
        cache.Add(key, glyph);
    }
    return glyph;
}

void PaintGlyph(const Canvas& canvas, FontFace& face, const GlyphShape& shape, Point origin) {
    if (Extent{origin, origin}.Touches(canvas.Bounds(), face.Reach() + std::min(shape.penWidth, kMaxPenWidth)))
        canvas.Blend(FindGlyph(face, shape)->coverage, origin);
}

} // namespace Platform
