#include "platform/drawing/fonts/FontFace.h"

#include "platform/drawing/Internal.h"
#include "platform/text/CodePages.h"

#include <cmath>
#include <cwchar>
#include <numbers>

#include <ft2build.h>
#include FT_DRIVER_H
#include FT_FREETYPE_H
#include FT_MODULE_H
#include FT_OUTLINE_H

namespace Platform {
namespace {

constexpr int kMaxEm = 1024;
constexpr int kDefaultEm = 13;
constexpr std::size_t kMaxKeptFaces = 96;
constexpr float kUnitsPerPixel = 64;

/// How far, in pixels, the straight lines that replace a curve may be from it.
constexpr float kFlatness = 0.05f;

/// Stands for the average letter.
constexpr char32_t kAverageLetter = U'x';

std::atomic<std::uint32_t> lastFaceId;

bool IsBold(const LOGFONTW& font) {
    return font.lfWeight >= FW_SEMIBOLD;
}

bool HasWholeAdvances(const LOGFONTW& font) {
    return font.lfQuality == ANTIALIASED_QUALITY;
}

std::wstring_view FaceName(const LOGFONTW& font) {
    return {font.lfFaceName, wcsnlen(font.lfFaceName, LF_FACESIZE)};
}

bool IsControl(char32_t character) {
    return character < U' ' || character == 0x7F || character > kLastCodePoint;
}

int ClampEm(double pixels) {
    return static_cast<int>(std::clamp<double>(pixels, 1, kMaxEm));
}

/// Collects a FreeType outline as straight lines, turned to a baseline.
class Flattener {
public:
    static std::vector<Contour> Flatten(FT_Outline& outline, OutlinePoint baseline) {
        using Vector = const FT_Vector*;
        static constexpr FT_Outline_Funcs kCalls{[](Vector to, void* self) { return Of(self).Start(to); },
                                                 [](Vector to, void* self) { return Of(self).Curve({to}); },
                                                 [](Vector control, Vector to, void* self) {
                                                     return Of(self).Curve({control, to});
                                                 },
                                                 [](Vector first, Vector second, Vector to, void* self) {
                                                     return Of(self).Curve({first, second, to});
                                                 }};
        Flattener flattener(baseline);
        FT_Outline_Decompose(&outline, &kCalls, &flattener);
        return std::move(flattener.m_contours);
    }

private:
    using Controls = std::array<OutlinePoint, 4>;

    explicit Flattener(OutlinePoint baseline) : m_baseline(baseline) {}

    static Flattener& Of(void* self) { return *static_cast<Flattener*>(self); }

    OutlinePoint Place(const FT_Vector* point) const {
        const float along = point->x / kUnitsPerPixel;
        const float up = point->y / kUnitsPerPixel;
        return {along * m_baseline.x + up * m_baseline.y, along * m_baseline.y - up * m_baseline.x};
    }

    int Start(const FT_Vector* point) {
        m_contours.push_back({Place(point)});
        return 0;
    }

    static OutlinePoint PointOnCurve(Controls points, std::size_t degree, float share) {
        for (; degree > 0; --degree) {
            for (std::size_t i = 0; i < degree; ++i)
                points[i] = {points[i].x + (points[i + 1].x - points[i].x) * share,
                             points[i].y + (points[i + 1].y - points[i].y) * share};
        }
        return points[0];
    }

    /// A Bezier curve from the current point; with one point it is a straight line.
    int Curve(std::initializer_list<const FT_Vector*> rest) {
        Contour& contour = m_contours.back();
        Controls points{contour.back()};
        std::ranges::transform(rest, points.begin() + 1, [this](const FT_Vector* point) { return Place(point); });
        const std::size_t degree = rest.size();
        float bend = 0;
        for (std::size_t i = 1; i < degree; ++i) {
            bend += std::abs(points[i - 1].x - 2 * points[i].x + points[i + 1].x) +
                    std::abs(points[i - 1].y - 2 * points[i].y + points[i + 1].y);
        }
        const int steps = static_cast<int>(std::sqrt(bend / (4 * kFlatness))) + 1;
        for (int step = 1; step < steps; ++step)
            contour.push_back(PointOnCurve(points, degree, static_cast<float>(step) / steps));
        contour.push_back(points[degree]);
        return 0;
    }

