#include "platform/drawing/fonts/TextLine.h"

#include "platform/drawing/fonts/GlyphCache.h"
#include "platform/drawing/vector/VectorCanvas.h"
#include "platform/text/CodePages.h"

#include <cmath>

namespace Platform {

char32_t NextCharacter(std::wstring_view text, std::size_t& index) {
    const char32_t unit = text[index++];
    return SplitsCharacter(text, index) ? JoinSurrogates(unit, text[index++]) : unit;
}

FontFace& SelectedFace(DeviceContext& context) {
    DrawingState& state = context.state;
    if (!state.face || !state.face->Serves(state.font.value))
        state.face = FontFace::Find(state.font.value);
    return *state.face;
}

bool SplitsCharacter(std::wstring_view text, std::size_t index) {
    return index > 0 && index < text.size() && IsHighSurrogate(text[index - 1]) && IsLowSurrogate(text[index]);
}

double LetterSetter::Add(char32_t character) {
    const double start = m_end + (m_last ? m_face.Kerning(m_last, character) : 0);
    m_end = start + m_face.Advance(character);
    m_last = character;
    return start;
}

double ExactTextWidth(FontFace& face, std::wstring_view text) {
    LetterSetter setter(face);
    for (std::size_t index = 0; index < text.size();)
        setter.Add(NextCharacter(text, index));
    return setter.End();
}

Coordinate TextWidth(FontFace& face, std::wstring_view text) {
    return std::llround(ExactTextWidth(face, text));
}

template <class Visit>
Coordinate TextLine::ForEachCharacter(Visit visit) const {
    LetterSetter setter(m_face);
    Coordinate given = 0;
    for (std::size_t index = 0; index < m_text.size();) {
        const std::size_t first = index;
        const char32_t character = NextCharacter(m_text, index);
        visit(character, m_advances ? given : setter.Add(character));
        for (std::size_t unit = first; m_advances && unit < index; ++unit)
            given += m_advances[unit];
    }
    return m_advances ? given : std::llround(setter.End());
}

TextLine::TextLine(DeviceContext& context, FontFace& face, std::wstring_view text, const int* advances, Point anchor,
                   UINT align)
    : m_context(context), m_fineness(context.GetFineness()), m_face(face),
      m_fineFace(m_fineness.IsPlain() ? nullptr : face.In(m_fineness)), m_text(text), m_advances(advances),
      m_anchor(anchor), m_angle((context.state.font.value.lfEscapement % kFullAngle + kFullAngle) % kFullAngle),
      m_direction(BaselineDirection(m_angle)), m_width(ForEachCharacter([](char32_t, double) {})) {
    const UINT across = align & TA_CENTER;
    const UINT down = align & TA_BASELINE;
    m_start.x = across == TA_CENTER ? -m_width / 2 : across == TA_RIGHT ? -m_width : 0;
    m_start.y = down == TA_BASELINE ? 0 : down == TA_BOTTOM ? -m_face.Metrics().tmDescent : m_face.Metrics().tmAscent;
}

void TextLine::Draw(const Region& clip) const {
    if (m_context.path.stage == Path::Stage::Recording)
        return Record();
    if (clip.IsEmpty())
        return;
    const DrawingState& state = m_context.state;
    if (state.backgroundMode == OPAQUE)
        FillBand(clip, {-m_face.Metrics().tmAscent, m_face.Metrics().tmHeight}, 0, m_width, state.backgroundColour);
    if (m_context.DrawsVectors())
        ShowScalable(clip);
    else if (m_angle == 0 && RecordsLetters())
        Letters::Record(*m_context.Pixels(), clip, WithoutWhiteSpace(Cells()), [&] { PaintGlyphs(clip); });
    else
        PaintGlyphs(clip);
    if (state.font.value.lfUnderline)
        DrawRule(clip, m_face.Underline(), 0, m_width);
    if (state.font.value.lfStrikeOut)
        DrawRule(clip, m_face.StrikeOut(), 0, m_width);
}

void TextLine::PaintGlyphs(const Region& clip) const {
    const Paint paint{ToPixel(m_context.state.textColour)};
    const int phases = m_angle == 0 ? kPhases : 1;
    const double steps = phases * m_fineness.PixelsInUnit();
    ForEachCharacter([&](char32_t character, double distance) {
        const auto [pixel, phase] = DivideDown(std::llround(distance * steps), phases);
        m_context.DrawGlyph(clip, paint, FaceInPixels(),
                            {.character = character, .angle = m_angle, .phase = static_cast<int>(phase)},
                            PixelAt(pixel));
    });
}

void TextLine::ShowScalable(const Region& clip) const {
    std::vector<double> distances;
    ForEachCharacter([&](char32_t, double distance) { distances.push_back(distance * m_fineness.PixelsInUnit()); });
    VectorCanvas(m_context, clip).Write(FaceInPixels(), m_text, distances, At(0, 0), m_direction);
}

std::vector<Letter> TextLine::Cells() const {
    const TEXTMETRICW& metrics = m_face.Metrics();
    std::vector<Letter> letters;
    ForEachCharacter([&](char32_t character, double distance) {
        const RECT cell = NarrowRect(At(std::llround(distance), -metrics.tmAscent), At(m_width, metrics.tmDescent));
        if (!letters.empty())
            letters.back().cell.right = cell.left;
        letters.push_back({character, cell});
    });
    return letters;
}

void TextLine::DrawRule(const Region& clip, Rule rule, Coordinate from, Coordinate to) const {
    if (!clip.IsEmpty() && m_context.path.stage != Path::Stage::Recording)
        FillBand(clip, rule, from, to, m_context.state.textColour);
}

Point TextLine::At(Coordinate along, Coordinate below) const {
    const Point offset = m_start + Point{along, below};
    if (m_angle == 0)
        return m_context.ToPixels(m_anchor + offset);
    const double scale = m_fineness.PixelsInUnit();
    return m_context.ToPixels(m_anchor) + Turned(offset.x * scale, offset.y * scale);
}

Point TextLine::PixelAt(Coordinate along) const {
    if (m_angle == 0)
        return At(0, 0) + Point{along, 0};
    const double scale = m_fineness.PixelsInUnit();
    return m_context.ToPixels(m_anchor) + Turned(m_start.x * scale + along, m_start.y * scale);
}

Point TextLine::Turned(double along, double below) const {
    const double x = m_direction.x;
    const double y = m_direction.y;
    return {std::llround(along * x - below * y), std::llround(along * y + below * x)};
}

void TextLine::Record() const {
    const std::shared_ptr<FontFace>& face = m_fineFace ? m_fineFace : m_context.state.face;
    ForEachCharacter([&](char32_t character, double distance) {
        const Coordinate pixels = std::llround(distance * m_fineness.PixelsInUnit());
        m_context.path.letters.push_back({face, character, m_angle, PixelAt(pixels)});
    });
}

void TextLine::FillBand(const Region& clip, Rule band, Coordinate from, Coordinate to, COLORREF colour) const {
    const int bottom = band.top + band.thickness;
    const Point corners[] = {At(from, band.top), At(to, band.top), At(to, bottom), At(from, bottom)};
    const int counts[] = {std::size(corners)};
    const Paint paint{ToPixel(colour)};
    if (m_context.DrawsVectors())
        return VectorCanvas(m_context, clip).Fill({corners, counts}, paint);

    const Canvas canvas(*m_context.Pixels(), clip, paint);
    PolygonScanner().Scan({corners, counts}, false, canvas.Bounds(),
                          [&canvas](std::span<const Span> spans) { canvas.Fill(spans); });
}

} // namespace Platform
