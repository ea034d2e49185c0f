#include "map/ui/commands/MapMenu.h"

#include "api/util/commands/Commands.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "feedback/MapErrorReports.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/RouteCommands.h"
#include "map/view/callouts/JQCallout.h"
#include "map/view/tools/JQToolDrawCircle.h"
#include "map/view/tools/JQToolMeaser.h"
#include "strings/MapWindowText.h"

using namespace jqMap;

namespace {

template <class Tool>
Tool& RequireTool(const MapView& map, int number, const char* complaint) {
    auto* tool = dynamic_cast<Tool*>(map.GetView().GetTool(number));
    if (!tool)
        throw Tesvil::exception(complaint);
    return *tool;
}

JQToolDrawCircle& CircleToolOf(const MapView& map) {
    return RequireTool<JQToolDrawCircle>(map, kToolCircle, "Ошибка - не найден инстумент выделения радиусом");
}

JQToolMeaser& MeasureToolOf(const MapView& map) {
    return RequireTool<JQToolMeaser>(map, kToolMeasure, "Ошибка - не найден инстумент измерения расстояния");
}

bool HasMeasuredLine(const MapView& map) {
    return !MeasureToolOf(map).GetGraphic().GetVertices().empty();
}

/// The topmost first.
std::vector<IJQGraphic*> CalloutsOf(const IJQMapView& view) {
    std::vector<IJQGraphic*> callouts;
    for (int index = view.GetGraphicCount() - 1; index >= 0; --index)
        if (IJQGraphic* graphic = view.GetGraphic(index); dynamic_cast<JQCallout*>(graphic))
            callouts.push_back(graphic);
    return callouts;
}

class MapCmdPMShowWhole final : public VeskUtil::VisibleCommandBase {
public:
    explicit MapCmdPMShowWhole(MapView& map) : m_map(map) {
        Init(L"1500VeskMapShow:0500", L"Vesk.PMShowWhole", MapWindowText::kShowWhole);
    }

private:
    void Execute() override { m_map.ShowWholeMap(); }

    MapView& m_map;
};

class MapStateCommand : public VeskUtil::VisibleStateCommandBase {
protected:
    MapStateCommand(MapView& map, const wchar_t* placementCode, const wchar_t* tag, UINT caption) : m_map(map) {
        Init(placementCode, tag, caption);
    }

    MapView& m_map;
};

class MapCmdPMShowSelection final : public MapStateCommand {
public:
    explicit MapCmdPMShowSelection(MapView& map)
        : MapStateCommand(map, L"1500VeskMapShow:0800", L"Vesk.PMShowSelection", MapWindowText::kShowSelection) {}

private:
    bool IsEnabled() const override { return m_map.CanClearSelection(); }
    void Execute() override { m_map.ZoomToSelection(0, 0); }
};

class MapCmdPMClearSelection final : public MapStateCommand {
public:
    explicit MapCmdPMClearSelection(MapView& map)
        : MapStateCommand(map, L"5500VeskMapInfo:0200", L"Vesk.PMClearSelection", MapWindowText::kClearSelection) {}

private:
    bool IsEnabled() const override { return m_map.CanClearSelection(); }
    void Execute() override { m_map.ClearSelection(true); }
};

class MapCmdPMHideLogo final : public MapStateCommand {
public:
    explicit MapCmdPMHideLogo(MapView& map)
        : MapStateCommand(map, L"5500VeskMapInfo:0400", L"Vesk.PMHideLogo", MapWindowText::kHideLogos) {}

private:
    bool IsEnabled() const override { return m_map.LogosVisible(); }

    void Execute() override {
        m_map.HideLogos();
        m_map.RefreshMap();
    }
};

class MapCmdPMHideCallout final : public MapStateCommand {
public:
    explicit MapCmdPMHideCallout(MapView& map)
        : MapStateCommand(map, L"5500VeskMapInfo:0800", L"Vesk.PMHideCallout", MapWindowText::kHideCallouts) {}

private:
    bool IsEnabled() const override { return !CalloutsOf(m_map.GetView()).empty(); }

    void Execute() override {
        IJQMapView& view = m_map.GetView();
        for (IJQGraphic* callout : CalloutsOf(view))
            view.RemoveGraphic(callout);
        view.Invalidate();
    }
};

class MapCmdPMClearRadius final : public MapStateCommand {
public:
    explicit MapCmdPMClearRadius(MapView& map)
        : MapStateCommand(map, L"0100VeskMapTools:0100", L"Vesk.PMClearRadius", MapWindowText::kClearCircle) {}

private:
    bool IsAvailable() const override { return CircleToolOf(m_map).GetGraphic().IsEditable(); }
    void Execute() override { CircleToolOf(m_map).Reset(); }
};

class MapCmdPMDeleteLastMeasureSegment final : public MapStateCommand {
public:
    explicit MapCmdPMDeleteLastMeasureSegment(MapView& map)
        : MapStateCommand(map, L"0100VeskMapTools:0200", L"Vesk.PMDeleteLastSegment",
                          MapWindowText::kDeleteLastSegment) {}

private:
    bool IsAvailable() const override { return HasMeasuredLine(m_map); }
    void Execute() override { MeasureToolOf(m_map).RemoveLastVertex(); }
};

class MapCmdPMClearMeasure final : public MapStateCommand {
public:
    explicit MapCmdPMClearMeasure(MapView& map)
        : MapStateCommand(map, L"0100VeskMapTools:0300", L"Vesk.PMClearMeasure", MapWindowText::kClearRuler) {}

private:
    bool IsAvailable() const override { return HasMeasuredLine(m_map); }
    void Execute() override { MeasureToolOf(m_map).Reset(); }
};

template <class... Commands>
void AddCommands(const ComPtr<VeskCore::IPopupMenu>& menu, MapView& map) {
    (Tell(menu, &VeskCore::IControlSet::AddControl, VeskUtil::MakeCommand<Commands>(map)), ...);
}

} // namespace

ComPtr<VeskCore::IPopupMenu> CreateMapMenu(MapView& map) {
    const auto menu = VeskCOMPopupMenu::Create(map.GetContext().GetActionContainer());
    if (map.GetRouteGraphic())
        AddRouteCommands(menu, map, map.GetContext().GetRouteSearchState());
    AddCommands<MapCmdPMShowWhole, MapCmdPMShowSelection, MapCmdPMClearSelection, MapCmdPMHideLogo, MapCmdPMHideCallout,
                MapCmdPMClearRadius, MapCmdPMDeleteLastMeasureSegment, MapCmdPMClearMeasure>(menu, map);
    if (map.GetContext().IsFeedbackEnabled())
        Tell(menu, &VeskCore::IControlSet::AddControl, Feedback::CreateMapErrorContextMenuCommand(map.GetContext()));
    return menu;
}