    OutlinePoint m_baseline;
    std::vector<Contour> m_contours;
};

} // namespace

OutlinePoint BaselineDirection(int angle) {
    static const auto directions = [] {
        std::array<OutlinePoint, kFullAngle> table;
        for (int i = 0; i < kFullAngle; ++i) {
            const double radians = i * 2 * std::numbers::pi / kFullAngle;
            table[i] = {static_cast<float>(std::cos(radians)), static_cast<float>(-std::sin(radians))};
        }
        return table;
    }();
    return directions[angle];
}

std::shared_ptr<FontFace> FontFace::Find(const LOGFONTW& font, float zoom) {
    static std::mutex mutex;
    static auto& faces = *new std::vector<std::shared_ptr<FontFace>>; // The latest used comes first.
    const std::lock_guard lock(mutex);
    auto found = std::ranges::find_if(faces, [&](const auto& face) { return face->Serves(font, zoom); });
    if (found == faces.end()) {
        if (faces.size() == kMaxKeptFaces)
            faces.pop_back();
        found = faces.insert(faces.end(), std::make_shared<FontFace>(font, zoom));
    }
    std::rotate(faces.begin(), found, found + 1);
    return faces.front();
}

FontFace::FontFace(const LOGFONTW& font, float zoom)
    : m_font(font), m_zoom(zoom), m_style{MapFontFamily(ToUtf8(FaceName(font))), IsBold(font), font.lfItalic != 0},
      m_id(++lastFaceId) {
    if (FT_Init_FreeType(&m_library) == 0) {
        // Only this version fits the widths of letters to whole pixels.
        const FT_UInt version = TT_INTERPRETER_VERSION_35;
        FT_Property_Set(m_library, "truetype", "interpreter-version", &version);
        m_mainFace = Open(FindFontFile(m_style, kAverageLetter));
    }
    if (m_mainFace) {
        ChooseSize();
        MeasureProportions();
    }
    MeasureFont();
}

FontFace::~FontFace() {
    FT_Done_FreeType(m_library);
}

bool FontFace::Serves(const LOGFONTW& font, float zoom) const {
    return font.lfHeight == m_font.lfHeight && font.lfWidth == m_font.lfWidth && zoom == m_zoom &&
           HasWholeAdvances(font) == HasWholeAdvances(m_font) && IsBold(font) == m_style.bold &&
           (font.lfItalic != 0) == m_style.italic && std::wcsncmp(font.lfFaceName, m_font.lfFaceName, LF_FACESIZE) == 0;
}

std::shared_ptr<FontFace> FontFace::In(Fineness fineness) {
    const float zoom = m_zoom * static_cast<float>(fineness.PixelsInUnit());
    {
        const std::lock_guard lock(m_mutex);
        if (m_fine && m_fine->m_zoom == zoom)
            return m_fine;
    }
    std::shared_ptr<FontFace> fine = Find(m_font, zoom);
    const std::lock_guard lock(m_mutex);
    return m_fine = std::move(fine);
}

Rule FontFace::Underline() const {
    return {std::max(m_metrics.tmDescent / 2, 1), std::max(m_em.cy / 14, 1)};
}

Rule FontFace::StrikeOut() const {
    return {-(m_em.cy + 1) / 3, Underline().thickness};
}

float FontFace::Kerning(char32_t left, char32_t right) {
    if (!m_mainFace || HasWholeAdvances(m_font))
        return 0;
    const FT_UInt leftGlyph = SpacingOf(left).mainGlyph;
    const FT_UInt rightGlyph = SpacingOf(right).mainGlyph;

    const std::lock_guard lock(m_mutex);
    FT_Vector kerning{};
    FT_Get_Kerning(m_mainFace, leftGlyph, rightGlyph, FT_KERNING_UNSCALED, &kerning);
    return kerning.x * Em().x / m_mainFace->units_per_EM;
}

std::vector<Contour> FontFace::Outline(char32_t character, int angle) {
    const std::lock_guard lock(m_mutex);
    const FT_Face face = Load(character, angle == 0);
    if (!face || face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return {};
    return Flattener::Flatten(face->glyph->outline, BaselineDirection(angle));
}

ScalableGlyph FontFace::Scalable(char32_t character) {
    const std::lock_guard lock(m_mutex);
    const auto [entry, isNew] = m_scalableGlyphs.try_emplace(character);
    if (const FT_Face face = isNew ? Load(character, false) : nullptr) {
        const auto source = std::ranges::find(m_faces, face, [](const auto& each) { return each.second; });
        entry->second = {&source->first, face->glyph->glyph_index};
    }
    return entry->second;
}

void FontFace::SetSize(FT_Face face) const {
    FT_Set_Char_Size(face, std::lround(Em().x * kUnitsPerPixel), std::lround(Em().y * kUnitsPerPixel), 0, 0);
}

FT_Face FontFace::Open(const std::optional<FontFile>& file) {
    if (!file)
        return nullptr;
    const auto [entry, isNew] = m_faces.try_emplace(*file);
    FT_Face& face = entry->second;
    if (isNew && FT_New_Face(m_library, file->path.c_str(), file->index, &face) == 0)
        SetSize(face);
    return face && FT_IS_SCALABLE(face) ? face : nullptr;
}

void FontFace::ChooseSize() {
    const double emsInLine =
        static_cast<double>(m_mainFace->ascender - m_mainFace->descender) / m_mainFace->units_per_EM;
    const double height = m_font.lfHeight;
    m_em.cy = height == 0 ? kDefaultEm : ClampEm(height < 0 ? -height : std::round(height / emsInLine));
    m_em.cx = m_em.cy;
    if (m_font.lfWidth != 0 && FT_Load_Char(m_mainFace, kAverageLetter, FT_LOAD_NO_SCALE) == 0) {
        const double emsInLetter = std::max<double>(m_mainFace->glyph->advance.x, 1) / m_mainFace->units_per_EM;
        m_em.cx = ClampEm(std::round(std::fabs(m_font.lfWidth) / emsInLetter));
    }
    SetSize(m_mainFace);
}

void FontFace::MeasureFont() {
    m_metrics = {
        .tmHeight = 1, .tmAscent = 1, .tmWeight = m_style.bold ? FW_BOLD : FW_NORMAL, .tmItalic = m_style.italic};
    if (!m_mainFace)
        return;
    const double pixelsPerUnit = static_cast<double>(m_em.cy) / m_mainFace->units_per_EM;
    const bool heightGiven = m_font.lfHeight > 0 && m_em.cy < kMaxEm;
    m_metrics.tmAscent = static_cast<LONG>(std::ceil(m_mainFace->ascender * pixelsPerUnit));
    m_metrics.tmDescent = static_cast<LONG>(std::ceil(-m_mainFace->descender * pixelsPerUnit));
    if (heightGiven) {
        m_metrics.tmDescent = std::lround(-m_mainFace->descender * pixelsPerUnit);
        m_metrics.tmAscent = m_font.lfHeight - m_metrics.tmDescent;
    }
    m_metrics.tmHeight = m_metrics.tmAscent + m_metrics.tmDescent;
    m_metrics.tmInternalLeading = std::max(m_metrics.tmHeight - m_em.cy, 0);
    m_metrics.tmAveCharWidth = std::lround(Advance(kAverageLetter));
    m_metrics.tmMaxCharWidth = std::lround(m_mainFace->size->metrics.max_advance / kUnitsPerPixel);
}

void FontFace::MeasureProportions() {
    const FT_FaceRec& face = *m_mainFace;
    const float em = face.units_per_EM;
    m_proportions = {face.ascender / em, -face.descender / em, (face.height - face.ascender + face.descender) / em};
    if (FT_Load_Char(m_mainFace, U'x', FT_LOAD_NO_SCALE) == 0)
        m_proportions.xHeight = face.glyph->metrics.horiBearingY / em;
}

FT_Face FontFace::FaceFor(char32_t character) {
    if (!m_mainFace || FT_Get_Char_Index(m_mainFace, character) != 0)
        return m_mainFace;
    const FT_Face other = Open(FindFontFile(m_style, character));
    return other ? other : m_mainFace;
}

/// The face whose glyph slot now holds the character; null when there is nothing to draw.
FT_Face FontFace::Load(char32_t character, bool hinted) {
    const FT_Face face = IsControl(character) ? nullptr : FaceFor(character);
    const FT_Int32 hinting = HasWholeAdvances(m_font) ? FT_LOAD_DEFAULT : FT_LOAD_TARGET_LIGHT;
    const FT_Int32 flags = FT_LOAD_NO_BITMAP | (hinted ? hinting : FT_LOAD_NO_HINTING);
    return face && FT_Load_Char(face, character, flags) == 0 ? face : nullptr;
}

FontFace::Spacing FontFace::SpacingOf(char32_t character) {
    if (character >= kCommonCharacters)
        return MeasureSpacing(character);
    std::atomic<Spacing>& common = m_commonSpacings[character];
    Spacing spacing = common.load(std::memory_order_relaxed);
    if (!spacing.isKnown)
        common.store(spacing = MeasureSpacing(character), std::memory_order_relaxed);
    return spacing;
}

FontFace::Spacing FontFace::MeasureSpacing(char32_t character) {
    constexpr float kLinearUnitsPerPixel = 1 << 16;
    const bool isWhole = HasWholeAdvances(m_font);
    const std::lock_guard lock(m_mutex);
    Spacing& spacing = m_spacings[character];
    if (const FT_Face face = std::exchange(spacing.isKnown, true) ? nullptr : Load(character, isWhole)) {
        const FT_GlyphSlotRec& glyph = *face->glyph;
        spacing.advance = std::max(0.0f, isWhole ? std::round(glyph.advance.x / kUnitsPerPixel)
                                                 : glyph.linearHoriAdvance / kLinearUnitsPerPixel);
        spacing.mainGlyph = face == m_mainFace ? glyph.glyph_index : 0;
    }
    return spacing;
}

} // namespace Platform
