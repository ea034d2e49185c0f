#include "api/map/CalloutInternal.h"
#include "api/rows/Features.h"
#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/ParseUnsigned.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "map/ui/actions/RowValues.h"
#include "map/ui/info/BuiltInControllers.h"
#include "map/ui/info/MapInfoControllerBase.h"
#include "map/ui/info/MapInfoDefaultActionsCustomizer.h"
#include "map/ui/info/SightInfoPage.h"
#include "map/ui/info/TabPictures.h"
#include "strings/MapInfoText.h"

using namespace VeskCore;
using namespace VeskData;

namespace {

/// Each is followed by the sight's place in the list, from 0.
constexpr std::wstring_view kExpandAction = L"vesk_mic_expand:";
constexpr std::wstring_view kCollapseAction = L"vesk_mic_collapse:";

struct Sight {
    std::wstring name;
    std::wstring info;
};

struct TabContext final : CalloutTabOwnedObject {
    ComPtr<IFeature> feature;
    /// For each sight of the building.
    std::vector<bool> expanded;
};

TabContext& ContextOf(ICalloutTab& tab) {
    const auto own = QueryAs<::Private::ICalloutTabInternal>(&tab);
    if (!own)
        throw Tesvil::exception("WASSUP?!!! VeskCore::ICalloutTab is not ICalloutTabInternal");

    std::unique_ptr<CalloutTabOwnedObject>& slot = own->GetOwnedObjectSlot();
    if (!dynamic_cast<TabContext*>(slot.get()))
        slot = std::make_unique<TabContext>();
    return static_cast<TabContext&>(*slot);
}

/// The place of the sight that it was done to, if any. Throws when the action is one of the two and its number is none.
std::optional<std::size_t> ExpandOrCollapse(std::vector<bool>& expanded, std::wstring_view action) {
    for (const std::wstring_view code : {kExpandAction, kCollapseAction}) {
        if (!action.starts_with(code))
            continue;
        if (const std::size_t number = ParseUnsigned(action.substr(code.size())).value(); number < expanded.size()) {
            expanded[number] = code == kExpandAction;
            return number;
        }
    }
    return std::nullopt;
}

std::wstring ElementIdOf(std::size_t number) {
    return std::wstring(L"sight") + std::to_wstring(number);
}

std::vector<Sight> SightsOfBuilding(City& city, std::uint32_t mapObject) {
    const auto* index = city.GetDataFile().get_tables().get<idx_map_bld_to_sight>();
    const auto rows = index ? index->lookup(mapObject) : nullptr;
    auto* query = city.GetQueryCache().sight_query();
    if (!rows || !query)
        return {};

    std::vector<Sight> sights;
    for (const std::uint32_t row : *rows)
        if (query->seek(row))
            sights.push_back({query->name(), query->info()});
    return sights;
}

std::wstring SingleSightHtml(City& city, const Sight& sight) {
    const SightInfoPage page(city, sight.info);
    return FillText(page.Render(L"single_sight/"), {{L"$$NAME$$", HtmlEscape(sight.name)}});
}

std::wstring ListElementHtml(City& city, const Sight& sight, std::size_t number, bool expanded) {
    const SightInfoPage page(city, sight.info);
    const std::wstring element = expanded ? page.Render(L"multi_sights/expanded_element/")
                                          : ReadSightTemplate(city, L"multi_sights/collapsed_element.html");

    return FillText(element, {{L"$$ELEMENT_ID$$", ElementIdOf(number)},
                              {L"$$IMG_EXPANDED$$", TabPicture::kExpanded},
                              {L"$$IMG_COLLAPSED$$", TabPicture::kCollapsed},
                              {L"$$EXPAND_LINK$$", std::wstring(kExpandAction) + std::to_wstring(number)},
                              {L"$$COLLAPSE_LINK$$", std::wstring(kCollapseAction) + std::to_wstring(number)},
                              {L"$$NAME$$", HtmlEscape(sight.name)},
                              {L"$$AUTHORS$$", page.author},
                              {L"$$DATES$$", page.dates},
                              {L"$$DESCRIPTION$$", page.description}});
}

std::wstring BuildingHtml(City& city, std::uint32_t mapObject, std::vector<bool>& expanded) {
    const std::vector<Sight> sights = SightsOfBuilding(city, mapObject);
    expanded.resize(sights.size());
    if (sights.empty())
        throw Tesvil::exception("No sights found in the building");
    if (sights.size() == 1)
        return SingleSightHtml(city, sights.front());

    std::wstring body;
    for (std::size_t number = 0; number < sights.size(); ++number)
        body += ListElementHtml(city, sights[number], number, expanded[number]);
    return FillText(ReadSightTemplate(city, L"multi_sights/main.html"), {{L"$$BODY$$", body}});
}

void DescribeSight(City& city, IDataRow& sight, MapInfoContentWriter& writer) {
    if (const std::wstring name = TextValueOf(sight, L"name"); !name.empty())
        writer.AppendItem(StringResourceWithName(MapInfoText::kSightName, HtmlEscape(name)));
    if (const SightInfoPage page(city, TextValueOf(sight, L"info")); !page.simpleHtml.empty())
        writer.AppendItem(page.simpleHtml);
}

class MapInfoControllerSight final : public MapInfoControllerBase {
public:
    explicit MapInfoControllerSight(BaseViewThreadContext& context)
        : MapInfoControllerBase(context, kSightControllerTag, MapInfoText::kSights) {}

