#pragma once

#include "print/printer/IPrinterClient.h"
#include "print/printer/Papers.h"

#include <memory>

struct PRINTDLGEXW;

/// What every base view prints with: printer, paper, orientation and margins. Margins are in hundredths of a
/// millimetre. A change that would leave too little of the paper is refused with a warning box.
/// It is used on the UI thread only.
class PrinterSettings {
public:
    /// The settings of the program.
    static PrinterSettings& Instance();

    /// Opens the default printer, unless one is open; false when there is none.
    bool EnsurePrinter();
    void Close();

    /// Opens the default printer, unless one is open that the system still has. When it cannot be used, throws an int:
    /// the number of the text that tells why. The open printer is then closed, if no preview is using it.
    void CheckDefaultPrinter();

    /// Puts an unusable paper right, and margins that leave too little of it, without a warning: A4, narrow margins,
    /// portrait. For the beginning of a preview.
    void RepairPage();

    /// Null while none is open.
    HANDLE GetPrinter() const { return m_choice.printer.get(); }
    DEVMODEW GetDevMode() const { return m_choice.mode; }

    RECT GetMargins() const { return m_choice.margins; }
    void SetMargins(const RECT& margins);

    /// 0 when the printer has no such setting.
    short GetOrientation() const;
    void SetOrientation(short orientation);
    WORD GetPaperSize() const;
    void SetPaperSize(WORD paperId);

    /// Null while no printer is open; the caller deletes it.
    HDC CreateInfoContext() const;

    /// The edges that the printer cannot reach. Null stands for a context of the open printer; without one,
    /// std::runtime_error is thrown.
    RECT GetPhysicalMargins(HDC dc) const;

    /// What lies inside the margins, in the context's pixels. Null as above.
    RECT GetPrintableRect(HDC dc = nullptr) const;

    /// The page-setup dialog.
    void PageSetup(IPrinterClient& client);

    /// The print dialog, and the printing that the user asks for in it. When the chosen printer makes other sheets than
    /// those in the preview, it only shows them, and the user decides again. A failure is logged and shown.
    void Print(IPrinterClient& client);

    void Register(IPrinterClient& client);
    void Unregister(IPrinterClient& client);

private:
    struct Choice {
        std::shared_ptr<void> printer;
        DEVMODEW mode;
        RECT margins = kNarrowMargins.margins;
    };

    /// What the layout of the pages hangs on.
    struct Sheet {
        WORD paper;
        short orientation;
        RECT blank; ///< What stays free at each side.

        bool IsAlike(const Sheet& other) const;
    };

    /// With its own defaults.
    void TakeOver(std::shared_ptr<void> printer);
    /// False, after a warning, for a choice that is refused.
    bool Adopt(Choice choice);
    bool AdoptFromDialog(const DEVMODEW& mode, const RECT& margins, const char* failure);
    void ChangeMode(DWORD field, const DEVMODEW& mode);

    RECT MeasureOnOwnContext(RECT (PrinterSettings::*measure)(HDC) const) const;
    bool PrintPages(IPrinterClient& client, const PRINTDLGEXW& dialog) const;

    Sheet GetSheet() const;
    void TellOtherSheets(IPrinterClient& client) const;
    /// They are chosen anew for each print.
    void ForgetCopies();

    void NotifyPrinterChanged();
    void NotifyMarginsChanged();

    Choice m_choice;
    std::vector<IPrinterClient*> m_clients;
};
