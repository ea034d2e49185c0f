#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/text/Dates.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "directory/transport/car/CarRouteSearch_CurrentState.h"
#include "directory/transport/car/DetailMapToggle.h"
#include "directory/transport/car/InstructionTexts.h"
#include "directory/transport/car/RouteItems.h"
#include "map/ui/RouteSearchState.h"
#include "map/ui/vesk_map_behavior.h"
#include "strings/CarRouteText.h"

#include <iomanip>
#include <ostream>

using namespace VeskCore;
using namespace VeskRouting;

namespace {

constexpr auto kLineEnd = L"\r\n";
constexpr auto kHighlight = L"color:rgb(14,126,61);font-weight:bold;";
constexpr auto kPrintRemark = L"<div style=\"color:#555555;font-size:85%;\">";
constexpr auto kRuleAbove = L"border-top-color:rgb(150,150,150);border-top-width:0.4mm;border-top-style:solid;";
constexpr auto kRuleBelow =
    L"border-bottom-color:rgb(150,150,150);border-bottom-width:0.4mm;border-bottom-style:solid;";

/// Writes one route point with the instructions that follow it, as lines of text or as rows of a table.
class PointWriter {
public:
    PointWriter(CarRouteState& state, std::wostream& out, int point, bool details)
        : m_state(state), m_context(state.GetContext()), m_route(state.GetDirections()), m_out(out), m_point(point),
          m_summary(state.GetPointSummary(point)), m_count(details ? m_summary.instructionCount : 0) {}

    void Write(CellAdditionalContentType kind) {
        switch (kind) {
        case CellAdditionalContentTypeViewHTML: return WriteForScreen();
        case CellAdditionalContentTypePrintHTML: return WriteForPrint();
        case CellAdditionalContentTypeClipboardHTML: return WriteCompact();
        case CellAdditionalContentTypeClipboardRawText: return WriteText();
        default: return;
        }
    }

private:
    /// 0 is the point, and its instructions count from 1.
    IDirectionItem& Item(int number) const { return *m_route->GetItem(m_point + number); }
    std::wstring LengthOf(int number) const {
        return FormatRouteDistance(m_context, Item(number).GetTotal(kMetricLength));
    }
    std::wstring TitleHtml() const { return HtmlEscape(Item(0).GetName()); }
    std::wstring Marker() const { return CarRouteState::MakePointMarkerImage(m_state.CountRoutePoints(m_point)); }

    void WriteForScreen() {
        const std::wstring link = CarRouteState::MakePartLink(m_point);
        // A title that wraps goes on beside the marker.
        m_out << (m_count > 0 ? L"<tr><td colspan=3>" : L"<tr><td>")
              << L"<div style=\"padding-left:25px; text-indent:-25px;\"><a href=\"" << link
              << L"\"><img style=\"margin-right:4px;\" src=\"" << Marker()
              << L"\"></a>&nbsp;<a style=\"color:#40641b;\" href=\"" << link << L"\">" << TitleHtml()
              << L"</a></div></td></tr>";

        for (int number = 1; number <= m_count; ++number)
            WriteScreenInstruction(number);
    }

    void WriteScreenInstruction(int number) {
        const std::wstring href = L"href=\"" + CarRouteState::MakePartLink(m_point + number) + L"\"";
        m_out << L"<tr><td style=\"padding-left:16px; text-align:left;vertical-align:top;font-size:11px; "
                 L"padding-top:4px;width:16px;padding-right:4px;\">&nbsp;"
              << L"<a style=\"color:#555555;text-decoration:none;\" " << href << L">" << number << L".</a></td>"
              << L"<td style=\"text-align:left;vertical-align:top;padding-top:3px;\">"
              << L"<a style=\"text-decoration: none; color:#0f1010;\" " << href << L">"
              << MakeInstructionScreenText(m_context.GetCity().GetQueryCache(), Item(number)) << L"</a></td>"
              << L"<td style=\"color:#555555; font-size:12px; padding-top:3px; padding-left:4px; text-align:right; "
                 L"vertical-align:top;\"><nobr>"
              << LengthOf(number) << L"</nobr></td></tr>";
    }

    /// The values stand between the two tags.
    void WriteTotals(std::wstring_view open, std::wstring_view close) {
        m_out << LoadStringResource(CarRouteText::kDistance) << L' ' << open
              << FormatRouteDistance(m_context, m_summary.length) << close;
        if (const std::wstring duration = FormatRouteDuration(m_summary.duration); !duration.empty())
            m_out << L' ' << LoadStringResource(CarRouteText::kDuration) << L' ' << open << duration << close;
    }

