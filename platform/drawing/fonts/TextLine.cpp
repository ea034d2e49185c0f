#include "platform/drawing/fonts/TextLine.h"

#include "platform/drawing/fonts/GlyphCache.h"
#include "platform/system/CodePages.h"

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

Coordinate TextWidth(FontFace& face, std::wstring_view text) {
    Coordinate width = 0;
    for (std::size_t index = 0; index < text.size();)
        width += face.Advance(NextCharacter(text, index));
    return width;
}

template <class Visit>
Coordinate TextLine::ForEachCharacter(Visit visit) const {
    Coordinate distance = 0;
    for (std::size_t index = 0; index < m_text.size();) {
        const std::size_t first = index;
        const char32_t character = NextCharacter(m_text, index);
        visit(character, distance);
        if (!m_advances)
            distance += m_face.Advance(character);
        for (std::size_t unit = first; m_advances && unit < index; ++unit)
            distance += m_advances[unit];
    }
    return distance;
}

TextLine::TextLine(DeviceContext& context, std::wstring_view text, const int* advances, Point anchor, UINT align)
    : m_context(context), m_face(SelectedFace(context)), m_text(text), m_advances(advances), m_anchor(anchor),
      m_angle((context.state.font.value.lfEscapement % kFullAngle + kFullAngle) % kFullAngle),
      m_direction(BaselineDirection(m_angle)), m_width(ForEachCharacter([](char32_t, Coordinate) {})) {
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
    if (m_angle == 0 && RecordsLetters())
        Letters::Record(*m_context.Pixels(), clip, Cells(), [&] { PaintGlyphs(clip); });
    else
        PaintGlyphs(clip);
    if (state.font.value.lfUnderline)
        DrawRule(clip, m_face.Underline(), 0, m_width);
    if (state.font.value.lfStrikeOut)
        DrawRule(clip, m_face.StrikeOut(), 0, m_width);
}

void TextLine::PaintGlyphs(const Region& clip) const {
    const Paint paint{ToPixel(m_context.state.textColour)};
    const Canvas canvas(*m_context.Pixels(), clip, paint);
    ForEachCharacter([&](char32_t character, Coordinate distance) {
        PaintGlyph(canvas, m_face, {character, m_angle}, At(distance, 0));
    });
}

std::vector<Letter> TextLine::Cells() const {
    const TEXTMETRICW& metrics = m_face.Metrics();
    std::vector<Letter> letters;
    ForEachCharacter([&](char32_t character, Coordinate distance) {
        const RECT cell = NarrowRect(At(distance, -metrics.tmAscent), At(m_width, metrics.tmDescent));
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
    if (m_angle == 0 || offset == Point{})
        return m_anchor + offset;
    const double x = m_direction.x;
    const double y = m_direction.y;
    return m_anchor + Point{std::llround(offset.x * x - offset.y * y), std::llround(offset.x * y + offset.y * x)};
}

void TextLine::Record() const {
    ForEachCharacter([this](char32_t character, Coordinate distance) {
        m_context.path.letters.push_back({m_context.state.face, character, m_angle, At(distance, 0)});
    });
}

void TextLine::FillBand(const Region& clip, Rule band, Coordinate from, Coordinate to, COLORREF colour) const {
    const int bottom = band.top + band.thickness;
    const Point corners[] = {At(from, band.top), At(to, band.top), At(to, bottom), At(from, bottom)};
    const int counts[] = {std::size(corners)};
    const Paint paint{ToPixel(colour)};
    const Canvas canvas(*m_context.Pixels(), clip, paint);
    PolygonScanner().Scan({corners, counts}, false, canvas.Bounds(),
                          [&canvas](std::span<const Span> spans) { canvas.Fill(spans); });
}

} // namespace Platform
