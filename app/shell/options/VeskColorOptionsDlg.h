#pragma once

#include "app/view/options/OptionValue.h"
#include "core/dialogs/CImageHyperLink.h"
#include "core/dialogs/ModalDialog.h"
#include "platform/drawing/Icons.h"

class RuntimeOptions;

/// The colours of found and selected objects. OK applies them to all open views; they are written by the next save.
class VeskColorOptionsDlg final : public ModalDialog {
public:
    VeskColorOptionsDlg(RuntimeOptions& options, HWND owner);
    ~VeskColorOptionsDlg() override;

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnClicked(int id) override;
    void OnOK() override;

    void ShowValues(COLORREF (IOptionValueT<COLORREF>::*read)() const);

    RuntimeOptions& m_options;
    VeskUtil::CImageHyperLink m_restoreDefaults;
    HICON m_warningIcon;
};