    void WriteCompact() {
        m_out << L"<tr><td colspan=3 style=\"color:#40641b;\">" << TitleHtml() << L"</td></tr>";
        if (m_count == 0)
            return;

        m_out << L"<tr><td colspan=3>";
        WriteTotals(L"<b>", L"</b>");
        m_out << L"</td></tr>";

        constexpr auto kCell = L"<td style=\"text-align:left;vertical-align:top;\">";
        for (int number = 1; number <= m_count; ++number)
            m_out << L"<tr>" << kCell << L"<span style=\"color:black;text-decoration:none;\">" << number
                  << L".</span></td>" << kCell << L"<span style=\"color:#0f1010;\">"
                  << MakeInstructionScreenText(m_context.GetCity().GetQueryCache(), Item(number)) << L"</span></td>"
                  << L"<td style=\"color:#555555;text-align:right;font-weight:bold;vertical-align:top;\"><nobr>"
                  << LengthOf(number) << L"</nobr></td></tr>";
    }

    void WriteText() {
        m_out << Item(0).GetName() << kLineEnd;
        if (m_count == 0)
            return;

        WriteTotals({}, {});
        m_out << kLineEnd;

        std::vector<std::wstring> texts;
        for (int number = 1; number <= m_count; ++number)
            texts.push_back(MakeInstructionText(m_context.GetCity().GetQueryCache(), Item(number)));
        const auto width = static_cast<int>(std::ranges::max(texts, {}, &std::wstring::size).size());
        const auto digits = static_cast<int>(std::to_wstring(m_count).size());

        for (int number = 1; number <= m_count; ++number) {
            m_out << std::right << std::setw(digits) << number << L". " << std::left << std::setw(width)
                  << texts[number - 1];
            if (const std::wstring length = LengthOf(number); !length.empty())
                m_out << L' ' << length;
            m_out << kLineEnd;
        }
    }

    void OpenPrintCell(std::wstring_view alignment, std::wstring_view attributes = {}) {
        m_out << L"<td " << attributes << L"style=\"text-align:" << alignment << L";vertical-align:top;padding:2mm;\">";
    }

    void WriteForPrint() {
        m_out << L"<tr vesk_full_h_print=1>";
        OpenPrintCell(L"center");
        m_out << L"<img src=\"" << Marker() << L"\"></td>";

        OpenPrintCell(L"left", L"colspan=2 ");
        m_out << L"<div style=\"font-weight:bold;\">" << TitleHtml() << L"</div>" << kPrintRemark << L"<b>"
              << FormatRouteDistance(m_context, m_summary.length) << L"</b>";
        if (const std::wstring duration = FormatRouteDuration(m_summary.duration); !duration.empty())
            m_out << L' ' << LoadStringResource(CarRouteText::kRoughDuration) << L" <b>" << duration << L"</b>";
        m_out << L"</div></td>";

        WriteMapCell(Item(0));
        m_out << L"</tr>";

        for (int number = 1; number <= m_count; ++number)
            WritePrintInstruction(number);
    }

    void WritePrintInstruction(int number) {
        m_out << L"<tr ";
        if (number == 1 || number == m_count)
            m_out << L"style=\"" << (number == m_count ? kRuleBelow : L"") << (number == 1 ? kRuleAbove : L"")
                  << L"\" ";
        m_out << L"vesk_full_h_print=1><td></td>";

        OpenPrintCell(L"center");
        if (const std::wstring arrow = CarRouteState::MakeImageSrcByRoute(Item(number)); !arrow.empty())
            m_out << L"<img style=\"width:8mm;height:8mm;\" src=\"" << arrow << L"\">";
        m_out << L"</td>";

        // The disclaimer's row would give the other columns more than they need.
        OpenPrintCell(L"left", L"width=\"100%\" ");
        const bool continues = m_point > 0 || number > 1;
        m_out << L"<div>" << MakeInstructionPrintText(m_context.GetCity().GetQueryCache(), Item(number), continues)
              << L"</div>" << kPrintRemark << L"<b>" << LengthOf(number) << L"</b></div></td>";

        WriteMapCell(Item(number));
        m_out << L"</tr>";
    }

    void WriteMapCell(const IDirectionItem& item) {
        if (!m_state.GetDetailMapToggle().IsMiniMapVisible())
            return;

        OpenPrintCell(L"right");
        m_out << L"<img style=\"behavior:vesk-map-view;width:40mm;height:40mm;"
                 L"border:0.3mm solid rgb(185, 185, 185);padding:0.3mm;\"";
        WriteMapPlace(item);
        WriteAttribute(L"vesk-context", vesk_map_behavior::Instance().GetContextId(&m_context));
        m_out << L"></td>";
    }

