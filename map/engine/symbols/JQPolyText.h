#pragma once

#include "map/engine/device/GdiObject.h"
#include "map/engine/symbols/LTextPath.h"
#include "platform/drawing/Text.h"

namespace jqMap {

/// Writes texts along lines. One object serves any number of them, and keeps the fonts that it has turned.
class JQPolyText {
public:
    /// In the context's text colour; leaves the context as it was. The font's height and the halo are pixels.
    void DrawAlongPath(HDC dc, std::span<const POINT> points, const LOGFONTW& font, std::wstring_view text,
                       bool centred, int haloWidth, COLORREF haloColour);
    /// Of the text written straight; along a line its letters are spaced by LTextPath::kLetterSpacing.
    SIZE Measure(HDC dc, const LOGFONTW& font, std::wstring_view text);

private:
    static constexpr int kFullTurn = 360;

    void SetFont(const LOGFONTW& font);
    HGDIOBJ FontAtAngle(int angle);
    template <class Draw>
    void ForEachLetter(HDC dc, std::wstring_view text, Draw draw);

    LOGFONTW m_font{};
    std::vector<GdiObject> m_fontsByAngle;
    LTextPath m_path;
};

/// Strokes the outline of a text with the selected font, as a halo for the text that is then written over it.
void OutlineText(HDC dc, int x, int y, std::wstring_view text, int width, COLORREF colour);

} // namespace jqMap
