#include "core/drawing/DCFontScope.h"

#include <utility>

namespace {

unsigned StyleOf(const LOGFONTW& font) {
    const auto bit = [](bool set, unsigned style) { return set ? style : 0; };
    return bit(font.lfWeight >= FW_SEMIBOLD, DCFontScope::Bold) | bit(font.lfItalic, DCFontScope::Italic) |
           bit(font.lfUnderline, DCFontScope::Underline) | bit(font.lfStrikeOut, DCFontScope::StrikeOut);
}

} // namespace

DCFontDescription& DCFontScope::Description() {
    if (!m_description) {
        LOGFONTW font{};
        GetObjectW(GetCurrentObject(m_dc, OBJ_FONT), sizeof font, &font);
        m_description = DCFontDescription{font, StyleOf(font), false};
    }
    return *m_description;
}

void DCFontScope::SetStyle(unsigned bits) {
    auto& [font, style, dirty] = Description();
    const unsigned changed = (bits ^ style) & (Bold | Italic | Underline | StrikeOut);
    if (changed & Bold)
        font.lfWeight = bits & Bold ? FW_BOLD : FW_NORMAL;
    if (changed & Italic)
        font.lfItalic = (bits & Italic) != 0;
    if (changed & Underline)
        font.lfUnderline = (bits & Underline) != 0;
    if (changed & StrikeOut)
        font.lfStrikeOut = (bits & StrikeOut) != 0;
    style ^= changed;
    dirty = dirty || changed;
}

COLORREF DCFontScope::GetTextColor() const {
    return ::GetTextColor(m_dc);
}

void DCFontScope::SetTextColor(COLORREF colour) {
    const COLORREF replaced = ::SetTextColor(m_dc, colour);
    if (!m_savedColour)
        m_savedColour = replaced;
}

HDC DCFontScope::Apply() {
    if (!m_description || !std::exchange(m_description->dirty, false))
        return m_dc;
    const HFONT font = CreateFontIndirectW(&m_description->font);
    if (!font)
        return m_dc;
    const HGDIOBJ replaced = SelectObject(m_dc, font);
    if (m_ownFont)
        DeleteObject(m_ownFont);
    else
        m_savedFont = replaced;
    m_ownFont = font;
    return m_dc;
}

void DCFontScope::Restore() {
    if (m_ownFont) {
        SelectObject(m_dc, m_savedFont);
        DeleteObject(std::exchange(m_ownFont, nullptr));
        m_description.reset();
    }
    if (m_savedColour)
        ::SetTextColor(m_dc, *std::exchange(m_savedColour, std::nullopt));
}
