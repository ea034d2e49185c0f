#include "city/City.h"
#include "core/text/StringResource.h"
#include "directory/transport/car/InstructionTexts.h"
#include "directory/transport/car/RouteWriter.h"
#include "strings/CarRouteText.h"

#include <iomanip>
#include <ostream>

namespace {

constexpr auto kLineEnd = L"\r\n";

/// The values stand between the two tags.
void WriteTotals(std::wostream& out, const RouteLeg& leg, std::wstring_view open, std::wstring_view close) {
    out << LoadStringResource(CarRouteText::kDistance) << L' ' << open << leg.FormatLength() << close;
    if (const std::wstring duration = leg.FormatDuration(); !duration.empty())
        out << L' ' << LoadStringResource(CarRouteText::kDuration) << L' ' << open << duration << close;
}

class ClipboardHtmlRouteWriter final : public RouteWriter {
public:
    explicit ClipboardHtmlRouteWriter(std::wostream& out) : m_out(out) {}

    void Begin() override { m_out << L"<table>"; }

    void Point(const RouteLeg& leg) override {
        m_out << L"<tr><td colspan=3 style=\"color:#40641b;\">" << leg.MakeTitleHtml() << L"</td></tr>";
        if (leg.GetInstructionCount() == 0)
            return;

        m_out << L"<tr><td colspan=3>";
        WriteTotals(m_out, leg, L"<b>", L"</b>");
        m_out << L"</td></tr>";
    }

    void Instruction(const RouteLeg& leg, int number) override {
        constexpr auto kCell = L"<td style=\"text-align:left;vertical-align:top;\">";
        m_out << L"<tr>" << kCell << L"<span style=\"color:black;text-decoration:none;\">" << number << L".</span></td>"
              << kCell << L"<span style=\"color:#0f1010;\">"
              << MakeInstructionScreenText(leg.GetCity().GetQueryCache(), leg.GetItem(number)) << L"</span></td>"
              << L"<td style=\"color:#555555;text-align:right;font-weight:bold;vertical-align:top;\"><nobr>"
              << leg.FormatLengthOf(number) << L"</nobr></td></tr>";
    }

    void End() override { m_out << L"</table>"; }

private:
    std::wostream& m_out;
};

class ClipboardTextRouteWriter final : public RouteWriter {
public:
    explicit ClipboardTextRouteWriter(std::wostream& out) : m_out(out) {}

    void Begin() override {}

    void Point(const RouteLeg& leg) override {
        m_out << leg.GetItem(0).GetName() << kLineEnd;
        if (leg.GetInstructionCount() == 0)
            return;

        WriteTotals(m_out, leg, {}, {});
        m_out << kLineEnd;

        m_widestText = 0;
        for (int number = 1; number <= leg.GetInstructionCount(); ++number)
            m_widestText = std::max(m_widestText, static_cast<int>(TextOf(leg, number).size()));
    }

    void Instruction(const RouteLeg& leg, int number) override {
        const auto digits = static_cast<int>(std::to_wstring(leg.GetInstructionCount()).size());
        m_out << std::right << std::setw(digits) << number << L". " << std::left << std::setw(m_widestText)
              << TextOf(leg, number);
        if (const std::wstring length = leg.FormatLengthOf(number); !length.empty())
            m_out << L' ' << length;
        m_out << kLineEnd;
    }

    void End() override {}

private:
    static std::wstring TextOf(const RouteLeg& leg, int number) {
        return MakeInstructionText(leg.GetCity().GetQueryCache(), leg.GetItem(number));
    }

    std::wostream& m_out;
    int m_widestText = 0; ///< Of the leg's instructions.
};

} // namespace

std::unique_ptr<RouteWriter> MakeClipboardHtmlRouteWriter(std::wostream& out) {
    return std::make_unique<ClipboardHtmlRouteWriter>(out);
}

std::unique_ptr<RouteWriter> MakeClipboardTextRouteWriter(std::wostream& out) {
    return std::make_unique<ClipboardTextRouteWriter>(out);
}
