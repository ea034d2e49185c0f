#include "print/elements/HTMLPrintJob.h"

#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "print/layout/PaperLengths.h"
#include "ui/html/print/HTMLitePrinter.h"

namespace {

/// A document that is higher than this does not begin in a lower strip.
constexpr int kLeastStrip = 3000;

class HTMLPrintJob final : public VeskHidden::IElementPrintJob {
public:
    HTMLPrintJob(std::shared_ptr<HTMLitePrinter> printer, bool restartEachCall)
        : m_printer(std::move(printer)), m_restartEachCall(restartEachCall) {
        m_printer->ResetPages();
    }
    ~HTMLPrintJob() override { m_printer->ResetPages(); }

    void BeginAnywhere() override { m_beginsAnywhere = true; }
    RECT PrintPart(HDC dc, const RECT& area) override { return PlacePart(dc, area, true); }
    RECT MeasurePart(HDC dc, const RECT& area) override { return PlacePart(dc, area, false); }
    bool HasMore() const override { return m_hasMore; }

private:
    RECT PlacePart(HDC dc, const RECT& area, bool draw) {
        if (!m_started) {
            if (!m_beginsAnywhere && IsTooLowToBegin(dc, area)) {
                m_hasMore = true;
                return {area.left, area.top, area.right, area.top};
            }
            m_printer->BeginPages(dc, Width(area));
            m_started = !m_restartEachCall;
        }
        const int height = m_printer->PrintPageRect(area);
        m_printer->NextPage(dc, draw);
        m_hasMore = m_printer->HasMorePages();
        if (m_restartEachCall)
            m_printer->ResetPages();
        return {area.left, area.top, area.right, area.top + height};
    }

    bool IsTooLowToBegin(HDC dc, const RECT& area) const {
        const int dotsPerInch = GetDeviceCaps(dc, LOGPIXELSY);
        return DotsToHundredths(Height(area), dotsPerInch) < kLeastStrip &&
               DotsToHundredths(m_printer->ContentHeight(dc, Width(area)), dotsPerInch) > kLeastStrip;
    }

    const std::shared_ptr<HTMLitePrinter> m_printer;
    const bool m_restartEachCall;
    bool m_beginsAnywhere = false;
    bool m_started = false;
    bool m_hasMore = false;
};

} // namespace

std::shared_ptr<VeskHidden::IElementPrintJob> CreateHTMLPrintJob(std::shared_ptr<HTMLitePrinter> printer,
                                                                 bool restartEachCall) {
    return std::make_shared<HTMLPrintJob>(std::move(printer), restartEachCall);
}
