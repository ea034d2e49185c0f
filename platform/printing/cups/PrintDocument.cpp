#include "platform/printing/cups/PrintDocument.h"

#include "platform/MulDiv.h"
#include "platform/system/CodePages.h"

#include <cairo-pdf.h>

namespace Platform {
namespace {

/// The print system brings every job to the printer's own resolution.
constexpr int kDotsPerInch = 600;
constexpr int kHundredthsPerInch = 2540;
constexpr double kPointsPerDot = 72.0 / kDotsPerInch;

int ToDots(int hundredths) {
    return MulDiv(hundredths, kDotsPerInch, kHundredthsPerInch);
}

/// The print system may turn a wide page either way, so each edge allows for both.
RECT Turned(const RECT& edges) {
    const int across = std::max(edges.top, edges.bottom);
    const int down = std::max(edges.left, edges.right);
    return {across, down, across, down};
}

cairo_status_t Append(void* bytes, const unsigned char* data, unsigned length) try {
    static_cast<std::string*>(bytes)->append(data, data + length);
    return CAIRO_STATUS_SUCCESS;
} catch (const std::bad_alloc&) {
    return CAIRO_STATUS_NO_MEMORY;
}

} // namespace

PrintDocument::PrintDocument(std::shared_ptr<const Spooler::Description> printer, const DEVMODEW* mode)
    : m_printer(std::move(printer)) {
    SetMode(mode);
}

void PrintDocument::SetMode(const DEVMODEW* mode) {
    const auto has = [mode](DWORD field) { return mode && (mode->dmFields & field); };
    m_mode = {.dmOrientation = has(DM_ORIENTATION) ? mode->dmOrientation : DMORIENT_PORTRAIT,
              .dmPaperSize = has(DM_PAPERSIZE) ? mode->dmPaperSize : m_printer->defaultPaper,
              .dmCopies = has(DM_COPIES) ? std::max<short>(mode->dmCopies, 1) : short{1},
              .dmCollate = has(DM_COLLATE) && mode->dmCollate};
}

const Spooler::Medium& PrintDocument::FindMedium() const {
    const auto find = [this](WORD id) {
        return std::ranges::find(m_printer->media, id, [](const Spooler::Medium& medium) { return medium.paper.id; });
    };
    const auto chosen = find(m_mode.dmPaperSize);
    return chosen != m_printer->media.end() ? *chosen : *find(m_printer->defaultPaper);
}

PrinterPage PrintDocument::Page() const {
    const Spooler::Medium& medium = FindMedium();
    SIZE sheet{ToDots(medium.size.cx), ToDots(medium.size.cy)};
    RECT edges = medium.edges;
    if (m_mode.dmOrientation == DMORIENT_LANDSCAPE) {
        std::swap(sheet.cx, sheet.cy);
        edges = Turned(edges);
    }
    return {sheet,
            {ToDots(edges.left), ToDots(edges.top), sheet.cx - ToDots(edges.right), sheet.cy - ToDots(edges.bottom)},
            kDotsPerInch};
}

void PrintDocument::Open(const std::wstring& title) {
    m_title = title;
    m_firstMedium.clear();
    m_bytes = std::make_shared<std::string>();

    // The surface writes until its very end, so it keeps the bytes alive. Each page sets its own size.
    m_pdf.reset(cairo_pdf_surface_create_for_stream(Append, m_bytes.get(), 1, 1),
                [bytes = m_bytes](cairo_surface_t* surface) { cairo_surface_destroy(surface); });
    cairo_pdf_surface_set_metadata(m_pdf.get(), CAIRO_PDF_METADATA_TITLE, ToUtf8(title).c_str());
}

VectorSheet PrintDocument::BeginPage() {
    if (m_firstMedium.empty())
        m_firstMedium = FindMedium().keyword;

    const PrinterPage page = Page();
    cairo_pdf_surface_set_size(m_pdf.get(), page.sheet.cx * kPointsPerDot, page.sheet.cy * kPointsPerDot);
    return {m_pdf, kPointsPerDot, {page.printable.left, page.printable.top}};
}

bool PrintDocument::EndPage() {
    cairo_surface_show_page(m_pdf.get());
    return cairo_surface_status(m_pdf.get()) == CAIRO_STATUS_SUCCESS;
}

bool PrintDocument::Submit() {
    cairo_surface_finish(m_pdf.get());
    const bool isWhole = cairo_surface_status(m_pdf.get()) == CAIRO_STATUS_SUCCESS && !m_firstMedium.empty();
    const bool accepted = isWhole && TheSpooler().Submit({m_printer->name, m_title, m_firstMedium, m_mode.dmCopies,
                                                          m_mode.dmCollate, *m_bytes});
    Abandon();
    return accepted;
}

void PrintDocument::Abandon() {
    m_pdf.reset();
    m_bytes.reset();
}

} // namespace Platform
