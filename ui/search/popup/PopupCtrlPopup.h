#pragma once

#include "platform/windows/WindowObject.h"
#include "platform/windows/WindowParts.h"
#include "ui/search/popup/IPopupCtrlItem.h"
#include "ui/search/popup/ListPlacement.h"

/// The window of a suggestion list: rows of any height, which scroll by whole rows. The hot row is the highlighted one;
/// the current row is the one that the user has chosen. -1 is no row, and an index that is out of range is ignored.
class PopupCtrlPopup final : public WindowObject {
public:
    /// Sees each message first; with an answer, the list does not.
    using Filter = std::function<std::optional<LRESULT>(UINT message, WPARAM wParam, LPARAM lParam)>;

    explicit PopupCtrlPopup(Filter filter) : m_filter(std::move(filter)) {}

    /// Hidden at first. It is never active.
    bool Create(HWND owner);

    /// The font stays the caller's.
    void SetFont(HFONT font);
    void InvalidateItemSizes();

    int AddItem(PopupCtrlItemPtr item);
    void ClearItems();
    int GetItemCount() const { return static_cast<int>(m_entries.size()); }
    PopupCtrlItemPtr GetItem(int index) const { return Has(index) ? m_entries[index].item : nullptr; }

    int GetCurrent() const { return m_current; }
    /// It becomes the hot row too.
    void SetCurrent(int index);
    void ClearCurrent(bool alsoHot);
    int GetHot() const { return m_hot; }
    void SetHot(int index);

    /// The widest row's width, and the height of all.
    SIZE ContentSize();
    /// With the border, and without scroll bars.
    SIZE NeededSize();

    /// Shows the list from its first row. One that scrolls may grow by part of a row, so that its last page is whole.
    void Show(const ListPlacement& placement, const RECT& workArea);
    void Hide();
    bool IsVisible() const { return IsWindowVisible(Handle()); }

    // These two are -1 while the list is hidden.
    int GetTop() const { return IsVisible() ? m_top : -1; }
    int GetLastFullyVisible();

    /// For a point of the client area.
    int ItemAt(POINT point);

    /// Takes a request of a scroll bar.
    void Scroll(int request);
    void ScrollToItem(int index);
    void EnsureVisible(int index);

private:
    struct Entry {
        PopupCtrlItemPtr item;
        bool mustMeasure = true;
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    bool Has(int index) const { return index >= 0 && index < GetItemCount(); }
    void Measure();
    /// In the content. The row after the last starts at its end.
    int StartOf(int index);
    int RowAtOffset(int offset);
    RECT RowRect(int index);
    int ClientHeight() const;

    void MoveAndShow(const RECT& rect);
    void FinishLayout(const ListPlacement& placement, const RECT& workArea);
    void SetBar(int bar, int content, int position);
    void UpdateBars();
    int TopAfter(int request);
    void ScrollSideways(int request);
    void OnWheel(int delta);
    void OnSwipe(int distance);

    void Paint(HDC dc);
    void Repaint() const;
    void AddParts(WindowParts& parts);

    Filter m_filter;
    HFONT m_font = nullptr;
    std::vector<Entry> m_entries;
    std::vector<int> m_starts; ///< Of each row, and the end of the last. Empty when the rows are to be measured.
    int m_contentWidth = 0;

    int m_current = -1;
    int m_hot = -1;
    int m_top = 0;
    int m_lastTop = 0; ///< The first row of the last page.
    int m_left = 0;
    int m_wheelRest = 0;
    int m_swiped = 0; ///< Beyond the top row's start.
};
