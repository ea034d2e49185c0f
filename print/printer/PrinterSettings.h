#pragma once

#include "print/printer/IPrinterClient.h"
#include "print/printer/Papers.h"

#include <memory>
#include <mutex>

struct PRINTDLGEXW;

/// What every base view prints with: printer, paper, orientation and margins. Margins are in hundredths of a
/// millimetre. A change that would leave too little of the paper is refused with a warning box.
///
/// Clients are told of a change on the thread of their frame window, before the changing call returns.
class PrinterSettings {
public:
    /// The settings of the program.
    static PrinterSettings& Instance();

    /// Opens the default printer, unless one is open; false when there is none.
    bool EnsurePrinter();
    void Close();

    /// Throws an int, the PrintMessage to show, and closes the printer, unless the default printer can be used.
    void CheckDefaultPrinter();

    /// Null while none is open.
    HANDLE GetPrinter() const;
    DEVMODEW GetDevMode() const;

    RECT GetMargins() const;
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

    /// The print dialog, and the printing that the user asks for in it. A failure is logged and shown.
    void Print(IPrinterClient& client);

    void Register(IPrinterClient& client);
    void Unregister(IPrinterClient& client);

private:
    using OpenPrinter = std::shared_ptr<void>;

    struct Choice {
        OpenPrinter printer;
        DEVMODEW mode;
        RECT margins = kNarrowMargins.margins;
    };

    Choice GetChoice() const;
    bool Adopt(Choice choice);
    bool AdoptFromDialog(const DEVMODEW& mode, const RECT& margins, const char* failure);
    void ChangeMode(Choice changed);
    void PrintPages(IPrinterClient& client, const PRINTDLGEXW& dialog);

    template <class Tell>
    void TellClients(Tell tell);
    void NotifyPrinterChanged();
    void NotifyMarginsChanged();

    mutable std::mutex m_mutex; ///< Guards what follows.
    Choice m_choice;
    std::vector<IPrinterClient*> m_clients;
};
