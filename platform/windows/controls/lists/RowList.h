#pragma once

#include "platform/windows/WindowObject.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/controls/Letters.h"
#include "platform/windows/scrolling/ScrollingControl.h"

namespace Platform {

/// What list box, list view and tree view share: rows from the top down, one of them selected; hovering, the keys that
/// move the selection, finding by typed letters, a tip for a text that is cut, and the answer to WM_GETPARTS.
class RowList : public ScrollingControl {
public:
    static constexpr int kNoRow = -1;

    using ScrollingControl::ScrollingControl;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    virtual int RowCount() const = 0;
    virtual int SelectedRow() const = 0;

    /// For lists in which several rows can be selected; the keys go on from SelectedRow.
    virtual bool IsRowSelected(int row) const { return row == SelectedRow(); }
    virtual std::wstring RowText(int row) const = 0;
    virtual bool IsRowEnabled(int) const { return IsEnabled(); }

    /// The user has asked for this row by a key.
    virtual void ChooseRow(int row) = 0;

    /// The background is there already.
    virtual void PaintRow(HDC dc, int row, const RECT& rect) = 0;

    /// Where the row's text would end in the client area; 0 when the control does not draw it.
    virtual int TextRight(int row) const = 0;

    /// Nothing for a row without a check box.
    virtual std::optional<bool> RowCheck(int) const { return std::nullopt; }

    /// Works out the rows' places, and calls SetContentSize.
    virtual void ArrangeRows() = 0;

    /// In the content; that of RowCount() is its height.
    virtual int RowTop(int row) const { return row * RowHeight(); }

    int RowHeight() const override;
    void Paint(HDC dc, const RECT& client) override;

    /// After many changes the rows are arranged once: by the message loop, or by Arrange when their places are needed.
    void RequestArranging();
    void Arrange();

    bool HasRow(std::intptr_t row) const { return row >= 0 && row < RowCount(); }

    /// In the client area.
    virtual RECT RowRect(int row) const;
    virtual int RowAt(POINT point) const;

    /// The row that a height of the client area belongs to; RowCount() below the last one.
    int RowAtHeight(int y) const;
    virtual void RevealRow(int row);

    /// Of a row as it is selected or hovered.
    COLORREF RowColour(int row) const;

    /// With a bar at its left when the keys go to it.
    void PaintRowGround(HDC dc, int row, const RECT& rect) const;

    /// The tooltip for cut texts, made at the first call.
    HWND Tips();

private:
    void Hover(int row);
    void AddParts(WindowParts& parts) const;

    bool m_arranged = true;
    int m_hotRow = kNoRow;
    TypeAhead m_typeAhead;
    WindowObject m_tips;
};

} // namespace Platform
