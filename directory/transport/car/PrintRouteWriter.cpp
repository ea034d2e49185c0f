#include "city/City.h"
#include "core/text/StringResource.h"
#include "directory/transport/car/DetailMapToggle.h"
#include "directory/transport/car/InstructionTexts.h"
#include "directory/transport/car/RouteItems.h"
#include "directory/transport/car/RouteWriter.h"
#include "map/ui/MapView.h"
#include "map/ui/vesk_map_behavior.h"
#include "strings/CarRouteText.h"

#include <ostream>

using VeskRouting::IDirectionItem;

namespace {

constexpr auto kRemark = L"<div style=\"color:#555555;font-size:85%;\">";
constexpr auto kRuleAbove = L"border-top-color:rgb(150,150,150);border-top-width:0.4mm;border-top-style:solid;";
constexpr auto kRuleBelow =
    L"border-bottom-color:rgb(150,150,150);border-bottom-width:0.4mm;border-bottom-style:solid;";

class PrintRouteWriter final : public RouteWriter {
public:
    PrintRouteWriter(std::wostream& out, CarRouteState& state)
        : m_out(out), m_map(state.GetDirectory().GetMap()),
          m_hasSmallMaps(state.GetDetailMapToggle().IsMiniMapVisible()) {
        vesk_map_behavior& smallMaps = vesk_map_behavior::Instance();
        smallMaps.ClearCache(&m_map.GetContext());
        smallMaps.EnsureCacheCapacity(&m_map.GetContext(), state.GetDirections()->GetCount());
    }

    void Begin() override {
        m_out << L"<table style=\"border-collapse:collapse;\">"; // or its rows could have no rules
    }

    void Point(const RouteLeg& leg) override {
        if (leg.IsLast())
            m_out << L"<tbody vesk_full_h_print=1>";
        m_out << L"<tr vesk_full_h_print=1>";
        OpenCell(L"center");
        m_out << L"<img src=\"" << leg.MakeMarkerImage() << L"\"></td>";

        OpenCell(L"left", L"colspan=2 ");
        m_out << L"<div style=\"font-weight:bold;\">" << leg.MakeTitleHtml() << L"</div>" << kRemark << L"<b>"
              << leg.FormatLength() << L"</b>";
        if (const std::wstring duration = leg.FormatDuration(); !duration.empty())
            m_out << L' ' << LoadStringResource(CarRouteText::kRoughDuration) << L" <b>" << duration << L"</b>";
        m_out << L"</div></td>";

        WriteMapCell(leg.GetItem(0));
        m_out << L"</tr>";
    }

    void Instruction(const RouteLeg& leg, int number) override {
        const bool isLast = number == leg.GetInstructionCount();
        m_out << L"<tr ";
        if (number == 1 || isLast)
            m_out << L"style=\"" << (isLast ? kRuleBelow : L"") << (number == 1 ? kRuleAbove : L"") << L"\" ";
        m_out << L"vesk_full_h_print=1><td></td>";

        OpenCell(L"center");
        if (const std::wstring arrow = CarRouteState::MakeImageSrcByRoute(leg.GetItem(number)); !arrow.empty())
            m_out << L"<img style=\"width:8mm;height:8mm;\" src=\"" << arrow << L"\">";
        m_out << L"</td>";

        // The disclaimer's row would give the other columns more than they need.
        OpenCell(L"left", L"width=\"100%\" ");
        const bool continues = !leg.IsFirst() || number > 1;
        m_out << L"<div>" << MakeInstructionPrintText(leg.GetCity().GetQueryCache(), leg.GetItem(number), continues)
              << L"</div>" << kRemark << L"<b>" << leg.FormatLengthOf(number) << L"</b></div></td>";

        WriteMapCell(leg.GetItem(number));
        m_out << L"</tr>";
    }

    /// The disclaimer is in the group of the route's last row, so that it never stands alone on a sheet.
    void End() override {
        m_out << L"<tr style=\"" << kRuleAbove << L"\"><td></td><td></td><td></td><td></td></tr>"
              << L"<tr><td colspan=4><div style=\"color:rgb(150,150,150);\">"
              << LoadStringResource(CarRouteText::kDisclaimer) << L"</div></td></tr></table>";
    }

private:
    void OpenCell(std::wstring_view alignment, std::wstring_view attributes = {}) {
        m_out << L"<td " << attributes << L"style=\"text-align:" << alignment << L";vertical-align:top;padding:2mm;\">";
    }

    void WriteMapCell(const IDirectionItem& item) {
        if (!m_hasSmallMaps)
            return;

        OpenCell(L"right");
        m_out << L"<img style=\"behavior:vesk-map-view;width:40mm;height:40mm;"
                 L"border:0.3mm solid rgb(185, 185, 185);padding:0.3mm;\"";
        WriteMapPlace(item);
        WriteAttribute(L"vesk-context", vesk_map_behavior::Instance().GetContextId(&m_map.GetContext()));
        m_out << L"></td>";
    }

    void WriteMapPlace(const IDirectionItem& item) {
        if (const auto [centre, scale] = GetRouteItemMapCentre(item); scale != 0) {
            WriteAttribute(L"vesk-geo-x", centre.x);
            WriteAttribute(L"vesk-geo-y", centre.y);
            WriteAttribute(L"vesk-geo-scale", scale);
            return;
        }

        const jqMap::GeoRect extent = GetRouteItemMapExtent(m_map, item);
        WriteAttribute(L"vesk-geo-left", extent.x1);
        WriteAttribute(L"vesk-geo-top", extent.y1);
        WriteAttribute(L"vesk-geo-right", extent.x2);
        WriteAttribute(L"vesk-geo-bottom", extent.y2);
    }

    void WriteAttribute(std::wstring_view name, int value) { m_out << L' ' << name << L"=\"" << value << L'"'; }

    std::wostream& m_out;
    MapView& m_map;
    bool m_hasSmallMaps;
};

} // namespace

std::unique_ptr<RouteWriter> MakePrintRouteWriter(std::wostream& out, CarRouteState& state) {
    return std::make_unique<PrintRouteWriter>(out, state);
}
