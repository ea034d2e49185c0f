#pragma once

#include "platform/drawing/Text.h"
#include "platform/drawing/fonts/FontFiles.h"
#include "platform/drawing/fonts/Outlines.h"

#include <array>
#include <atomic>
#include <cmath>
#include <map>
#include <memory>
#include <mutex>

struct FT_FaceRec_;
struct FT_LibraryRec_;

namespace Platform {

/// Angles are in tenths of a degree, counter-clockwise, from 0 to below this.
constexpr int kFullAngle = 3600;

/// The direction of a baseline at this angle; y grows downwards.
OutlinePoint BaselineDirection(int angle);

/// A line under or through the letters.
struct Rule {
    int top; ///< Below the baseline.
    int thickness;
};

/// The measures of a font as it was designed, in em.
struct FontProportions {
    float ascent = 1;
    float descent = 0;
    float lineGap = 0;
    float xHeight = 0;
};

/// A letter that is not fitted to pixels.
struct ScalableGlyph {
    const FontFile* file = nullptr; ///< Lasts as long as the face; null when there is nothing to draw.
    unsigned index = 0;
};

/// A font of one style and size, at any angle. It may be used from several threads at once.
class FontFace {
public:
    /// Fonts that differ only in angle, underlining and striking out share their face. `zoom` is for the sizes between
    /// whole pixels; Metrics do not follow it.
    static std::shared_ptr<FontFace> Find(const LOGFONTW& font, float zoom = 1);

    FontFace(const LOGFONTW& font, float zoom);
    ~FontFace();

    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    bool Serves(const LOGFONTW& font, float zoom = 1) const;

    /// The same font for a surface that is so fine, but not plain: what this face measures in units, that one has in
    /// pixels.
    std::shared_ptr<FontFace> In(Fineness fineness);

    /// No other face ever has the same.
    std::uint32_t Id() const { return m_id; }

    /// Without the font's underlining and striking out.
    const TEXTMETRICW& Metrics() const { return m_metrics; }
    const FontProportions& Proportions() const { return m_proportions; }
    OutlinePoint Em() const { return {m_em.cx * m_zoom, m_em.cy * m_zoom}; }
    Rule Underline() const;
    Rule StrikeOut() const;

    /// Of a line, in pixels.
    float Height() const { return m_metrics.tmHeight * m_zoom; }

    /// No letter's picture is farther from its origin.
    int Reach() const { return 2 * static_cast<int>(std::ceil(std::max(Em().x, Em().y))) + 1; }

    /// In pixels. Control characters have no advance and no outline.
    float Advance(char32_t character) { return SpacingOf(character).advance; }

    /// What is added to the advance of `left` when `right` follows it.
    float Kerning(char32_t left, char32_t right);

    /// Upright letters are fitted to the rows of pixels, and with ANTIALIASED_QUALITY to the columns too.
    std::vector<Contour> Outline(char32_t character, int angle);

    ScalableGlyph Scalable(char32_t character);

private:
    /// Latin, Greek and Cyrillic letters are measured without taking the lock.
    static constexpr char32_t kCommonCharacters = 0x500;

    struct alignas(8) Spacing {
        float advance;
        std::uint16_t mainGlyph; ///< Its number in the main face; 0 when it comes from another.
        bool isKnown;
    };

    void SetSize(FT_FaceRec_* face) const;
    FT_FaceRec_* Open(const std::optional<FontFile>& file);
    void ChooseSize();
    void MeasureFont();
    void MeasureProportions();
    FT_FaceRec_* FaceFor(char32_t character);
    FT_FaceRec_* Load(char32_t character, bool hinted);
    Spacing SpacingOf(char32_t character);
    Spacing MeasureSpacing(char32_t character);

    const LOGFONTW m_font;
    const float m_zoom;
    const FontStyle m_style;
    const std::uint32_t m_id;
    SIZE m_em{1, 1};
    TEXTMETRICW m_metrics{};
    FontProportions m_proportions;
    std::array<std::atomic<Spacing>, kCommonCharacters> m_commonSpacings{};

    std::mutex m_mutex;               ///< Guards what follows.
    std::shared_ptr<FontFace> m_fine; ///< The latest that In has given.
    FT_LibraryRec_* m_library = nullptr;
    FT_FaceRec_* m_mainFace = nullptr; ///< Null when no font is installed.
    std::map<FontFile, FT_FaceRec_*> m_faces;
    std::map<char32_t, Spacing> m_spacings;
    std::map<char32_t, ScalableGlyph> m_scalableGlyphs;
};

} // namespace Platform
