#include "map/engine/project/LabelMetrics.h"

#include "map/engine/data/MapText.h"
#include "platform/drawing/Text.h"

#include <cmath>

namespace jqMap {

LabelMetrics::LabelMetrics(const LOGFONTW& font) {
    LOGFONTW onScreen = font;
    onScreen.lfQuality = ANTIALIASED_QUALITY;
    onScreen.lfHeight = static_cast<LONG>(font.lfHeight * kPixelsPerTenth);
    const HDC dc = CreateCompatibleDC(nullptr);
    const HGDIOBJ previous = SelectObject(dc, CreateFontIndirectW(&onScreen));
    for (std::size_t code = ' '; code < m_widths.size(); ++code) {
        const std::wstring letter = FromMapText(std::string(1, static_cast<char>(code)));
        SIZE size{};
        GetTextExtentPoint32W(dc, letter.data(), 1, &size);
        m_widths[code] = static_cast<short>(size.cx);
        m_height = size.cy;
    }
    DeleteObject(SelectObject(dc, previous));
    DeleteDC(dc);
}

int LabelMetrics::GetWidth(std::string_view text) const {
    int width = 0;
    for (const unsigned char letter : text)
        width += m_widths[letter];
    return width;
}

} // namespace jqMap
