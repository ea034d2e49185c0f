#include "directory/DirectorySearches.h"

#include "api/idl/Directory.h"
#include "api/util/ApiCall.h"
#include "api/util/values/CriteriaSet.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/ViewMarks.h"
#include "city/City.h"
#include "city/NamedLayerList.h"
#include "city/Stations.h"
#include "core/text/Characters.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/srv_idx_impl.h"
#include "data/storage/table_set.h"
#include "data/tables/organisations/tbl_fil.h"
#include "data/tables/organisations/tbl_org.h"
#include "data/tables/rubrics/rubric_tables.h"
#include "directory/DirectoryCollection.h"
#include "map/ui/actions/RowValues.h"
#include "stat/counting/RecordAdders.h"
#include "strings/EngineText.h"
#include "strings/MapInfoText.h"
#include "strings/SearchFieldText.h"
#include "ui/frame/BannerClick.h"

using namespace VeskCore;
using namespace VeskData;

namespace {

/// Of the statistics' exclusive records.
constexpr int kLogoClick = 5;

using Criterion = std::pair<const wchar_t*, Variant>;

Variant IdValue(std::uint32_t id) {
    return Variant(static_cast<LONG>(id)).As(VT_INT);
}

ComPtr<ICriteriaSet> MakeCriteria(std::initializer_list<Criterion> values) {
    const ComPtr<ICriteriaSet> criteria = VeskUtil::CreateCriteriaSet();
    for (const auto& [name, value] : values)
        Tell(criteria, &ICriteriaSet::put_Criterion, name, value);
    return criteria;
}

std::wstring Describe(UINT phrase, UINT criterion, const std::wstring& name) {
    return L"<description>" + LoadStringResource(phrase) + L"</description>" +
           StringResourceWithName(criterion, XmlEscape(name));
}

/// A view that is not open has no pages at all.
void TurnToPage(BaseViewThreadContext& context, const wchar_t* tag) {
    DirectoryCollection& directories = context.GetDirectoryCollection();
    if (directories.GetPageDirectory(DirectoryCollection::kOrgPageTag))
        directories.ActivatePage(directories.GetDirectory(tag));
}

void SearchRoutes(BaseViewThreadContext& context, std::uint32_t stationId, const Criterion& where) {
    Stations& stations = context.GetCity().GetStations();
    const std::wstring name = stations.GetStationName(stationId);
    const std::wstring caption =
        FillStringResource(SearchFieldText::kStopCaption,
                           {{L"{station_type}", stations.GetStationTypeName(stationId)}, {L"{name}", name}});

    context.GetDirectoryCollection().Search(MakeCriteria({where, {SearchKeywords::searchkwd_station_name_, name}}),
                                            caption,
                                            Describe(MapInfoText::kShowRoutesOfStop, EngineText::kStopCriterion, name));
}

/// False when the hash is that of no stop.
bool SearchRoutesOfStop(BaseViewThreadContext& context, std::uint32_t mapHash) {
    const std::uint32_t stationId = context.GetCity().GetStations().GetStationOfStopHash(mapHash);
    if (stationId != 0)
        SearchRoutes(context, stationId, {SearchKeywords::searchkwd_station_bay_hash_, IdValue(mapHash)});
    return stationId != 0;
}

} // namespace

void DirectorySearches::ShowOrgInDirectory(std::uint32_t orgId, const std::wstring& caption,
                                           const std::wstring& description) {
    const auto criteria = MakeCriteria({{SearchKeywords::searchkwd_org_id_, IdValue(orgId)}});
    m_context.GetDirectoryCollection().Search(criteria, caption, description);
    TurnToPage(m_context, DirectoryCollection::kOrgPageTag);
}

void DirectorySearches::ShowOrgInDirectoryForced(std::uint32_t orgId, const std::wstring& caption,
                                                 const std::wstring& description) {
    const ScopedViewMark forced(m_context, &ViewMarks::SetAdArticleForceOpenMark);
    ShowOrgInDirectory(orgId, caption, description);
}

void DirectorySearches::ShowOrgOfBanner(const BannerClick& click) {
    if (click.kind == BannerKind::Toolbar)
        ViewMarks(m_context).SetSearchFromMarkBannerMark();
    ShowOrgInDirectory(click.organisation, click.caption, click.description);
}

