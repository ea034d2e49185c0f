#include "map/ui/marks/VeskMapInfoLayer.h"

#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/log/Log.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "map/ui/marks/BlockChoiceControl.h"
#include "map/view/ILrdNotification.h"
#include "map/view/ViewGeometry.h"
#include "ui/frame/commands/VeskControlPopupWrapper.h"

// What a click on one of the layer's icons does.

using namespace jqMap;
using namespace VeskCore;

const VeskMapInfoLayer::IconHit* VeskMapInfoLayer::FindIconAt(const tagGeoPoint& point) const {
    const IJQDeviceTransformation* transform = TransformOf(m_map.GetView());
    if (!transform)
        return nullptr;
    const POINT pixel = MapToDevice(*transform, point);
    const auto hit =
        std::find_if(m_hits.rbegin(), m_hits.rend(), [&](const IconHit& icon) { return PtInRect(&icon.rect, pixel); });
    return hit == m_hits.rend() ? nullptr : &*hit;
}

bool VeskMapInfoLayer::Identify(IJQDevice&, const tagGeoPoint& point, double, IIdentifyCallback& callback) {
    const IconHit* hit = FindIconAt(point);
    if (!hit)
        return true;
    if (const GeoObject* object = m_baseLayer.GetObject(m_storage->GetPointId(hit->position)))
        callback.OnObject(*object);
    return false;
}

bool VeskMapInfoLayer::TakeClick(const tagGeoPoint& point) {
    const IconHit* hit = FindIconAt(point);
    if (hit && hit->serial == MapInfoLayerDetails::kMoreIconSerial) {
        OpenChoiceMenu(IconHit(*hit), MapToDevice(*TransformOf(m_map.GetView()), point));
        return true;
    }
    if (const auto block = hit ? GetBlock(hit->serial) : nullptr)
        SetSelectedBlock(block);
    return false;
}

void VeskMapInfoLayer::OpenChoiceMenu(const IconHit& hit, POINT click) {
    if (m_choiceMenu)
        m_choiceMenu->Close();

    BaseViewThreadContext& context = m_map.GetContext();
    const auto control = BuildBlockChoiceControl(context.GetActionContainer(), *this, hit.hiddenBlocks,
                                                 m_storage->GetPointId(hit.position));
    m_choiceMenu = std::make_shared<VeskControlPopupWrapper>(context.GetCommandBars(), control.Get());

    POINT origin{};
    ClientToScreen(m_map.Handle(), &origin);
    m_clickPoint = {origin.x + click.x, origin.y + click.y};
    const RECT icon = Moved(hit.rect, origin.x, origin.y);
    m_choiceMenu->Popup(icon.right, icon.bottom, &icon);
}

void VeskMapInfoLayer::SetSelectedBlock(const ComPtr<IMapInfoLayerBlock>& block) try {
    const ComPtr<IContextBase> values = m_map.GetContext().GetActionContainer().GetContext();
    if (const auto lockable = values.As<IContextBase2>())
        Tell(lockable, &IContextBase2::LockCustomInfo, kSelectedBlockKey, block);
    else
        Tell(values, &IContextBase::put_CustomInfo, kSelectedBlockKey, block);
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "can't note the clicked block: " << error.what();
}

void VeskMapInfoLayer::OpenInfoCard(int serial, int id) {
    const auto block = GetBlock(serial);
    if (!block)
        return;
    SetSelectedBlock(block);

    IJQMapView& view = m_map.GetView();
    const GeoObject* object = m_baseLayer.GetObject(id);
    view.ClearIdentified({.notify = false, .redraw = false});
    if (object)
        GetProject().GetSelectionSet().SetIdentified(std::make_unique<GeoObject>(*object));
    view.RedrawMap();

    // Asked for a callout that is open, the window would take it for a second click and close it.
    view.CloseCallouts();
    view.ShowInfo(m_clickPoint.x, m_clickPoint.y);
    if (ILrdNotification* sink = view.GetNotificationSink(); sink && object)
        sink->OnIdentifiedChanged();
}
