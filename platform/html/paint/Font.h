#pragma once

#include <memory>
#include <string_view>

namespace Platform {
class FontFace;
}

namespace Platform::Html {

struct InheritedStyle;

/// One of the faces that all text of the platform is set in, with the measures that lines of a page are made of.
class Font {
public:
    /// A scalable font is for paper; any other draws a word as a control does.
    Font(const InheritedStyle& style, bool isScalable);

    bool IsScalable() const { return m_isScalable; }
    FontFace& Face() const { return *m_face; }

    int Ascent() const { return m_ascent; }
    int Descent() const { return m_descent; }
    int NormalLineHeight() const { return m_lineHeight; }
    float XHeight() const { return m_xHeight; }

    float Width(std::wstring_view text) const;
    float Kerning(wchar_t left, wchar_t right) const;

private:
    bool m_isScalable;
    std::shared_ptr<FontFace> m_face;
    int m_ascent;
    int m_descent;
    int m_lineHeight;
    float m_xHeight;
};

} // namespace Platform::Html
