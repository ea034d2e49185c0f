#include "platform/windows/ListBox.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/controls/lists/RowList.h"
#include "platform/windows/tree/Placement.h"

namespace Platform {
namespace {

constexpr int kTextMargin = 6;

class ListBox final : public RowList {
public:
    using RowList::RowList;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        const auto index = static_cast<int>(wParam);
        if (const std::optional<LRESULT> answer = OnItemMessage(message, index, lParam))
            return *answer;

        Arrange();
        switch (message) {
        case LB_SETCURSEL: return Select(index);
        case LB_GETTOPINDEX: return HasColumns() ? RowAt({}) : RowAtHeight(0);
        case LB_SETTOPINDEX: return ScrollToTop(index);
        case LB_GETITEMRECT: return HasRow(index) ? TellRect(index, Pointee<RECT>(lParam)) : LB_ERR;
        case LB_ITEMFROMPOINT: return ItemFromPoint(PointFromLParam(lParam));
        case WM_MOUSEACTIVATE:
            if (IsDropped())
                return MA_NOACTIVATE;
            break;
        case WM_LBUTTONDOWN: OnPress(PointFromLParam(lParam)); break;
        case WM_LBUTTONDBLCLK: OnDoubleClick(PointFromLParam(lParam)); break;
        case WM_SIZE:
            if (HasColumns())
                RequestArranging();
            break;
        case WM_MOUSEWHEEL:
            if (!HasColumns())
                break;
            ScrollTo({Offset().x - GET_WHEEL_DELTA_WPARAM(wParam) * m_columnWidth / WHEEL_DELTA, 0});
            return 0;
        case WM_KEYDOWN:
            if (HasColumns() && StepColumns(wParam))
                return 0;
            break;
        case WM_LBUTTONUP: OnRelease(PointFromLParam(lParam)); break;
        case WM_MOUSEMOVE: OnMouseMove(PointFromLParam(lParam)); break;
        }
        return RowList::OnMessage(message, wParam, lParam);
    }

private:
    struct Item {
        std::wstring text;
        LPARAM data = 0;
        int height = 0; ///< 0 for the list's common one.
        bool enabled = true;
    };

    /// The messages that need no layout.
    std::optional<LRESULT> OnItemMessage(UINT message, int index, LPARAM lParam) {
        switch (message) {
        case LB_ADDSTRING: return Insert(PlaceFor(TextAt(lParam)), TextAt(lParam));
        case LB_INSERTSTRING: return Insert(index == -1 ? RowCount() : index, TextAt(lParam));
        case LB_DELETESTRING: return Delete(index);
        case LB_RESETCONTENT: return Clear();
        case LB_GETCOUNT: return RowCount();
        case LB_GETCURSEL: return m_selection;
        case LB_FINDSTRING:
        case LB_FINDSTRINGEXACT: return Find(index, FoldCase(TextAt(lParam)), message == LB_FINDSTRINGEXACT);
        case LB_GETTEXT:
            return HasRow(index) ? std::ssize(Pointee<std::wstring>(lParam) = m_items[index].text) : LB_ERR;
        case LB_GETITEMDATA: return HasRow(index) ? m_items[index].data : LB_ERR;
        case LB_SETITEMDATA: return SetData(index, lParam);
        case LB_GETITEMHEIGHT: return HasRow(index) ? HeightOf(m_items[index]) : RowHeight();
        case LB_SETCOLUMNWIDTH: return SetColumnWidth(index);
        case LB_ENABLEITEM: return Enable(index, lParam);
        case LB_SETITEMHEIGHT: return SetHeight(index, LOWORD(lParam));
        case WM_GETFONT: return reinterpret_cast<LRESULT>(Font());
        default: return std::nullopt;
        }
    }

