#include "core/text/Dates.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "directory/transport/car/CarRouteSearch_CurrentState.h"
#include "directory/transport/car/RouteItems.h"
#include "directory/transport/car/RouteWriter.h"
#include "map/ui/RouteStopList.h"
#include "strings/CarRouteText.h"

#include <ostream>

using namespace VeskCore;
using namespace VeskRouting;

namespace {

constexpr auto kHighlight = L"color:rgb(14,126,61);font-weight:bold;";

/// What stands before the title of a route's point in the header.
std::wstring LeadOfPoint(std::size_t number, std::size_t count) {
    if (number > 1 && number + 1 < count)
        return L", ";
    return L' ' +
           LoadStringResource(number == 0           ? CarRouteText::kFrom
                              : number + 1 == count ? CarRouteText::kTo
                                                    : CarRouteText::kVia) +
           L' ';
}

void WriteHeaderTotal(std::wostream& out, UINT label, const std::wstring& value) {
    if (value.empty())
        return;
    out << L"<div style=\"font-size:85%;\">" << LoadStringResource(label) << L" <span style=\"" << kHighlight
        << L"font-size:100%;\">" << value << L"</span></div>";
}

/// Null for a pinned card.
std::unique_ptr<RouteWriter> MakeWriter(CellAdditionalContentType kind, std::wostream& out, CarRouteState& state) {
    switch (kind) {
    case CellAdditionalContentTypeViewHTML: return MakeScreenRouteWriter(out);
    case CellAdditionalContentTypePrintHTML: return MakePrintRouteWriter(out, state);
    case CellAdditionalContentTypeClipboardHTML: return MakeClipboardHtmlRouteWriter(out);
    case CellAdditionalContentTypeClipboardRawText: return MakeClipboardTextRouteWriter(out);
    default: return nullptr;
    }
}

} // namespace

std::wstring CarRouteState::GetRoadStateText() const {
    const DATE moment = GetStopList().GetRoadStateTime();
    SYSTEMTIME time;
    if (moment == 0 || !VariantTimeToSystemTime(moment, &time))
        return {};
    wchar_t clock[8];
    std::swprintf(clock, std::size(clock), L"%d:%02d", time.wHour, time.wMinute);
    return FillStringResource(CarRouteText::kRoadState,
                              {{L"{date}", FormatVariantDate(moment, false)}, {L"{time}", clock}});
}

void CarRouteState::WriteRouteHeader(std::wostream& out) const {
    const DirectionsPtr route = GetDirections();
    if (!route)
        return;

    out << L"<div>" << LoadStringResource(CarRouteText::kPrintedTitle)
        << HtmlEscape(GetStopList().GetTransportCaption());
    const std::vector<int> points = GetRoutePoints();
    for (std::size_t number = 0; number < points.size(); ++number)
        out << LeadOfPoint(number, points.size()) << L"<span style=\"" << kHighlight << L"\">"
            << HtmlEscape(route->GetItem(points[number])->GetName()) << L"</span>";
    out << L"</div><br>";

    City& city = GetDirectory().GetCity();
    WriteHeaderTotal(out, CarRouteText::kDistance, FormatRouteDistance(city, route->GetTotal(kMetricLength)));
    WriteHeaderTotal(out, CarRouteText::kRoughDuration, FormatRouteDuration(route->GetTotal(kMetricTime)));
    if (const std::wstring roadState = GetRoadStateText(); !roadState.empty())
        out << L"<div style=\"font-size:85%;\">" << roadState << L"</div>";
}

void CarRouteState::WritePointDescription(CellAdditionalContentType kind, std::wostream& out, int point, bool details) {
    if (std::ranges::binary_search(GetRoutePoints(), point))
        WritePoints(kind, out, {point}, details);
}

void CarRouteState::WriteRouteDescription(CellAdditionalContentType kind, std::wostream& out, bool details) {
    if (GetDirections())
        WritePoints(kind, out, GetRoutePoints(), details);
}

void CarRouteState::WritePoints(CellAdditionalContentType kind, std::wostream& out, const std::vector<int>& points,
                                bool details) {
    const std::unique_ptr<RouteWriter> writer = MakeWriter(kind, out, *this);
    if (!writer)
        return;

    writer->Begin();
    for (const int point : points) {
        const RouteLeg leg(*this, point, details);
        writer->Point(leg);
        for (int number = 1; number <= leg.GetInstructionCount(); ++number)
            writer->Instruction(leg, number);
    }
    writer->End();
}