    HRESULT Fill(IFeature* feature, ICalloutTab* tab) override {
        return ApiCall([&] {
            RequireArgument(feature && tab);
            ContextOf(*tab).feature = feature;
            return MapInfoControllerBase::Fill(feature, tab);
        });
    }

    HRESULT OnTabAction(ICalloutTab* tab, BSTR actionId) override {
        if (const HRESULT result = MapInfoControllerBase::OnTabAction(tab, actionId); result != S_OK)
            return result;

        return ApiCall([&] {
            TabContext& state = ContextOf(*tab);
            const std::optional<std::size_t> changed = ExpandOrCollapse(state.expanded, BstrView(actionId));

            const HRESULT result = MapInfoControllerBase::Fill(state.feature.Get(), tab);
            Tell(Ask(tab, &ICalloutTab::get_Callout), &ICallout::putref_ActiveTab, tab);

            // A new page begins at its top.
            if (changed)
                tab->EnsureVisible(Bstr(ElementIdOf(*changed)).Get());
            return result;
        });
    }

private:
    bool Accepts(IFeature&, IDataRow& row) override {
        const std::wstring type = Ask(&row, &IDataRow::get_Type);
        if (type != RowType::kMapBuilding)
            return type == RowType::kMapSight;

        const table_set& tables = GetDatabase().GetCity().GetDataFile().get_tables();
        return FirstInIndex<idx_map_bld_to_sight>(tables, Ask(&row, &IDataRow::get_Index)) != 0;
    }

    std::wstring MakeContent(ICalloutTab& tab, IFeature& feature, MapInfoContentWriter& writer) override {
        const ComPtr<IDataRow> row = RowOf(feature);
        const std::wstring type = Ask(row, &IDataRow::get_Type);
        if (type == RowType::kMapSight)
            DescribeSight(GetDatabase().GetCity(), *row.Get(), writer);
        else if (type == RowType::kMapBuilding)
            writer.AppendItem(
                BuildingHtml(GetDatabase().GetCity(), Ask(row, &IDataRow::get_Index), ContextOf(tab).expanded));
        return writer.GetText();
    }
};

} // namespace

ComPtr<IMapInfoController> CreateMapInfoControllerSight(BaseViewThreadContext& context) {
    const auto controller = MakeObject<MapInfoControllerSight>(context);
    controller->RegisterBuiltInCustomizer(CreateMapInfoControllerSightCustomizer(context));
    return controller;
}

bool GetBuildingFeatureOfSight(VeskCOMDatabase& database, ComPtr<IFeature>& feature) {
    const ComPtr<IDataRow> row = feature.As<IDataRow>();
    if (!row || Ask(row, &IDataRow::get_Type) != RowType::kMapSight)
        return false;

    City& city = database.GetCity();
    const table_set& tables = city.GetDataFile().get_tables();
    const std::uint32_t sight = FirstInIndex<idx_map_to_sight>(tables, Ask(row, &IDataRow::get_Index));
    auto* query = city.GetQueryCache().sight_query();
    if (!query || !query->seek(sight) || query->map_oid_bld() == 0)
        return false;

    const jqMap::IJQMapLayer* houses = city.GetMapProject().GetLayerByName(MapView::m_cstrLayNameHouse, false);
    const auto building = houses ? CreateMapFeature(database, houses->GetId(), query->map_oid_bld()) : nullptr;
    if (building)
        feature = building;
    return bool(building);
}
