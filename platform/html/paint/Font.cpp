#include "platform/html/paint/Font.h"

#include "platform/drawing/fonts/ScalableText.h"
#include "platform/drawing/fonts/TextLine.h"
#include "platform/html/style/ComputedStyle.h"
#include "platform/html/style/Syntax.h"
#include "platform/html/tree/Ascii.h"
#include "platform/system/CodePages.h"

#include <cmath>

namespace Platform::Html {
namespace {

/// A family that is not installed is given the file of the usual one.
bool IsInstalled(const std::string& family) {
    const auto fileOf = [](const std::string& name) { return FindFontFile({name, false, false}, U'x'); };
    const std::string usual = MapFontFamily("");
    return family == usual || fileOf(family) != fileOf(usual);
}

std::string FirstInstalled(std::string_view families) {
    for (const std::string_view name : SplitAtTopLevel(families, ",")) {
        if (std::string family = MapFontFamily(Unquote(name)); IsInstalled(family))
            return family;
    }
    return MapFontFamily("");
}

LOGFONTW Describe(const InheritedStyle& style) {
    LOGFONTW font{};
    font.lfHeight = -std::max<LONG>(1, std::lround(style.fontSize));
    font.lfWeight = style.isBold ? FW_BOLD : FW_NORMAL;
    font.lfItalic = style.isItalic;
    FromUtf8(FirstInstalled(style.fontFamilies)).copy(font.lfFaceName, LF_FACESIZE - 1);
    return font;
}

} // namespace

Font::Font(const InheritedStyle& style, bool isScalable)
    : m_isScalable(isScalable), m_description(Describe(style)), m_face(FontFace::Find(m_description)) {
    const FontProportions& proportions = m_face->Proportions();
    const auto inPx = [&](float share) { return static_cast<int>(std::lround(share * style.fontSize)); };
    m_ascent = inPx(proportions.ascent);
    m_descent = inPx(proportions.descent);
    m_lineHeight = m_ascent + m_descent + inPx(proportions.lineGap);
    m_xHeight = proportions.xHeight * style.fontSize;
}

float Font::Width(std::wstring_view text) const {
    return m_isScalable ? ScalableTextWidth(*m_face, text) : static_cast<float>(TextWidth(*m_face, text));
}

} // namespace Platform::Html
