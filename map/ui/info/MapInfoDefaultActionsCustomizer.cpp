#include "map/ui/info/MapInfoDefaultActionsCustomizer.h"

#include "api/idl/Callouts.h"
#include "api/idl/Database.h"
#include "api/idl/Directory.h"
#include "api/idl/Rasters.h"
#include "api/rows/RowTypes.h"
#include "api/rows/rows/ViewLink.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/ViewMarks.h"
#include "city/City.h"
#include "city/Stations.h"
#include "core/text/FilledText.h"
#include "core/text/ParseUnsigned.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "directory/DirectoryCollection.h"
#include "directory/DirectorySearches.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/MapView.h"
#include "map/ui/actions/RowValues.h"
#include "map/ui/info/RouteAction.h"
#include "platform/objects/Object.h"
#include "strings/MapInfoText.h"

using namespace VeskCore;
using std::to_wstring;

namespace {

/// An action's text holds its code, and after its first colon a number.
struct Action {
    std::wstring_view code;
    void (*run)(BaseViewThreadContext& context, std::uint32_t argument);
};

/// The search alone would stay on the page of map objects, which finds the building itself.
void ShowOrgsInDirectory(BaseViewThreadContext& context, std::uint32_t building) {
    DirectorySearches(context).ShowOrgsInBuilding(building);

    DirectoryCollection& directories = context.GetDirectoryCollection();
    if (const auto organisations = directories.GetPageDirectory(DirectoryCollection::kOrgPageTag))
        directories.ActivatePage(organisations);
}

constexpr Action kActions[] = {
    {L"show_houses_by_street:",
     [](auto& view, auto street) { view.GetMapObjectInfoActions().ShowHousesOfStreet(street, true); }},
    {L"show_tr_by_stop_hash:",
     [](auto& view, auto mapHash) { DirectorySearches(view).ShowRoutesOfStopByHash(mapHash); }},
    {L"show_tr_by_st:", [](auto& view, auto station) { DirectorySearches(view).ShowRoutesOfStation(station); }},
    {L"show_org_in_dir:", ShowOrgsInDirectory},
};

std::wstring StopItems(BaseViewThreadContext& context, const char* layerTag, std::uint32_t mapObject) {
    const std::uint32_t station = context.GetCity().GetStations().FindStationByMapKey(layerTag, mapObject);
    if (station == 0)
        return {};

    std::wstring items = MakeRouteActionItem(context.GetCity());
    const std::size_t routes = context.GetCity().GetStations().CountRoutesOfStation(station);
    if (routes == 0 || !DirectorySearches(context).CanShowRoutes())
        return items;
    items += FillStringResource(MapInfoText::kRoutesOfStationItem,
                                {{L"{st_tr_cnt}", to_wstring(routes)}, {L"{st_idx}", to_wstring(station)}});

    const std::uint32_t mapHash = context.GetMapView().GetNamedLayerObjectId(layerTag, mapObject);
    const std::size_t routesOfStop = context.GetCity().GetStations().CountRoutesOfStopHash(mapHash);
    if (routesOfStop != routes && routesOfStop != 0)
        items += FillStringResource(MapInfoText::kRoutesOfStopItem, {{L"{bay_tr_cnt}", to_wstring(routesOfStop)},
                                                                     {L"{stop_hash}", to_wstring(mapHash)}});
    return items;
}

std::wstring StreetItems(BaseViewThreadContext& context, std::uint32_t mapObject) {
    const auto street =
        FirstInIndex<VeskData::idx_map_to_street>(context.GetCity().GetDataFile().get_tables(), mapObject);
    if (!context.GetMapObjectInfoActions().StreetHasHouses(street))
        return {};
    return FillStringResource(MapInfoText::kHousesOfStreetItem, {{L"{street_id}", to_wstring(street)}});
}

std::wstring BuildingItems(City& city, std::uint32_t mapObject) {
    const auto* organisations = city.GetDataFile().get_tables().get<VeskData::idx_map_to_org>();
    const std::uint32_t count = organisations ? organisations->count(mapObject) : 0;
    if (count == 0)
        return {};
    return FillStringResource(MapInfoText::kOrganisationsInBuildingItem,
                              {{L"{org_id}", to_wstring(mapObject)}, {L"{org_count}", to_wstring(count)}});
}

std::wstring ItemsOf(BaseViewThreadContext& context, IDataRow& row) {
    const std::wstring type = Ask(&row, &IDataRow::get_Type);
    const std::uint32_t mapObject = Ask(&row, &IDataRow::get_Index);

    if (const char* layerTag = LayerOfStopType(type))
        return StopItems(context, layerTag, mapObject);
    if (type == RowType::kMapStreet)
        return MakeRouteActionItem(context.GetCity()) + StreetItems(context, mapObject);
    if (type == RowType::kMapBuilding)
        return MakeRouteActionItem(context.GetCity()) + BuildingItems(context.GetCity(), mapObject);
    if (type == RowType::kMapDistrict || type == RowType::kMapCity || type == RowType::kMapSight)
        return MakeRouteActionItem(context.GetCity());
    return {};
}

/// False for an action of somebody else's. Throws when its number is none.
bool RunNumberedAction(BaseViewThreadContext& context, std::wstring_view text) {
    for (const Action& action : kActions) {
        if (text.find(action.code) == text.npos)
            continue;
        const std::uint32_t argument = ParseUnsigned(text.substr(text.find(L':') + 1)).value();
        action.run(context, argument);
        return true;
    }
    return false;
}

/// Offers nothing but the search for a route.
class MapInfoControllerSightCustomizer : public Object<IMapInfoActionsCustomizer> {
public:
    explicit MapInfoControllerSightCustomizer(BaseViewThreadContext& context) : m_view(context) {}

