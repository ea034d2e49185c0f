#include "ui/search/items/UniSearchItems.h"

#include "api/rows/VeskCOMDatabase.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/Stations.h"
#include "core/Exceptions.h"
#include "core/text/Characters.h"
#include "core/text/FilledText.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/ui/MapObjectInfoActions.h"
#include "platform/drawing/Text.h"
#include "search/dictionary/DictionaryTable.h"

namespace {

constexpr std::wstring_view kTextPlaceholder = L"{text}";

} // namespace

UniSearchItemBase::UniSearchItemBase(const SearchResult& result, RowCallback activate, RowCallback select)
    : m_result(result), m_activate(std::move(activate)), m_select(std::move(select)) {}

const PlaceKind& UniSearchItemBase::GetKind() const {
    return *FindPlaceKind(GetTable()->GetKey());
}

std::wstring UniSearchItemBase::GetText() const {
    return m_result.GetTitle();
}

std::wstring UniSearchItemBase::GetTypeText() const {
    const std::wstring type = ToLowerRu(m_result.GetDescription());
    return type.empty() || m_surroundings.empty() ? type + m_surroundings : type + L", " + m_surroundings;
}

std::wstring UniSearchItemBase::GetAliasText() const {
    return m_result.GetSynonym();
}

void UniSearchItemBase::OnSelect() {
    if (m_select)
        m_select(GetRowId());
}

void UniSearchItemBase::OnActivate() {
    if (m_activate)
        m_activate(GetRowId());
}

UniSearchMapItemBase::UniSearchMapItemBase(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                           const SearchResult& result)
    : UniSearchItemBase(result, [&actions, this](std::uint32_t) { actions.ShowPlace(GetPlace(), false, false); }),
      m_city(database.GetCity()) {
    if (UseOf(GetKind()).isOnlyOnMap && !IsOnMap())
        throw Tesvil::exception("the map doesn't show it");
}

bool UniSearchMapItemBase::IsOnMap() const {
    if (GetKind().IsOf<VeskData::tbl_street>())
        return m_city.GetQueryCache().street_query()->is_map(GetRowId());
    return !FindPlaceOnMap(m_city, GetPlace()).objects.empty();
}

jqMap::tagGeoPoint UniSearchMapItemBase::FindPoint() const {
    if (!UseOf(GetKind()).isToldApart)
        return UniSearchItemBase::FindPoint();
    if (GetKind().IsOf<VeskData::tbl_ctr_station>())
        return m_city.GetStations().GetStationCentre(GetRowId());
    const jqMap::GeoObject* object = FindPlaceOnMap(m_city, GetPlace()).GetGeometry(m_city);
    return object ? jqMap::ObjectRepresentativePoint(*object) : UniSearchItemBase::FindPoint();
}

UniSearchTrRouteItemBase::UniSearchTrRouteItemBase(VeskCOMDatabase&, MapObjectInfoActions& actions,
                                                   const SearchResult& result)
    : UniSearchItemBase(result, [&actions](std::uint32_t row) { actions.ShowTransportRoute(row, false, false); }) {}

std::wstring UniSearchRubItemBase::GetText() const {
    return std::wstring(TrimmedLeft(UniSearchItemBase::GetText()));
}

// The typed text

SIZE UniSearchFunctionalItemBase::MeasureContent(HDC dc) const {
    return MeasureText(dc, FillStringResource(m_stringId, {{kTextPlaceholder, m_text}}));
}

void UniSearchFunctionalItemBase::Draw(HDC dc, const RECT& rect, bool highlighted, bool hotOnly) {
    RECT line = DrawBackground(dc, rect, highlighted, hotOnly);
    const PopupCtrlColors::Texts& colours = GetTextColors(highlighted);
    const std::wstring pattern = LoadStringResource(m_stringId);
    const std::size_t placeholder = pattern.find(kTextPlaceholder);

    DrawNext(dc, line, pattern.substr(0, placeholder), colours.templateText, DT_VCENTER);
    if (placeholder == std::wstring::npos)
        return;
    DrawNext(dc, line, m_text, colours.text, DT_VCENTER);
    DrawNext(dc, line, pattern.substr(placeholder + kTextPlaceholder.size()), colours.templateText, DT_VCENTER);
}

bool IsOnlyOffered(const PopupCtrlItemPtr& row) {
    const auto* place = dynamic_cast<const UniSearchMapItemBase*>(row.get());
    return place && place->IsWithinText();
}

const UniSearchItemBase* AsStreet(const IPopupCtrlItem* row) {
    const auto* item = dynamic_cast<const UniSearchItemBase*>(row);
    return item && item->GetKind().IsOf<VeskData::tbl_street>() ? item : nullptr;
}
