#include "city/City.h"
#include "directory/transport/car/InstructionTexts.h"
#include "directory/transport/car/RouteItems.h"
#include "directory/transport/car/RouteWriter.h"

#include <ostream>

namespace {

class ScreenRouteWriter final : public RouteWriter {
public:
    explicit ScreenRouteWriter(std::wostream& out) : m_out(out) {}

    void Begin() override {
        m_out << kRouteCardStyle
              << L"<table border=\"0\" style=\"width:100%%; font: 12px Arial, sans-serif; margin-left:6px; "
                 L"margin-right:5px; margin-top:5px; margin-bottom:5px;\">";
    }

    void Point(const RouteLeg& leg) override {
        const std::wstring link = leg.MakeLink(0);
        // A title that wraps goes on beside the marker.
        m_out << (leg.GetInstructionCount() > 0 ? L"<tr><td colspan=3>" : L"<tr><td>")
              << L"<div style=\"padding-left:25px; text-indent:-25px;\"><a href=\"" << link
              << L"\"><img style=\"margin-right:4px;\" src=\"" << leg.MakeMarkerImage()
              << L"\"></a>&nbsp;<a style=\"color:#40641b;\" href=\"" << link << L"\">" << leg.MakeTitleHtml()
              << L"</a></div></td></tr>";
    }

    void Instruction(const RouteLeg& leg, int number) override {
        const std::wstring href = L"href=\"" + leg.MakeLink(number) + L"\"";
        m_out << L"<tr><td style=\"padding-left:16px; text-align:left;vertical-align:top;font-size:11px; "
                 L"padding-top:4px;width:16px;padding-right:4px;\">&nbsp;"
              << L"<a style=\"color:#555555;text-decoration:none;\" " << href << L">" << number << L".</a></td>"
              << L"<td style=\"text-align:left;vertical-align:top;padding-top:3px;\">"
              << L"<a style=\"text-decoration: none; color:#0f1010;\" " << href << L">"
              << MakeInstructionScreenText(leg.GetCity().GetQueryCache(), leg.GetItem(number)) << L"</a></td>"
              << L"<td style=\"color:#555555; font-size:12px; padding-top:3px; padding-left:4px; text-align:right; "
                 L"vertical-align:top;\"><nobr>"
              << leg.FormatLengthOf(number) << L"</nobr></td></tr>";
    }

    void End() override { m_out << L"</table>"; }

private:
    std::wostream& m_out;
};

} // namespace

std::unique_ptr<RouteWriter> MakeScreenRouteWriter(std::wostream& out) {
    return std::make_unique<ScreenRouteWriter>(out);
}
