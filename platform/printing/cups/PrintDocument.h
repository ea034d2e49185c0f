#pragma once

#include "platform/drawing/context/DeviceContext.h"
#include "platform/printing/cups/Spooler.h"

namespace Platform {

/// What a printer's context has beyond others: its settings, and the PDF that it is writing.
class PrintDocument {
public:
    PrintDocument(std::shared_ptr<const Spooler::Description> printer, const DEVMODEW* mode);

    /// For the following pages. Null stands for the printer's defaults.
    void SetMode(const DEVMODEW* mode);
    PrinterPage Page() const;

    bool IsOpen() const { return m_pdf != nullptr; }
    void Open(const std::wstring& title);

    VectorSheet BeginPage();

    /// False when cairo has failed.
    bool EndPage();

    /// Both close the document. One without pages is not submitted.
    bool Submit();
    void Abandon();

private:
    const Spooler::Medium& FindMedium() const;

    std::shared_ptr<const Spooler::Description> m_printer;
    DEVMODEW m_mode;

    std::wstring m_title;
    std::string m_firstMedium; ///< Empty before the first page.
    std::shared_ptr<std::string> m_bytes;
    std::shared_ptr<cairo_surface_t> m_pdf;
};

} // namespace Platform