    bool IsDropped() const { return Style() & LBS_COMBOBOX; }
    bool IsOwnerDrawn() const { return Style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE); }
    bool HasVariableHeights() const {
        return (Style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE)) == LBS_OWNERDRAWVARIABLE;
    }

    bool HasColumns() const { return Style() & LBS_MULTICOLUMN; }

    int RowCount() const override { return static_cast<int>(m_items.size()); }
    int SelectedRow() const override { return m_selection; }
    std::wstring RowText(int row) const override { return m_items[row].text; }
    bool IsRowEnabled(int row) const override { return IsEnabled() && m_items[row].enabled; }
    int RowHeight() const override { return m_commonHeight ? m_commonHeight : RowList::RowHeight(); }
    int RowTop(int row) const override {
        return HasColumns() ? RowList::RowTop(row) : m_tops[std::min<std::size_t>(row, m_tops.size() - 1)];
    }
    int TextRight(int row) const override {
        return IsOwnerDrawn() || HasColumns() ? 0 : 2 * kTextMargin + TextWidth(m_items[row].text);
    }
    Bars WantedBars() const override { return Style() & LBS_DISABLENOSCROLL ? Bars::AlwaysVertical : Bars::WhenNeeded; }
    int HeightOf(const Item& item) const { return item.height ? item.height : RowHeight(); }

    int PlaceFor(const std::wstring& text) const {
        if (!(Style() & LBS_SORT))
            return RowCount();
        const auto folded = [](const Item& item) { return FoldCase(item.text); };
        return static_cast<int>(std::ranges::upper_bound(m_items, FoldCase(text), {}, folded) - m_items.begin());
    }

    LRESULT Insert(int index, std::wstring text) {
        if (index < 0 || index > RowCount())
            return LB_ERR;
        m_items.insert(m_items.begin() + index, {std::move(text)});
        m_selection += m_selection >= index ? 1 : 0;
        if (HasVariableHeights()) {
            MEASUREITEMSTRUCT measure{static_cast<UINT>(GetDlgCtrlID(m_window)), static_cast<UINT>(index),
                                      static_cast<UINT>(RowHeight())};
            TellParent(WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
            SetHeight(index, static_cast<int>(measure.itemHeight));
        }
        RequestArranging();
        return index;
    }

    LRESULT Delete(int index) {
        if (!HasRow(index))
            return LB_ERR;
        m_items.erase(m_items.begin() + index);
        m_selection = m_selection == index ? kNoRow : m_selection - (m_selection > index ? 1 : 0);
        RequestArranging();
        return RowCount();
    }

    LRESULT Clear() {
        m_items.clear();
        m_selection = kNoRow;
        ScrollTo({});
        RequestArranging();
        return 0;
    }

    LRESULT Find(int after, const std::wstring& sought, bool whole) const {
        for (int tried = 0; tried < RowCount(); ++tried) {
            const int row = ((HasRow(after) ? after + 1 : 0) + tried) % RowCount();
            const std::wstring text = FoldCase(m_items[row].text);
            if (whole ? text == sought : text.starts_with(sought))
                return row;
        }
        return LB_ERR;
    }

    LRESULT SetData(int index, LPARAM data) {
        if (!HasRow(index))
            return LB_ERR;
        m_items[index].data = data;
        return 0;
    }

    LRESULT Enable(int index, bool enabled) {
        if (!HasRow(index))
            return LB_ERR;
        Show(m_items[index].enabled, enabled);
        return 0;
    }

    LRESULT SetHeight(int index, int height) {
        if (height <= 0 || (HasVariableHeights() && !HasRow(index)))
            return LB_ERR;
        (HasVariableHeights() ? m_items[index].height : m_commonHeight) = height;
        RequestArranging();
        return 0;
    }

    void ArrangeRows() override {
        if (HasColumns())
            return ArrangeColumns();
        m_tops.assign(1, 0);
        for (const Item& item : m_items)
            m_tops.push_back(m_tops.back() + HeightOf(item));
        SetContentSize({0, m_tops.back()});
    }

    // Columns

    LRESULT SetColumnWidth(int width) {
        if (width <= 0)
            return LB_ERR;
        m_columnWidth = width;
        RequestArranging();
        return 0;
    }

    /// The horizontal bar's room is always left free, so that its coming and going moves no item.
    void ArrangeColumns() {
        const int height = Client().bottom - (Style() & WS_HSCROLL ? 0 : kScrollBarWidth);
        m_rowsInColumn = std::max(1, height / RowHeight());
        SetContentSize({(RowCount() + m_rowsInColumn - 1) / m_rowsInColumn * m_columnWidth, 0});
    }

    RECT RowRect(int row) const override {
        if (!HasColumns())
            return RowList::RowRect(row);
        return MakeRect({row / m_rowsInColumn * m_columnWidth - Offset().x, row % m_rowsInColumn * RowHeight()},
                        {m_columnWidth, RowHeight()});
    }

    int RowAt(POINT point) const override {
        if (!HasColumns())
            return RowList::RowAt(point);
        const RECT client = Client();
        const int inColumn = point.y / RowHeight();
        const int row = (point.x + Offset().x) / m_columnWidth * m_rowsInColumn + inColumn;
        return PtInRect(&client, point) && inColumn < m_rowsInColumn && HasRow(row) ? row : kNoRow;
    }

    void RevealRow(int row) override {
        if (!HasColumns())
            return RowList::RevealRow(row);
        const int left = row / m_rowsInColumn * m_columnWidth;
        if (HasRow(row))
            ScrollTo({std::min(left, std::max(Offset().x, left + m_columnWidth - Client().right)), 0});
    }

    /// True when the key is used up.
    bool StepColumns(WPARAM key) {
        const int page = std::max(1, Client().right / m_columnWidth);
        const int columns = key == VK_LEFT    ? -1
                            : key == VK_RIGHT ? 1
                            : key == VK_PRIOR ? -page
                            : key == VK_NEXT  ? page
                                              : 0;
        if (columns && RowCount() > 0)
            ChooseRow(std::clamp(std::max(m_selection, 0) + columns * m_rowsInColumn, 0, RowCount() - 1));
        return columns != 0;
    }

    LRESULT Select(int row) {
        Show(m_selection, HasRow(row) ? row : kNoRow);
        RevealRow(m_selection);
        return m_selection;
    }

    LRESULT ScrollToTop(int row) {
        if (!HasRow(row))
            return LB_ERR;
        ScrollTo(HasColumns() ? POINT{row / m_rowsInColumn * m_columnWidth, 0} : POINT{0, RowTop(row)});
        return 0;
    }

    LRESULT TellRect(int row, RECT& rect) const {
        rect = RowRect(row);
        return 0;
    }

    LRESULT ItemFromPoint(POINT point) const {
        if (HasColumns() && RowAt(point) != kNoRow)
            return RowAt(point);
        return MAKELONG(std::min(RowAtHeight(point.y), RowCount() - 1), RowAt(point) == kNoRow);
    }

    void Notify(int event) const {
        if (Style() & (LBS_NOTIFY | LBS_COMBOBOX))
            SendCommand(event);
    }

    /// Passes over rows that may not be chosen.
    void ChooseRow(int row) override {
        const int step = row < m_selection ? -1 : 1;
        while (HasRow(row) && !m_items[row].enabled)
            row += step;
        if (!HasRow(row))
            return;
        const bool changed = row != m_selection;
        Select(row);
        if (changed)
            Notify(LBN_SELCHANGE);
    }

    bool MayChooseAt(POINT point) const {
        const int row = RowAt(point);
        return row != kNoRow && m_items[row].enabled;
    }

    /// With the capture, a dropped list gets the presses on its scroll bar as if they were in its client area.
    void OnPress(POINT point) {
        if (IsDropped()) {
            ClientToScreen(m_window, &point);
            const LPARAM onScreen = MAKELPARAM(point.x, point.y);
            SendMessageW(m_window, WM_NCLBUTTONDOWN, SendMessageW(m_window, WM_NCHITTEST, 0, onScreen), onScreen);
            return;
        }
        SetFocus(m_window);
        if (MayChooseAt(point))
            ChooseRow(RowAt(point));
    }

    void OnDoubleClick(POINT point) {
        if (IsDropped())
            OnPress(point);
        else if (MayChooseAt(point))
            Notify(LBN_DBLCLK);
    }

    void OnRelease(POINT point) {
        if (!IsDropped() || !MayChooseAt(point))
            return;
        Select(RowAt(point));
        Notify(LBN_CLICKED);
    }

    void OnMouseMove(POINT point) {
        if (IsDropped() && MayChooseAt(point))
            Show(m_selection, RowAt(point));
    }

    void PaintRow(HDC dc, int row, const RECT& rect) override {
        if (IsOwnerDrawn()) {
            // A combo box keeps the focus itself, and hands the keys on to its list.
            const UINT state = row != m_selection ? 0 : ODS_SELECTED | (HasFocus() || IsDropped() ? ODS_FOCUS : 0);
            return AskParentToDraw(dc, rect, state, row, m_items[row].data);
        }
        if (!IsDropped() || row == m_selection)
            PaintRowGround(dc, row, rect);
        PaintText(dc, m_items[row].text, {rect.left + kTextMargin, rect.top, rect.right - kTextMargin, rect.bottom},
                  kRowText, IsRowEnabled(row) ? GetControlColours().text : GetSysColor(COLOR_GRAYTEXT));
    }

    std::vector<Item> m_items;
    std::vector<int> m_tops{0}; ///< Of each item, and of the end.
    int m_selection = kNoRow;
    int m_commonHeight = 0;
    int m_columnWidth = 100;
    int m_rowsInColumn = 1;
};

} // namespace

WindowClass ListBoxClass() {
    return {WC_LISTBOX, CS_DBLCLKS | kFieldBorder, ControlProcedure<ListBox>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
