#pragma once

#include "platform/drawing/Text.h"

#include <optional>

struct DCFontDescription {
    LOGFONTW font;
    /// Bits of DCFontScope::Style.
    unsigned style;
    /// It differs from the font that the scope selected last.
    bool dirty;
};

/// Changes the font style and text colour of a context, and puts back what was there when it ends.
class DCFontScope {
public:
    enum Style : unsigned { Bold = 1, Italic = 2, Underline = 4, StrikeOut = 8 };

    explicit DCFontScope(HDC dc) : m_dc(dc) {}
    DCFontScope(const DCFontScope&) = delete;
    DCFontScope& operator=(const DCFontScope&) = delete;
    ~DCFontScope() { Restore(); }

    /// Starts as the context's current font. Who changes the font in it sets dirty.
    DCFontDescription& Description();

    /// These take effect with Apply.
    void SetStyle(unsigned bits);
    void AddStyle(unsigned bits) { SetStyle(Description().style | bits); }
    void RemoveStyle(unsigned bits) { SetStyle(Description().style & ~bits); }

    COLORREF GetTextColor() const;
    void SetTextColor(COLORREF colour);

    /// Selects a font as described, if the description has changed, and returns the context.
    HDC Apply();
    void Restore();

private:
    HDC m_dc;
    std::optional<DCFontDescription> m_description;
    HFONT m_ownFont = nullptr;
    HGDIOBJ m_savedFont = nullptr;
    std::optional<COLORREF> m_savedColour;
};
