#include "api/idl/Criteria.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "api/util/values/SearchKeywords.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "map/ui/RouteStopList.h"
#include "map/ui/routes/CarTransportTypes.h"
#include "map/ui/routes/RouteSettingsCOMObject.h"
#include "routing/car/CarRoutingEngine.h"
#include "strings/MapRouteText.h"
#include "strings/SearchFieldText.h"

// The list of a route's points as a search: its criteria, its caption, its description, and the links to others.

using VeskCore::ICriteriaSet;
using Keywords = SearchKeywords;

namespace {

constexpr int kUnnumbered = -1;

std::wstring CaptionOfUnfound(const RouteStopEntry& entry) {
    return entry.IsUnfound() ? StringResourceWithName(SearchFieldText::kUnfoundCriterion, XmlEscape(entry.name))
                             : std::wstring();
}

std::wstring CaptionOfEnd(UINT preposition, const RouteStopEntry& entry) {
    if (entry.IsUnfound())
        return LoadStringResource(preposition) + CaptionOfUnfound(entry);
    if (entry.title.empty())
        return {};
    return LoadStringResource(preposition) +
           FillStringResource(MapRouteText::kPointCriterion, {{L"{title}", XmlEscape(entry.title)}});
}

void Put(const ComPtr<ICriteriaSet>& criteria, const std::wstring& name, const Variant& value) {
    Tell(criteria, &ICriteriaSet::put_Criterion, name, value);
}

void WritePoint(const ComPtr<ICriteriaSet>& criteria, const wchar_t* prefix, int number, const RouteStopEntry& entry) {
    const auto put = [&](const wchar_t* field, const Variant& value) {
        Put(criteria, MakeCriterionKey(prefix, number, field), value);
    };

    if (entry.HasPoint())
        put(Keywords::searchkwd_stop_point_, VeskUtil::MakeMapPoint(entry.point).Get());
    if (entry.feature)
        put(Keywords::searchkwd_stop_feature_, entry.feature.Get());
    if (!entry.name.empty())
        put(Keywords::searchkwd_stop_name_, entry.name);
    if (!entry.title.empty())
        put(Keywords::searchkwd_stop_title_, entry.title);
    if (entry.stationId != 0)
        put(Keywords::searchkwd_stop_station_id_, ULONG{entry.stationId});
    if (entry.stopId != 0)
        put(Keywords::searchkwd_stop_id_, ULONG{entry.stopId});
}

void WritePoints(const ComPtr<ICriteriaSet>& criteria, const RouteStopList& stops) {
    const int start = stops.GetStartIndex();
    const int finish = stops.GetFinishIndex();
    int middleCount = 0;
    for (int index = start; index <= finish; ++index) {
        const RouteStopEntry& entry = stops.GetEntry(index);
        // The text of an end that was not found comes back with the history.
        const bool isUnfoundEnd = entry.IsUnfound() && (index == start || index == finish);
        if (entry.IsEmpty() && !isUnfoundEnd)
            continue;
        if (index == start)
            WritePoint(criteria, Keywords::searchkwd_start_stop_, kUnnumbered, entry);
        else if (index == finish)
            WritePoint(criteria, Keywords::searchkwd_end_stop_, kUnnumbered, entry);
        else
            WritePoint(criteria, Keywords::searchkwd_middle_stop_, middleCount++, entry);
    }

    Variant count(LONG{middleCount});
    count.vt = VT_INT;
    Put(criteria, Keywords::searchkwd_middle_stops_count_, count);
}

/// A copy, for the search stays in the history while the router's via points change.
ComPtr<IUnknown> CopyPriorities(City& city) {
    const VeskRouting::CarRoutingEngine* router = city.GetCarRouter();
    return CreateRoutePrioritiesObject(router ? router->GetPriorities(true) : nullptr);
}

} // namespace

std::wstring RouteStopList::GetTransportCaption() const {
    return GetTransportTypeWords(m_city, m_transportType);
}

std::wstring RouteStopList::GetStartCaption() const {
    return CaptionOfEnd(MapRouteText::kFrom, GetEntry(GetStartIndex()));
}

std::wstring RouteStopList::GetFinishCaption() const {
    const int finish = GetFinishIndex();
    std::wstring caption = CaptionOfEnd(MapRouteText::kTo, GetEntry(finish));
    for (int index = GetStartIndex() + 1; index < finish && !IsPublicTransport(); ++index)
        caption += CaptionOfUnfound(GetEntry(index));
    return caption;
}

std::wstring RouteStopList::GetDescription() const {
    return L"<description>" + LoadStringResource(MapRouteText::kYouSought) + L"</description>" + GetStartCaption() +
           GetFinishCaption();
}

std::vector<RouteStopList::SearchAlternate>
RouteStopList::GetSearchAlternates(const std::vector<std::wstring>& excludedTypes) const {
    std::vector<SearchAlternate> alternates;
    const auto offer = [&](const std::wstring& type) {
        if (std::ranges::count(excludedTypes, type) == 0)
            alternates.push_back({std::wstring(kSearchAlternateLink) + type, GetTransportTypeWords(m_city, type)});
    };

    if (m_city.HasTransportNetwork() && m_city.HasRoadNetwork())
        offer(kPublicTransport);
    for (const CarTransportType& type : GetCarTransportTypes(m_city))
        offer(type.code);
    return alternates;
}

std::wstring RouteStopList::MakeSearchAlternateLinks(const std::vector<std::wstring>& excludedTypes,
                                                     const std::wstring& style) const {
    const std::wstring styleAttribute = style.empty() ? L"" : L" style=\"" + style + L"\"";
    std::wstring html;
    for (const auto& [link, word] : GetSearchAlternates(excludedTypes)) {
        if (!html.empty())
            html += L", ";
        html += L"<a href=\"" + HtmlEscape(link) + L"\"" + styleAttribute + L">" + HtmlEscape(word) + L"</a>";
    }
    return html;
}

bool RouteStopList::WriteCriteria(const ComPtr<ICriteriaSet>& criteria) const try {
    if (!IsPublicTransport())
        Put(criteria, Keywords::searchkwd_routing_settings_,
            VeskUtil::CreateRouteSettings(m_routeCriterion, m_roadStateTime, CopyPriorities(m_city)).Get());
    Put(criteria, Keywords::searchkwd_vehicle_type_, m_transportType);
    WritePoints(criteria, *this);
    return true;
} catch (const std::exception&) {
    return false;
}

bool RouteStopList::MakeSearchCriteria(const ComPtr<ICriteriaSet>& criteria, std::wstring& caption,
                                       std::wstring& description) const try {
    caption = GetTransportCaption();
    description = GetDescription();
    return WriteCriteria(criteria);
} catch (const std::exception&) {
    return false;
}
