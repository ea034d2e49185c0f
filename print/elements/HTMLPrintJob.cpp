#include "print/elements/HTMLPrintJob.h"

#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "print/layout/PaperLengths.h"
#include "ui/html/print/HTMLitePrinter.h"

#include <optional>

namespace {

/// In a strip that is lower than this only documents begin that end there too.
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
        const auto height = m_started ? Place(dc, area) : Begin(dc, area);
        if (!height) {
            m_hasMore = true;
            return {area.left, area.top, area.right, area.top};
        }
        m_printer->NextPage(dc, draw);
        m_hasMore = m_printer->HasMorePages();
        if (m_restartEachCall)
            m_printer->ResetPages();
        return {area.left, area.top, area.right, area.top + *height};
    }

    /// What the first part uses; none while it waits for a higher area.
    std::optional<int> Begin(HDC dc, const RECT& area) {
        if (!m_beginsAnywhere && IsTooLowToBegin(dc, area))
            return std::nullopt;
        m_printer->BeginPages(dc, Width(area));
        m_printer->PrintPageRect(area);
        if (m_printer->IsPageSkipped() && !m_beginsAnywhere) {
            m_printer->ResetPages();
            return std::nullopt;
        }
        m_started = !m_restartEachCall;
        return Place(dc, area);
    }

    /// A page that would stay empty gives its area to the next.
    int Place(HDC dc, const RECT& area) {
        int height = m_printer->PrintPageRect(area);
        while (m_printer->IsPageSkipped()) {
            m_printer->NextPage(dc, false);
            height = m_printer->PrintPageRect(area);
        }
        return height;
    }

    bool IsTooLowToBegin(HDC dc, const RECT& area) const {
        return DotsToHundredths(Height(area), GetDeviceCaps(dc, LOGPIXELSY)) < kLeastStrip &&
               m_printer->ContentHeight(dc, Width(area)) > Height(area);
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
