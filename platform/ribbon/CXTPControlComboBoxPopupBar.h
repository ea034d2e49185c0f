#pragma once

#include "platform/ribbon/CXTPPopupBar.h"

class CXTPControlComboBox;

/// The drop-down of a combo box, which uses it as a list of items with numbers. CXTPControlComboBoxList is the usual
/// one; another holds a control of its own that hosts a window.
class CXTPControlComboBoxPopupBar : public CXTPPopupBar {
public:
    static constexpr int kNoItem = -1;

    /// The combo box from which the bar hangs, while it is open.
    CXTPControlComboBox* GetComboBox() const;

    virtual int GetCurSel() const = 0;
    virtual void SetCurSel(int item) = 0;

    /// Empty for a number that is no item's.
    virtual std::wstring GetItemText(int item) const = 0;

    /// The item with this text in any case, or kNoItem.
    virtual int FindStringExact(const std::wstring& text) const = 0;

    /// The combo box offers each key here first while the bar is open. Esc and Tab close it; Enter picks the selection.
    bool OnKeyDown(UINT key) override;
};
