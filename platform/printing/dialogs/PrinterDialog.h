#pragma once

#include "platform/printing/Printers.h"
#include "platform/printing/dialogs/FormDialog.h"

namespace Platform {

/// What the two dialogs share: the first rows choose the printer and its own features.
class PrinterDialog : public FormDialog {
protected:
    /// Begins with the printer that `mode` names, or with the default one.
    PrinterDialog(std::wstring caption, const DEVMODEW& mode);

    void OnInit() override;
    void OnCommand(int id, int event) override;

    virtual void OnPrinterChosen() {}
    virtual void OnFeaturesChosen() {}

    /// Of the chosen printer. Paper and orientation outlast a change of printer where they can.
    DEVMODEW m_mode;

private:
    void ChoosePrinter(const std::wstring& name);
    void ShowPrinter();

    std::vector<std::wstring> m_printers;
};

} // namespace Platform
