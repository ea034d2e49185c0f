#include "ui/search/rubrictree/TreePainting.h"

#include "core/drawing/DcStateGuard.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Messages.h"
#include "strings/CatalogueText.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr COLORREF kBranchLineColour = RGB(150, 150, 150);
/// Where the tree view sets a label's text in its rectangle.
constexpr POINT kTextOffset{2, 1};

COLORREF GetRubricatorColor(const VeskPaintManager& theme, std::wstring_view key) {
    return theme.GetThemeColor(L"LumoRubricator", key);
}

/// What is painted over one item after the tree view has drawn it.
class ItemPainter {
public:
    ItemPainter(HWND tree, const IVeskCustomTreeDrawConfigurator& configurator, const NMCUSTOMDRAW& drawing)
        : m_tree(tree), m_configurator(configurator), m_dc(drawing.hdc), m_row(drawing.rc),
          m_item(reinterpret_cast<HTREEITEM>(drawing.dwItemSpec)) {}

    COLORREF TextColour() const {
        if (m_configurator.IsLeafRubric(m_item))
            return Colour(m_configurator.IsEnabled(m_item) ? L"LinkColor" : L"DisabledLinkColor");
        return Colour(m_configurator.IsKeywordLine(m_item) ? L"KeywordColor" : L"RubricColor");
    }

    void Paint() {
        if (!TreeView_GetItemRect(m_tree, m_item, &m_label, TRUE))
            return;

        const bool isLeaf = m_configurator.IsLeafRubric(m_item);
        if (m_configurator.IsHighlightable(m_item))
            MarkOccurrences(Colour(isLeaf ? L"SelectedLinkColor" : L"SelectedRubricColor"));
        if (isLeaf && m_configurator.IsEnabled(m_item))
            FillSolidRect(m_dc, {m_label.left, m_label.bottom - 1, m_label.right, m_label.bottom},
                          Colour(L"LinkColor"));
        if (m_configurator.DrawsBranchLines(m_item))
            DrawBranchLines(ClearButtonColumn());
        if (m_configurator.IsKeywordLine(m_item)) {
            ClearButtonColumn();
            MarkOccurrences(Colour(L"SelectedKeywordColor"));
        }
    }

private:
    COLORREF Colour(std::wstring_view key) const { return GetRubricatorColor(m_configurator.GetPaintManager(), key); }
    bool Has(WPARAM relation) const { return TreeView_GetNextItem(m_tree, m_item, relation) != nullptr; }

    void MarkOccurrences(COLORREF textColour) const {
        const std::wstring sought = m_configurator.GetHighlightText();
        if (sought.empty())
            return;

        const DcStateGuard state(m_dc);
        SetBkColor(m_dc, Colour(L"SelectionColor"));
        SetTextColor(m_dc, textColour);
        const std::wstring text = TreeView_GetItem(m_tree, m_item).text, lowered = ToLowerRu(text);
        for (auto at = lowered.find(sought); at != std::wstring::npos; at = lowered.find(sought, at + 1)) {
            SIZE before{};
            GetTextExtentPoint32W(m_dc, text.c_str(), static_cast<int>(at), &before);
            TextOutW(m_dc, m_label.left + kTextOffset.x + before.cx, m_label.top + kTextOffset.y, &text[at],
                     static_cast<int>(sought.size()));
        }
    }

    /// Wipes the tree view's own button and lines before the label.
    RECT ClearButtonColumn() const {
        const int indent = static_cast<int>(SendMessageW(m_tree, TVM_GETINDENT, 0, 0));
        const RECT column{m_label.left - indent, m_row.top, m_label.left - 1, m_row.bottom};
        PatBlt(m_dc, column.left, column.top, Width(column), Height(column), PATCOPY);
        return column;
    }

    void DrawBranchLines(const RECT& column) const {
        const POINT joint{(column.left + m_label.left) / 2, (column.top + column.bottom) / 2};
        const int top = Has(TVGN_PARENT) || Has(TVGN_PREVIOUS) ? column.top : joint.y;
        const int bottom = Has(TVGN_NEXT) ? column.bottom : joint.y;
        for (int y = top + (joint.y - top) % 2; y < bottom; y += 2)
            SetPixel(m_dc, joint.x, y, kBranchLineColour);
        for (int x = joint.x; x < column.right; x += 2)
            SetPixel(m_dc, x, joint.y, kBranchLineColour);
    }

    HWND m_tree;
    const IVeskCustomTreeDrawConfigurator& m_configurator;
    HDC m_dc;
    RECT m_row;
    HTREEITEM m_item;
    RECT m_label{};
};

} // namespace

LRESULT DrawRubricTree(HWND tree, const IVeskCustomTreeDrawConfigurator& configurator, NMTVCUSTOMDRAW& drawing) {
    switch (drawing.nmcd.dwDrawStage) {
    case CDDS_PREPAINT: return CDRF_NOTIFYITEMDRAW;
    case CDDS_ITEMPREPAINT:
        drawing.clrText = ItemPainter(tree, configurator, drawing.nmcd).TextColour();
        return CDRF_NOTIFYPOSTPAINT | CDRF_NEWFONT;
    case CDDS_ITEMPOSTPAINT: ItemPainter(tree, configurator, drawing.nmcd).Paint(); break;
    }
    return CDRF_DODEFAULT;
}

void PaintEmptyTree(HDC dc, const RECT& client, const VeskPaintManager& theme) {
    constexpr UINT kFormat = DT_WORDBREAK | DT_CENTER | DT_NOPREFIX;
    FillSolidRect(dc, client, GetSysColor(COLOR_WINDOW));

    const DcStateGuard state(dc);
    SelectObject(dc, theme.GetBoldFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetRubricatorColor(theme, L"NothingFoundTextColor"));

    const std::wstring text = LoadStringResource(CatalogueText::kNothingFound);
    RECT needed = client, place = client;
    DrawTextW(dc, text.c_str(), -1, &needed, kFormat | DT_CALCRECT);
    place.top += std::max<int>(0, (Height(client) - Height(needed)) / 2);
    DrawTextW(dc, text.c_str(), -1, &place, kFormat);
}
