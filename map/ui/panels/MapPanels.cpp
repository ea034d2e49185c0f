#include "map/ui/panels/MapPanels.h"

#include "api/util/rasters/Rasters.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/drawing/WindowPainting.h"
#include "data/file/vesk_data_file.h"
#include "map/ui/panels/AutoExpandedPanel.h"
#include "map/ui/panels/IconButtonEmbedded.h"
#include "map/ui/panels/MapButtonCommands.h"
#include "map/ui/panels/SliderEmbedded.h"
#include "map/view/IPanelledView.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/banners/ToolbarBanner.h"

using jqMap::IJQMapView;

namespace {

constexpr int kMargin = 10;
constexpr int kFreeRectInset = 2;

void AddButton(STPanelBase& panel, BaseViewThreadContext& context, const IJQMapView& view,
               ComPtr<VeskCore::ICommandAction> command) {
    panel.AddControl(std::make_shared<IconButtonEmbedded>(context, view.GetWindow(), panel, std::move(command)));
}

std::shared_ptr<STPanelBase> MakeToolPanel(BaseViewThreadContext& context, IJQMapView& view) {
    const auto panel = std::make_shared<PanelWithIdleHandler<HorSTPanel>>(context.GetMessageLoopImitation(), view);
    AddButton(*panel, context, view, CreateMapCommandButtonMeasure(context));
    AddButton(*panel, context, view, CreateMapCommandButtonDrawCircle(context));
    AddButton(*panel, context, view, CreateLayersButtonCommand(context));
    if (context.GetCity().GetDataFile().get_options().mp3d)
        AddButton(*panel, context, view, CreatePseudo3DButtonCommand(context));
    return panel;
}

std::shared_ptr<STPanelBase> MakeNavigationPanel(BaseViewThreadContext& context, IJQMapView& view) {
    const auto panel = std::make_shared<AutoExpandedPanel<VerSTPanel>>(context.GetMessageLoopImitation(), view);
    panel->AddControl(
        std::make_shared<SliderEmbedded>(context.GetMessageLoopImitation(), context.GetImageManager(), view, *panel));
    return panel;
}

std::shared_ptr<STPanelBase> MakeZoomPanel(BaseViewThreadContext& context, IJQMapView& view) {
    const auto panel = std::make_shared<AutoExpandedPanel<VerSTPanel>>(context.GetMessageLoopImitation(), view);
    AddButton(*panel, context, view, CreateMapCommandButtonZoomRect(context));
    return panel;
}

std::shared_ptr<STPanelBase> MakeBannerPanel(BaseViewThreadContext& context, IJQMapView& view) {
    const auto panel = std::make_shared<HorSTPanel>(view);
    const auto banner = std::make_shared<ToolbarBanner>(
        view.GetWindow(), context.GetCity(), std::bind_front(&VeskBaseViewFrame::OnBannerClick, context.GetFrame()));
    panel->AddControl(banner);
    panel->SetVisible(banner->GetSize().cx > 0);
    return panel;
}

} // namespace

MapPanels::MapPanels(BaseViewThreadContext& context, IJQMapView& view)
    : m_view(view), m_panels{MakeToolPanel(context, view), MakeNavigationPanel(context, view),
                             MakeZoomPanel(context, view), MakeBannerPanel(context, view)},
      m_toolTips(context.GetCommandBars(), view.GetWindow(), this) {
    for (const auto& panel : m_panels)
        view.AddGUIElement(panel);
    Layout();
}

void MapPanels::Layout() {
    const RECT inner = jqMap::Grown(ClientRectOf(m_view.GetWindow()), -kMargin);
    const SIZE tools = Panel(Kind::Tool).GetSize(), banner = Panel(Kind::Banner).GetSize();

    Panel(Kind::Tool).SetPosition({inner.right - tools.cx, kMargin});
    Panel(Kind::Navigation).SetPosition({kMargin, kMargin});
    Panel(Kind::Zoom).SetPosition({kMargin, GetPanelRect(Kind::Navigation).bottom + kMargin});
    Panel(Kind::Banner).SetPosition({inner.right - banner.cx, inner.bottom - banner.cy});
    UpdateControlsRect();
}

void MapPanels::ShowToolPanel(bool show) {
    Panel(Kind::Tool).SetVisible(show);
    UpdateControlsRect();
}

void MapPanels::ShowNavigationPanels(bool show) {
    Panel(Kind::Navigation).SetVisible(show);
    Panel(Kind::Zoom).SetVisible(show);
    UpdateControlsRect();
}

RECT MapPanels::GetFreeRect() const {
    RECT free = jqMap::Grown(ClientRectOf(m_view.GetWindow()), -kMargin);
    if (Panel(Kind::Tool).IsVisible())
        free.top = std::max(free.top, GetPanelRect(Kind::Tool).bottom);
    for (const Kind left : {Kind::Navigation, Kind::Zoom})
        if (Panel(left).IsVisible())
            free.left = std::max(free.left, GetPanelRect(left).right);
    if (Panel(Kind::Banner).IsVisible())
        free.bottom = std::min(free.bottom, GetPanelRect(Kind::Banner).top);
    return jqMap::Grown(free, -kFreeRectInset);
}

void MapPanels::UpdateControlsRect() {
    m_view.SetControlsRect(GetFreeRect());
    std::vector<RECT> places;
    for (const auto& panel : m_panels)
        if (panel->IsVisible())
            places.push_back(panel->GetRect());
    dynamic_cast<jqMap::IPanelledView&>(m_view).SetPanels(std::move(places));
}

std::shared_ptr<EmbeddedToolTipInfo> MapPanels::GetToolTip(POINT point) {
    for (const auto& panel : m_panels)
        if (panel->Covers(point))
            return panel->GetToolTip(point);

    jqMap::ToolTipInfo tip;
    if (!m_view.GetToolTip(point, tip))
        return nullptr;
    return std::make_shared<EmbeddedToolTipInfo>(
        EmbeddedToolTipInfo{.text = tip.text,
                            .title = tip.title,
                            .image = tip.image ? VeskUtil::CreateRasterObject(tip.image) : nullptr,
                            .rect = tip.area});
}
