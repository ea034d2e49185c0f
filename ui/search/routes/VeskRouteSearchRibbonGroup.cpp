#include "ui/search/VeskRouteSearchRibbonGroup.h"

#include "api/idl/Directory.h"
#include "api/idl/Menus.h"
#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "api/util/values/Contexts.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "directory/DirectoryCollection.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "strings/MapRouteText.h"
#include "strings/RouteSearchText.h"
#include "ui/frame/ribbon/EmbeddedToolBarButton.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"
#include "ui/frame/ribbon/VeskRibbonTab.h"
#include "ui/search/groups/FindMapView.h"
#include "ui/search/routes/RibbonRouteStopSearchCtrl.h"

namespace {

constexpr UINT kGroupIcon = 312;
constexpr UINT kGroupPicture = 328;
constexpr int kDialogPicture = 728;

constexpr int kFieldWidth = 155;

using Field = RibbonControlCloneController<RibbonRouteStopSearchCtrl>;

} // namespace

/// One end of the route: its field and its button.
struct VeskRouteSearchRibbonGroup::Row {
    Field::End end;
    MapView::StopToolMode toolMode;
    const wchar_t* name;
    const wchar_t* placement;
    WORD fieldId;
    WORD buttonId;
    UINT buttonIcon;

    // Numbers of strings
    UINT label;
    UINT caption;
    UINT fieldTip;
    UINT hint;
    UINT buttonTip;
};

const VeskRouteSearchRibbonGroup::Row VeskRouteSearchRibbonGroup::kStartRow{.end = Field::End::Start,
                                                                            .toolMode = MapView::StopToolMode::Start,
                                                                            .name = L"Start",
                                                                            .placement = L"200Start",
                                                                            .fieldId = 32794,
                                                                            .buttonId = 32801,
                                                                            .buttonIcon = 324,
                                                                            .label = RouteSearchText::kFrom,
                                                                            .caption = RouteSearchText::kStart,
                                                                            .fieldTip = RouteSearchText::kStartTip,
                                                                            .hint = RouteSearchText::kStartHint,
                                                                            .buttonTip =
                                                                                RouteSearchText::kStartOnMapTip};

const VeskRouteSearchRibbonGroup::Row VeskRouteSearchRibbonGroup::kFinishRow{.end = Field::End::Finish,
                                                                             .toolMode = MapView::StopToolMode::Finish,
                                                                             .name = L"Finish",
                                                                             .placement = L"300Finish",
                                                                             .fieldId = 32795,
                                                                             .buttonId = 32802,
                                                                             .buttonIcon = 325,
                                                                             .label = RouteSearchText::kTo,
                                                                             .caption = RouteSearchText::kFinish,
                                                                             .fieldTip = RouteSearchText::kFinishTip,
                                                                             .hint = RouteSearchText::kFinishHint,
                                                                             .buttonTip =
                                                                                 RouteSearchText::kFinishOnMapTip};

VeskRouteSearchRibbonGroup& CreateRouteSearchRibbonGroup(VeskRibbonTab& tab) {
    auto& group = tab.AddGroup<VeskRouteSearchRibbonGroup>(LoadStringResource(RouteSearchText::kGroup),
                                                           L"Vesk.Search.Route", L"0020VeskRouteSearch");
    group.AddIconResource(kGroupIcon);

    const auto openDialog = VeskUtil::MakeProxyCommand([&group] { group.ShowRouteDialog(); }, {},
                                                       RouteSearchText::kOpenDialog, RouteSearchText::kOpenDialogTip,
                                                       GetDefaultRasterLoader().CreateRaster(kDialogPicture));
    group.SetOptionsCommandAccessible(false);
    group.SetOptionsCommand(openDialog.Get());
    return group;
}

