#include "map/view/tools/JQToolIdentifyAndDrag.h"

#include "map/view/ViewGeometry.h"
#include "map/view/tools/ToolResources.h"

namespace jqMap {

JQToolIdentifyAndDrag::JQToolIdentifyAndDrag(IJQMapView& view)
    : JQToolShiftBase(view, kToolIdentify, kCursorIdentify) {}

void JQToolIdentifyAndDrag::SetAltCursor(bool alternative) {
    SetCursorResource(alternative ? kCursorIdentifyAlt : kCursorIdentify);
}

void JQToolIdentifyAndDrag::OnClick(POINT point) {
    if (const auto* transform = TransformOf(GetView()))
        GetView().IdentifyAt(DeviceToMap(*transform, point), SelectMode::Identify);
}

} // namespace jqMap
