#pragma once

#include "platform/printing/Printers.h"
#include "platform/printing/dialogs/FormDialog.h"

namespace Platform {

/// What the two dialogs share: the first rows choose the printer and its own features.
class PrinterDialog : public FormDialog {
public:
    /// It doesn't open for a user who has gone on instead of waiting for the print system: what he does is meant for
    /// what he sees.
    INT_PTR Run(HWND owner);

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
    /// False when it can't be read now. It's asked again when it's needed.
    bool ChoosePrinter(const std::wstring& name, HANDLE (*open)(const std::wstring&));
    void ShowPrinter();

    std::vector<std::wstring> m_printers;
    std::map<std::wstring, WORD> m_formerPapers; ///< Wanted when the user left each printer.
    bool m_isWanted = true;
};

} // namespace Platform