void VeskRouteSearchRibbonGroup::Setup() {
    SetStandardGroupImage(kGroupPicture);
    SetGroupImageTooltip(LoadStringResource(RouteSearchText::kGroupTip));

    RouteSearchState& state = GetBaseViewContext().GetRouteSearchState();
    AddSearchAndClearButtons(VeskUtil::CreateCommandPopup(state.MakeTransportTypeMenu(this)).Get());
    SetSearchButtonTooltips(LoadStringResource(RouteSearchText::kSearchTip),
                            LoadStringResource(RouteSearchText::kSearchDisabledTip));
    SetClearButtonTooltips(LoadStringResource(RouteSearchText::kClearTip),
                           LoadStringResource(RouteSearchText::kClearTip));

    AddFields();
    AddMapButton(kStartRow);
    AddMapButton(kFinishRow);
}

void VeskRouteSearchRibbonGroup::AddFields() {
    const auto client = CreateRouteStopSearchClient(GetBaseViewContext().GetCity().GetRouteUniSearchData());
    const auto add = [&](const Row& row, const std::shared_ptr<Field>& field, const std::shared_ptr<Field>& paired) {
        const SearchControlSetup setup{.owner = this,
                                       .width = kFieldWidth,
                                       .caption = row.caption,
                                       .tooltip = row.fieldTip,
                                       .hint = row.hint,
                                       .client = client};
        field->Initialize(setup, GetBaseViewContext().GetRouteSearchState(), row.end, paired);
        AddOwnControl(field, row.fieldId, row.name,
                      {kColumn, row.placement, L"100Combo", LoadStringResource(row.label), false, false});
    };

    const auto start = MakeControl<Field>();
    const auto finish = MakeControl<Field>();
    add(kStartRow, start, finish);
    add(kFinishRow, finish, start);
}

void VeskRouteSearchRibbonGroup::AddMapButton(const Row& row) {
    const EmbeddedButtonSetup setup{.execute = [this, &row] { TogglePointTool(row); },
                                    .isChecked = [this, &row] { return IsPointToolActive(row); },
                                    .caption = row.caption,
                                    .description = LoadStringResource(row.buttonTip),
                                    .style = ButtonStyle::Icon,
                                    .mouseOnly = true};
    SetControlIcon(row.buttonId, row.buttonIcon);
    AddOwnControl(MakeControl<EmbeddedToolBarButton<>>(setup), row.buttonId, std::wstring(row.name) + L"OnMap",
                  {kColumn, row.placement, L"200Button", true, false});
}

// Searching

bool VeskRouteSearchRibbonGroup::IsSearchEnabled() const {
    return VeskSearchGroup::IsSearchEnabled() && IsFieldReady(kStartRow.fieldId) && IsFieldReady(kFinishRow.fieldId);
}

bool VeskRouteSearchRibbonGroup::IsFieldReady(WORD id) const {
    const auto* field = dynamic_cast<const IVeskSearchControl*>(FindControl(id));
    return field && field->SearchEnabled();
}

void VeskRouteSearchRibbonGroup::SetDefaultQueryDescription() {
    SetQueryDescription(LoadStringResource(MapRouteText::kRouteSearch), LoadStringResource(MapRouteText::kYouSought));
}

void VeskRouteSearchRibbonGroup::OnSearchDone(VeskCore::ICriteriaSet&) {
    DirectoryCollection& directories = GetBaseViewContext().GetDirectoryCollection();
    if (const auto transport = directories.GetPageDirectory(DirectoryCollection::kTransportPageTag))
        directories.ActivatePage(transport);
}

void VeskRouteSearchRibbonGroup::ShowRouteDialog() {
    GetBaseViewContext().GetRouteSearchState().ShowSettingsDialog();
}

// Setting a point on the map

bool VeskRouteSearchRibbonGroup::IsPointToolActive(const Row& row) const {
    const MapView* map = FindMapView(GetBaseViewContext().GetFrame());
    return map && map->IsStopToolActive(row.toolMode);
}

void VeskRouteSearchRibbonGroup::TogglePointTool(const Row& row) {
    MapView* map = FindMapView(GetBaseViewContext().GetFrame());
    if (!map)
        return;

    if (map->IsStopToolActive(row.toolMode))
        map->SelectDefaultTool(true);
    else
        map->ActivateStopTool(row.toolMode);
}
