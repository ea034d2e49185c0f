#pragma once

#include "feedback/FeedbackRepository.h"
#include "map/engine/geometry/GeoPoint.h"
#include "platform/objects/ComPtr.h"

namespace VeskCore {
struct ICommandAction;
}

namespace Feedback {

/// Opens the report with its marker at that place. Nothing happens in a view without feedback.
void ReportMapError(BaseViewThreadContext& context, MapErrorType type, jqMap::tagGeoPoint place);

/// The item of the map's menu that reports the place where that was opened.
ComPtr<VeskCore::ICommandAction> CreateMapErrorContextMenuCommand(BaseViewThreadContext& context);

} // namespace Feedback
