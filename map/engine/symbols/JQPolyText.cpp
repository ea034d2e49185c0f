#include "map/engine/symbols/JQPolyText.h"

#include "platform/drawing/PictureText.h"

#include <cstring>
#include <optional>

namespace jqMap {

namespace {

/// Strokes the outlines of the texts that `write` writes.
template <class Write>
void StrokeTexts(HDC dc, int width, COLORREF colour, Write write) {
    const GdiObject pen(CreatePen(PS_SOLID, width, colour));
    const ScopedSelection selection(dc, pen.get());
    BeginPath(dc);
    write();
    EndPath(dc);
    StrokePath(dc);
}

} // namespace

void OutlineText(HDC dc, int x, int y, std::wstring_view text, int width, COLORREF colour) {
    if (width == 0 || text.empty())
        return;
    StrokeTexts(dc, width, colour, [&] { TextOutW(dc, x, y, text.data(), static_cast<int>(text.size())); });
}

void JQPolyText::SetFont(const LOGFONTW& font) {
    static_assert(std::has_unique_object_representations_v<LOGFONTW>);
    if (!m_fontsByAngle.empty() && std::memcmp(&font, &m_font, sizeof font) == 0)
        return;
    m_font = font;
    m_fontsByAngle.clear();
    m_fontsByAngle.resize(kFullTurn);
}

HGDIOBJ JQPolyText::FontAtAngle(int angle) {
    GdiObject& font = m_fontsByAngle[(angle + kFullTurn) % kFullTurn];
    if (!font) {
        LOGFONTW turned = m_font;
        turned.lfEscapement = turned.lfOrientation = angle * 10;
        font.reset(CreateFontIndirectW(&turned));
    }
    return font.get();
}

template <class Draw>
void JQPolyText::ForEachLetter(HDC dc, std::wstring_view text, Draw draw) {
    std::optional<int> selectedAngle;
    for (std::size_t index = 0; index < text.size(); ++index) {
        const TextPiece& piece = m_path.GetPieces()[index];
        if (piece.angle != selectedAngle)
            SelectObject(dc, FontAtAngle(piece.angle));
        selectedAngle = piece.angle;
        draw(piece, text.substr(index, 1));
    }
}

void JQPolyText::DrawAlongPath(HDC dc, std::span<const POINT> points, const LOGFONTW& font, std::wstring_view text,
                               bool centred, int haloWidth, COLORREF haloColour) {
    if (text.empty() || points.empty())
        return;
    const PictureText label;
    SetFont(font);
    const ScopedSelection upright(dc, FontAtAngle(0));
    const ScopedSetting alignment(dc, SetTextAlign, TA_BASELINE);
    const ScopedSetting background(dc, SetBkMode, TRANSPARENT);
    m_path.Layout(text, points, xDrawStyle(dc), centred);

    const auto write = [&] {
        ForEachLetter(dc, text, [dc](const TextPiece& at, std::wstring_view letter) {
            TextOutW(dc, at.x, at.y, letter.data(), 1);
        });
    };
    // All halos first, or each would nibble at the letter before it.
    if (haloWidth != 0)
        StrokeTexts(dc, haloWidth, haloColour, write);
    write();
}

SIZE JQPolyText::Measure(HDC dc, const LOGFONTW& font, std::wstring_view text) {
    SetFont(font);
    const ScopedSelection upright(dc, FontAtAngle(0));
    return xDrawStyle(dc).Measure(text);
}

} // namespace jqMap
