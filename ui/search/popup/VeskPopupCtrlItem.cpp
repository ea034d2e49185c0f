#include "ui/search/popup/VeskPopupCtrlItem.h"

#include "platform/drawing/Shapes.h"
#include "platform/windows/Desktop.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr int kMargin = 3;
constexpr int kAliasIndent = 10;
constexpr std::wstring_view kSeparator = L" - ";

PopupCtrlColors LoadColors() {
    const auto colour = [](std::wstring_view key) {
        return GetVeskPaintManager().GetThemeColor(L"LumoPopupSearchControl", key);
    };
    return {.normal = {colour(L"TextColor"), colour(L"TypeColor"), colour(L"AliasColor"), colour(L"TemplateColor")},
            .selected = {colour(L"SelectedTextColor"), colour(L"SelectedTypeColor"), colour(L"SelectedAliasColor"),
                         colour(L"SelectedTemplateColor")},
            .hotBackground = colour(L"BgHighlightedNotSelectedColor")};
}

bool HasArea(SIZE size) {
    return size.cx != 0 && size.cy != 0;
}

} // namespace

const PopupCtrlColors& GetThemePopupColors() {
    static const PopupCtrlColors colors = LoadColors();
    return colors;
}

const PopupCtrlColors* PopupCtrlItemBase::SetColors(const PopupCtrlColors* colors) {
    if (colors)
        m_colors = colors;
    return colors;
}

SIZE PopupCtrlItemBase::GetSize(HDC dc, bool recalc) {
    if (!dc || (!recalc && HasArea(m_size)))
        return m_size;

    m_size = MeasureContent(dc);
    if (HasArea(m_size))
        m_size = {m_size.cx + 2 * kMargin, m_size.cy + 2 * kMargin};
    return m_size;
}

RECT PopupCtrlItemBase::DrawBackground(HDC dc, const RECT& rect, bool highlighted, bool hotOnly) const {
    FillSolidRect(dc, rect,
                  hotOnly ? m_colors->hotBackground : GetSysColor(highlighted ? COLOR_HIGHLIGHT : COLOR_WINDOW));

    RECT inside = rect;
    InflateRect(&inside, -kMargin, -kMargin);
    return inside;
}

const PopupCtrlColors::Texts& PopupCtrlItemBase::GetTextColors(bool highlighted) const {
    return highlighted ? m_colors->selected : m_colors->normal;
}

SIZE PopupCtrlItemBase::MeasureText(HDC dc, std::wstring_view text) {
    SIZE size{};
    if (!text.empty())
        GetTextExtentPoint32W(dc, text.data(), static_cast<int>(text.size()), &size);
    return size;
}

int PopupCtrlItemBase::DrawNext(HDC dc, RECT& line, std::wstring_view text, COLORREF colour, UINT format) {
    if (text.empty())
        return 0;

    const COLORREF oldColour = SetTextColor(dc, colour);
    const int oldMode = SetBkMode(dc, TRANSPARENT);
    DrawTextW(dc, text.data(), static_cast<int>(text.size()), &line, format | DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP);
    SetBkMode(dc, oldMode);
    SetTextColor(dc, oldColour);

    const SIZE size = MeasureText(dc, text);
    line.left += size.cx;
    return size.cy;
}

SIZE VeskPopupCtrlItem::MeasureContent(HDC dc) const {
    SIZE size = MeasureText(dc, GetText());

    if (const SIZE type = MeasureText(dc, GetTypeText()); type.cx != 0) {
        const SIZE separator = size.cx != 0 ? MeasureText(dc, kSeparator) : SIZE{};
        size = {size.cx + separator.cx + type.cx, std::max({size.cy, separator.cy, type.cy})};
    }

    if (const SIZE alias = MeasureText(dc, GetAliasText()); alias.cx != 0)
        size = {std::max(size.cx, kAliasIndent + alias.cx), size.cy + alias.cy};
    return size;
}

void VeskPopupCtrlItem::Draw(HDC dc, const RECT& rect, bool highlighted, bool hotOnly) {
    const RECT inside = DrawBackground(dc, rect, highlighted, hotOnly);
    const PopupCtrlColors::Texts& colours = GetTextColors(highlighted);
    const std::wstring alias = GetAliasText();
    const UINT format = alias.empty() ? DT_VCENTER : DT_TOP;

    RECT line = inside;
    int height = DrawNext(dc, line, GetText(), colours.text, format);
    if (const std::wstring type = GetTypeText(); !type.empty())
        for (const std::wstring_view piece : {kSeparator, std::wstring_view(type)})
            height = std::max(height, DrawNext(dc, line, piece, colours.type, format));

    line = {inside.left + kAliasIndent, inside.top + height, inside.right, inside.bottom};
    DrawNext(dc, line, alias, colours.alias, height != 0 ? DT_BOTTOM : DT_VCENTER);
}
