#include "map/view/tools/JQToolBase.h"

#include "map/engine/device/JQDeviceTransformImpl.h"
#include "map/engine/device/JQResourceManager.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/view/IJQMapView.h"
#include "map/view/ILrdNotification.h"
#include "platform/windows/Cursors.h"

namespace jqMap {

JQToolBase::JQToolBase(IJQMapView& view, int number, WORD cursor) : m_view(view), m_number(number) {
    if (cursor != 0)
        JQToolBase::SetCursorResource(cursor);
}

void JQToolBase::SetCursorResource(WORD resource) {
    m_cursor = m_view.GetResourceManager().GetCursor(resource);
}

bool JQToolBase::OnSetCursor(UINT, UINT) {
    SetCursor(m_cursor ? m_cursor->GetHandle() : LoadCursorW(nullptr, IDC_ARROW));
    return true;
}

void JQToolBase::NotifyActivation(bool active) const {
    if (ILrdNotification* sink = m_view.GetNotificationSink())
        active ? sink->OnToolActivated(m_number) : sink->OnToolDeactivated();
}

void JQToolBase::NotifyMeasurement(double total, double segment) const {
    const IJQMapProject* project = m_view.GetProject();
    if (ILrdNotification* sink = m_view.GetNotificationSink())
        sink->OnMeasurementChanged(total, segment, project ? project->GetUnitFactor() : MapSpace().unitFactor);
}

} // namespace jqMap
