#pragma once

#include "platform/ribbon/CXTPControl.h"

/// A control with a drop-down, or in a menu with a sub-menu. Its kind is one of
/// - Popup: all of it opens the drop-down;
/// - SplitButton: its arrow opens the drop-down, and the rest executes;
/// - CheckBox: the same with a check box before the image, and no arrow while it has no drop-down.
class CXTPControlPopup : public CXTPControl {
public:
    /// Of the kind Popup it starts with an empty menu, otherwise with none.
    explicit CXTPControlPopup(ControlKind kind = ControlKind::Popup);
    ~CXTPControlPopup() override;

    using CXTPControl::SetKind;

    CXTPPopupBar* GetCommandBar() const override { return m_popup.get(); }

    /// Closes the one before. Null leaves the control without a drop-down.
    void SetCommandBar(std::shared_ptr<CXTPPopupBar> popup);

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<CXTPControlPopup>(recursive); }
    void Copy(const CXTPControl& source, bool recursive) override;

private:
    std::shared_ptr<CXTPPopupBar> m_popup;
};