    HRESULT MakeActions(IFeature* feature, BSTR* actions) override {
        if (!feature)
            return E_INVALIDARG;
        return ApiResult(actions, [&] { return L"<action_list>" + MakeItems(feature) + L"</action_list>"; });
    }

    HRESULT get_Images(IRasterSet** images) override {
        return ApiCall(images, [] { return S_FALSE; });
    }

    HRESULT OnAction(IFeature* feature, BSTR action, VARIANT_BOOL* done) override {
        if (!feature || SysStringLen(action) == 0)
            return E_INVALIDARG;
        return ApiCall(done, [&] {
            *done = ToVariantBool(Run(feature, BstrView(action)));
            return *done ? S_OK : S_FALSE;
        });
    }

protected:
    virtual std::wstring MakeItems(IFeature*) { return MakeRouteActionItem(m_view.Get().GetCity()); }
    virtual bool Run(IFeature* feature, std::wstring_view text) {
        BaseViewThreadContext& context = m_view.Get();
        return RunRouteAction(context.GetRouteSearchState(), ViewMarks(context).GetActionCallout(), feature, text);
    }

    ViewLink m_view;
};

class MapInfoDefaultActionsCustomizer final : public MapInfoControllerSightCustomizer {
public:
    using MapInfoControllerSightCustomizer::MapInfoControllerSightCustomizer;

private:
    std::wstring MakeItems(IFeature* feature) override {
        const ComPtr<IDataRow> row = QueryAs<IDataRow>(feature);
        RequireArgument(row);
        return ItemsOf(m_view.Get(), *row.Get());
    }

    bool Run(IFeature* feature, std::wstring_view text) override {
        return RunNumberedAction(m_view.Get(), text) || MapInfoControllerSightCustomizer::Run(feature, text);
    }
};

} // namespace

ComPtr<IMapInfoActionsCustomizer> CreateMapInfoDefaultActionsCustomizer(BaseViewThreadContext& context) {
    return MakeObject<MapInfoDefaultActionsCustomizer>(context);
}

ComPtr<IMapInfoActionsCustomizer> CreateMapInfoControllerSightCustomizer(BaseViewThreadContext& context) {
    return MakeObject<MapInfoControllerSightCustomizer>(context);
}
