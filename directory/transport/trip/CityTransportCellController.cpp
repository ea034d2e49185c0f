#include "directory/transport/trip/CityTransportCellController.h"

#include "core/text/Escaping.h"
#include "core/text/ParseUnsigned.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "platform/windows/Input.h"
#include "strings/TransportText.h"

using namespace VeskCore;

ComPtr<IDirectoryViewCellController> CityTransportCellController::Create(DirectoryTransport& directory, Trip trip,
                                                                         bool expanded, bool first) {
    return MakeObject<CityTransportCellController>(directory, std::move(trip), expanded, first);
}

CityTransportCellController::CityTransportCellController(DirectoryTransport& directory, Trip trip, bool expanded,
                                                         bool first)
    : ExtendedObject(directory, expanded), m_trip(std::move(trip)), m_isFirst(first), m_showOnAttach(first) {}

HRESULT CityTransportCellController::OnAttach(IDirectoryViewCell* cell) {
    const HRESULT result = ExpandableTransportCell::OnAttach(cell);
    if (FAILED(result) || !std::exchange(m_showOnAttach, false))
        return result;
    return ApiCall([&] { AddPartsToMap(); });
}

std::wstring CityTransportCellController::MakeHtml() {
    std::wstring html = L"<div class='tr-way'><div class='tr-summary'>";
    if (!m_trip.GetSummary().empty())
        html += L"<span style='color:#222222;'>" + HtmlEscape(m_trip.GetSummary()) + L"</span> ";
    html += MakeNumberedLink(kRoutePartLink, LinkIds::kWholeWay, L"color:#65a8b1;",
                             LoadStringResource(TransportText::kShowOnMap), kScreenOnly);
    html += L"</div>" + m_trip.WriteParts(IsExpanded(), RoutePartOutput::View) + L"</div>";
    return OnPanel(html, !m_isFirst);
}

HRESULT CityTransportCellController::MakeClipboardContentText(BSTR* text) {
    return ApiResult(text, [&] {
        const std::wstring& summary = m_trip.GetSummary();
        return summary + (summary.empty() ? L"" : L"\r\n") +
               m_trip.WriteParts(IsExpanded(), RoutePartOutput::ClipboardText);
    });
}

HRESULT CityTransportCellController::MakeClipboardContentHTML(BSTR* html) {
    return ApiResult(html, [&] {
        std::wstring content = L"<div style='margin-left:0px;'>";
        if (!m_trip.GetSummary().empty())
            content += L"<p style='margin:0px; color:navy;'>" + HtmlEscape(m_trip.GetSummary()) + L"</p>";
        return content + m_trip.WriteParts(IsExpanded(), RoutePartOutput::ClipboardHtml) + L"</div>";
    });
}

HRESULT CityTransportCellController::OnLink(BSTR text) {
    return ApiCall([&] {
        const std::wstring_view link = BstrView(text);
        if (link.starts_with(kRoutePartLink))
            return ShowPart(ParseUnsigned(link.substr(kRoutePartLink.size())));

        if (link.starts_with(DirectoryTransport::kLineLink)) {
            ShowWithLine(ParseUnsigned(link.substr(DirectoryTransport::kLineLink.size())).value());
            return S_OK;
        }

        const bool isHandled = GetDirectory().HandleLink(link, true);
        AddPartsToMap();
        SetFocus(GetDirectory().GetMap().Handle());
        return isHandled ? S_OK : S_FALSE;
    });
}

HRESULT CityTransportCellController::ShowPart(std::optional<std::uint32_t> linkId) const {
    if (!linkId)
        return S_FALSE;

    MapView& map = GetDirectory().GetMap();
    const auto path = ResetPath();
    const IHTMLRoutePartController* part = m_trip.SelectOnMap(*linkId, *path);
    m_trip.AddToRoutePath(*path);
    map.ShowRoute(path, !part);

    SetFocus(map.Handle());
    if (part)
        part->FocusOnMap(map, *path);
    return S_OK;
}

void CityTransportCellController::ShowWithLine(std::uint32_t route) const {
    MapView& map = GetDirectory().GetMap();
    map.ClearSelection();
    map.GetView().CloseCallouts();

    const auto path = ResetPath();
    path->AddRouteLines(route, true);
    m_trip.AddToRoutePath(*path);
    map.ShowRoute(path, true);
    SetFocus(map.Handle());
}

void CityTransportCellController::AddPartsToMap() const {
    MapView& map = GetDirectory().GetMap();
    const auto path = map.GetTransportRoutePath(true, false, false);
    m_trip.AddToRoutePath(*path);
    map.ShowRoute(path, false);
}

std::shared_ptr<PublicTransportRoutePath> CityTransportCellController::ResetPath() const {
    return GetDirectory().GetMap().GetTransportRoutePath(true, true, false);
}
