#pragma once

#include "platform/ribbon/CXTPControlComboBoxPopupBar.h"

/// A drop-down that is an unsorted list box, whose items the combo box draws. The list box's own selection is the item
/// under the pointer or the keys; the combo box's changes only when that is picked.
class CXTPControlComboBoxList : public CXTPControlComboBoxPopupBar {
public:
    CXTPControlComboBoxList();
    ~CXTPControlComboBoxList() override;

    /// It lives as long as the bar. Add and remove its items through the calls below, which keep the selection.
    HWND GetListBox() const { return m_listBox; }

    int GetCount() const;

    /// kNoItem appends. Returns the index, or LB_ERR for a bad one.
    int InsertString(int index, const std::wstring& text);
    void DeleteString(int index);
    void ResetContent();

    int GetCurSel() const override { return m_selection; }
    void SetCurSel(int item) override;
    std::wstring GetItemText(int item) const override;
    int FindStringExact(const std::wstring& text) const override;

    std::shared_ptr<CXTPPopupBar> Clone() const override;
    bool OnKeyDown(UINT key) override;

protected:
    SIZE Measure(HDC dc) override;
    std::vector<CXTPControl*> Arrange(HDC dc, SIZE client) override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    int Send(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    void PickHighlighted();
    /// Tab goes on to the next control.
    bool PickAndLeave();

    WindowObject m_holder; ///< the list box's parent while the bar is closed
    HWND m_listBox = nullptr;
    int m_selection = kNoItem;
};
