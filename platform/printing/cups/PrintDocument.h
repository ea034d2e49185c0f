#pragma once

#include "platform/drawing/context/DeviceContext.h"
#include "platform/printing/cups/Spooler.h"

namespace Platform {

/// What a printer's context has beyond others: its settings, and the PDF or PostScript that it is writing.
class PrintDocument {
public:
    PrintDocument(std::shared_ptr<const Spooler::Description> printer, const DEVMODEW* mode);

    /// For the following pages. Null stands for the printer's defaults.
    void SetMode(const DEVMODEW* mode);
    PrinterPage Page() const;

    bool IsOpen() const { return m_surface != nullptr; }
    void Open(const std::wstring& title);

    VectorSheet BeginPage();

    /// False when cairo has failed.
    bool EndPage();

    /// Asked while the document goes to the print system, also on another thread; false ends it.
    void SetAbortProcedure(std::function<bool()> goesOn) { m_goesOn = std::move(goesOn); }

    /// Both close the document. One without pages is not submitted.
    bool Submit();
    void Abandon();

private:
    bool IsPdf() const;

    std::shared_ptr<const Spooler::Description> m_printer;
    DEVMODEW m_mode;

    std::wstring m_title;
    std::string m_firstMedium; ///< Empty before the first page.
    std::shared_ptr<std::string> m_bytes;
    std::shared_ptr<cairo_surface_t> m_surface;
    std::function<bool()> m_goesOn = [] { return true; };
};

} // namespace Platform
