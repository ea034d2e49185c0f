#include "map/ui/routes/RouteCommands.h"

#include "api/idl/Menus.h"
#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "city/City.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "map/ui/routes/RouteEdit.h"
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
    MapCmdPMRouteBase(BaseViewThreadContext& context, const Appearance& look) : m_context(context) {
        Init(look.placementCode, look.tag, look.caption, {}, context.GetRasterLoader().CreateRasterBag({look.picture}));
    }

    RouteSearchState& GetSearch() const { return m_context.GetRouteSearchState(); }

    std::shared_ptr<IRoutePath> GetMapRoutePath() const {
        const RouteGraphic* graphic = m_context.GetMapView().GetRouteGraphic();
        return graphic ? graphic->GetPath() : nullptr;
    }

    bool IsCarRouteShown() const {
        const auto path = GetMapRoutePath();
        return path && !path->IsPublicTransport();
    }

    /// Nothing outside the map's menu. Throws when that was opened from the keyboard.
    std::optional<tagGeoPoint> GetMenuPoint() const {
        const auto menu = m_context.GetActionContainer().GetContext(false).As<IPopupMenuMapViewContext>();
        if (!menu)
            return std::nullopt;
        return VeskUtil::ReadMapPoint(Ask(menu, &IPopupMenuMapViewContext::get_MapPos));
    }

    /// -1 when none lies there.
    int FindStopAtMenu() const {
        const auto point = GetMenuPoint();
        return point ? GetSearch().HitTestStop(*point) : -1;
    }

    std::optional<PriorityPosition> FindPriorityAtMenu() const {
        const auto point = GetMenuPoint();
        PriorityPosition position;
        return point && GetSearch().HitTestPriority(*point, position) ? std::optional(position) : std::nullopt;
    }

    bool IsMenuPointFree() const { return FindStopAtMenu() < 0 && !FindPriorityAtMenu(); }

    void SetPointAtMenu(void (RouteStopList::*set)(RouteStopEntry)) {
        const auto point = GetMenuPoint();
        if (!point)
            return;

        // What the list has is never older than the path: the user may have typed the other end since.
        RouteStopList& stops = GetSearch().GetStopList();
        if (const auto path = GetMapRoutePath(); path && stops.IsEmpty())
            path->StoreToStopList();
        (stops.*set)(PointedStop(m_context, *point));
        GetSearch().RunRouteSearch();
    }

    BaseViewThreadContext& m_context;
};

class MapCmdPMRouteFrom final : public MapCmdPMRouteBase {
public:
    explicit MapCmdPMRouteFrom(BaseViewThreadContext& context) : MapCmdPMRouteBase(context, kRouteFrom) {}

private:
    bool IsAvailable() const override { return IsMenuPointFree(); }
    void Execute() override { SetPointAtMenu(&RouteStopList::SetStart); }
};

class MapCmdPMRouteTo final : public MapCmdPMRouteBase {
public:
    explicit MapCmdPMRouteTo(BaseViewThreadContext& context) : MapCmdPMRouteBase(context, kRouteTo) {}

private:
    bool IsAvailable() const override { return IsMenuPointFree(); }
    void Execute() override { SetPointAtMenu(&RouteStopList::SetFinish); }
};

class MapCmdPMRouteAddStop final : public MapCmdPMRouteBase {
public:
    explicit MapCmdPMRouteAddStop(BaseViewThreadContext& context) : MapCmdPMRouteBase(context, kRouteAddStop) {}

private:
    bool IsAvailable() const override {
        return IsMenuPointFree() && IsCarRouteShown() && GetMapRoutePath()->GetPointCount() > 1;
    }
    void Execute() override { SetPointAtMenu(&RouteStopList::AppendStop); }
};

class MapCmdPMRouteClear final : public MapCmdPMRouteBase {
public:
    explicit MapCmdPMRouteClear(BaseViewThreadContext& context) : MapCmdPMRouteBase(context, kRouteClear) {}

private:
    bool IsAvailable() const override { return IsCarRouteShown(); }
    void Execute() override { GetSearch().ClearRoute(); }
};

class MapCmdPMRemoveStop final : public MapCmdPMRouteBase {
public:
    explicit MapCmdPMRemoveStop(BaseViewThreadContext& context) : MapCmdPMRouteBase(context, kRemoveStop) {}

private:
    bool IsAvailable() const override { return FindStopAtMenu() >= 0; }

    void Execute() override {
        if (const auto path = GetMapRoutePath(); path && path->RemovePoint(FindStopAtMenu()))
            GetSearch().RunRouteSearch();
    }
};

class MapCmdPMRemovePriority final : public MapCmdPMRouteBase {
public:
    explicit MapCmdPMRemovePriority(BaseViewThreadContext& context) : MapCmdPMRouteBase(context, kRemovePriority) {}

private:
    bool IsAvailable() const override { return FindPriorityAtMenu().has_value(); }

    void Execute() override {
        const auto position = FindPriorityAtMenu();
        VeskRouting::CarRoutingEngine* router = m_context.GetCity().GetCarRouter();
        if (!position || !router)
            return;
        router->RemovePriority(*position);
        GetSearch().RunRouteSearch();
    }
};

template <class... Commands>
void AddCommands(const ComPtr<IPopupMenu>& menu, BaseViewThreadContext& context) {
    (Tell(menu, &IControlSet::AddControl, VeskUtil::MakeCommand<Commands>(context)), ...);
}

} // namespace

void AddRouteCommands(const ComPtr<IPopupMenu>& menu, BaseViewThreadContext& context) {
    AddCommands<MapCmdPMRouteFrom, MapCmdPMRouteTo, MapCmdPMRouteAddStop, MapCmdPMRouteClear, MapCmdPMRemoveStop,
                MapCmdPMRemovePriority>(menu, context);
}
