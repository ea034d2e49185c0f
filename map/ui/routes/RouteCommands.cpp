#include "map/ui/routes/RouteCommands.h"

#include "api/idl/Menus.h"
#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "city/City.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "map/ui/routes/RouteGraphic.h"
#include "routing/car/CarRoutingEngine.h"
#include "strings/MapRouteText.h"

using namespace VeskCore;
using jqMap::tagGeoPoint;
using VeskRouting::PriorityPosition;

namespace {

struct Appearance {
    const wchar_t* tag;
    const wchar_t* placementCode;
    UINT caption;
    int picture;
};

constexpr Appearance kRouteFrom{L"Vesk.PMRouteFrom", L"0100VeskRoute:0100", MapRouteText::kRouteFromHere, 324};
constexpr Appearance kRouteTo{L"Vesk.PMRouteTo", L"0100VeskRoute:0101", MapRouteText::kRouteToHere, 325};
constexpr Appearance kRouteAddStop{L"Vesk.PMRouteAddStop", L"0100VeskRoute:0102", MapRouteText::kAddStop, 679};
constexpr Appearance kRouteClear{L"Vesk.PMRouteClear", L"0102VeskRoute:0104", MapRouteText::kClear, 690};
constexpr Appearance kRemoveStop{L"Vesk.PMRemoveStop", L"0101VeskRoute:0100", MapRouteText::kRemoveStop, 691};
constexpr Appearance kRemovePriority{L"Vesk.PMRemovePriority", L"0101VeskRoute:0101", MapRouteText::kRemovePreference,
                                     691};

class MapCmdPMRouteBase : public VeskUtil::VisibleStateCommandBase {
protected:
    MapCmdPMRouteBase(MapView& map, RouteSearchState& search, const Appearance& look) : m_map(map), m_search(search) {
        Init(look.placementCode, look.tag, look.caption, {}, GetDefaultRasterLoader().CreateRasterBag({look.picture}));
    }

    std::shared_ptr<IRoutePath> GetMapRoutePath() const {
        const RouteGraphic* graphic = m_map.GetRouteGraphic();
        return graphic ? graphic->GetPath() : nullptr;
    }

    bool IsCarRouteShown() const {
        const auto path = GetMapRoutePath();
        return path && !path->IsPublicTransport();
    }

    /// -1 when none lies there.
    int FindStopAtMenu() const {
        const auto point = m_map.GetMenuPoint();
        return point ? m_search.HitTestStop(*point) : -1;
    }

    std::optional<PriorityPosition> FindPriorityAtMenu() const {
        const auto point = m_map.GetMenuPoint();
        PriorityPosition position;
        return point && m_search.HitTestPriority(*point, position) ? std::optional(position) : std::nullopt;
    }

    bool IsMenuPointFree() const { return FindStopAtMenu() < 0 && !FindPriorityAtMenu(); }

    void SetPointAtMenu(void (RouteStopList::*set)(RouteStopEntry)) {
        const auto point = m_map.GetMenuPoint();
        if (!point)
            return;

        // What the list has is never older than the path: the user may have typed the other end since.
        RouteStopList& stops = m_search.GetStopList();
        if (const auto path = GetMapRoutePath(); path && stops.IsEmpty())
            path->StoreToStopList();
        (stops.*set)(m_search.GetPointedStop(*point));
        m_search.RunRouteSearch();
    }

    MapView& m_map;
    RouteSearchState& m_search;
};

class MapCmdPMRouteFrom final : public MapCmdPMRouteBase {
public:
    MapCmdPMRouteFrom(MapView& map, RouteSearchState& search) : MapCmdPMRouteBase(map, search, kRouteFrom) {}

private:
    bool IsAvailable() const override { return IsMenuPointFree(); }
    void Execute() override { SetPointAtMenu(&RouteStopList::SetStart); }
};

class MapCmdPMRouteTo final : public MapCmdPMRouteBase {
public:
    MapCmdPMRouteTo(MapView& map, RouteSearchState& search) : MapCmdPMRouteBase(map, search, kRouteTo) {}

private:
    bool IsAvailable() const override { return IsMenuPointFree(); }
    void Execute() override { SetPointAtMenu(&RouteStopList::SetFinish); }
};

class MapCmdPMRouteAddStop final : public MapCmdPMRouteBase {
public:
    MapCmdPMRouteAddStop(MapView& map, RouteSearchState& search) : MapCmdPMRouteBase(map, search, kRouteAddStop) {}

private:
    bool IsAvailable() const override {
        return IsMenuPointFree() && IsCarRouteShown() && GetMapRoutePath()->GetPointCount() > 1;
    }
    void Execute() override { SetPointAtMenu(&RouteStopList::AppendStop); }
};

class MapCmdPMRouteClear final : public MapCmdPMRouteBase {
public:
    MapCmdPMRouteClear(MapView& map, RouteSearchState& search) : MapCmdPMRouteBase(map, search, kRouteClear) {}

private:
    bool IsAvailable() const override { return IsCarRouteShown(); }
    void Execute() override { m_search.ClearRoute(); }
};

class MapCmdPMRemoveStop final : public MapCmdPMRouteBase {
public:
    MapCmdPMRemoveStop(MapView& map, RouteSearchState& search) : MapCmdPMRouteBase(map, search, kRemoveStop) {}

private:
    bool IsAvailable() const override { return FindStopAtMenu() >= 0; }

    void Execute() override {
        if (const auto path = GetMapRoutePath(); path && path->RemovePoint(FindStopAtMenu()))
            m_search.RunRouteSearch();
    }
};

class MapCmdPMRemovePriority final : public MapCmdPMRouteBase {
public:
    MapCmdPMRemovePriority(MapView& map, RouteSearchState& search) : MapCmdPMRouteBase(map, search, kRemovePriority) {}

private:
    bool IsAvailable() const override { return FindPriorityAtMenu().has_value(); }

    void Execute() override {
        const auto position = FindPriorityAtMenu();
        VeskRouting::CarRoutingEngine* router = m_map.GetCity().GetCarRouter();
        if (!position || !router)
            return;
        router->RemovePriority(*position);
        m_search.RunRouteSearch();
    }
};

template <class... Commands>
void AddCommands(const ComPtr<IPopupMenu>& menu, MapView& map, RouteSearchState& search) {
    (Tell(menu, &IControlSet::AddControl, VeskUtil::MakeCommand<Commands>(map, search)), ...);
}

} // namespace

void AddRouteCommands(const ComPtr<IPopupMenu>& menu, MapView& map, RouteSearchState& search) {
    AddCommands<MapCmdPMRouteFrom, MapCmdPMRouteTo, MapCmdPMRouteAddStop, MapCmdPMRouteClear, MapCmdPMRemoveStop,
                MapCmdPMRemovePriority>(menu, map, search);
}
