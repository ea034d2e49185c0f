#include "platform/html/paint/Font.h"

#include "platform/drawing/Internal.h"
#include "platform/drawing/fonts/TextLine.h"
#include "platform/html/style/ComputedStyle.h"
#include "platform/html/style/Syntax.h"
#include "platform/html/tree/Ascii.h"
#include "platform/text/CodePages.h"

#include <cmath>
#include <ranges>

namespace Platform::Html {
namespace {

/// A family that is not installed is given the file of the usual one.
bool IsInstalled(const std::string& family) {
    const auto fileOf = [](const std::string& name) { return FindFontFile({name, false, false}, U'x'); };
    const std::string usual = MapFontFamily("");
    return family == usual || fileOf(family) != fileOf(usual);
}

std::string FirstInstalled(std::string_view families) {
    constexpr std::size_t kMostTried = 8;
    const auto names = SplitAtTopLevel(families, ",");
    for (const std::string_view name : names | std::views::take(kMostTried)) {
        if (std::string family = MapFontFamily(Unquote(name)); IsInstalled(family))
            return family;
    }
    return MapFontFamily("");
}

std::shared_ptr<FontFace> FindFace(const InheritedStyle& style) {
    const float size = std::max(1.0f, style.fontSize);
    LOGFONTW font{};
    font.lfHeight = -std::lround(size);
    font.lfWeight = style.isBold ? FW_BOLD : FW_NORMAL;
    font.lfItalic = style.isItalic;
    FromUtf8(FirstInstalled(style.fontFamilies)).copy(font.lfFaceName, LF_FACESIZE - 1);
    return FontFace::Find(font, size / -font.lfHeight);
}

} // namespace

Font::Font(const InheritedStyle& style, bool isScalable) : m_isScalable(isScalable), m_face(FindFace(style)) {
    const FontProportions& proportions = m_face->Proportions();
    const auto inPx = [&](float share) { return static_cast<int>(std::lround(share * style.fontSize)); };
    m_ascent = inPx(proportions.ascent);
    m_descent = inPx(proportions.descent);
    m_lineHeight = m_ascent + m_descent + inPx(proportions.lineGap);
    m_xHeight = proportions.xHeight * style.fontSize;
}

float Font::Width(std::wstring_view text) const {
    return static_cast<float>(ExactTextWidth(*m_face, text));
}

float Font::Kerning(wchar_t left, wchar_t right) const {
    return m_face->Kerning(left, right);
}

} // namespace Platform::Html
