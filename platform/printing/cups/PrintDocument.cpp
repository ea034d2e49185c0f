#include "platform/printing/cups/PrintDocument.h"

#include "platform/MulDiv.h"
#include "platform/drawing/vector/PaperGround.h"
#include "platform/text/CodePages.h"

#include <cairo-pdf.h>
#include <cairo-ps.h>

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

/// Cairo divides a font among several that all bear its name. Whoever makes a PDF of the PostScript takes these for
/// one, and loses letters. So each is given the name by which the pages call it.
constexpr const char* kNameFonts = "% Fonts are named as the pages call them.\n"
                                   "/definefont{dup/FontName 3 index put systemdict/definefont get exec}def";

/// A picture that shows many times is a form, one unit wide. Whoever makes a PDF may shrink it to what that needs,
/// unless the form is drawn like the rest of the page.
constexpr const char* kDrawForms = "% Forms are drawn as parts of the pages.\n"
                                   "/execform{gsave dup/Matrix get concat dup/PaintProc get exec grestore}bind def";

cairo_surface_t* CreateSurface(int postScriptLevel, std::string& bytes) {
    if (postScriptLevel == 0) {
        cairo_surface_t* pdf = cairo_pdf_surface_create_for_stream(Append, &bytes, 1, 1);
        // Later versions may pack the pages' entries, where RemoveDeclarations doesn't find them.
        cairo_pdf_surface_restrict_to_version(pdf, CAIRO_PDF_VERSION_1_4);
        return pdf;
    }
    cairo_surface_t* surface = cairo_ps_surface_create_for_stream(Append, &bytes, 1, 1);
    cairo_ps_surface_restrict_to_level(surface, postScriptLevel < 3 ? CAIRO_PS_LEVEL_2 : CAIRO_PS_LEVEL_3);
    cairo_ps_surface_dsc_begin_setup(surface);
    cairo_ps_surface_dsc_comment(surface, kNameFonts);
    cairo_ps_surface_dsc_comment(surface, kDrawForms);
    return surface;
}

/// Cairo declares every page of a PDF translucent. Print systems put pages onto sheets, and of one with that
/// declaration they make a large picture. Blanks keep all in its place; pages that read otherwise stay as they are.
void RemoveDeclarations(std::string& pdf) {
    constexpr std::string_view kPage = "\n<< /Type /Page ", kEnd = "\nendobj";
    constexpr std::string_view kDeclaration = "/Group <<\n      /Type /Group\n      /S /Transparency\n      /I true\n"
                                              "      /CS /DeviceRGB\n   >>";
    for (std::size_t page = 0; (page = pdf.find(kPage, page)) != pdf.npos; page += kPage.size()) {
        const std::string_view entries = std::string_view(pdf).substr(page, pdf.find(kEnd, page) - page);
        if (const std::size_t at = entries.find(kDeclaration); at != entries.npos)
            pdf.replace(page + at, kDeclaration.size(), kDeclaration.size(), ' ');
    }
}

} // namespace

PrintDocument::PrintDocument(std::shared_ptr<const Spooler::Description> printer, const DEVMODEW* mode)
    : m_printer(std::move(printer)) {
    SetMode(mode);
}

void PrintDocument::SetMode(const DEVMODEW* mode) {
    const auto has = [mode](DWORD field) { return mode && (mode->dmFields & field); };
    m_mode = {.dmOrientation = has(DM_ORIENTATION) ? mode->dmOrientation : m_printer->defaultOrientation,
              .dmPaperSize = has(DM_PAPERSIZE) ? mode->dmPaperSize : m_printer->defaultPaper,
              .dmCopies = has(DM_COPIES) ? std::max<short>(mode->dmCopies, 1) : m_printer->defaultCopies,
              .dmCollate = has(DM_COLLATE) && mode->dmCollate,
              .dmFeatures = mode ? mode->dmFeatures : std::map<std::string, std::string>()};
}

PrinterPage PrintDocument::Page() const {
    const Spooler::Medium& medium = m_printer->FindMedium(m_mode.dmPaperSize);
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

bool PrintDocument::IsPdf() const {
    return cairo_surface_get_type(m_surface.get()) == CAIRO_SURFACE_TYPE_PDF;
}

void PrintDocument::Open(const std::wstring& title) {
    m_title = title;
    m_firstMedium.clear();
    m_bytes = std::make_shared<std::string>();

    // The surface writes until its very end, so it keeps the bytes alive. Each page sets its own size.
    const bool mustBePdf = m_printer->sharesSheets && m_mode.dmOrientation == DMORIENT_LANDSCAPE;
    m_surface.reset(CreateSurface(mustBePdf ? 0 : m_printer->postScriptLevel, *m_bytes),
                    [bytes = m_bytes](cairo_surface_t* surface) { cairo_surface_destroy(surface); });
    if (IsPdf())
        cairo_pdf_surface_set_metadata(m_surface.get(), CAIRO_PDF_METADATA_TITLE, ToUtf8(title).c_str());
}

VectorSheet PrintDocument::BeginPage() {
    if (m_firstMedium.empty())
        m_firstMedium = m_printer->FindMedium(m_mode.dmPaperSize).keyword;

    const PrinterPage page = Page();
    const auto setSize = IsPdf() ? cairo_pdf_surface_set_size : cairo_ps_surface_set_size;
    setSize(m_surface.get(), page.sheet.cx * kPointsPerDot, page.sheet.cy * kPointsPerDot);
    PaperGround::Begin(m_surface.get());
    return {m_surface, kPointsPerDot, {page.printable.left, page.printable.top}};
}

bool PrintDocument::EndPage() {
    cairo_surface_show_page(m_surface.get());
    return cairo_surface_status(m_surface.get()) == CAIRO_STATUS_SUCCESS;
}

bool PrintDocument::Submit() {
    cairo_surface_finish(m_surface.get());
    const bool isWhole = cairo_surface_status(m_surface.get()) == CAIRO_STATUS_SUCCESS && !m_firstMedium.empty();
    if (IsPdf())
        RemoveDeclarations(*m_bytes);
    const bool accepted = isWhole && TheSpooler().Submit({m_printer->name, m_title, m_firstMedium, m_mode.dmCopies,
                                                          m_mode.dmCollate, m_mode.dmFeatures, m_bytes, m_goesOn});
    Abandon();
    return accepted;
}

void PrintDocument::Abandon() {
    m_surface.reset();
    m_bytes.reset();
}

} // namespace Platform
