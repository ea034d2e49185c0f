#include "plugins/layers/document/MapOrder.h"

#include "plugins/layers/document/TUIDocument.h"

namespace LumoLayer {

void TMapOrder::Add(const TUIObject& object) {
    const bool isShape = !object.IsFolder() && !static_cast<const TUIMapObject&>(object).FByAddress;
    (isShape ? shapes : others).push_back(object.FHandle);
    const auto* const folder = dynamic_cast<const TUIFolder*>(&object);
    for (int i = 0; folder && i < folder->ChildCount(); ++i)
        Add(folder->Child(i));
}

} // namespace LumoLayer