    void WriteMapPlace(const IDirectionItem& item) {
        if (const auto [centre, scale] = GetRouteItemMapCentre(item); scale != 0) {
            WriteAttribute(L"vesk-geo-x", centre.x);
            WriteAttribute(L"vesk-geo-y", centre.y);
            WriteAttribute(L"vesk-geo-scale", scale);
            return;
        }

        const jqMap::GeoRect extent = GetRouteItemMapExtent(m_context, item);
        WriteAttribute(L"vesk-geo-left", extent.x1);
        WriteAttribute(L"vesk-geo-top", extent.y1);
        WriteAttribute(L"vesk-geo-right", extent.x2);
        WriteAttribute(L"vesk-geo-bottom", extent.y2);
    }

    void WriteAttribute(std::wstring_view name, int value) { m_out << L' ' << name << L"=\"" << value << L'"'; }

    CarRouteState& m_state;
    BaseViewThreadContext& m_context;
    DirectionsPtr m_route;
    std::wostream& m_out;
    int m_point;
    CarRouteState::PointSummary m_summary;
    int m_count;
};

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
    out << L"<div style=\"font-size:85%;\">" << LoadStringResource(label) << L" <span style=\"" << kHighlight
        << L"font-size:100%;\">" << value << L"</span></div>";
}

bool IsTable(CellAdditionalContentType kind) {
    return kind >= CellAdditionalContentTypeViewHTML && kind <= CellAdditionalContentTypeClipboardHTML;
}

/// The font's size and the left margin, in pixels, are for the screen only.
void OpenTable(CellAdditionalContentType kind, std::wostream& out, int fontSize, int leftMargin) {
    if (kind == CellAdditionalContentTypeViewHTML)
        out << kRouteCardStyle << L"<table border=\"0\" style=\"width:100%%; font: " << fontSize
            << L"px Arial, sans-serif; margin-left:" << leftMargin
            << L"px; margin-right:5px; margin-top:5px; margin-bottom:5px;\">";
    else if (kind == CellAdditionalContentTypePrintHTML)
        out << L"<table style=\"border-collapse:collapse;\">"; // or its rows could have no rules
    else if (IsTable(kind))
        out << L"<table>";
}

void CloseTable(CellAdditionalContentType kind, std::wostream& out) {
    if (IsTable(kind))
        out << L"</table>";
}

/// In the group of the route's last row, so that it never stands alone on a sheet.
void WriteRouteDisclaimer(std::wostream& out) {
    out << L"<tr style=\"" << kRuleAbove << L"\"><td></td><td></td><td></td><td></td></tr>"
        << L"<tr><td colspan=4><div style=\"color:rgb(150,150,150);\">" << LoadStringResource(CarRouteText::kDisclaimer)
        << L"</div></td></tr>";
}

} // namespace

std::wstring CarRouteState::GetRoadStateText() const {
    const DATE moment = GetContext().GetRouteSearchState().GetStopList().GetRoadStateTime();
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

    const std::wstring vehicle = GetContext().GetRouteSearchState().GetStopList().GetTransportCaption();
    out << L"<div>" << LoadStringResource(CarRouteText::kPrintedTitle) << HtmlEscape(vehicle);
    const std::vector<int> points = GetRoutePoints();
    for (std::size_t number = 0; number < points.size(); ++number)
        out << LeadOfPoint(number, points.size()) << L"<span style=\"" << kHighlight << L"\">"
            << HtmlEscape(route->GetItem(points[number])->GetName()) << L"</span>";
    out << L"</div><br>";

    WriteHeaderTotal(out, CarRouteText::kDistance, FormatRouteDistance(GetContext(), route->GetTotal(kMetricLength)));
    WriteHeaderTotal(out, CarRouteText::kRoughDuration, FormatRouteDuration(route->GetTotal(kMetricTime)));
    if (const std::wstring roadState = GetRoadStateText(); !roadState.empty())
        out << L"<div style=\"font-size:85%;\">" << roadState << L"</div>";
}

void CarRouteState::WritePointDescription(CellAdditionalContentType kind, std::wostream& out, int point, bool details) {
    if (!std::ranges::binary_search(GetRoutePoints(), point))
        return;

    OpenTable(kind, out, 12, 6);
    PointWriter(*this, out, point, details).Write(kind);
    CloseTable(kind, out);
}

void CarRouteState::WriteRouteDescription(CellAdditionalContentType kind, std::wostream& out, bool details) {
    const DirectionsPtr route = GetDirections();
    if (!route)
        return;

    const bool isPrinted = kind == CellAdditionalContentTypePrintHTML;
    if (isPrinted) {
        vesk_map_behavior::Instance().ClearCache(&GetContext());
        vesk_map_behavior::Instance().EnsureCacheCapacity(&GetContext(), route->GetCount());
    }

    OpenTable(kind, out, 13, 21);
    const std::vector<int> points = GetRoutePoints();
    for (const int point : points) {
        if (isPrinted && point == points.back())
            out << L"<tbody vesk_full_h_print=1>";
        PointWriter(*this, out, point, details).Write(kind);
    }
    if (isPrinted)
        WriteRouteDisclaimer(out);
    CloseTable(kind, out);
}
