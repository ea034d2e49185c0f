#pragma once

#include "platform/ribbon/CXTPControlComboBoxList.h"
#include "platform/ribbon/CXTPControlEdit.h"
#include "platform/windows/Controls.h"

/// A field with a drop-down list; at first one that only picks from it. Down or F4 opens the list, and picking an item
/// executes the control. A copy that is not recursive shares the list and its selection, but has its own text.
class CXTPControlComboBox : public CXTPControlEdit {
public:
    CXTPControlComboBox();
    ~CXTPControlComboBox() override;

    /// Whether the user may type a text.
    bool IsEditable() const { return HasEditWindow(); }
    void SetEditable(bool editable) { SetHasEditWindow(editable); }

    CXTPControlComboBoxPopupBar* GetCommandBar() const override { return m_popup.get(); }

    /// Null is ignored.
    void SetCommandBar(std::shared_ptr<CXTPControlComboBoxPopupBar> popup);

    /// The drop-down, to fill it. Throws std::bad_cast when SetCommandBar has put another kind in its place.
    CXTPControlComboBoxList& GetList() const { return dynamic_cast<CXTPControlComboBoxList&>(*m_popup); }

    /// Setting it shows the item's text, or none for kNoItem, and calls OnSelChanged when that is a change.
    int GetCurSel() const { return m_popup->GetCurSel(); }
    void SetCurSel(int item);

    /// How many items the open list shows at once. A copy begins with its source's number.
    int GetDropDownItemCount() const { return m_dropDownItemCount; }
    void SetDropDownItemCount(int count) { m_dropDownItemCount = count; }

    /// The user's choice. The drop-down is hidden, then SetCurSel unless the item is kNoItem, OnEditChanged if that has
    /// changed a text which can be typed, then the drop-down closes and the control is executed.
    void Pick(int item);

    /// Shows the text of the selected item, if there is one.
    virtual void OnSelChanged();

    /// The text of a combo box that is not editable.
    virtual void DrawEditArea(HDC dc, const RECT& rect) const;
    virtual void DrawItem(const DRAWITEMSTRUCT& item) const;

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<CXTPControlComboBox>(recursive); }
    void Copy(const CXTPControl& source, bool recursive) override;

    /// Also while the drop-down is open.
    bool IsFocused() const override;

    /// Drops a selection whose text is no longer the field's.
    void OnEditChanged() override;
    void OnClick(std::optional<POINT> point) override;
    bool OpensPopupAt(POINT point) const override;
    KeyResult OnHookKeyDown(UINT key, LPARAM keyData) override;
    bool OnSetPopup(bool open) override;
    void Draw(HDC dc) const override;

protected:
    RECT GetHostedRect() const override;

    /// Losing the focus closes the drop-down.
    void OnFocusChanged(bool focused) override;

private:
    std::shared_ptr<CXTPControlComboBoxPopupBar> m_popup;
    int m_dropDownItemCount = 12;
};