void DirectorySearches::ShowOrgOfFilial(std::uint32_t filialId, const std::wstring& descriptionPrefix) {
    const auto* filials = m_context.GetCity().GetDataFile().get_tables().get<tbl_fil>();
    const auto* organisations = m_context.GetCity().GetDataFile().get_tables().get<tbl_org>();
    const std::uint32_t orgId = filials ? filials->open_query_org()->key_of(filialId) : 0;
    if (!organisations || orgId == 0 || orgId > organisations->size())
        return;

    ExtStat::AddExclusiveRecord(m_context, orgId, kLogoClick);
    const std::wstring name = XmlEscape(organisations->get_name(orgId));
    ShowOrgInDirectory(orgId, LoadStringResource(MapInfoText::kLogo),
                       descriptionPrefix + StringResourceWithName(EngineText::kOrganisationCriterion, name));
}

void DirectorySearches::ShowOrgOfMapLogo(std::uint32_t mapObject, const srv_idx_impl* index,
                                         const std::wstring& descriptionPrefix) {
    if (const std::uint32_t filialId = index && mapObject != 0 ? index->first_value(mapObject) : 0)
        ShowOrgOfFilial(filialId, descriptionPrefix);
}

void DirectorySearches::ShowOrgsInBuilding(std::uint32_t mapObject) {
    const std::wstring address = PlainAddressOfBuilding(m_context.GetCity().GetDataFile().get_tables(), mapObject);
    m_context.GetDirectoryCollection().Search(
        MakeCriteria({{SearchKeywords::searchkwd_addr_map_id_, IdValue(mapObject)}}),
        StringResourceWithName(SearchFieldText::kAddressCaption, address),
        Describe(MapInfoText::kShowCardsInBuilding, EngineText::kBareCriterion, address));
}

void DirectorySearches::ShowRubricInDirectory(std::uint32_t rubricId, const std::wstring& description,
                                              bool startTheme) {
    const auto* rubrics = m_context.GetCity().GetDataFile().get_tables().get<tbl_rub3>();
    if (!rubrics)
        return;

    const std::wstring caption =
        StringResourceWithName(SearchFieldText::kRubricCaption, Trimmed(rubrics->get_name(rubricId)));
    const auto criteria = MakeCriteria(
        {{SearchKeywords::searchkwd_rub_id_, IdValue(rubricId)}, {SearchKeywords::searchkwd_rub_name_, caption}});
    if (startTheme)
        Tell(criteria, &ICriteriaSet::put_Criterion, SearchKeywords::searchkwd_rub_start_theme_, true);
    m_context.GetDirectoryCollection().Search(criteria, caption, description);
}

void DirectorySearches::ShowInitialOrgDirectory() {
    DirectoryCollection& directories = m_context.GetDirectoryCollection();
    directories.Search(MakeCriteria({{SearchKeywords::searchkwd_initial_, true}}), directories.GetSearchCaption(),
                       directories.GetSearchDescription(), true);
    TurnToPage(m_context, DirectoryCollection::kOrgPageTag);
}

bool DirectorySearches::CanShowRoutes() {
    return bool(m_context.GetDirectoryCollection().GetPageDirectory(DirectoryCollection::kTransportPageTag));
}

void DirectorySearches::ShowRoutesOfStation(std::uint32_t stationId) {
    if (!m_context.GetCity().HasTransportNetwork())
        return;
    SearchRoutes(m_context, stationId, {SearchKeywords::searchkwd_station_id_, IdValue(stationId)});
    TurnToPage(m_context, DirectoryCollection::kTransportPageTag);
}

void DirectorySearches::ShowRoutesOfStopByHash(std::uint32_t mapHash) {
    if (SearchRoutesOfStop(m_context, mapHash))
        TurnToPage(m_context, DirectoryCollection::kTransportPageTag);
}

void DirectorySearches::ShowRoutesOfStopByMapKey(std::string_view layerTag, std::uint32_t mapObject) {
    if (const std::uint32_t mapHash = m_context.GetCity().GetNamedLayers().GetObjectIdByName(layerTag, mapObject))
        SearchRoutesOfStop(m_context, mapHash);
}
